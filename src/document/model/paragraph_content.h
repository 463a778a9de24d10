#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "core/steno/steno.h"
#include "document/model/air_marks.h"

namespace quorvex {

/// One stroke of a paragraph. Sessions hash and send these 16 bytes as they are.
struct ParagraphUnit {
  std::uint8_t mark =
      0;  ///< 0: counted by the text; 1: deleted by a delete stroke; 2: deleted by a command
  LayoutId layout = kStandardLayout;
  StenoKeys keys;
  StrokeTime time;
  std::int32_t milliseconds = 0;  ///< position in the recording, or elapsed time

  ParagraphUnit() = default;
  explicit ParagraphUnit(const TimedStroke& stroke)
      : mark(stroke.stroke.flags),
        layout(stroke.stroke.layout),
        keys(stroke.stroke.keys),
        time(stroke.time),
        milliseconds(stroke.milliseconds) {}
  TimedStroke ToStroke() const { return {{mark, layout, keys}, time, milliseconds}; }

  bool IsCounted() const { return mark == 0; }
  bool operator==(const ParagraphUnit&) const = default;
};
static_assert(sizeof(ParagraphUnit) == 16);

struct ParagraphTime {
  StrokeTime time;
  std::int32_t elapsed = 0;  ///< in milliseconds

  bool operator==(const ParagraphTime&) const = default;
};

struct ParagraphAttributes {
  ParagraphTime time;
  int strokes = 0;  ///< used by the text in front of the first strokes code
  int format = 0;   ///< for a print command its PrintCommandId
  int label = 0;    ///< of a print command its argument
  int font = 0;     ///< 0: the format's own
  int label_font = 0;
  std::uint16_t spacing = 0;  ///< 0 counts as 1
  std::uint16_t print_command = 0;

  bool operator==(const ParagraphAttributes&) const = default;
};

/// Everything that belongs to a paragraph, as a value. Files, snapshots and undo keep paragraphs in
/// this form.
struct ParagraphContent {
  int id = 0;
  ParagraphAttributes attributes;
  std::u16string text;
  std::vector<ParagraphUnit> units;
  AirMarks air = {};  ///< not compared

  bool operator==(const ParagraphContent& other) const {
    return id == other.id && attributes == other.attributes && text == other.text &&
           units == other.units;
  }
};

}  // namespace quorvex
