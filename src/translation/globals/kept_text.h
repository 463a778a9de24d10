#pragma once

#include <optional>
#include <vector>

#include "translation/globals/excerpt.h"
#include "translation/globals/translations.h"
#include "translation/text/tran_state.h"

namespace quorvex {

/// Strokes of a transcript that text stands between, counted from its first.
struct TextBounds {
  int from =
      0;       ///< the text begins behind this one's code, or with the transcript if there is none
  int to = 0;  ///< and ends before that of this one, or with the transcript
  bool has_attributes = false;  ///< of the paragraph that it begins in

  TextBounds MovedBy(int strokes) const { return {from + strokes, to + strokes, has_attributes}; }
  bool Touches(const TextBounds& other) const { return from <= other.to && other.from <= to; }
};

Stretch FindText(CEngDoc& document, const TextBounds& bounds);
/// The letters and codes there.
std::vector<ParagraphText> ReadText(CEngDoc& document, const TextBounds& bounds);

/// Of this paragraph and all before it.
int CountStrokesUpTo(const CParagraph* paragraph);

/// Whether a translator goes on from both in the same way.
bool IsSameState(TranState a, const TranState& b);

/// Text that was replaced, as it stood and as it was left. Its bounds are counted from the first of
/// the strokes that it was replaced for.
struct KeptText {
  TextBounds bounds;
  std::vector<ParagraphText> before;
  std::vector<ParagraphText> after;
  /// In the transcript then, if its end was near: text that was written since may depend on this.
  std::optional<int> all_strokes = {};
  struct States {
    TranState before;
    TranState after;
  };
  std::optional<States> states = {};  ///< of the translator that goes on behind it
};

/// The text of before, with what has been corrected by hand in the new one since. Nothing when a
/// word was corrected that had been replaced, too. `start` is in force where the text begins.
std::optional<std::vector<ParagraphText>> RestoreAround(const KeptText& kept,
                                                        const std::vector<ParagraphText>& now,
                                                        RunAttributes start);

}  // namespace quorvex
