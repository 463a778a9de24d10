// Finds two strokes that were pressed as one.

#include <algorithm>
#include <bit>

#include "core/language/affixes.h"
#include "core/steno/steno_codec.h"
#include "dictionary/dix_doc.h"
#include "dictionary/editing/ai_items.h"
#include "suggest/analysis/untran_analyzer.h"

namespace quorvex {
namespace {

/// The keys of one side of the keyboard, which include the vowels and the asterisk, as a range of
/// bits that can be read as a small number.
struct Side {
  int first_bit;
  int last_bit;

  int shift() const { return StenoKeys::kBits - 1 - last_bit; }
  KeyBits mask() const { return ((KeyBits{1} << (last_bit - first_bit + 1)) - 1) << shift(); }
  unsigned KeysOf(KeyBits stroke) const {
    return static_cast<unsigned>((stroke & mask()) >> shift());
  }
  KeyBits StrokeOf(unsigned keys) const { return KeyBits{keys} << shift(); }
};

constexpr Side kLeft{1, 13};
constexpr Side kRight{9, 23};

KeyBits LastStroke(const DixEntry& entry) {
  return ToBits(KeysAt(entry.key, StrokeCount(entry.key) - 1));
}

void SetLastStroke(DixEntry& entry, KeyBits stroke) {
  entry.key.resize(entry.key.size() - kKeyBytes);
  AppendKeys(entry.key, FromBits(stroke));
}

/// How far apart two sets of keys lie on the keyboard. Two strokes that were pressed as one usually
/// lie far apart.
int Separation(unsigned first, unsigned second) {
  constexpr int kScale = 200;
  const char a[] = {static_cast<char>(first >> 8), static_cast<char>(first)};
  const char b[] = {static_cast<char>(second >> 8), static_cast<char>(second)};
  return UntranAnalyzer::StrokeDistance({a, sizeof a}, {b, sizeof b}, false) * kScale /
         (std::popcount(first) + std::popcount(second) + 1);
}

int ScorePair(const DixEntry& whole, const DixEntry& part, int separation, std::int64_t now) {
  constexpr std::int64_t kScale = 100'000;
  constexpr int kWidestSeparation = 1'500'000;
  constexpr std::int64_t kGranted = 10;
  const std::int64_t uses = std::max(std::min(whole.use_count, part.use_count), 1);
  const std::int64_t age = now - std::clamp<std::int64_t>(whole.created, 0, now) + kGranted;
  return static_cast<int>(kWidestSeparation / separation * kScale /
                          (uses * kScale / age + kGranted));
}

std::string FirstText(const DixEntry& entry) {
  return entry.IsConflict() ? ConflictAlternatives(entry.text).front() : entry.text;
}

/// Whether the text is a single command: "{^ing}" is one, "{^ing}{.}" are two.
bool IsOneCommand(std::string_view text) {
  return text.starts_with('{') && text.find('}') == text.size() - 1;
}

std::string JoinTexts(const std::string& first, const std::string& second) {
  if (first.ends_with("^}") && IsOneCommand(first) && !second.starts_with('{')) {
    std::string prefix = first.substr(1, first.size() - 2);
    const std::size_t lost = std::min<std::size_t>(AttachSuffix(second, prefix), second.size());
    return prefix + second.substr(lost);
  }
  if (first.ends_with('}')) return first + second;
  if (second.starts_with("{^") && IsOneCommand(second) && first.size() > 1) {
    std::string suffix = second.substr(1, second.size() - 2);
    const std::size_t lost = std::min<std::size_t>(AttachSuffix(first, suffix), first.size());
    return first.substr(0, first.size() - lost) + suffix;
  }
  return second.starts_with('{') ? first + second : first + ' ' + second;
}

}  // namespace

/// The strokes of which the last one may be two strokes that were pressed as one.
DixEntry UntranAnalyzer::GetStackedEntry() const {
  DixEntry stacked = entry_;
  if (first_stroke_mode_) stacked.key.resize(kKeyBytes);
  return stacked;
}

void UntranAnalyzer::ScanSplitStrokes(CDixDoc& dictionary) {
  const auto held = dictionary.Lock();
  DixEntry whole = GetStackedEntry();
  DixEntry part = whole;
  part.key.resize(kKeyBytes);
  const KeyBits stroke = LastStroke(whole);
  const auto look_up = [&](DixEntry& probe, KeyBits last, unsigned keys, auto& hits) {
    SetLastStroke(probe, last);
    if (dictionary.store().FindExact(probe) && IsUsableCandidate(probe)) {
      hits.push_back({keys, probe});
    }
  };
  const auto scan = [&](const Side& side, SplitHits& hits) {
    const unsigned all = side.KeysOf(stroke);
    unsigned subset = 0;
    do {
      look_up(whole, (stroke & ~side.mask()) | side.StrokeOf(subset), subset, hits.wholes);
      look_up(part, side.StrokeOf(subset), subset, hits.parts);
      subset = (subset - all) & all;
    } while (subset != 0);
  };
  scan(kRight, right_hits_);
  scan(kLeft, left_hits_);
}

void UntranAnalyzer::CombineSplitStrokes() {
  constexpr int kLeastSeparation = 3000;
  const KeyBits stroke = LastStroke(GetStackedEntry());
  std::multimap<int, std::pair<const DixEntry*, const DixEntry*>> best;
  const auto pair_up = [&](const SplitHits& hits, unsigned all) {
    for (const SplitHit& whole : hits.wholes) {
      for (const SplitHit& part : hits.parts) {
        if ((whole.keys | part.keys) != all) continue;
        const int separation = Separation(whole.keys, part.keys);
        if (separation < kLeastSeparation) continue;
        const int score = ScorePair(whole.entry, part.entry, separation, now_);
        if (best.size() == kMostResults && score >= best.rbegin()->first) continue;
        best.emplace(score, std::pair(&whole.entry, &part.entry));
        if (best.size() > kMostResults) best.erase(std::prev(best.end()));
      }
    }
  };
  pair_up(left_hits_, kLeft.KeysOf(stroke));
  pair_up(right_hits_, kRight.KeysOf(stroke));

  for (const auto& [score, pair] : best) {
    const auto [whole, part] = pair;
    DixEntry candidate = *whole;
    candidate.use_count = std::min(whole->use_count, part->use_count);
    if (!first_stroke_mode_) candidate.key += part->key;
    candidate.text = JoinTexts(FirstText(*whole), FirstText(*part));
    splits_.emplace(score, std::move(candidate));
  }
}

}  // namespace quorvex
