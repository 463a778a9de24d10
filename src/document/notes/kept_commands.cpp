#include "document/notes/kept_commands.h"

#include <utility>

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

/// The identity of the stroke that has written the paragraph's first word; empty if none has.
std::string FindFirstStroke(const CParagraph& paragraph) {
  const CodedText& text = paragraph.text();
  for (int i = text.SkipCodes(0); i < text.size(); i = text.NextText(i)) {
    const StrokeRange strokes = paragraph.GetStrokeNumberAt(i);
    if (!IsWrittenWord(paragraph, i) || strokes.count == 0) continue;
    const ParagraphUnit stroke = paragraph.GetStrokeUnit(strokes.first);
    if (stroke.time != StrokeTime()) return IdentifyStroke(stroke);
  }
  return {};
}

std::u16string ReadWithLabel(const CEngDoc& document, const CParagraph& paragraph) {
  return GetLabelText(document, paragraph) + paragraph.GetPlainText();
}

bool AreSame(const CParagraph& one, const CParagraph& other) {
  return one.IsPrintCommand() == other.IsPrintCommand() && one.GetFormat() == other.GetFormat() &&
         (!one.IsPrintCommand() || one.GetLabel() == other.GetLabel()) &&
         one.GetPlainText() == other.GetPlainText();
}

}  // namespace

KeptCommands::KeptCommands(const CEngDoc& transcript) {
  TranscriptData data{.header = transcript.header()};
  std::vector<std::pair<std::string, std::u16string>> places;
  std::vector<const CParagraph*> waiting;
  const auto add_before = [&](const CParagraph* written, const std::string& stroke) {
    for (const CParagraph* const command : std::exchange(waiting, {})) {
      const CParagraph* const behind = FindTextBehind(transcript, *command);
      const bool is_written = behind == written;
      places.emplace_back(stroke, is_written ? u"" : ReadWithLabel(transcript, *behind));
      data.paragraphs.push_back({.content = command->GetContent()});
    }
  };
  for (const CParagraph* at = &transcript.GetFirstParagraph(); at; at = at->Next()) {
    if (const CParagraph* const end = FindEndOfIndex(*at)) {
      at = end;
    } else if (!CountsOnPage(transcript, *at)) {
      if (at->GetStrokes() == 0 && at->CountEntries() == 0) waiting.push_back(at);
    } else if (const std::string stroke = FindFirstStroke(*at); !stroke.empty()) {
      add_before(at, stroke);
    }
  }
  add_before(nullptr, {});
  if (places.empty()) return;
  commands_ = std::make_shared<CEngDoc>(transcript.user());
  LoadSnapshot(*commands_, std::move(data));
  const CParagraph* command = &commands_->GetFirstParagraph();
  for (auto& [stroke, behind] : places) {
    (stroke.empty() ? last_ : places_[stroke]).push_back({command, std::move(behind)});
    command = command->Next();
  }
}

void KeptCommands::PutInto(CEngDoc& document) const {
  auto left = places_;
  for (CParagraph* at = &document.GetLastParagraph(); at && !left.empty(); at = at->Previous()) {
    for (const ParagraphUnit& stroke : at->units().all()) {
      const auto found = left.find(IdentifyStroke(stroke));
      if (found == left.end()) continue;
      for (const Command& command : found->second) Put(command, document, at->Previous(), at);
      left.erase(found);
    }
  }
}

void KeptCommands::PutAtEnd(CEngDoc& document) const {
  for (const Command& command : last_) {
    Put(command, document, &document.GetLastParagraph(), nullptr);
  }
}

/// Puts a command before `place`, or before the text that it stood before if that is among what
/// blocks or the program have written from `above` on upwards.
void KeptCommands::Put(const Command& command, CEngDoc& document, CParagraph* above,
                       CParagraph* place) const {
  for (; above && FindFirstStroke(*above).empty(); above = above->Previous()) {
    if (AreSame(*above, *command.paragraph)) return;
    const bool is_behind = !command.text_behind.empty() && CountsOnPage(document, *above) &&
                           ReadWithLabel(document, *above) == command.text_behind;
    if (is_behind) place = above;
  }
  if (!place) return;
  CDocHandle made(document, *place);
  MakeParagraphBefore(made);
  CopyAttributes(*commands_, *command.paragraph, made, false);
  TextCopier copier(*commands_, document, false, 0);
  made.GetParagraph().SetText(copier.Copy(*command.paragraph, false));
  SendPendingChanges(made);
}

}  // namespace quorvex
