#include "document/editing/typing_gap.h"

#include <algorithm>

#include "core/text/chars.h"
#include "document/editing/letter_case.h"
#include "document/editing/text_edit.h"
#include "document/model/redaction.h"

namespace quorvex {

CDocHandle LetterBefore(const CDocHandle& at) {
  const CodedText& text = at.GetParagraph().text();
  return {at.GetDocument(), at.GetParagraph(), text.PreviousText(at.GetCharIndex())};
}

bool TypingGap::IsAt(const CDocHandle& at) const {
  return IsForEditor() && letter_ == LetterBefore(at);
}

AirMark TypingGap::GetAirMarkAt(const CDocHandle& at) const {
  const bool goes_on = is_filled_ && IsAt(at);
  const AirMark begun = goes_on ? at.GetParagraph().air().At(letter_->index()) : AirMark::kUnknown;
  return begun == AirMark::kUnknown ? document_.GetAirMark() : begun;
}

TypingGap::Kind TypingGap::KindWithout(const CDocHandle& start, const CDocHandle& end) const {
  if (!IsForEditor()) return {};
  const bool takes_gap = kind_.is_redacted && letter_ && letter_->IsBefore(end) &&
                         letter_->IsAtOrAfter(LetterBefore(start));
  return {.is_redacted = takes_gap || HoldsRedacted(start, end),
          .precedes_name = WillPrecedeName(start, end)};
}

/// A capital within a sentence is the word's own.
bool TypingGap::WillPrecedeName(const CDocHandle& start, const CDocHandle& end) const {
  const CParagraph& paragraph = end.GetParagraph();
  const bool is_only_blank =
      start.paragraph() == &paragraph &&
      std::ranges::all_of(paragraph.GetPlainText(start.GetCharIndex(), end.GetCharIndex()),
                          [](char16_t unit) { return unit == u' '; });
  // Blanks go last, when nothing tells any more what stood in front of them.
  if (is_only_blank && IsAt(start)) return kind_.precedes_name;
  CDocHandle word(end);
  word.SkipToTextChar();
  while (!word.IsAtParagraphEnd() && word.GetChar() == u' ') word.MoveChars(1);
  return IsUpperLetter(word.GetChar()) && !IsSentenceStart(word);
}

void TypingGap::OnErased(const CDocHandle& at, Kind kind) {
  if (!IsForEditor()) return;
  letter_.emplace(LetterBefore(at));
  kind_ = kind;
  is_filled_ = false;
  if (kind.is_redacted) document_.Get<TypedText>().OnRedactedErased(at);
}

void TypingGap::OnFilled(const CDocHandle& at) {
  letter_.emplace(LetterBefore(at));
  is_filled_ = true;
}

bool TypedText::Touches(const CDocHandle& at) const {
  const CDocHandle letter = LetterBefore(at);
  return start_ && letter.IsAtOrAfter(LetterBefore(*start_)) &&
         letter.IsAtOrBefore(LetterBefore(*end_));
}

CDocHandle TypedText::BeginAt(const CDocHandle& at) {
  if (!Touches(at)) Forget();
  return LetterBefore(start_ ? *start_ : at);
}

void TypedText::OnTyped(const CDocHandle& letter_before, const CDocHandle& end) {
  if (!start_ || end_->IsBefore(end)) end_.emplace(end);
  start_.emplace(letter_before);
  start_->SetCharIndex(letter_before.index() + 1);
}

void TypedText::OnRedactedErased(const CDocHandle& at) {
  if (Touches(at)) RedactText(*start_, *end_);
}

}  // namespace quorvex
