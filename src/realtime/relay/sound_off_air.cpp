#include "realtime/relay/sound_off_air.h"

#include <algorithm>
#include <sstream>
#include <string_view>

#include "core/files/paths.h"
#include "core/text/strings.h"
#include "settings/user_set.h"

namespace quorvex {
namespace {

using namespace std::chrono_literals;

/// So long after it was heard, sound is in the file.
constexpr auto kWritingTime = 500ms;
/// The head of the file has to stay as it is. It takes along a tenth of a second at most.
constexpr std::uint64_t kHeadSize = 1024;
constexpr std::ptrdiff_t kMostParts = 500;

constexpr std::string_view kSection = "Sound Off The Record";
constexpr std::string_view kParts = "Parts";
constexpr char kNextPart = '\t';
constexpr std::string_view kAllReceivers = "*";

std::uint64_t SizeOf(const std::filesystem::path& file) {
  std::error_code error;
  const auto size = std::filesystem::file_size(file, error);
  return error ? 0 : size;
}

}  // namespace

void SoundOffAir::Follow(const std::string& receiver, const std::filesystem::path& recording,
                         bool is_off, Time now) {
  if (recording.empty()) return;
  if (!std::exchange(is_loaded_, true)) Load();
  if (std::exchange(recording_, recording) != recording) ForgetDeleted(recording);
  bool is_known = false;
  bool has_changed = false;
  for (Part& part : parts_) {
    if (part.end != kOpen || part.receiver != receiver) continue;
    if (is_off && part.recording == recording) {
      part.switched_on.reset();
      is_known = true;
    } else if (!part.switched_on) {
      part.switched_on = now;
    } else if (now - *part.switched_on >= kWritingTime) {
      part.end = SizeOf(part.recording);
      has_changed = true;
    }
  }
  if (is_off && !is_known) {
    parts_.push_back({receiver, recording, std::max(SizeOf(recording), kHeadSize)});
    has_changed = true;
  }
  if (has_changed) Keep();
}

void SoundOffAir::Silence(const std::string& receiver, const std::filesystem::path& recording,
                          std::uint64_t begin, std::span<char> sound, char silence) const {
  const std::uint64_t end = begin + sound.size();
  for (const Part& part : parts_) {
    const bool is_for_it = part.receiver.empty() || part.receiver == receiver;
    const std::uint64_t first = std::max(begin, part.begin), last = std::min(end, part.end);
    if (!is_for_it || part.recording != recording || first >= last) continue;
    std::ranges::fill(sound.subspan(first - begin, last - first), silence);
  }
}

/// A recording that is shorter than it was is another one of that name.
void SoundOffAir::ForgetDeleted(const std::filesystem::path& recording) {
  const std::uint64_t size = std::max(SizeOf(recording), kHeadSize);
  std::erase_if(parts_, [&](const Part& part) {
    return part.recording == recording && (part.end == kOpen ? part.begin : part.end) > size;
  });
}

void SoundOffAir::Load() {
  const std::string text = GetUserSet().profile.ReadText(kSection, kParts);
  for (const std::string& line : SplitString(text, kNextPart)) {
    std::istringstream fields(line);
    Part part;
    std::string path;
    if (!(fields >> part.begin >> part.end >> part.receiver) ||
        !std::getline(fields >> std::ws, path))
      continue;
    if (part.receiver == kAllReceivers) part.receiver.clear();
    part.recording = StoredPath(path);
    parts_.push_back(std::move(part));
  }
}

void SoundOffAir::Keep() const {
  std::string text;
  for (const Part& part : std::span(parts_).last(std::min(std::ssize(parts_), kMostParts))) {
    if (!text.empty()) text += kNextPart;
    text += std::to_string(part.begin) + ' ' + std::to_string(part.end) + ' ';
    text += part.receiver.empty() ? kAllReceivers : part.receiver;
    text += ' ' + PathText(part.recording);
  }
  // A failure matters only if the program dies today, and everybody knows of a full disk by then.
  static_cast<void>(GetUserSet().profile.WriteText(kSection, kParts, text));
}

}  // namespace quorvex
