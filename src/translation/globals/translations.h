#pragma once

#include <optional>

#include "dictionary/dix_entry.h"
#include "document/model/stretch.h"

namespace quorvex {

/// What one entry wrote for its strokes, as it stands in a paragraph now. An edit outdates it.
struct Translation {
  CParagraph* paragraph = nullptr;
  int start = -1;  ///< its strokes code; -1 for the strokes that began the paragraph
  int end = 0;     ///< the next strokes code, or the paragraph's end: blanks behind it belong to it
  StrokeRange strokes;

  bool BeginsParagraph() const { return start == -1; }
  /// Whether it has made a paragraph, or more than blanks.
  bool IsVisible() const;
  bool operator==(const Translation&) const = default;
};

/// The translation that the character at the position belongs to; none before the first stroke.
std::optional<Translation> TranslationAt(const CDocHandle& at);
/// The translation of the last character before the position.
std::optional<Translation> TranslationBefore(const CDocHandle& at);
/// The first translation that begins at the index or behind it in this paragraph.
std::optional<Translation> FindTranslation(CParagraph& paragraph, int index);
/// The translation of a stroke, which is counted from the paragraph on.
Translation TranslationOfStroke(CParagraph* paragraph, int stroke);
/// The translation behind or before another one, also in other paragraphs.
std::optional<Translation> NextTranslation(const Translation& translation);
std::optional<Translation> PreviousTranslation(const Translation& translation);

/// The first entry of a translation: several that only begin a paragraph share one, also when that
/// has been joined to another.
Translation FirstEntry(const CEngDoc& document, Translation translation);
/// The entry behind another one.
std::optional<Translation> NextEntry(const CEngDoc& document, const Translation& entry);

/// Words that look edited and are still what their strokes wrote: a proofreader has marked them.
struct MarkedWords {
  int end = 0;            ///< of the words, with the blanks behind them
  int type = kPlainText;  ///< what they looked like before, as far as their entry tells
};
std::optional<MarkedWords> FindMarkedWords(const CEngDoc& document, const Translation& words);
/// Whether they have made a paragraph, or more than blanks.
bool AreVisible(const CEngDoc& document, const Translation& words);

/// Adds the translation's strokes to the entry's key.
void AppendStrokes(const Translation& translation, DixEntry& entry);

/// From the start of one translation to where the translator's own text of another ends: what was
/// typed or added behind it stays outside, and so does a paragraph break that no text follows.
Stretch StretchOf(CEngDoc& document, const Translation& first, const Translation& last);

std::u16string GetPlainText(const Stretch& stretch);
/// Whether somebody has typed text of this kind (TextRunType).
constexpr bool IsTyped(int type) { return IsTypedText(type) || type == kFieldText; }
/// Whether a character of the stretch is of this kind.
bool HoldsTextType(const Stretch& stretch, int type);
/// Whether somebody has typed the character. That a proofreader has marked it doesn't count.
bool IsTypedAt(const CDocHandle& at);
bool HoldsTyped(const Stretch& stretch);

/// Whether the strokes wrote their own letters, in a mode for spelling. They are no outline there.
bool IsSpelled(CEngDoc& document, const Translation& words);

/// Whether the strokes' entry puts a text in, which stands before them.
bool IsInclusion(const CEngDoc& document, const Translation& words);
/// Whether what their entry does may show elsewhere than behind the strokes. It begins a paragraph
/// or puts a text in, or it is a guessed command, such as a closing quote: the mark behind that may
/// have taken in all that it shows.
bool MayShowElsewhere(const CEngDoc& document, const Translation& words);

/// What these translations have written; nothing when somebody has typed into it.
std::optional<std::u16string> ReadOwnWords(CEngDoc& document, const Translation& first,
                                           const Translation& last);

/// Whether somebody has typed into the words of these translations or deleted some of them: they
/// are no longer the strokes' alone.
bool IsCorrectedByHand(CEngDoc& document, const Translation& first, const Translation& last);

}  // namespace quorvex
