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
  /// Stands for the score of a stroke that has no translation.
  static constexpr int kUntranslatedScore = -1;

  enum Kind { kMisstrokes = 1, kSplitStrokes = 2, kPhonetics = 4, kAllKinds = 7 };

  UntranAnalyzer(const CUserSet& user, Speller& speller, CDixDoc* main_dictionary);

  void SetEntry(const DixEntry& entry);
  /// Makes the analyser search the document's job dictionaries too. `flags` are those of
  /// OpenJobDictionary.
  void SetDocument(CEngDoc& document, unsigned flags = 0);
  void AddDictionary(CDixDoc& dictionary) { dictionaries_.push_back(&dictionary); }
  /// Sets the classes of the words before and after the strokes, by which conflicts are resolved.
  void SetContext(int before, int after);

  CDixDoc* main_dictionary() const { return main_dictionary_; }

  /// Chooses one text of a conflict. If this isn't set, the first text is taken.
  std::function<std::string(const DixEntry& conflict, int before, int after)> resolve_conflict;
  /// For trying out the settings: ranks more candidates, and adds to each text how it was found.
  bool listing_mode = false;
  /// Whether the speller may guess from letters where the strokes have too many possible sounds.
  /// That takes a hundred times as long, and is worth it only for a user who looks at an
  /// untranslate.
  bool guesses_spelling = true;

  /// Looks for candidates of the given kinds. With `min_strokes` the entry is a stretch of strokes,
  /// and each candidate has to cover at least that many of its first ones. Without it, candidates
  /// are for the whole entry.
  void Analyze(int kinds, int min_strokes = 0);

  /// Compares the best candidate with the present translation of the strokes, whose scores are in
  /// `stroke_scores`. Returns how many strokes the candidate should replace; 0 keeps the
  /// translation. `pending` says whether the caller can wait for more strokes, and is set to
  /// whether it should.
  int BuildUntranSuggestions(int min_strokes, bool& pending, std::span<const int> stroke_scores);

  /// Fills `texts` with the texts of the best candidates, each once and the best first. Returns the
  /// best score; lower is better.
  int ChooseBest(int max_count, std::vector<std::string>& texts, bool redirect_form = false) const;
  int GetCandidateCount() const { return static_cast<int>(results_.size()); }
  /// The candidate at `index`, or the first one if the index is out of range; an empty entry when
  /// there are no candidates.
  const DixEntry& GetCandidate(int index) const;

  /// How different two outlines are. A wrong key next to a pressed one costs least, and a missing
  /// key costs more than an extra one. With `shorter`, only as many strokes are compared as the
  /// shorter one has.
  static int StrokeDistance(std::string_view meant, std::string_view written, bool shorter);
  /// How badly the reading of a stroke fits the first `end` letters of a word.
  static int PhoneticCodeDistance(std::string_view reading, std::string_view word, int end,
                                  bool inside);
  /// Improves a score that covers several strokes: the more strokes agree, the less likely it is
  /// chance.
  int ScaleForStrokeCount(int score, int strokes) const;

 private:
  static constexpr std::size_t kMostResults = 12;

  using Candidates = std::multimap<int, DixEntry>;

  /// An entry whose keys on one side of the keyboard are some of those in the stroke.
  struct SplitHit {
    unsigned keys = 0;
    DixEntry entry;
  };
  struct SplitHits {
    std::vector<SplitHit> wholes;  ///< together with the stroke's other keys and earlier strokes
    std::vector<SplitHit> parts;   ///< entries for these keys alone
  };

  int strokes() const { return static_cast<int>(StrokeCount(entry_.key)); }
  void Begin();
  void MergeCandidates();
  bool IsUsableCandidate(const DixEntry& hit) const;

  // These are in misstrokes.cpp.
  void CheckMisstrokes(CDixDoc& dictionary);
  void WeighMisstroke(const DixEntry& near, std::vector<std::string>& taken);
  void AddMisstroke(DixEntry candidate, int distance);

  // These are in split_strokes.cpp.
  DixEntry GetStackedEntry() const;
  void ScanSplitStrokes(CDixDoc& dictionary);
  void CombineSplitStrokes();

  // These are in phonetics.cpp.
  void CheckPhonetics();
  void AddPhonetic(const std::string& word, int cost, int strokes);

  // These are in ranking.cpp.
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
  bool strict_mode_ = false;        ///< candidates may cover the first strokes only
  bool first_stroke_mode_ = false;  ///< the same for a user, who can choose among several
  bool pending_allowed_ = false;
  bool longer_entry_possible_ = false;
  std::int64_t now_ = 0;

  SplitHits left_hits_, right_hits_;
  Candidates misstrokes_, splits_, phonetics_, results_;
};

/// Shortens the entry's key: it ends before the first stroke that the user's Ardelis rules exclude.
void RemoveListedStrokes(DixEntry& entry, const CUserSet& user);

}  // namespace quorvex
