#include "translation/text/hidden_places.h"

#include <algorithm>
#include <ranges>
#include <utility>

#include "document/editing/typing_gap.h"

namespace quorvex {

bool HiddenPlaces::IsAt(const CDocHandle& end) const { return letter_ == LetterBefore(end); }

void HiddenPlaces::Recall(Kept kept, const CDocHandle& end) {
  places_ = std::move(kept.places);
  missing_ = std::move(kept.missing);
  letter_.emplace(LetterBefore(end));
}

void HiddenPlaces::OnTakenBack(const std::vector<ParagraphUnit>& strokes, Kind kind, bool is_hidden,
                               const CDocHandle& end) {
  for (const ParagraphUnit& stroke : strokes | std::views::reverse) {
    places_.push_back({stroke.keys, kind, is_hidden});
  }
  letter_.emplace(LetterBefore(end));
}

bool HiddenPlaces::BeginAt(const CDocHandle& end) {
  if (!places_.empty() && !IsAt(end)) {
    // Somebody has typed there: his words have taken the first places.
    const std::optional<int> typed = CountWordsBehind(*letter_, end);
    if (!typed) Leave(0);
    for (int i = 0; i < typed.value_or(0); ++i) TakeNext(true);
  }
  // Words that somebody has erased at the end stood before all that strokes have taken back.
  const std::vector<bool> erased = end.GetDocument().Get<ErasedEnd>().TakeWords(end);
  for (const bool is_hidden : erased | std::views::reverse) {
    places_.push_back({{}, {.has_word = true}, is_hidden});
  }
  return !places_.empty() || !missing_.empty();
}

void HiddenPlaces::EndAt(const CDocHandle& end) {
  if (!places_.empty()) letter_.emplace(LetterBefore(end));
}

bool HiddenPlaces::Take(const std::vector<ParagraphUnit>& strokes, Kind kind) {
  if (kind.begins_sentence) BeginSentence();
  bool is_hidden = false;
  for (const ParagraphUnit& stroke : strokes) {
    const std::optional<bool> own = kind.has_word ? TakeOwn(stroke.keys) : std::nullopt;
    is_hidden |= own ? *own : TakeNext(kind.has_word);
  }
  return is_hidden;
}

void HiddenPlaces::BeginSentence() {
  std::erase_if(missing_, [](const MissingStroke& stroke) { return stroke.is_from_last_sentence; });
  const auto begins = [](const Place& place) { return place.kind.begins_sentence; };
  const auto next = std::find_if(places_.rbegin(), places_.rend(), begins);
  Leave(static_cast<std::size_t>(places_.rend() - next));
  for (MissingStroke& stroke : missing_) stroke.is_from_last_sentence = true;
}

/// Whether a stroke that comes again was hidden; none for others.
std::optional<bool> HiddenPlaces::TakeOwn(const StenoKeys& keys) {
  if (keys.IsEmpty()) return {};
  const auto is_same = [&keys](const auto& stroke) { return stroke.keys == keys; };
  const auto place = std::find_if(places_.rbegin(), places_.rend(), [&](const Place& each) {
    return each.kind.has_word && is_same(each);
  });
  if (place != places_.rend()) {
    const bool is_hidden = place->is_hidden;
    // Places before it were passed over: open words have been left out, but hidden ones may still
    // come in a corrected form.
    const auto own = places_.erase(std::next(place).base());
    places_.erase(
        std::remove_if(own, places_.end(), [](const Place& each) { return !each.is_hidden; }),
        places_.end());
    return is_hidden;
  }
  const auto missing = std::ranges::find_if(missing_, is_same);
  if (missing == missing_.end()) return {};
  missing_.erase(missing);
  return true;
}

bool HiddenPlaces::TakeNext(bool has_word) {
  // Marks that stood before a word needn't come again, and new ones take no word's place.
  while (has_word && !places_.empty() && !places_.back().kind.has_word) places_.pop_back();
  if (places_.empty() || places_.back().kind.has_word != has_word) return false;
  const bool is_hidden = places_.back().is_hidden;
  Leave(places_.size() - 1);
  return is_hidden;
}

void HiddenPlaces::Leave(std::size_t first) {
  for (std::size_t i = first; i < places_.size(); ++i) {
    if (places_[i].is_hidden && places_[i].kind.has_word) missing_.push_back({places_[i].keys});
  }
  places_.resize(first);
}

bool HiddenPlaces::HidesWordAt(const CDocHandle& end) const {
  if (places_.empty()) return false;
  const std::optional<int> typed = CountWordsBehind(*letter_, end);
  if (!typed) return false;
  const bool goes_on = *typed > 0 && end.GetPreviousChar() != u' ';
  int before = goes_on ? *typed - 1 : *typed;
  const auto place = std::find_if(places_.rbegin(), places_.rend(), [&before](const Place& each) {
    return each.kind.has_word && before-- == 0;
  });
  return place != places_.rend() && place->is_hidden;
}

}  // namespace quorvex
