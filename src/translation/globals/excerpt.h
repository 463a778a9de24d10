#pragma once

#include <vector>

#include "document/eng_doc.h"

namespace quorvex {

/// A letter of a transcript, a translation that begins, or a paragraph that does.
struct Cell {
  enum Kind { kLetter, kTranslation, kParagraph, kEnd };

  Kind kind = kLetter;
  char16_t letter = 0;
  RunAttributes run;               ///< in force here
  int strokes = 0;                 ///< of the translation that begins here; 0: none does
  ParagraphAttributes attributes;  ///< of the paragraph that begins here
  bool is_marked = false;          ///< by a proofreader: it looks edited there, and not here

  CParagraph* paragraph = nullptr;  ///< where it stands, and which units of the text it is
  int start = 0;
  int end = 0;

  bool IsBlank() const { return kind == kLetter && (letter == u' ' || letter == kLockSpace); }
  /// Whether both hold the same, wherever they stand.
  bool operator==(const Cell& other) const;
  /// Whether both read the same: a blank does whatever kind of text it is, and a paragraph at
  /// another time.
  bool ReadsLike(const Cell& other) const;
};

/// What stands in a stretch of a transcript. The paragraph that it begins in is its first cell,
/// with the strokes that began it when `from` is -1.
using Excerpt = std::vector<Cell>;
Excerpt ReadExcerpt(const CParagraph& first, int from, const CParagraph& last, int to);
/// The cell with which the translation of a stroke begins, or the end behind it; -1 when a
/// translation goes on there.
int FindStroke(const Excerpt& excerpt, int stroke);
/// The place in front of a cell: for a paragraph, the end of the one before.
CDocHandle PlaceOf(CEngDoc& document, const Excerpt& excerpt, int cell_number);

/// A paragraph's text with its codes, or a part of it.
struct ParagraphText {
  ParagraphAttributes attributes;
  std::u16string text;

  bool operator==(const ParagraphText&) const = default;
};

/// Puts other text in the place of what stands between two positions. Its first part goes on in the
/// paragraph, and the others begin paragraphs of their own. Every stroke stays on record, in the
/// paragraph that has its text now. What stands behind it looks as it did. `beginning`: what the
/// paragraph itself gets, if that is replaced as well.
void ReplaceStretch(const CDocHandle& start, const CDocHandle& end,
                    const std::vector<ParagraphText>& by, const ParagraphAttributes* beginning);

/// Cells of an excerpt.
struct CellRange {
  int first = 0;
  int last = 0;  ///< the one behind them
};

/// Puts cells of another transcript in the place of these. Both ranges begin behind the first cell.
/// Positions in the old text stand at the start of the new one. `beginning`: see `ReplaceStretch`.
void ReplaceCells(CEngDoc& document, const Excerpt& old, CellRange range, const Excerpt& by,
                  CellRange by_range, const ParagraphAttributes* beginning);

}  // namespace quorvex
