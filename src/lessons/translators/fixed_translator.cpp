#include "lessons/translators/fixed_translator.h"

#include <utility>

#include "core/text/strings.h"

namespace quorvex {

void CLessonTranslatorFixed::Reset() {
  pending_keys_.clear();
  wrong_keys_.reset();
  continuations_.clear();
}

void CLessonTranslatorFixed::OnStroke(const StenoKeys& keys) {
  if (!board_.running) return;
  if (wrong_keys_) {
    if (keys == delete_keys_) TakeBackWrongStroke();
    return;
  }
  Verdict verdict = Judge(keys);
  // A stroke that fits the current item belongs to it, even if it could also continue the item
  // before.
  const bool fits_item = verdict == Verdict::kGoesOn || verdict == Verdict::kCompletes;
  const bool continues =
      !fits_item && std::ranges::find(continuations_, keys) != continuations_.end();
  if (continues) verdict = Verdict::kGoesOn;
  if (verdict == Verdict::kIgnored) return;

  board_.AppendStudentSteno(keys);
  if (verdict == Verdict::kWrong) {
    wrong_keys_ = keys;
    ++board_.score.incorrectStrokes;
    board_.ShowExpectedStroke(delete_keys_);
    return;
  }
  ++board_.score.correctStrokes;
  if (!pending_keys_.empty()) return ShowNextStroke();
  board_.score.correctWords += CountWords(current().text);
  continues ? continuations_.clear() : CompleteItem();
}

/// A student who dictates can't say the delete stroke, nor only the second half of a word. So a
/// pause takes the wrong stroke back, and the item begins anew.
void CLessonTranslatorFixed::OnPause() {
  if (!board_.running || !wrong_keys_) return;
  pending_keys_.clear();
  TakeBackWrongStroke();
}

CLessonTranslatorFixed::Verdict CLessonTranslatorFixed::Judge(const StenoKeys& keys) {
  const std::string written = pending_keys_ + KeyBytes(keys);
  const LongestEntry longest = LookUp(written);
  const std::vector<std::string_view> longer = OutlinesContinuing(written);

  // An item whose text the dictionary lacks is complete with its own outlines.
  const bool is_listed = !current().dixText.empty();
  const bool is_complete = is_listed ? longest.strokes > 0 && longest.text == current().dixText
                                     : current().Accepts(written);
  if (is_complete) {
    continuations_.clear();
    for (const std::string_view outline : longer) {
      if (StrokeCount(outline) != StrokeCount(written) + 1) continue;
      continuations_.push_back(KeysAt(outline, StrokeCount(written)));
    }
    pending_keys_.clear();
    return Verdict::kCompletes;
  }
  if (!longer.empty() && (longest.more || !is_listed)) {
    continuations_.clear();
    pending_keys_ = written;
    return Verdict::kGoesOn;
  }
  const bool means_nothing = longest.strokes == 0 && !longest.more;
  return means_nothing && keys == delete_keys_ ? Verdict::kIgnored : Verdict::kWrong;
}

void CLessonTranslatorFixed::TakeBackWrongStroke() {
  board_.AppendStudentSteno(delete_keys_);
  ++board_.score.deletedStrokes;
  ShowNextStroke();
  board_.ShowWrongStroke(*std::exchange(wrong_keys_, std::nullopt));
}

void CLessonTranslatorFixed::CompleteItem() {
  board_.AppendStudentText(current().text);
  if (!PresentNext()) board_.ended = true;
}

std::vector<std::string_view> CLessonTranslatorFixed::OutlinesContinuing(
    std::string_view keys) const {
  std::vector<std::string_view> outlines;
  for (const std::string_view outline : current().outlines) {
    if (outline.size() > keys.size() && outline.starts_with(keys)) outlines.push_back(outline);
  }
  return outlines;
}

void CLessonTranslatorFixed::ShowNextStroke() {
  const std::vector<std::string_view> outlines = OutlinesContinuing(pending_keys_);
  board_.ShowExpectedStroke(
      outlines.empty() ? StenoKeys() : KeysAt(outlines.front(), StrokeCount(pending_keys_)));
}

}  // namespace quorvex
