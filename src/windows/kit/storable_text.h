#pragma once

#include <string_view>

namespace quorvex {

class FormControls;

/// Whether dictionaries and settings, which hold bytes of the user's code page, have all letters of
/// a text. The user is told which they lack: with "?" in their place, a wrong name would go on
/// record.
bool CheckStorableText(std::u16string_view text);

/// The same of a field, without a word.
bool HasStorableText(const FormControls& controls, int id);

/// OK is refused while there are other letters in a field.
void RequireStorableText(FormControls& controls, int id);

}  // namespace quorvex
