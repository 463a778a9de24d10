#include "suggest/analysis/untran_analyzer.h"

#include <algorithm>
#include <array>
#include <limits>

#include "core/time/clock.h"
#include "document/job/job_dictionaries.h"
#include "settings/user_set.h"
#include "suggest/analysis/certainty.h"

namespace quorvex {

UntranAnalyzer::UntranAnalyzer(const CUserSet& user, Speller& speller, CDixDoc* main_dictionary)
    : user_(user), speller_(speller), main_dictionary_(main_dictionary) {
  if (main_dictionary) AddDictionary(*main_dictionary);
}

void UntranAnalyzer::SetEntry(const DixEntry& entry) {
  entry_ = {.key = entry.key.substr(0, StrokeCount(entry.key) * kKeyBytes)};
  if (entry.IsTextKey()) entry_.key.clear();
  entry_.SetLayout(entry.GetLayout());
}

void UntranAnalyzer::SetDocument(CEngDoc& document, unsigned flags) {
  constexpr int kJobDictionaries = 10;
  for (int i = 0; i < kJobDictionaries; ++i) {
    if (CDixDoc* const dictionary = OpenJobDictionary(document, i, flags)) {
      AddDictionary(*dictionary);
    }
  }
}

void UntranAnalyzer::SetContext(int before, int after) {
  context_before_ = before;
  context_after_ = after;
}

void UntranAnalyzer::Begin() {
  now_ = GetUnixTime();
  longer_entry_possible_ = false;
  left_hits_ = right_hits_ = {};
  for (Candidates* each : {&misstrokes_, &splits_, &phonetics_, &results_}) each->clear();
}

void UntranAnalyzer::Analyze(int kinds, int min_strokes) {
  Begin();
  if (entry_.key.empty()) return;
  strict_mode_ = first_stroke_mode_ = min_strokes != 0;
  min_strokes_ = min_strokes != 0 ? min_strokes : strokes();
  const bool splits = (kinds & kSplitStrokes) && (!first_stroke_mode_ || min_strokes == 1);
  for (CDixDoc* const dictionary : dictionaries_) {
    if (kinds & kMisstrokes) CheckMisstrokes(*dictionary);
    if (splits) ScanSplitStrokes(*dictionary);
  }
  if (splits) CombineSplitStrokes();
  if (kinds & kPhonetics) CheckPhonetics();
  MergeCandidates();
}

/// Fills the results from all kinds. While there are too many, the kinds give up a candidate in
/// turn, so that none of them crowds the others out.
void UntranAnalyzer::MergeCandidates() {
  constexpr std::size_t kAlwaysKept = 2;
  std::size_t splits = std::min(splits_.size(), kMostResults);
  std::size_t misstrokes = std::min(misstrokes_.size(), kMostResults);
  std::size_t phonetics = std::min(phonetics_.size(), kMostResults);
  const std::array turns = {&splits, &misstrokes, &phonetics};
  for (std::size_t turn = 0; splits + misstrokes + phonetics > kMostResults; ++turn) {
    std::size_t& count = *turns[turn % turns.size()];
    if (count > kAlwaysKept) --count;
  }
  const auto take = [this](const Candidates& from, std::size_t count) {
    results_.insert(from.begin(), std::next(from.begin(), static_cast<std::ptrdiff_t>(count)));
  };
  take(misstrokes_, misstrokes);
  take(splits_, splits);
  take(phonetics_, phonetics);
}

bool UntranAnalyzer::IsUsableCandidate(const DixEntry& hit) const {
  return !hit.text.empty() && !hit.IsRedirect() && !user_.MatchStringPatterns(hit.text);
}

int UntranAnalyzer::ChooseBest(int max_count, std::vector<std::string>& texts,
                               bool redirect_form) const {
  texts.clear();
  int best = std::numeric_limits<int>::max();
  for (const auto& [score, candidate] : results_) {
    if (std::ssize(texts) >= max_count) break;
    best = std::min(best, score);
    std::string text = candidate.text;
    if (redirect_form) text = "{=" + DixEntryStenoText(candidate) + "} (" + text + ")";
    if (std::ranges::find(texts, text) == texts.end()) texts.push_back(std::move(text));
  }
  return best;
}

const DixEntry& UntranAnalyzer::GetCandidate(int index) const {
  static const DixEntry kNone;
  if (results_.empty()) return kNone;
  return std::next(results_.begin(), index >= 0 && index < GetCandidateCount() ? index : 0)->second;
}

int UntranAnalyzer::ScaleForStrokeCount(int score, int strokes) const {
  if (strokes == 1) return score;
  if (strokes == 2) return 3 * score / 4;
  if (first_stroke_mode_) return score / 20;
  return score / (strokes == 3 ? 3 : strokes == 4 ? 7 : 8);
}

void RemoveListedStrokes(DixEntry& entry, const CUserSet& user) {
  const auto is_listed = [&](const StenoKeys& keys) {
    if (user.excluded_strokes().contains(keys)) return true;
    if (user.excluded_steno().empty()) return false;
    const std::string steno = StrokeText(entry.GetLayout(), keys);
    return std::ranges::any_of(user.excluded_steno(), [&](const std::string& piece) {
      return steno.find(piece) != std::string::npos;
    });
  };
  std::size_t kept = 0;
  while (kept < StrokeCount(entry.key) && !is_listed(KeysAt(entry.key, kept))) ++kept;
  entry.key.resize(kept * kKeyBytes);
}

}  // namespace quorvex
