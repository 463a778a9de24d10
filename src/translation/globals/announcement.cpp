#include "translation/globals/announcement.h"

#include <algorithm>

#include "core/text/chars.h"
#include "document/model/text_codes.h"
#include "realtime/outputs.h"

namespace quorvex {

void AnnounceGlobal(RealtimeOutputs& outputs, std::string old_text, std::string_view new_text,
                    const std::vector<Stretch>& places) {
  constexpr std::size_t kShortest = 5;
  constexpr std::size_t kMostGrowth = 10;
  constexpr std::size_t kLongest = 255;  // a byte tells the length
  std::erase_if(old_text, [](char c) { return c == ' ' || c == kStrokesCode; });
  const bool looks_like_steno =
      !std::ranges::all_of(old_text, [](char c) { return IsLowerLetter(c); });
  const bool has_command =
      old_text.find('{') != old_text.npos || new_text.find('{') != new_text.npos;
  if (!looks_like_steno || has_command || old_text.size() < kShortest ||
      old_text.size() + kMostGrowth > kLongest ||
      new_text.size() >= old_text.size() + kMostGrowth) {
    return;
  }
  outputs.BroadcastRecord(static_cast<char>(old_text.size()) + old_text +
                              static_cast<char>(new_text.size()) + std::string(new_text),
                          OutputEvent::kNewEntry, places);
}

}  // namespace quorvex
