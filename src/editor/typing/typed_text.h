#pragma once

#include <string_view>

#include "core/text/code_page.h"
#include "editor/edit_session.h"

namespace quorvex {

/// A character from the keyboard. It replaces the block; marks find their place and bring their
/// spaces along.
void TypeChar(EditSession& edit, char16_t character);

/// A word that names a macro becomes its text. Every key that ends a word does this first.
void ExpandTypedMacro(EditSession& edit);

/// Whether a mark that stands there already goes when it is typed again.
enum class MarkToggle { kAsUserWants, kNever };

/// Places a mark the way the translator would: behind the word before the cursor, in the place of
/// the mark that stands there. With a block, the mark is applied to all of it. False, and the block
/// is gone, when the character has to be typed as it stands.
bool InsertTypedChar(EditSession& edit, char16_t character,
                     MarkToggle toggle = MarkToggle::kAsUserWants);

/// Text of a command, as typed text. The cursor ends behind it.
void InsertTextAtCursor(EditSession& edit, std::u16string_view text);
inline void InsertTextAtCursor(EditSession& edit, std::string_view text) {
  InsertTextAtCursor(edit, StdStringToWString(text));
}

}  // namespace quorvex
