#include "writers/machines/palantype.h"

#include <algorithm>
#include <utility>

#include "core/text/strings.h"
#include "writers/machines/wire_values.h"

namespace quorvex {
namespace {

using namespace std::chrono_literals;
using namespace wire;

constexpr std::string_view kStart = "\x81\x91\x90\x93\xAA";
constexpr std::uint8_t kPoll = 0x80;
constexpr std::uint8_t kLeastOuterByte = 0x10;  ///< of a frame; lower ones stand between frames
constexpr std::size_t kFrameSize = 4;
constexpr std::size_t kLongestText = 256;

constexpr char kPlainStroke = 0x02;
constexpr char kNumberStroke = 0x08;

StenoKeys FrameKeys(std::string_view frame) {
  const auto turned = [&](std::size_t place) {
    return unsigned{ReverseBits(~ByteAt(frame, place))};
  };
  const unsigned d = turned(0), g = turned(1), h = turned(2), e = turned(3);
  return Keys((d & 0x40) >> 1 | (d & 0x80) >> 3 | (d & 0x38) >> 2 | ((d & 0x06) != 0),
              d << 7 | g >> 1, g << 7 | (h & 0xC0) >> 1 | ((h & 0x30) != 0) << 4 | (h & 0x0F),
              (e & ~0x06) | (e & 0x02) << 1 | (e & 0x04) >> 1);
}

/// The strokes that a marker's text stands for, as steno text.
std::vector<std::string> StrokeTexts(char marker, std::string text) {
  std::ranges::replace(text, '/', '-');
  if (marker == kPlainStroke) return {text};
  ReplaceAll(text, ",000,000", "m");
  ReplaceAll(text, ",000", "t");
  std::vector<std::string> texts;
  for (const char figure : text) texts.emplace_back(1, figure);
  return texts;
}

}  // namespace

bool CWriterPT::BeginRealtime() {
  SendSlowly(kStart, 500ms);
  if (Await(0ms)) DiscardUntilQuiet(1s);
  return true;
}

/// Asks for a stroke, and at once for the next when there was one.
void CWriterPT::Listen() {
  if (!Await(10ms)) SendByte(kPoll);
  const Deadline next_poll = After(200ms);
  while (AwaitBefore(next_poll)) {
    if (AddByte(*AwaitByte(0ms))) return;
  }
}

bool CWriterPT::AddByte(std::uint8_t byte) {
  const bool is_outer = frame_.empty() || frame_.size() == kFrameSize - 1;
  if (is_outer && byte < kLeastOuterByte) {
    is_in_step_ = true;
    frame_.clear();
  } else if (is_in_step_) {
    frame_ += static_cast<char>(byte);
  }
  if (frame_.size() < kFrameSize) return false;
  AddStroke(FrameKeys(std::exchange(frame_, {})));
  return true;
}

std::vector<PalantypeStoredNotes::Stroke> PalantypeStoredNotes::Decode(const std::filesystem::path&,
                                                                       std::string_view content) {
  std::vector<Stroke> strokes;
  for (std::size_t at = 0; at < content.size();) {
    const char marker = content[at++] & 0x7F;
    if (marker != kPlainStroke && marker != kNumberStroke) continue;
    std::string characters;
    while (ByteAt(content, at) & 0x70) characters += static_cast<char>(content[at++] & 0x7F);
    for (const std::string& text : StrokeTexts(marker, characters)) {
      const std::string run = StenoTextToKeys(text, options_.layout);
      if (run.empty()) continue;
      strokes.push_back({Keys(ByteAt(run, 0), ByteAt(run, 1), ByteAt(run, 2), ByteAt(run, 3))});
    }
  }
  return strokes;
}

void CWriterPS::Listen() {
  if (!Await(0ms)) Send("C");
  const Deadline next_poll = After(100ms);
  while (AwaitBefore(next_poll)) {
    const char character = static_cast<char>(*AwaitByte(0ms));
    if (character == ' ') {
      const std::string run = StenoTextToKeys(std::exchange(text_, {}), options_.layout);
      for (std::size_t i = 0; i < StrokeCount(run); ++i) AddStroke(KeysAt(run, i));
      if (!run.empty()) return;
    } else if (text_.size() < kLongestText) {
      text_ += character == '/' ? '-' : character;
    }
  }
}

}  // namespace quorvex
