#include "editor/utilities/document_utilities.h"

#include <algorithm>
#include <iterator>
#include <set>
#include <span>
#include <utility>
#include <vector>

#include "core/prompts.h"
#include "core/resources.h"
#include "core/text/strings.h"
#include "document/editing/pending_changes.h"
#include "document/editing/typing_gap.h"
#include "document/files/saving.h"
#include "document/model/paragraph_label.h"
#include "document/model/redaction.h"
#include "document/sharing/letters.h"
#include "document/sharing/words_of_text.h"
#include "editor/blocks/marked_stretches.h"
#include "editor/paragraph_styles.h"
#include "editor/typing/replacing.h"
#include "editor/utilities/quoting.h"
#include "string_ids/edit_commands.h"
#include "string_ids/editor.h"

namespace quorvex {
namespace {

/// The order is that of the list from which the user chooses.
enum Utility { kQuote, kUnquote, kSetTextType, kFormatScript };

int PickLine(int prompt, int lines) {
  return Prompts::Get().PickFromList(prompt, SplitString(LoadResString(lines), '\n'));
}

void MarkRun(EditSession& edit) {
  CDocHandle start(edit.cursor);
  if (start.IsBeforeParagraphStart() || start.IsAtParagraphEnd()) return;
  const int type = start.GetTextType();
  CDocHandle end(start);
  while (!end.IsAtParagraphEnd() && end.GetTextType() == type) end.MoveChars(1);
  for (CDocHandle before(start); !before.IsAtParagraphTextStart(); start = before) {
    before.MoveChars(-1);
    if (before.GetTextType() != type) break;
  }
  edit.Move([&] { edit.Select(start, end); });
}

void SetTextType(EditSession& edit, std::vector<Stretch> stretches, int type) {
  if (stretches.empty()) return;
  edit.Change([&] {
    edit.document().Get<TypedText>().Forget();  // it has replaced none of this text
    auto& urgent = edit.document().Get<UrgentCorrections>().paragraphs;
    for (Stretch& each : stretches) {
      SetRunCode(each, kTypeCode, type);
      if (type == kRedactedText) urgent.insert(each.start.GetParagraphId());
      SendPendingChanges(each.start);
    }
  });
  // Nobody would notice that a crash has opened it again.
  if (type == kRedactedText) CheckAutoSave(edit.document(), true);
}

/// Marked letters, among the others of their paragraphs. To be kept while the user is asked
/// something: strokes come then, and others in the session move, correct and delete text.
struct ChosenLetters {
  explicit ChosenLetters(const EditSession& edit) {
    const std::vector<Stretch> stretches = GetStretches(edit.block);
    if (stretches.empty()) return;
    Letters& letters = edit.document().Get<Letters>();
    const auto add = [&](const Stretch& part) {
      std::ranges::copy(letters.Get(part), std::back_inserter(ids));
      return ids.size();
    };
    CDocHandle start(stretches.front().start);
    CDocHandle end(stretches.back().end);
    paragraph = start.GetParagraphId();
    start.SetCharIndex(0);
    end.SetCharIndex(end.GetParagraph().GetTextLength());
    first = add({start, stretches.front().start});
    for (const Stretch& each : stretches) behind = add(each);
    add({stretches.back().end, end});
  }

