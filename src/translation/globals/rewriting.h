#pragma once

#include <optional>
#include <string>
#include <vector>

#include "translation/globals/kept_text.h"
#include "translation/globals/scratch_transcript.h"
#include "translation/globals/translations.h"

namespace quorvex {

/// So many strokes at the live end the reporter may soon take back.
inline constexpr int kMostTakenBack = 50;

/// Strokes of a transcript by their numbers, which they keep whatever becomes of the text.
struct StrokeSpan {
  CParagraph* paragraph = nullptr;
  int first = 0;  ///< counted in the paragraph; the run may go on in the next one
  int count = 0;
};

/// Strokes that are to get another translation.
struct Rewriting {
  StrokeSpan strokes;
  std::vector<WrittenPiece> pieces;  ///< that they are to be translated to
  /// Nothing changes when the text isn't what an entry has written.
  bool only_as_written = false;
  /// Nothing changes in any case: only the answer counts.
  bool only_reads = false;
};

struct Rewritten {
  Translation first;                 ///< to which the first of the strokes belongs now,
  Translation last;                  ///< and the last
  std::vector<WrittenPiece> before;  ///< what it was written from, for the way back
  KeptText text;
};

/// Makes the transcript what it would be if the strokes had been translated to these pieces: the
/// output stage writes the stretch that they can reach twice, as it stands and as it is to be, and
/// what differs is replaced. What was typed stays. Nothing changes, and there is no answer, where
/// the stage can't write what stands there.
std::optional<Rewritten> Rewrite(CEngDoc& document, const Rewriting& rewriting);

}  // namespace quorvex
