#include "writers/notes/tape_text.h"

#include <algorithm>

#include "core/steno/steno_codec.h"

namespace quorvex {
namespace {

constexpr int kFirstKeyBit = 2;

bool FitsOnTape(const StenoStroke& stroke) {
  const int columns = FindKeyedLayout(stroke.layout).layout().columns;
  const KeyBits beyond = BitOf(kFirstKeyBit + columns - 1) - 1;
  return !stroke.keys.IsCommand() && (ToBits(stroke.keys) & beyond) == 0;
}

/// Puts a hyphen into an empty centre, behind which keys are the right hand's. The blanks will go,
/// and then nothing else would tell it.
void MarkEmptyCentre(std::string& tape, const StenoLayout& layout) {
  const auto centre = static_cast<std::size_t>(layout.first_centre);
  if (tape.size() <= centre) return;
  const std::size_t next = tape.find_first_not_of(' ', centre);
  const bool is_empty_stroke =
      std::ssize(tape) == layout.columns && tape == std::string(tape.size(), ' ');
  const bool has_right_hand =
      next != std::string::npos && next > static_cast<std::size_t>(layout.last_centre);
  if (has_right_hand || is_empty_stroke) tape[centre] = '-';
}

}  // namespace

std::string ToTapeLine(const StenoStroke& stroke) {
  std::string line = StrokeToStenoText(stroke, StenoForm::kTape);
  if (stroke.layout == kTextLayout || FitsOnTape(stroke)) return line;
  const std::string compact = StrokeToStenoText(stroke);
  return line.assign(line.size(), ' ').replace(0, compact.size(), compact);
}

std::string KeysFromTapeLine(std::string_view line, LayoutId layout) {
  if (layout == kTextLayout) return StenoTextToKeys(line, layout);
  const StenoLayout& keys = FindKeyedLayout(layout).layout();
  std::string tape(line.substr(0, std::max<std::size_t>(keys.columns, line.find(' '))));
  MarkEmptyCentre(tape, keys);
  std::erase(tape, ' ');
  return StenoTextToKeys(tape, layout);
}

}  // namespace quorvex
