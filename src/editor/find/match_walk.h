#pragma once

#include <optional>
#include <string>

#include "document/search/search.h"

namespace quorvex {

/// What a search has found, within one paragraph.
struct Match {
  CDocHandle start;  ///< before the paragraph's start for its label or format
  CDocHandle end;
  std::u16string text;
  std::u16string replacement;

  bool IsLabel() const { return start.IsBeforeParagraphStart(); }
};

/// Goes from match to match in one direction. The transcript may change between two of them.
class MatchWalk {
 public:
  /// Forward a match may begin at the position; backward it lies before it.
  MatchWalk(CFindObj criteria, const CDocHandle& from);

  /// Leaves what begins at the position behind.
  void StepOff();
  /// None at the end of the transcript, or its start, or when the expression is at fault.
  std::optional<Match> Next();
  /// Goes on from the other end of the transcript.
  void Wrap();
  /// Goes on beyond a match, or beyond the text that has taken its place.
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
