#include "writers/strokes/stroke_sequence.h"

#include <algorithm>
#include <string>

#include "core/steno/stroke_typing.h"

namespace quorvex {
namespace {

constexpr int kCommandBit = 0;

/// The keys without the last one. That is taken off the text, so that the number bar goes with the
/// last digit.
StenoKeys WithoutLastKey(const StenoKeys& keys, LayoutId layout) {
  std::string text = StrokeText(layout, keys);
  const bool is_code = text.starts_with('M');  // a command, or keys that have no letters
  if (is_code) return {};
  if (text.ends_with('-')) text.pop_back();
  if (!text.empty()) text.pop_back();
  return KeysAt(EncodeStenoText(layout, text), 0);
}

}  // namespace

StrokeSequence::StrokeSequence(const StenoOutline& start) : strokes_(1), layout_(start.layout) {
  Replace(start.keys);
}

StenoOutline StrokeSequence::GetOutline() const {
  StenoOutline outline{layout_, {}};
  for (const StenoKeys& keys : strokes_) {
    if (!keys.IsEmpty()) AppendKeys(outline.keys, keys);
  }
  return outline;
}

void StrokeSequence::MoveTo(std::ptrdiff_t place) {
  place_ = static_cast<std::size_t>(std::clamp<std::ptrdiff_t>(place, 0, std::ssize(strokes_) - 1));
  first_key_ = 0;
}

void StrokeSequence::Append() {
  strokes_.emplace_back();
  MoveTo(std::ssize(strokes_) - 1);
}

void StrokeSequence::AppendCopyOfLast() {
  const StenoKeys last = strokes_.back();
  Append();
  SetKeys(last);
}

void StrokeSequence::Insert() { Replace(KeyBytes({}) + KeyBytes(current())); }

void StrokeSequence::Delete() { Replace({}); }

void StrokeSequence::Replace(std::string_view run) {
  const auto place = static_cast<std::ptrdiff_t>(place_);
  auto at = strokes_.erase(strokes_.begin() + place);
  for (std::size_t i = 0; i < StrokeCount(run); ++i) at = strokes_.insert(at, KeysAt(run, i)) + 1;
  if (strokes_.empty()) strokes_.emplace_back();
  MoveTo(place);
}

void StrokeSequence::Type(char character) {
  StenoKeys& keys = strokes_[place_];
  switch (character) {
    case '!':
      return keys.Set(kCommandBit);
    case '#':
      return keys.Set(StenoKeys::kNumberBar);
    case '-':
      first_key_ = GetLayoutInfo(layout_).first_centre_key;
      return;
    default:
      // "+" needs no Shift.
      TypeIntoStroke(keys, character == '=' ? '+' : character, layout_, first_key_);
  }
}

void StrokeSequence::TakeBackStroke() { Replace(current().IsEmpty() ? "" : KeyBytes({})); }

void StrokeSequence::TakeBackKey() {
  MoveTo(std::ssize(strokes_) - 1);
  Replace(current().IsEmpty() ? "" : KeyBytes(WithoutLastKey(current(), layout_)));
}

}  // namespace quorvex
