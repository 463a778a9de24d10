#pragma once

#include <string_view>

namespace quorvex {

class FormControls;

/// Whether a text can be stored in dictionaries and settings, which hold bytes of the user's code
/// page. If it has letters that the code page lacks, the user is told which: stored with "?" in
/// their place, a wrong name would go on record.
bool CheckStorableText(std::u16string_view text);

/// The same check for a field, without a message.
bool HasStorableText(const FormControls& controls, int id);

/// Makes OK refuse a field with letters that can't be stored.
void RequireStorableText(FormControls& controls, int id);

}  // namespace quorvex
