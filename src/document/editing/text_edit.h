#pragma once

#include <string_view>

#include "core/text/code_page.h"
#include "document/model/doc_handle.h"

namespace quorvex {

// Functions that insert and delete text at a position. In front of a paragraph (index -1) they
// insert at its start. Afterwards the position is behind the inserted text. `std::string` text is
// in the user's code page.

/// Inserts text as it stands, codes included.
void InsertText(CDocHandle& at, std::u16string_view text);
inline void InsertText(CDocHandle& at, std::string_view text) {
  InsertText(at, StdStringToWString(text));
}

/// Whether new text at the position belongs to a redacted passage: it stands within one, at the end
/// of one that is still being written, or where somebody has just deleted a part of one.
bool BelongsToRedaction(const CDocHandle& at);

/// Inserts text of one kind; the text behind it keeps its own. At a place that belongs to a
/// redaction the new text is redacted, whatever `type` says.
void InsertTypedText(CDocHandle& at, std::u16string_view text, int type);
inline void InsertTypedText(CDocHandle& at, std::string_view text, int type) {
  InsertTypedText(at, StdStringToWString(text), type);
}

/// Inserts typed text and redacts it, wherever it stands.
void InsertRedactedText(CDocHandle& at, std::u16string_view text);

/// Redacts what stands between two positions.
void RedactText(CDocHandle start, const CDocHandle& end);

/// Marks the beginning of a translation that used so many strokes. Does nothing for a count below
/// 1.
void InsertStrokeCountCode(CDocHandle& at, int count);
void InsertFontCode(CDocHandle& at, int font);
void InsertTypeCode(CDocHandle& at, int type);

/// Erases this many units, codes included, but not beyond the paragraph's end. Does nothing at
/// index -1.
void EraseChars(CDocHandle& at, int count);
/// Deletes this many printable characters. The text behind them keeps its strokes, font and kind.
/// The deleted text's strokes stay in the paragraph.
void DeleteChars(CDocHandle& at, int count);
/// Replaces the next characters. Live readers get the new text if they had the old one, and it is
/// redacted if any of the replaced characters was.
void ReplaceWithTypedText(CDocHandle& at, int count, std::u16string_view text, int type);
void DeleteToParagraphEnd(CDocHandle& at);
/// Deletes the first character of a paragraph's text if the program put it there. Also true when
/// the paragraph has no text.
bool RemoveAutoTextAtStart(CDocHandle& at);
/// Whether somebody has deleted all that was said there, so that only the mark is left with which
/// the program has closed it.
bool HoldsOnlyClosingMark(const CParagraph& paragraph);

/// Removes the codes of a kind (kTypeCode, kFontCode) between two positions.
void RemoveRunCodes(const CDocHandle& start, const CDocHandle& end, char16_t code);

}  // namespace quorvex
