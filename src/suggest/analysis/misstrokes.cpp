// Finds entries whose keys are nearly the same as those that were written.

#include <algorithm>

#include "core/text/strings.h"
#include "dictionary/dix_doc.h"
#include "dictionary/editing/ai_items.h"
#include "settings/user_set.h"
#include "suggest/analysis/certainty.h"
#include "suggest/analysis/untran_analyzer.h"

namespace quorvex {
namespace {

constexpr int kNeighbours = 25;  ///< rows that are looked at on each side of a place
constexpr int kNearLimit = 1500;
constexpr int kFarLimit = 4000;
constexpr int kLongerEntryLimit = 10000;
constexpr int kMostStrokesMore = 2;

/// The rows of the index where the strokes stand, or would stand if a key or two at their beginning
/// were different. Entries that differ only further on are in nearby rows.
std::vector<int> FindPlaces(DixSortIndex& index, DixEntry probe) {
  constexpr int kLeadingBits = 16;
  constexpr int kLeftBankBits = 8;
  std::vector<int> places;
  const auto note = [&](std::initializer_list<int> flipped) {
    for (const int bit : flipped) BitString::Toggle(probe.key, bit);
    if (const int place = index.Find(probe); place >= 0) places.push_back(place);
    for (const int bit : flipped) BitString::Toggle(probe.key, bit);
  };
  note({});
  std::vector<int> pressed;
  for (int bit = 0; bit < kLeadingBits; ++bit) {
    if (bit < kLeftBankBits && BitString::Test(probe.key, bit)) pressed.push_back(bit);
    note({bit});
  }
  if (pressed.size() >= 3) {
    note({pressed[0], pressed[1]});
    note({pressed[0], pressed[2]});
    note({pressed[1], pressed[2]});
  }
  std::ranges::sort(places);
  return places;
}

/// Visits the rows around all places, each row once, until the visitor returns false.
template <typename Visit>
void WalkAround(DixSortIndex& index, const std::vector<int>& places, Visit visit) {
  DixEntry near;
  int row = 0;
  for (const int place : places) {
    const int first = std::max(place - kNeighbours, 0);
    for (row = std::max(row, first); row < first + 2 * kNeighbours; ++row) {
      if (index.GetEntryAt(row, near) != DixResult::kDone || !visit(near)) return;
    }
  }
}

/// Visits all entries that differ from the first strokes in a single key. WalkAround misses some of
/// them: in a large dictionary hundreds of entries begin with the same keys, so an entry with a
/// wrong key further on may be many rows away.
template <typename Visit>
void VisitOneKeyVariants(CDixDoc& dictionary, const DixEntry& written, int strokes, Visit visit) {
  constexpr int kNumberBar = 1;
  const int last_key = kNumberBar + GetLayoutInfo(written.GetLayout()).key_count;
  DixEntry probe = written;
  probe.key.resize(strokes * kKeyBytes);
  for (int stroke = 0; stroke < strokes; ++stroke) {
    for (int key = kNumberBar; key <= last_key; ++key) {
      const int bit = stroke * StenoKeys::kBits + key;
      BitString::Toggle(probe.key, bit);
      if (dictionary.store().FindExact(probe)) visit(probe);
      BitString::Toggle(probe.key, bit);
    }
  }
}

}  // namespace

void UntranAnalyzer::CheckMisstrokes(CDixDoc& dictionary) {
  const auto held = dictionary.Lock();
  std::vector<std::string> taken;
  DixSortIndex& index = dictionary.GetIndex();
  WalkAround(index, FindPlaces(index, entry_), [&](const DixEntry& near) {
    WeighMisstroke(near, taken);
    return !longer_entry_possible_;
  });
  const int most = std::min(strokes(), kWindow);
  for (int count = min_strokes_; count <= most && !longer_entry_possible_; ++count) {
    VisitOneKeyVariants(dictionary, entry_, count,
                        [&](const DixEntry& near) { WeighMisstroke(near, taken); });
  }
}

void UntranAnalyzer::WeighMisstroke(const DixEntry& near, std::vector<std::string>& taken) {
  const int count = static_cast<int>(StrokeCount(near.key));
  if (near.KeyFlags() != entry_.KeyFlags() || near.IsRedirect() || count < min_strokes_) return;
  if (count > strokes() + (strict_mode_ ? 0 : kMostStrokesMore)) {
    longer_entry_possible_ |= pending_allowed_ && strokes() < kWindow &&
                              StrokeDistance(near.key, entry_.key, true) <= kLongerEntryLimit;
    return;
  }
  const int distance = StrokeDistance(near.key, entry_.key, strict_mode_);
  const bool must_be_near = strict_mode_ && !first_stroke_mode_ && count > 1;
  if (distance > (must_be_near ? kNearLimit : kFarLimit)) return;
  if (std::ranges::find(taken, near.key) != taken.end()) return;
  taken.push_back(near.key);
  AddMisstroke(near, distance);
}

void UntranAnalyzer::AddMisstroke(DixEntry candidate, int distance) {
  if (candidate.IsConflict()) {
    candidate.text = resolve_conflict ? resolve_conflict(candidate, context_before_, context_after_)
                                      : ConflictAlternatives(candidate.text).front();
  }
  if (candidate.text.empty() || (strict_mode_ && !IsUsableCandidate(candidate))) return;
  const int certainty = CertaintyScore(candidate.use_count, now_, candidate.created);
  int score = distance * kFullCertainty / (certainty + kFullCertainty);
  if (strict_mode_) {
    score = ScaleForStrokeCount(score, static_cast<int>(StrokeCount(candidate.key)));
  }
  if (listing_mode) candidate.text += " [" + DixEntryStenoText(candidate) + "]";
  misstrokes_.emplace(score, std::move(candidate));
}

}  // namespace quorvex