  int paragraph = 0;  ///< the first one
  LetterIds ids;
  std::size_t first = 0;
  std::size_t behind = 0;
};

/// Names in front of these letters under which nothing can be read any more. Labels aren't hidden,
/// and few would think of that when a child has been heard.
std::u16string FindNamesOfHidden(const CEngDoc& document, std::span<const Letters::Place> letters) {
  std::set<int> labels;
  for (const Letters::Place& each : letters) {
    const bool is_named =
        each.paragraph && GetFormatDefinition(document, *each.paragraph).base == kPghSpeaker;
    if (is_named) labels.insert(each.paragraph->GetLabel());
  }
  for (const CParagraph* at = &document.GetFirstParagraph(); at && !labels.empty();
       at = at->Next()) {
    if (!at->IsPrintCommand() && HasWord(GetShownText(document, *at))) labels.erase(at->GetLabel());
  }
  std::u16string names;
  for (const int label : labels) {
    names += (names.empty() ? u"" : u", ") + GetLabelName(document, label);
  }
  return names;
}

void AskForTextType(EditSession& edit, const ChosenLetters& marked) {
  if (marked.first == marked.behind) return edit.window().Beep();
  const int type = PickLine(str::kWhichTextType, str::kTextTypes);
  if (type >= 0) SetBlockTextType(edit, type);
  edit.Move([&] { edit.ClearBlock(); });
  if (type < 0) return;
  CEngDoc& document = edit.document();
  const std::vector<Letters::Place> places = document.Get<Letters>().Find(marked.ids);
  std::vector<Letters::Place> moved;
  std::vector<Stretch> stretches;
  bool is_all_there = true;
  for (std::size_t i = marked.first; i < marked.behind; ++i) {
    if (const auto& [paragraph, index] = places[i]; paragraph) {
      if (paragraph->GetRunAttributesAt(index).type != type) moved.push_back(places[i]);
      continue;
    }
    const std::size_t first = i;
    while (i + 1 < marked.behind && !places[i + 1].paragraph) ++i;
    auto corrected = FindReplacement(document, places, first, i + 1, marked.paragraph);
    is_all_there &= corrected.has_value();
    if (!corrected) continue;
    CDocHandle& end = corrected->end;
    if (document.TakesLiveStrokes() && end.IsAtDocumentEnd()) {
      // Strokes have gone on behind it.
      end = corrected->start;
      end.MoveChars(static_cast<int>(i - first));
      while (!end.IsAtParagraphEnd() && end.GetChar() != u' ') end.MoveChars(1);
    }
    TextBlock block;
    block.Set(corrected->start, end);
    std::ranges::copy(GetStretches(block), std::back_inserter(stretches));
  }
  std::ranges::copy(JoinPlaces(document, moved), std::back_inserter(stretches));
  SetTextType(edit, std::move(stretches), type);
  if (!is_all_there) edit.Refuse(str::kMarkedTextIsGone);
  if (type != kRedactedText) return;
  const std::u16string names = FindNamesOfHidden(
      document, std::span(places).subspan(marked.first, marked.behind - marked.first));
  if (!names.empty()) edit.Refuse(str::kNamesAreNotRedacted, names);
}

bool IsAtSentenceEnd(const CDocHandle& at) {
  for (const char16_t* const end : {u".  ", u"?  ", u"!  ", u":  "}) {
    if (StandsAt(at, end)) return !at.IsPrintCommand() && !at.IsLinelessFormat();
  }
  return false;
}

}  // namespace

void SetBlockTextType(EditSession& edit, int type) {
  SetTextType(edit, GetStretches(edit.block), type);
}

void AskAndSetTextType(EditSession& edit) {
  if (edit.block.IsEmpty()) MarkRun(edit);
  AskForTextType(edit, ChosenLetters(edit));
}

void FormatScriptParagraphs(EditSession& edit) {
  constexpr int kMarkAndBlanks = 3;
  edit.Change([&] {
    CDocHandle end(edit.document());
    end.MoveToDocumentEnd();
    if (!edit.block.IsEmpty()) end = edit.block.end();
    const CDocHandle before(edit.cursor);
    edit.PlaceCursor(edit.block.IsEmpty() ? CDocHandle(edit.document()) : edit.block.start());
    CDocHandle& cursor = edit.cursor;
    for (cursor.SkipToTextChar(); cursor.IsBefore(end); cursor.SkipToTextChar()) {
      if (IsAtSentenceEnd(cursor)) {
        cursor.MoveChars(kMarkAndBlanks);
        if (!cursor.IsAtParagraphEnd()) ChangeParagraphStyle(edit, kContinuationStyle);
      } else if (!cursor.MoveChars(1)) {
        break;
      }
    }
    edit.PlaceCursor(before);
  });
}

void RunDocumentUtility(EditSession& edit) {
  const ChosenLetters marked(edit);
  switch (PickLine(str::kWhichUtility, str::kBlockActions)) {
    case kQuote:
      return QuoteParagraphs(edit, Quoting::kQuote);
    case kUnquote:
      return QuoteParagraphs(edit, Quoting::kUnquote);
    case kSetTextType:
      return AskForTextType(edit, marked);
    case kFormatScript:
      return FormatScriptParagraphs(edit);
  }
}

std::u16string GetDocumentText(const CEngDoc& document) {
  std::u16string text;
  for (const CParagraph* at = &document.GetFirstParagraph(); at; at = at->Next()) {
    if (at->IsPrintCommand()) continue;
    text += u"\r\n" + GetLabelText(document, *at);
    const int base = GetFormatDefinition(document, *at).base;
    if (base == kPghQuestion || base == kPghAnswer) text += u' ';
    text += at->GetPlainText();
  }
  std::ranges::replace(text, kLockSpace, u' ');
  std::ranges::replace(text, kTab, u'\t');
  return text;
}

std::u16string GetHiddenText(const CParagraph& paragraph) {
  std::u16string text;
  for (const char16_t unit : paragraph.GetText()) {
    text += unit < u' ' ? u'<' + IntToWideText(unit) + u'>' : std::u16string(1, unit);
  }
  return text;
}

}  // namespace quorvex
