#pragma once

#include <string_view>

#include "core/text/code_page.h"
#include "document/model/doc_handle.h"

namespace quorvex {

// Text at a position. Index -1 counts as 0 for whatever is inserted, and the position ends behind
// it. Narrow text is text of the user's code page.

/// Inserts text as it stands, codes included.
void InsertText(CDocHandle& at, std::u16string_view text);
inline void InsertText(CDocHandle& at, std::string_view text) {
  InsertText(at, StdStringToWString(text));
}

/// Whether new text at the position would stand within a redacted passage, also in one that is
/// being written, or in the place of what somebody has just taken out of one.
bool BelongsToRedaction(const CDocHandle& at);

/// Inserts text of one kind. What follows keeps its own. What belongs to a redaction is redacted.
void InsertTypedText(CDocHandle& at, std::u16string_view text, int type);
inline void InsertTypedText(CDocHandle& at, std::string_view text, int type) {
  InsertTypedText(at, StdStringToWString(text), type);
}

/// Inserts typed text that is redacted wherever it stands.
void InsertRedactedText(CDocHandle& at, std::u16string_view text);

/// Redacts what stands between two positions.
void RedactText(CDocHandle start, const CDocHandle& end);

/// Marks the beginning of a translation that used so many strokes. Does nothing for a count below
/// 1.
void InsertStrokeCountCode(CDocHandle& at, int count);
void InsertFontCode(CDocHandle& at, int font);
void InsertTypeCode(CDocHandle& at, int type);

/// Erases units as they stand, codes included, up to the paragraph's end. Nothing at -1.
void EraseChars(CDocHandle& at, int count);
/// Deletes printable characters. What follows keeps its strokes, its font and its kind; strokes
/// without text stay in the paragraph.
void DeleteChars(CDocHandle& at, int count);
/// Puts text in the place of the next characters. Those who read along live get it if they had
/// them, and what takes the place of a redacted word, or of a part of one, is redacted too.
void ReplaceWithTypedText(CDocHandle& at, int count, std::u16string_view text, int type);
void DeleteToParagraphEnd(CDocHandle& at);
/// At the start of a paragraph's text, deletes one character that the program put there. Also true
/// when the paragraph has no text.
bool RemoveAutoTextAtStart(CDocHandle& at);

/// Takes the last strokes out of the paragraph.
void RemoveLastStrokes(CDocHandle& at, int count);

/// Removes the codes of a kind (kTypeCode, kFontCode) between two positions.
void RemoveRunCodes(const CDocHandle& start, const CDocHandle& end, char16_t code);

}  // namespace quorvex
