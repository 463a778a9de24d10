#include "writers/machines/known_files.h"

#include <algorithm>
#include <functional>
#include <limits>
#include <numeric>
#include <ranges>
#include <utility>

#include "core/time/clock.h"

namespace quorvex {
namespace {

/// Places of earlier sessions come from the notes, where rules may have changed some strokes.
bool AreSame(const std::vector<StenoKeys>& kept, const std::vector<StenoKeys>& remembered) {
  if (kept.size() != remembered.size()) return false;
  const int differences = std::inner_product(kept.begin(), kept.end(), remembered.begin(), 0,
                                             std::plus<>(), std::not_equal_to<>());
  return differences <= std::ssize(kept) / 8;
}

/// Reads `count` strokes before number `next`, fewer when the file ends there.
std::optional<std::vector<StenoKeys>> ReadBefore(std::int64_t next, std::int64_t count,
                                                 const KeptStrokes& read) {
  // One short answer may have been cut; a file that is short stays so.
  constexpr int kAttempts = 3;
  std::optional<std::vector<StenoKeys>> strokes;
  for (int attempt = 0; attempt < kAttempts; ++attempt) {
    strokes = read(next - count, static_cast<int>(count));
    if (!strokes || std::ssize(*strokes) == count) break;
  }
  return strokes;
}

}  // namespace

void KnownFiles::Add(const std::vector<StenoKeys>& strokes) {
  last_strokes_.insert(last_strokes_.end(), strokes.begin(), strokes.end());
  const std::ptrdiff_t too_many = std::ssize(last_strokes_) - kStrokesRemembered;
  if (too_many > 0) last_strokes_.erase(last_strokes_.begin(), last_strokes_.begin() + too_many);
}

void KnownFiles::LookBack(std::int64_t next, const KeptStrokes& read) {
  const std::int64_t count = std::min<std::int64_t>(next, kStrokesRemembered);
  const auto strokes = count > 0 ? ReadBefore(next, count, read) : std::nullopt;
  last_strokes_.clear();
  if (strokes && std::ssize(*strokes) == count) last_strokes_ = *strokes;
}

std::optional<bool> KnownFiles::IsSame(std::int64_t next, const KeptStrokes& read) const {
  if (last_strokes_.empty()) return true;
  const auto strokes = ReadBefore(next, std::ssize(last_strokes_), read);
  return strokes ? std::optional(AreSame(*strokes, last_strokes_)) : std::nullopt;
}

std::optional<WriterPlace> KnownFiles::FindLeft(const KeptStrokes& read) const {
  std::int64_t too_far = std::numeric_limits<std::int64_t>::max();  // for this file
  for (const WriterPlace& place : std::views::reverse(left_files_)) {
    if (place.next_stroke >= too_far) continue;
    const auto strokes = ReadBefore(place.next_stroke, std::ssize(place.last_strokes), read);
    if (!strokes) return std::nullopt;
    if (AreSame(*strokes, place.last_strokes)) return place;
    if (strokes->size() < place.last_strokes.size()) too_far = place.next_stroke;
  }
  return WriterPlace();
}

void KnownFiles::Change(WriterPlace from, WriterPlace to) {
  std::erase_if(left_files_, [&](const WriterPlace& left) {
    return left.next_stroke == to.next_stroke && left.last_strokes == to.last_strokes;
  });
  Remember(std::move(from));
  last_strokes_ = std::move(to.last_strokes);
}

void KnownFiles::Remember(WriterPlace left) {
  // Fewer strokes may begin another file as well, and what was passed over then would be lost.
  constexpr int kEnough = 4;
  constexpr std::ptrdiff_t kMostFiles = 8;
  left.others.clear();
  if (std::ssize(left.last_strokes) < kEnough) return;
  left_files_.push_back(std::move(left));
  if (std::ssize(left_files_) > kMostFiles) left_files_.erase(left_files_.begin());
}

void KnownFiles::MarkHeard() {
  heard_ = Clock::Get().Steady();
  heard_at_ = GetUnixTime();
}

std::chrono::steady_clock::duration KnownFiles::GetUnheardTime() const {
  constexpr std::chrono::steady_clock::duration kLongest = std::chrono::hours(24);
  const std::chrono::seconds by_clock(GetUnixTime() - heard_at_);
  return std::min(kLongest, std::max<std::chrono::steady_clock::duration>(
                                Clock::Get().Steady() - heard_, by_clock));
}

}  // namespace quorvex
