#pragma once

#include <string>
#include <string_view>

#include "core/numbers/num_str.h"
#include "editor/edit_session.h"

namespace quorvex {

/// How a number is to be written.
struct NumberChoice {
  int form = CNumStr::kQuantity;
  int style = CNumStr::kByRange;
  int currency = -1;
  bool lower_case_roman = false;
};

/// The form that the number probably has already.
CNumStr::Form GuessNumberForm(std::string_view text);
/// The number in the chosen form. It may have lockspaces and the mark of a raised ending.
std::string ConvertNumber(std::string_view text, const NumberChoice& choice);
/// The result of ConvertNumber as a reader would see it.
std::string PreviewNumber(std::string converted);

/// Marks the number at the cursor, or extends a block that covers only a part of a number. False
/// for a block in several paragraphs, which can't be a number; the user has been told.
bool MarkNumber(EditSession& edit);
/// Replaces the block by a converted number, or inserts it at the cursor.
void ReplaceNumber(EditSession& edit, std::string_view converted);

}  // namespace quorvex
