#include "editor/listening/typed_corrections.h"

#include <algorithm>
#include <utility>

#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "document/job/edit_time.h"
#include "editor/edit_session.h"
#include "editor/listening/dictated_words.h"
#include "editor/suggest/word_in_text.h"

namespace quorvex {
namespace {

/// The word in which the position is, or which ends there.
std::optional<WordInText> WordBeside(const CDocHandle& at) {
  if (auto word = WordInText::At(at)) return word;
  if (at.IsAtParagraphTextStart() || at.IsBeforeParagraphStart()) return {};
  return WordInText::At(
      {at.GetDocument(), at.GetParagraph(), at.GetParagraph().text().PreviousText(at.index())});
}

/// The text in small letters, without punctuation at its ends, since neither can be heard.
std::u16string Spoken(std::u16string text) {
  std::ranges::transform(text, text.begin(), [](char16_t c) { return ToLowerChar(c); });
  while (!text.empty() && !IsWordChar(text.back())) text.pop_back();
  text.erase(text.begin(), std::ranges::find_if(text, [](char16_t c) { return IsWordChar(c); }));
  return text;
}

}  // namespace

std::optional<TypedCorrections::Words> TypedCorrections::FindWords(EditSession& edit) {
  const TextBlock& block = edit.block;
  if (!HasVoiceData(edit.document()) || (!block.IsEmpty() && !block.IsInOneParagraph())) return {};
  const auto first = block.IsEmpty() ? WordBeside(edit.cursor) : WordInText::At(block.start());
  const auto last = block.IsEmpty() ? first : WordBeside(block.end());
  if (!first || !last) return {};
  CParagraph& paragraph = first->start.GetParagraph();
  int end = last->start.index();
  while (end < paragraph.GetTextLength() && IsWordChar(paragraph.GetCharAt(end))) {
    end = paragraph.text().NextText(end);
  }
  const Stretch stretch{first->start, {edit.document(), paragraph, end}};
  // The last word may still be changed by the translator, which would count as typing.
  if (edit.document().IsRealtimeAttached() && stretch.end.IsAtParagraphEnd()) return {};
  std::optional<SpeechCorrection> said = ReadDictation(stretch);
  if (!said) return {};
  const int before = paragraph.text().PreviousText(first->start.index());
  return Words{&edit, {edit.document(), paragraph, before}, stretch.end, *std::move(said)};
}

std::u16string TypedCorrections::ReadText(const Words& words) {
  const CParagraph& paragraph = words.before.GetParagraph();
  const int start = words.before.index() < 0 ? 0 : paragraph.text().NextText(words.before.index());
  return paragraph.GetPlainText(start, std::max(words.after.index(), start));
}

void TypedCorrections::OnTextChanged(EditSession& edit) {
  if (words_ && words_->edit == &edit) words_->is_changed = true;
}

void TypedCorrections::OnCursorMoved(EditSession& edit) {
  const bool stays = words_ && words_->is_changed && words_->edit == &edit &&
                     edit.cursor.IsAtOrAfter(words_->before) &&
                     edit.cursor.IsAtOrBefore(words_->after);
  if (stays) return;
  Leave();
  words_ = FindWords(edit);
}

void TypedCorrections::OnClosing(EditSession& edit) {
  if (words_ && words_->edit == &edit) Leave();
}

void TypedCorrections::Leave() {
  const std::optional<Words> left = std::exchange(words_, std::nullopt);
  if (!left || !left->is_changed || left->before.paragraph() != left->after.paragraph()) return;
  SpeechCorrection correction = left->said;
  const std::u16string text = ReadText(*left);
  if (Spoken(text).empty() || Spoken(text) == Spoken(StdStringToWString(correction.text))) return;
  correction.text = WStringToStdString(text);
  TellCorrection(left->before.GetDocument(), std::move(correction));
}

}  // namespace quorvex
