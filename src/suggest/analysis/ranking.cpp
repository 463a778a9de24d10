// Decides whether a candidate is likelier than the translation that the strokes have.

#include <algorithm>

#include "core/files/paths.h"
#include "core/text/chars.h"
#include "core/text/strings.h"
#include "dictionary/dix_doc.h"
#include "settings/user_set.h"
#include "suggest/analysis/certainty.h"
#include "suggest/analysis/untran_analyzer.h"

namespace quorvex {
namespace {

constexpr std::int64_t kOne = 65536;
constexpr int kMostListed = 10;

/// Divides a score by its weight. Low scores are better, so a greater weight makes a score better.
int Weigh(std::int64_t score, std::int64_t weight) {
  constexpr std::int64_t kLeastWeight = 4096;
  return static_cast<int>(score * kOne / (std::max<std::int64_t>(weight, 0) + kLeastWeight));
}

int WeightOfSyllables(std::size_t strokes) {
  if (strokes <= 2) return 3000;
  return strokes == 3 ? 45'000 : strokes == 4 ? 90'000 : 100'000;
}

/// The score up to which a candidate for so many strokes may replace their present translation. The
/// more doubtful that translation is, the higher it is.
std::int64_t DoubtOfTranslation(std::span<const int> stroke_scores, std::size_t strokes) {
  constexpr std::int64_t kOfUntranslate = 1'000'000;
  constexpr std::int64_t kOfUntrusted = 4068;
  constexpr std::int64_t kTrustScale = 103'219;
  constexpr std::int64_t kEachWeight = 5424;
  constexpr std::int64_t kWorstWeight = 4015;
  std::int64_t sum = 0;
  std::int64_t worst = 0;
  for (const int score : stroke_scores.first(std::min(strokes, stroke_scores.size()))) {
    const std::int64_t doubt =
        score < 0 ? kOfUntranslate : kOfUntrusted * kOne / (score * kTrustScale + kOne);
    sum += doubt;
    worst = std::max(worst, doubt);
  }
  return (worst * kWorstWeight + sum * kEachWeight) /
         (kWorstWeight + static_cast<std::int64_t>(strokes) * kEachWeight);
}

/// Whether the dictionary has automatic briefs, which were only suggested to the reporter. Strokes
/// can't have been meant for one of those.
bool HoldsAutoBriefs(const CDixDoc& dictionary) {
  return ToUpperCase(PathText(dictionary.GetPathName().filename())).find("AUTOBRIEF") !=
         std::string::npos;
}

DixEntry Annotated(DixEntry candidate, std::string_view kind, int score) {
  candidate.text += " (" + std::string(kind) + ", " + IntToString(score) + ")";
  return candidate;
}

}  // namespace

int UntranAnalyzer::BuildUntranSuggestions(int min_strokes, bool& pending,
                                           std::span<const int> stroke_scores) {
  Begin();
  if (entry_.key.empty()) return 0;
  strict_mode_ = true;
  min_strokes_ = std::max(min_strokes, 1);
  pending_allowed_ = pending;
  guesses_spelling = false;
  for (CDixDoc* const dictionary : dictionaries_) {
    if (!longer_entry_possible_ && !HoldsAutoBriefs(*dictionary)) CheckMisstrokes(*dictionary);
  }
  if (!longer_entry_possible_) CheckPhonetics();
  pending = longer_entry_possible_;
  if (pending) return 0;

  RankMisstrokes();
  RankPhonetics(stroke_scores);
  if (results_.empty()) return 0;
  const auto& [score, best] = *results_.begin();
  const std::size_t covered = StrokeCount(best.key);
  return DoubtOfTranslation(stroke_scores, covered) < score ? 0 : static_cast<int>(covered);
}

void UntranAnalyzer::RankMisstrokes() {
  AddToResults(misstrokes_, "Mis", [this](int score, const DixEntry& candidate) {
    const std::int64_t certainty = CertaintyScore(candidate.use_count, now_, candidate.created);
    return Weigh(score, certainty * user_.settings.translation.misstroke_weight);
  });
}

void UntranAnalyzer::RankPhonetics(std::span<const int> stroke_scores) {
  constexpr std::size_t kFewStrokes = 2;
  constexpr int kFewKeys = 10;
  if (phonetics_.empty()) return;
  // A short word sounds like many others, so it is only considered when one of its strokes has no
  // translation.
  const std::string& keys = phonetics_.begin()->second.key;
  const auto first_scores = stroke_scores.first(std::min(kFewStrokes, stroke_scores.size()));
  if (StrokeCount(keys) <= kFewStrokes && BitString::CountSetBits(keys) < kFewKeys &&
      std::ranges::count(first_scores, kUntranslatedScore) == 0) {
    return;
  }
  AddToResults(phonetics_, "Pho", [this](int score, const DixEntry& candidate) {
    return Weigh(Weigh(score, user_.settings.translation.phonetics_weight),
                 WeightOfSyllables(StrokeCount(candidate.key)));
  });
}

/// Adds the best candidate of a kind to the results, or the best ten for a list. Weights may change
/// the order, but a translation only considers the first candidate, so a list keeps that one first,
/// too.
void UntranAnalyzer::AddToResults(
    const Candidates& candidates, std::string_view kind,
    const std::function<int(int score, const DixEntry& candidate)>& weigh) {
  int room = listing_mode ? kMostListed : 1;
  int best = 0;
  for (const auto& [score, candidate] : candidates) {
    if (room-- == 0) break;
    const int weighted = std::max(weigh(score, candidate), best);
    if (best == 0) best = weighted;
    results_.emplace(weighted, listing_mode ? Annotated(candidate, kind, weighted) : candidate);
  }
}

}  // namespace quorvex
