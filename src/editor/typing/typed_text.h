#pragma once

#include <string_view>

#include "core/text/code_page.h"
#include "editor/edit_session.h"

namespace quorvex {

/// Types a character. It replaces the block; punctuation is put into its right place and gets its
/// blanks.
void TypeChar(EditSession& edit, char16_t character);

/// If the word that was just typed is the name of a macro, replaces it by the macro's text. To be
/// called before every key that ends a word.
void ExpandTypedMacro(EditSession& edit);

/// Whether typing a mark that is there already removes it.
enum class MarkToggle { kAsUserWants, kNever };

/// Puts a mark where the translator would write it: behind the word before the cursor, in place of
/// the mark that is there. If there is a block, the mark is applied to that. False when the
/// character has to be typed as it stands; the block is gone then.
bool InsertTypedChar(EditSession& edit, char16_t character,
                     MarkToggle toggle = MarkToggle::kAsUserWants);

/// Inserts a command's text as typed text. Afterwards the cursor is behind it.
void InsertTextAtCursor(EditSession& edit, std::u16string_view text);
inline void InsertTextAtCursor(EditSession& edit, std::string_view text) {
  InsertTextAtCursor(edit, StdStringToWString(text));
}

}  // namespace quorvex
