#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "dictionary/dix_entry.h"

namespace quorvex {

class CDixDoc;
class CEngDoc;
class CUserSet;
class Speller;

/// Guesses what strokes were meant to be: an entry with nearly the same keys, two entries written
/// in one stroke, or a word that sounds so. One analyser serves one question.
///
///   UntranAnalyzer analyzer(user, GetSpeller(), main_dictionary);
///   analyzer.SetEntry(untranslate);
///   analyzer.Analyze(UntranAnalyzer::kAllKinds);
///   analyzer.ChooseBest(10, texts);
class UntranAnalyzer {
 public:
  /// The most strokes that are looked at together.
  static constexpr int kWindow = 7;
  /// In the place of a stroke's score when it has no translation.
  static constexpr int kUntranslatedScore = -1;

  enum Kind { kMisstrokes = 1, kSplitStrokes = 2, kPhonetics = 4, kAllKinds = 7 };

  UntranAnalyzer(const CUserSet& user, Speller& speller, CDixDoc* main_dictionary);

  void SetEntry(const DixEntry& entry);
  /// Its job dictionaries are searched too; `flags` are those of OpenJobDictionary.
  void SetDocument(CEngDoc& document, unsigned flags = 0);
  void AddDictionary(CDixDoc& dictionary) { dictionaries_.push_back(&dictionary); }
  /// The classes of the words on both sides.
  void SetContext(int before, int after);

  CDixDoc* main_dictionary() const { return main_dictionary_; }

  /// Picks one text of a conflict. Without it the first one is taken.
  std::function<std::string(const DixEntry& conflict, int before, int after)> resolve_conflict;
  /// For trying the settings: more candidates are ranked, and their texts say how they came about.
  bool listing_mode = false;
  /// Where strokes have too many sounds, the speller guesses from their letters. That takes a
  /// hundred times as long, and is worth it only for a user who looks at an untranslate.
  bool guesses_spelling = true;

  /// With `min_strokes` the entry is a stretch of strokes, and candidates cover at least so many of
  /// its first ones. Without, they are meant for all of it.
  void Analyze(int kinds, int min_strokes = 0);

  /// Weighs the best candidate against the translation that the strokes have, of which there is a
  /// score for each. Returns how many of them it should replace; 0 leaves them. `pending` says
  /// whether more strokes can be waited for, and afterwards whether they should be.
  int BuildUntranSuggestions(int min_strokes, bool& pending, std::span<const int> stroke_scores);

  /// Different texts, the best first. Returns the best score: the lower, the better.
  int ChooseBest(int max_count, std::vector<std::string>& texts, bool redirect_form = false) const;
  int GetCandidateCount() const { return static_cast<int>(results_.size()); }
  /// The first one for an index that there isn't; an empty entry when there is none.
  const DixEntry& GetCandidate(int index) const;

  /// A key next to a pressed one costs least, a missing one more than an extra one. With `shorter`
  /// only as many strokes count as both have.
  static int StrokeDistance(std::string_view meant, std::string_view written, bool shorter);
  /// What it costs to find the reading of a stroke in the first `end` letters of a word.
  static int PhoneticCodeDistance(std::string_view reading, std::string_view word, int end,
                                  bool inside);
  /// The more strokes agree, the less likely it is chance.
  int ScaleForStrokeCount(int score, int strokes) const;

 private:
  static constexpr std::size_t kMostResults = 12;

  using Candidates = std::multimap<int, DixEntry>;

  /// Entries that have some of the keys of one side of a stroke.
  struct SplitHit {
    unsigned keys = 0;
    DixEntry entry;
  };
  struct SplitHits {
    std::vector<SplitHit> wholes;  ///< with the rest of the untranslate
    std::vector<SplitHit> parts;   ///< alone
  };

  int strokes() const { return static_cast<int>(StrokeCount(entry_.key)); }
  void Begin();
  void MergeCandidates();
  bool IsUsableCandidate(const DixEntry& hit) const;

  // misstrokes.cpp
  void CheckMisstrokes(CDixDoc& dictionary);
  void WeighMisstroke(const DixEntry& near, std::vector<std::string>& taken);
  void AddMisstroke(DixEntry candidate, int distance);

  // split_strokes.cpp
  DixEntry GetStackedEntry() const;
  void ScanSplitStrokes(CDixDoc& dictionary);
  void CombineSplitStrokes();

  // phonetics.cpp
  void CheckPhonetics();
  void AddPhonetic(const std::string& word, int cost, int strokes);

  // ranking.cpp
  void RankMisstrokes();
  void RankPhonetics(std::span<const int> stroke_scores);
  void AddToResults(const Candidates& candidates, std::string_view kind,
                    const std::function<int(int score, const DixEntry& candidate)>& weigh);

  const CUserSet& user_;
  Speller& speller_;
  CDixDoc* main_dictionary_;
  std::vector<CDixDoc*> dictionaries_;
  DixEntry entry_;
  int context_before_ = 0;
  int context_after_ = 0;

  int min_strokes_ = 0;
  bool strict_mode_ = false;        ///< candidates are for the first strokes, and must be close
  bool first_stroke_mode_ = false;  ///< the same for a user, who can choose among more
  bool pending_allowed_ = false;
  bool longer_entry_possible_ = false;
  std::int64_t now_ = 0;

  SplitHits left_hits_, right_hits_;
  Candidates misstrokes_, splits_, phonetics_, results_;
};

/// Cuts the key before the first stroke that the user's Ardelis rules exclude.
void RemoveListedStrokes(DixEntry& entry, const CUserSet& user);

}  // namespace quorvex
