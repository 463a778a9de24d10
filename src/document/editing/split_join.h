#pragma once

#include "document/model/doc_handle.h"

namespace quorvex {

/// The time for text from here on that becomes a paragraph of its own. Words that were moved have
/// times of elsewhere, and a stroke may have begun their paragraph anew behind them, but viewers
/// order paragraphs by their times.
ParagraphTime GetTimeBehind(const CDocHandle& at);

/// The time for a paragraph that strokes of this time begin below another one, if any. They may
/// have been written before somebody has begun an aside above them: then it comes behind that
/// one's.
ParagraphTime GetTimeBelow(const CParagraph* above, ParagraphTime time);

/// Cuts a paragraph in two. The position, and every other at or behind the cut, ends in the second
/// half, which begins with the kind of text and the font in force at the cut: a redaction must not
/// end because Return was pressed. Strokes go with the text of their translation; those of a
/// translation that is cut through stay in the first half.
///
/// Codes in front of the position go with the text behind it when `back_over_codes` is set. `id` is
/// for the new paragraph; 0 takes the next free one.
void SplitParagraph(CDocHandle& at, bool back_over_codes = true, int id = 0);

/// Makes an empty paragraph in front of the position's, which keeps its text and its strokes, and
/// moves the position there.
void MakeParagraphBefore(CDocHandle& at);

/// Appends the position's paragraph to the one before it. All text keeps its strokes, font and
/// kind. With `take_attributes`, the joined paragraph has the format, label and spacing of the
/// second one.
void JoinWithPreviousParagraph(CDocHandle& at, bool take_attributes = false);

/// Puts the right number of blanks between sentences or words that were joined. The position is
/// behind the seam.
void SpaceSeam(CDocHandle& seam);

/// The mark that ends a paragraph of this format when one of the other base follows, unless its
/// words ask for another: whoever gets an answer has asked.
char16_t GetEndMark(const CEngDoc& document, int format, int next_base);

/// Ends the paragraph's last sentence with a mark of the program's, in place of a comma if there is
/// one. Other marks stay.
void CloseSentence(CDocHandle at, char16_t mark);

/// As above, for changes by a peer: the session isn't told of them.
void SplitParagraphAt(CDocHandle& at, bool back_over_codes, int id);
void AppendToPreviousParagraph(CDocHandle& at, bool take_attributes);

}  // namespace quorvex
