#pragma once

#include <string>
#include <vector>

#include "dictionary/dix_entry.h"
#include "suggest/analysis/certainty.h"

namespace quorvex {

class CDixDoc;
class CEngDoc;
class CUserSet;

/// How sure the dictionaries are of the next few strokes.
struct WindowScore {
  /// Above this score, a translation needs no second look.
  static constexpr int kSure = 150;

  /// A part of the strokes: those of one entry, or a single stroke that has none.
  struct Segment {
    std::string text;  ///< empty: an untranslate
    int strokes = 1;
    int score = 0;
  };

  std::vector<Segment> segments;
  /// The strokes that may be replaced: commands and numbers, and what follows them, are not.
  DixEntry examined;
  bool is_closed = false;  ///< further strokes won't be examined with these

  int GetWorst() const;
  std::vector<int> GetStrokeScores() const;
  /// Whether the translation stays as it is, with nothing to be replaced or waited for.
  bool Stands() const;
};

struct WindowDictionaries {
  CDixDoc* main = nullptr;
  CEngDoc* job = nullptr;
};

/// Scores the strokes from the first on. With `more_may_come` this ends where a longer entry may be
/// under way.
WindowScore ScoreWindow(const DixEntry& strokes, const WindowDictionaries& dictionaries,
                        const CUserSet& user, bool more_may_come);

}  // namespace quorvex
