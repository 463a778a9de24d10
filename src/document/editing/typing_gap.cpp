#include "document/editing/typing_gap.h"

#include "document/model/redaction.h"

namespace quorvex {
namespace {

CDocHandle LetterBefore(const CDocHandle& at) {
  const CodedText& text = at.GetParagraph().text();
  return {at.GetDocument(), at.GetParagraph(), text.PreviousText(at.GetCharIndex())};
}

}  // namespace

bool TypingGap::IsAt(const CDocHandle& at) const {
  return IsForEditor() && letter_ == LetterBefore(at);
}

AirMark TypingGap::GetAirMarkAt(const CDocHandle& at) const {
  const bool goes_on = is_filled_ && IsAt(at);
  const AirMark begun = goes_on ? at.GetParagraph().air().At(letter_->index()) : AirMark::kUnknown;
  return begun == AirMark::kUnknown ? document_.GetAirMark() : begun;
}

bool TypingGap::WillBeRedacted(const CDocHandle& start, const CDocHandle& end) const {
  const bool takes_gap = IsForEditor() && is_redacted_ && letter_ && letter_->IsBefore(end) &&
                         letter_->IsAtOrAfter(LetterBefore(start));
  return takes_gap || HoldsRedacted(start, end);
}

void TypingGap::OnErased(const CDocHandle& at, bool is_redacted) {
  if (!IsForEditor()) return;
  letter_.emplace(LetterBefore(at));
  is_redacted_ = is_redacted;
  is_filled_ = false;
}

void TypingGap::OnFilled(const CDocHandle& at) {
  letter_.emplace(LetterBefore(at));
  is_filled_ = true;
}

}  // namespace quorvex
