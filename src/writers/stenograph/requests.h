#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace quorvex::stenograph {

// What is said to a writer of this family over its cable: packets of an action, five numbers and
// perhaps some text, each part with its checksum.

inline constexpr std::uint8_t kListSequence = 1;
inline constexpr std::uint8_t kOpenSequence = 2;
inline constexpr std::uint8_t kCloseSequence = 0;

std::string WakeUp();
/// Lists twenty of the writer's files, from the entry `first` on.
std::string ListFiles(int first, bool realtime);
std::string OpenFile(std::string_view name);
std::string ReadStrokes(std::uint8_t sequence, int first, int count);
std::string CloseFile();
std::string EndRealtime();
std::string EndReading();

}  // namespace quorvex::stenograph
