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

/// The form that the text seems to have already.
CNumStr::Form GuessNumberForm(std::string_view text);
/// May hold the mark of a raised ending, and lockspaces.
std::string ConvertNumber(std::string_view text, const NumberChoice& choice);
/// The same as a reader sees it.
std::string PreviewNumber(std::string converted);

/// Marks the number at the cursor, unless there is a block; of a number that the block cuts, all.
/// False for a block over several paragraphs, which is no number; the user has been told.
bool MarkNumber(EditSession& edit);
/// Puts a converted number in the place of the block, or at the cursor.
void ReplaceNumber(EditSession& edit, std::string_view converted);

}  // namespace quorvex
