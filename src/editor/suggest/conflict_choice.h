#pragma once

#include <string>
#include <vector>

namespace quorvex {

class CDixDoc;
class EditSession;

/// Whether the cursor is on a conflict, decided or not. Also true on redacted text, where only the
/// entry tells whether it was a conflict.
bool MayBeOnConflict(const EditSession& edit);

/// The texts that the dictionaries have for the strokes of the conflict or label at the cursor.
std::vector<std::string> GetConflictChoices(const EditSession& edit, CDixDoc* main_dictionary);
/// The alternatives with their digits, for the status bar: "1-there 2-their ".
std::string DescribeConflictChoices(const std::vector<std::string>& choices);

/// Chooses an alternative by a digit; "0" takes the one that follows the present one. The entry
/// learns that this alternative is right between such words. With a shifted digit it learns
/// nothing. False on a label that isn't a conflict: the digit is typed.
bool PickConflictAlternative(EditSession& edit, char16_t key, CDixDoc* main_dictionary);

}  // namespace quorvex
