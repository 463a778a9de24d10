#include "document/notes/kept_commands.h"

#include <algorithm>
#include <iterator>
#include <utility>

#include "core/text/code_page.h"
#include "document/editing/pending_changes.h"
#include "document/editing/split_join.h"
#include "document/files/transcript_data.h"
#include "document/model/copied_paragraph.h"
#include "document/model/index_comments.h"
#include "document/model/paragraph_label.h"
#include "document/model/stroke_identity.h"
#include "document/model/stroke_order.h"

namespace quorvex {
namespace {

/// The identity of the stroke that has written the first word of a paragraph on a page; empty if
/// none has. A proofreader may have marked all of it, which makes it edited text.
std::string FindFirstStroke(const CEngDoc& document, const CParagraph& paragraph) {
  if (!CountsOnPage(document, paragraph)) return {};
  const CodedText& text = paragraph.text();
  std::string edited;
  for (int i = text.SkipCodes(0); i < text.size(); i = text.NextText(i)) {
    const StrokeRange strokes = paragraph.GetStrokeNumberAt(i);
    const bool is_written = IsWrittenWord(paragraph, i);
    const bool is_edited = edited.empty() && paragraph.GetRunAttributesAt(i).type == kEditedText;
    if ((!is_written && !is_edited) || strokes.count == 0) continue;
    const ParagraphUnit stroke = paragraph.GetStrokeUnit(strokes.first);
    if (stroke.time == StrokeTime()) continue;
    if (is_written) return IdentifyStroke(stroke);
    edited = IdentifyStroke(stroke);
  }
  return edited;
}

/// What tells a command from others, and the text of a block from testimony.
std::u16string Describe(const CEngDoc& document, const CParagraph& paragraph) {
  const int format = CountsOnPage(document, paragraph) ? 0 : paragraph.GetFormat();
  return StdStringToWString(std::to_string(format)) + u' ' + GetLabelText(document, paragraph) +
         paragraph.GetPlainText();
}

/// The next paragraph, but for those of an index, which counts as one line.
CParagraph* FindNextLine(const CParagraph& paragraph) {
  const CParagraph* const end = FindEndOfIndex(paragraph);
  return (end ? *end : paragraph).Next();
}

/// Whether somebody may have put it there, and not an entry.
bool IsByHand(const CParagraph& paragraph) {
  return paragraph.GetStrokes() == 0 && paragraph.CountEntries() == 0;
}

}  // namespace

KeptCommands::KeptCommands(const CEngDoc& transcript) {
  TranscriptData data{.info = transcript.info(), .header = transcript.header()};
  std::vector<Line> lines;
  std::size_t known = 0;  // commands above these lines
  const auto keep_before = [&](const std::string& stroke) {
    if (data.paragraphs.size() > known) (stroke.empty() ? last_ : places_[stroke]) = lines;
    known = data.paragraphs.size();
    lines.clear();
  };
  for (const CParagraph* at = &transcript.GetFirstParagraph(); at; at = FindNextLine(*at)) {
    if (const std::string stroke = FindFirstStroke(transcript, *at); !stroke.empty()) {
      keep_before(stroke);
      continue;
    }
    const std::size_t first = data.paragraphs.size();
    const CParagraph* const next = CountsOnPage(transcript, *at) ? at : FindNextLine(*at);
    for (const CParagraph* each = at; each != next; each = each->Next()) {
      if (IsByHand(*each)) data.paragraphs.push_back({.content = each->GetContent()});
    }
    lines.push_back({Describe(transcript, *at), first, data.paragraphs.size()});
  }
  keep_before({});
  if (known == 0) return;
  transcript_ = std::make_shared<CEngDoc>(transcript.user());
  LoadSnapshot(*transcript_, std::move(data));
  for (const CParagraph* at = &transcript_->GetFirstParagraph(); at; at = at->Next()) {
    commands_.push_back(at);
  }
}

void KeptCommands::PutInto(CEngDoc& document) const {
  auto left = places_;
  for (CParagraph* at = &document.GetLastParagraph(); at && !left.empty(); at = at->Previous()) {
    std::vector<Line> lines;  // of several places if their paragraphs are one now
    for (const ParagraphUnit& stroke : at->units().all()) {
      const auto found = left.find(IdentifyStroke(stroke));
      if (found == left.end()) continue;
      std::ranges::move(found->second, std::back_inserter(lines));
      left.erase(found);
    }
    Put(lines, document, at);
  }
}

void KeptCommands::PutAtEnd(CEngDoc& document) const { Put(last_, document, nullptr); }

/// Puts the commands among these lines in front of `place`, each before the line that it stood
/// before if blocks or the program have written that again.
void KeptCommands::Put(const std::vector<Line>& lines, CEngDoc& document, CParagraph* place) const {
  if (lines.empty()) return;
  CParagraph* first = place;
  CParagraph* above = place ? place->Previous() : &document.GetLastParagraph();
  for (; above && FindFirstStroke(document, *above).empty(); above = above->Previous()) {
    first = above;
  }
  std::vector<std::pair<CParagraph*, std::u16string>> present;
  for (; first && first != place; first = FindNextLine(*first)) {
    present.emplace_back(first, Describe(document, *first));
  }
  for (auto line = lines.rbegin(); line != lines.rend();) {
    const bool is_new = !present.empty() && std::find_if(line, lines.rend(), [&](const Line& each) {
                                              return each.text == present.back().second;
                                            }) == lines.rend();
    if (!is_new) {
      if (!present.empty() && line->text == present.back().second) {
        place = present.back().first;
        present.pop_back();
      } else if (place) {
        for (std::size_t i = line->end; i > line->first; --i) {
          place = PutBefore(*place, document, *commands_[i - 1]);
        }
      }
      ++line;
    } else {
      present.pop_back();
    }
  }
}

/// Returns where the command stands.
CParagraph* KeptCommands::PutBefore(CParagraph& place, CEngDoc& document,
                                    const CParagraph& command) const {
  CDocHandle made(document, place);
  MakeParagraphBefore(made);
  CopyAttributes(*transcript_, command, made, false);
  TextCopier copier(*transcript_, document, false, 0);
  made.GetParagraph().SetText(copier.Copy(command, false));
  SendPendingChanges(made);
  if (IsComment(command, kIndexStart)) {
    // By these the program knows later what belongs to the index, and whether it is out of date.
    for (const auto key : {DocInfoKey::kIndexEdges, DocInfoKey::kIndexItems}) {
      document.SetInfoString(key, transcript_->GetInfoString(key));
    }
  }
  return made.paragraph();
}

}  // namespace quorvex
