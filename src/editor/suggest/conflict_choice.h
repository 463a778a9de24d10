#pragma once

#include <string>
#include <vector>

namespace quorvex {

class CDixDoc;
class EditSession;

/// Whether the cursor stands on a conflict, decided or not, or in a redaction, where only its entry
/// tells a conflict from other words.
bool MayBeOnConflict(const EditSession& edit);

/// The texts that the dictionaries have for the strokes of the conflict or label at the cursor.
std::vector<std::string> GetConflictChoices(const EditSession& edit, CDixDoc* main_dictionary);
/// "1-there 2-their "
std::string DescribeConflictChoices(const std::vector<std::string>& choices);

/// A digit takes that text, "0" the one after the present one, and the entry learns that it is
/// right between such words. A shifted digit teaches nothing. False before a label that is none:
/// the digit is typed.
bool PickConflictAlternative(EditSession& edit, char16_t key, CDixDoc* main_dictionary);

}  // namespace quorvex
