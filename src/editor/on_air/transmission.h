#pragma once

#include <string_view>

#include "editor/edit_session.h"

namespace quorvex {

class RealtimeOutputs;

// What the user sends from the editor, beside live text and scripts.

/// Viewers that take corrections get the cursor's paragraph again, or those of the block up to the
/// one in which it ends. Only while the transcript's text goes out.
void RetransmitText(EditSession& edit);

/// Viewers get the fields of the "Attachment" command at the cursor, which stand between bars.
/// "%PAGENUM", "%LINENUM", "%DATE" and "%TIME" are filled in.
void SendRedi(EditSession& edit);

/// Bytes as they are, with "^C" and "\x1B" for those that can't be typed, to the outputs whose
/// numbers lie in a range such as "1,3-4".
void SendDirectOutput(RealtimeOutputs& outputs, std::string_view data, std::string_view range);

}  // namespace quorvex
