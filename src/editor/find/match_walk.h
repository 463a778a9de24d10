#pragma once

#include <optional>
#include <string>

#include "document/search/search.h"

namespace quorvex {

/// A match of a search, which lies within one paragraph.
struct Match {
  CDocHandle start;  ///< for a match of the label or format it is in front of the paragraph
  CDocHandle end;
  std::u16string text;
  std::u16string replacement;

  bool IsLabel() const { return start.IsBeforeParagraphStart(); }
};

/// Goes from match to match in one direction. The transcript may change between two of them.
class MatchWalk {
 public:
  /// Begins at a position. Forwards a match may begin there; backwards it has to be in front of it.
  MatchWalk(CFindObj criteria, const CDocHandle& from);

  /// Makes sure that no match at the position itself is found.
  void StepOff();
  /// The next match. Nothing at the end (backwards at the start) of the transcript, or when the
  /// regular expression is wrong.
  std::optional<Match> Next();
  /// Goes on from the other end of the transcript.
  void Wrap();
  /// Continues behind a match, or behind the text that has replaced it.
  void Pass(const Match& match);

  const CFindObj& criteria() const { return criteria_; }

 private:
  std::optional<Match> FindForward();
  std::optional<Match> FindBackward();
  std::optional<Match> FindLabel() const;
  std::optional<Match> FindFrom(int index);
  Match MatchText(int index) const;
  Match MatchStrokes(int stroke) const;

  CFindObj criteria_;
  CDocHandle at_;
  bool paragraph_is_done_ = false;
};

}  // namespace quorvex
