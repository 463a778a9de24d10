#include "document/model/coded_text.h"

#include <algorithm>

#include "core/text/surrogates.h"

namespace quorvex {

namespace {
constexpr int kCheckpointDistance = 256;
}

bool CodedText::IsBlank() const {
  return std::ranges::none_of(units_, [](char16_t c) { return IsText(c) && c != u' '; });
}

int CodedText::NextText(int index) const {
  int i = std::max(index + 1, 0);
  if (IsSecondHalf(units_, i)) ++i;
  while (i < size() && !IsText(units_[i])) ++i;
  return std::min(i, size());
}

int CodedText::PreviousText(int index) const {
  const int last = BackOverCodes(index) - 1;
  return last > 0 && IsSecondHalf(units_, last) ? last - 1 : last;
}

int CodedText::BackOverCodes(int index) const {
  int i = std::clamp(index, 0, size());
  while (i > 0 && !IsText(units_[i - 1])) --i;
  return i;
}

std::u16string_view CodedText::CharacterAt(int index) const {
  if (!Holds(index)) return u" ";
  return std::u16string_view(units_).substr(index, IsSecondHalf(units_, index + 1) ? 2 : 1);
}

int CodedText::FindCode(int index, char16_t code) const {
  for (int i = std::max(index, 0); i < size(); ++i) {
    if (IsCodeStart(units_[i]) && ReadCode(units_, i).code == code) return i;
  }
  return -1;
}

bool CodedText::HasCodeAt(int index, char16_t code) const {
  for (int i = std::max(index, 0); i < size() && !IsText(units_[i]); ++i) {
    if (IsCodeStart(units_[i]) && ReadCode(units_, i).code == code) return true;
  }
  return false;
}

CodedText::Checkpoint CodedText::ReadUpTo(int index, bool with_code_at_index) const {
  const int end = std::min(with_code_at_index ? index + 1 : index, size());
  const auto later =
      std::upper_bound(checkpoints_.begin(), checkpoints_.end(), end,
                       [](int at, const Checkpoint& checkpoint) { return at < checkpoint.index; });
  Checkpoint state = later == checkpoints_.begin() ? Checkpoint{} : *std::prev(later);
  int next_checkpoint =
      (checkpoints_.empty() ? 0 : checkpoints_.back().index) + kCheckpointDistance;

  while (state.index < end) {
    if (!IsCodeStart(units_[state.index])) {
      ++state.index;
    } else {
      const TextCode code = ReadCode(units_, state.index);
      if (code.code == kStrokesCode) {
        state.first_stroke += std::max(state.stroke_count, 0);
        state.stroke_count = std::max(code.value, 1);
      } else if (code.code == kFontCode) {
        state.font = code.value;
      } else if (code.code == kTypeCode) {
        state.type = code.value;
      }
      state.index += code.length;
    }
    if (state.index > next_checkpoint) {
      checkpoints_.push_back(state);
      next_checkpoint = state.index + kCheckpointDistance;
    }
  }
  return state;
}

RunAttributes CodedText::RunAt(int index, int paragraph_font) const {
  const Checkpoint state = ReadUpTo(index, false);
  return {state.type, state.font == -1 ? paragraph_font : state.font};
}

StrokeRange CodedText::StrokesAt(int index, int paragraph_strokes) const {
  const Checkpoint state = ReadUpTo(index, index >= 0);
  if (state.stroke_count == -1) return {0, paragraph_strokes};
  return {paragraph_strokes + state.first_stroke, state.stroke_count};
}

void CodedText::Replace(int index, int count, std::u16string_view text) {
  units_.replace(index, count, text);
  while (!checkpoints_.empty() && checkpoints_.back().index >= index) checkpoints_.pop_back();
}

}  // namespace quorvex
