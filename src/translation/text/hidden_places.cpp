#include "translation/text/hidden_places.h"

#include <algorithm>

#include "document/editing/typing_gap.h"

namespace quorvex {

bool HiddenPlaces::IsAt(const CDocHandle& end) const { return letter_ == LetterBefore(end); }

void HiddenPlaces::OnTakenBack(int strokes, Place place, const CDocHandle& end) {
  places_.insert(places_.end(), static_cast<std::size_t>(strokes), place);
  letter_.emplace(LetterBefore(end));
}

/// Places that are left when the next strokes have taken theirs.
std::size_t HiddenPlaces::CountBehind(int strokes, bool has_word) const {
  std::size_t left = places_.size();
  for (; strokes > 0 && left > 0; --left) {
    const bool is_word = places_[left - 1].has_word;
    if (is_word && !has_word) break;
    // Marks that stood before a word needn't come again.
    if (is_word == has_word) --strokes;
  }
  return left;
}

bool HiddenPlaces::HoldNext(int strokes, bool has_word, const CDocHandle& end) const {
  const auto first = places_.begin() + static_cast<std::ptrdiff_t>(CountBehind(strokes, has_word));
  return std::any_of(first, places_.end(),
                     [has_word](const Place& place) {
                       return place.is_hidden && place.has_word == has_word;
                     }) &&
         IsAt(end);
}

bool HiddenPlaces::BeginAt(const CDocHandle& end) {
  if (!places_.empty() && !IsAt(end)) places_.clear();
  return !places_.empty();
}

void HiddenPlaces::EndAt(const CDocHandle& end, int strokes, bool has_word) {
  if (places_.empty()) return;
  places_.resize(CountBehind(strokes, has_word));
  letter_.emplace(LetterBefore(end));
}

}  // namespace quorvex
