#pragma once

#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "translation/globals/excerpt.h"
#include "translation/globals/translations.h"
#include "translation/text/tran_state.h"

namespace quorvex {

/// A stretch of text, given by the strokes that it stands between. They are counted from the first
/// one of the transcript.
struct TextBounds {
  int from =
      0;       ///< the text begins behind this one's code, or with the transcript if there is none
  int to = 0;  ///< and ends before that of this one, or with the transcript
  bool has_attributes = false;  ///< it includes those of the paragraph that it begins in

  TextBounds MovedBy(int strokes) const { return {from + strokes, to + strokes, has_attributes}; }
  bool Touches(const TextBounds& other) const { return from <= other.to && other.from <= to; }
};

Stretch FindText(CEngDoc& document, const TextBounds& bounds);
/// The letters and codes between the bounds.
std::vector<ParagraphText> ReadText(CEngDoc& document, const TextBounds& bounds);

/// The number of strokes in this paragraph and all before it.
int CountStrokesUpTo(const CParagraph* paragraph);

/// Whether a translator goes on from both in the same way.
bool IsSameState(TranState a, const TranState& b);

/// Text that was replaced, as it stood and as it was left. Its bounds are counted from the first of
/// the strokes that it was replaced for.
struct KeptText {
  TextBounds bounds;
  std::vector<ParagraphText> before;
  std::vector<ParagraphText> after;
  /// How many strokes the transcript had then. Only set near its end, where text that was written
  /// since may depend on this one.
  std::optional<int> all_strokes = {};
  struct States {
    TranState before;
    TranState after;
  };
  std::optional<States> states = {};  ///< of the translator that goes on behind it
  struct ForNextSession {
    std::u16string state;
    std::u16string closing_block;  ///< and how it is taken out again

    static ForNextSession Read(const CEngDoc& document);
    bool operator==(const ForNextSession&) const = default;
  };
  /// What the transcript kept for the next session before and after, if none was running.
  std::optional<std::pair<ForNextSession, ForNextSession>> for_next_session = {};
};

/// The old text, with what somebody has corrected by hand beside the new words since. Nothing when
/// one of the new words was corrected itself. `start` is in force where the text begins.
std::optional<std::vector<ParagraphText>> RestoreAround(const KeptText& kept,
                                                        const std::vector<ParagraphText>& now,
                                                        RunAttributes start);

}  // namespace quorvex
