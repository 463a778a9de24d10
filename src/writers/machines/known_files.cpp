#include "writers/machines/known_files.h"

#include <algorithm>
#include <functional>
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

std::optional<bool> HasPlace(const WriterPlace& place, const KeptStrokes& read) {
  constexpr int kAttempts = 3;
  const int count = static_cast<int>(place.last_strokes.size());
  if (count == 0) return true;
  // One short answer may have been cut; a file that is short stays so.
  for (int attempt = 0; attempt < kAttempts; ++attempt) {
    const auto strokes = read(place.next_stroke - count, count);
    if (!strokes) return std::nullopt;
    if (AreSame(*strokes, place.last_strokes)) return true;
  }
  return false;
}

}  // namespace

void KnownFiles::Add(const std::vector<StenoKeys>& strokes) {
  last_strokes_.insert(last_strokes_.end(), strokes.begin(), strokes.end());
  const std::ptrdiff_t too_many = std::ssize(last_strokes_) - kStrokesRemembered;
  if (too_many > 0) last_strokes_.erase(last_strokes_.begin(), last_strokes_.begin() + too_many);
}

std::optional<bool> KnownFiles::IsSame(std::int64_t next, const KeptStrokes& read) const {
  return HasPlace({.next_stroke = next, .last_strokes = last_strokes_}, read);
}

std::optional<WriterPlace> KnownFiles::FindLeft(const KeptStrokes& read) const {
  for (const WriterPlace& place : std::views::reverse(left_files_)) {
    const std::optional<bool> is_there = HasPlace(place, read);
    if (!is_there) return std::nullopt;
    if (*is_there) return place;
  }
  return WriterPlace();
}

void KnownFiles::Change(std::int64_t next, WriterPlace to) {
  Remember({.next_stroke = next, .last_strokes = std::move(last_strokes_)});
  last_strokes_ = std::move(to.last_strokes);
}

void KnownFiles::Remember(WriterPlace left) {
  // Fewer strokes may begin another file as well, and what was passed over then would be lost.
  constexpr int kEnough = 4;
  left.others.clear();
  if (std::ssize(left.last_strokes) >= kEnough) left_files_.push_back(std::move(left));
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
