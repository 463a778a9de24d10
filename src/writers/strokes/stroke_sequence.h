#pragma once

#include <cstddef>
#include <string_view>
#include <vector>

#include "core/steno/steno_outline.h"

namespace quorvex {

/// Strokes while the user enters them. There is always one, and one of them is being worked on.
class StrokeSequence {
 public:
  explicit StrokeSequence(const StenoOutline& start = {});

  /// What has been entered. Strokes without keys are left out: no machine writes them.
  StenoOutline GetOutline() const;

  const std::vector<StenoKeys>& strokes() const { return strokes_; }
  std::size_t place() const { return place_; }
  const StenoKeys& current() const { return strokes_[place_]; }
  LayoutId layout() const { return layout_; }
  /// The keys stay down and get the letters of that layout.
  void SetLayout(LayoutId layout) { layout_ = layout; }

  /// Stops at the first and the last stroke.
  void MoveTo(std::ptrdiff_t place);
  void Append();
  void AppendCopyOfLast();
  /// An empty stroke in front of the current one.
  void Insert();
  void Delete();
  /// Puts any number of strokes in the place of the current one.
  void Replace(std::string_view run);
  void SetKeys(const StenoKeys& keys) { strokes_[place_] = keys; }

  /// A letter or digit presses its next free key, "#" the number bar, "!" makes a command stroke,
  /// and after "-" letters are those of the right hand.
  void Type(char character);
  /// Lets go of all keys of the current stroke, or deletes it when it has none.
  void TakeBackStroke();
  /// Lets go of the last key of the last stroke, or deletes that stroke when it has none.
  void TakeBackKey();

 private:
  std::vector<StenoKeys> strokes_;
  LayoutId layout_;
  std::size_t place_ = 0;
  int first_key_ = 0;  ///< typed letters look for their key from here on
};

}  // namespace quorvex
