#include "document/editing/typing_gap.h"

#include <algorithm>
#include <utility>

#include "core/text/chars.h"
#include "document/editing/letter_case.h"
#include "document/editing/text_edit.h"
#include "document/model/redaction.h"

namespace quorvex {

namespace {

bool IsOfWord(char16_t unit) { return IsLetter(unit) || IsDigitChar(unit); }

/// Whether text right behind this letter would continue a word.
bool IsInWord(const CDocHandle& letter) {
  return letter.index() >= 0 && IsOfWord(letter.GetParagraph().text().At(letter.index()));
}

/// Whether nothing follows the position but redacted words.
bool EndsOpenText(const CDocHandle& at) {
  const CParagraph& paragraph = at.GetParagraph();
  const CodedText& text = paragraph.text();
  int letter = text.SkipCodes(std::max(at.GetCharIndex(), 0));
  while (letter < text.size() &&
         (text.At(letter) == u' ' || paragraph.GetRunAttributesAt(letter).type == kRedactedText)) {
    letter = text.NextText(letter);
  }
  return letter >= text.size() && !paragraph.Next();
}

std::string ReadKinds(const CDocHandle& start, const CDocHandle& end) {
  std::string kinds;
  int from = std::max(start.GetCharIndex(), 0);
  for (const CParagraph* at = start.paragraph(); at; at = at->Next(), from = 0) {
    const bool is_last = at == end.paragraph();
    const int to = is_last ? end.GetCharIndex() : at->GetTextLength();
    for (int i = at->text().SkipCodes(from); i < to; i = at->text().NextText(i)) {
      const char16_t unit = at->text().At(i);
      const bool is_redacted = at->GetRunAttributesAt(i).type == kRedactedText;
      if (IsOfWord(unit)) kinds += is_redacted ? 'r' : 'o';
      if (unit == u' ') kinds += ' ';
    }
    if (is_last) break;
    kinds += ' ';
  }
  return kinds;
}

}  // namespace

CDocHandle LetterBefore(const CDocHandle& at) {
  const CodedText& text = at.GetParagraph().text();
  return {at.GetDocument(), at.GetParagraph(), text.PreviousText(at.GetCharIndex())};
}

std::optional<int> CountWordsBehind(const CDocHandle& letter, const CDocHandle& end) {
  if (letter.paragraph() != end.paragraph()) return {};
  int count = 0;
  bool is_in_word = IsInWord(letter);
  for (const char16_t unit : end.GetParagraph().GetPlainText(letter.index() + 1, end.index())) {
    if (IsOneOf(unit, u".?!")) return {};
    if (IsOfWord(unit) && !std::exchange(is_in_word, true)) ++count;
    if (unit == u' ') is_in_word = false;
  }
  return count;
}

bool TypingGap::IsAt(const CDocHandle& at) const {
  return IsForEditor() && letter_ == LetterBefore(at);
}

TypingGap::Kind TypingGap::KindWithout(const CDocHandle& start, const CDocHandle& end) const {
  if (!IsForEditor()) return {};
  const bool takes_gap = kind_.is_redacted && letter_ && letter_->IsBefore(end) &&
                         letter_->IsAtOrAfter(LetterBefore(start));
  return {.is_redacted = takes_gap || HoldsRedacted(start, end),
          .precedes_name = WillPrecedeName(start, end)};
}

/// Whether the word behind a deletion has a capital of its own, as it does when it stands within a
/// sentence.
bool TypingGap::WillPrecedeName(const CDocHandle& start, const CDocHandle& end) const {
  const CParagraph& paragraph = end.GetParagraph();
  const bool is_only_blank =
      start.paragraph() == &paragraph &&
      std::ranges::all_of(paragraph.GetPlainText(start.GetCharIndex(), end.GetCharIndex()),
                          [](char16_t unit) { return unit == u' '; });
  // When the last blanks of a gap are deleted, the text before them is gone already and can't tell
  // any more.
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
  return start_ && letter.IsAtOrAfter(LetterBefore(*start_)) && letter.IsAtOrBefore(*last_);
}

CDocHandle TypedText::BeginAt(const CDocHandle& at) {
  if (!Touches(at)) Forget();
  return LetterBefore(start_ ? *start_ : at);
}

CDocHandle TypedText::FindLetterBefore(const CDocHandle& at) const {
  return LetterBefore(Touches(at) ? *start_ : at);
}

void TypedText::OnTyped(const CDocHandle& letter_before, const CDocHandle& end) {
  const CDocHandle last = LetterBefore(end);
  if (!start_ || last_->IsBefore(last)) last_.emplace(last);
  start_.emplace(letter_before);
  start_->SetCharIndex(letter_before.index() + 1);
}

void TypedText::OnErasing(const CDocHandle& start, const CDocHandle& end) {
  const bool loses_last = start_ && last_->IsAtOrAfter(start) && last_->IsBefore(end);
  if (loses_last) last_.emplace(LetterBefore(start));
}

void TypedText::OnRedactedErased(const CDocHandle& at) {
  if (!Touches(at)) return;
  CDocHandle end(*last_);
  end.SetCharIndex(last_->index() + 1);
  RedactText(*start_, end);
}

void ErasedEnd::OnErasing(const CDocHandle& start, const CDocHandle& end) {
  if (document_.GetChangeOrigin() != ChangeOrigin::kUser || !EndsOpenText(end)) return;
  const CDocHandle before = LetterBefore(start);
  if (letter_ && letter_->IsBefore(before)) return;  // deletes what was typed in their place
  const std::string kinds = ReadKinds(start, end);
  kinds_ = letter_ == before ? kinds_ + kinds : kinds + kinds_;
  letter_.reset();
  if (kinds_.find('r') == kinds_.npos) return kinds_.clear();
  letter_.emplace(document_.Get<TypedText>().FindLetterBefore(start));
}

std::vector<bool> ErasedEnd::TakeWords(const CDocHandle& end) {
  const std::string kinds = std::exchange(kinds_, {});
  const std::optional<CDocHandle> letter = std::exchange(letter_, std::nullopt);
  const std::optional<int> typed = letter ? CountWordsBehind(*letter, end) : std::nullopt;
  if (!typed) return {};
  std::vector<bool> words;
  bool is_in_word = IsInWord(*letter);
  bool is_rest = is_in_word;  // the first letters belonged to a word whose beginning still stands
  for (const char kind : kinds) {
    if (kind == ' ') {
      is_in_word = is_rest = false;
      continue;
    }
    if (!std::exchange(is_in_word, true)) words.push_back(false);
    if (kind == 'r' && !is_rest) words.back() = true;
  }
  words.erase(words.begin(), words.begin() + std::min<std::ptrdiff_t>(*typed, std::ssize(words)));
  return words;
}

}  // namespace quorvex
