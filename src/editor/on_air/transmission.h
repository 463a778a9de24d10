#pragma once

#include <optional>
#include <set>
#include <string_view>

#include "editor/edit_session.h"
#include "realtime/air_lines.h"

namespace quorvex {

class RealtimeOutputs;

// What the user sends from the editor, beside live text and scripts.

/// Says what one of the outputs that get text now has missed while the user had switched it off.
IsMissedAt FindTextOffAlone(CEngDoc& document);

/// For text that is to be sent and holds some that was written while output was off, all of it or a
/// single one: the ids of the paragraphs with such text if the user wants to send only the rest, or
/// can't be asked. Nothing if she wants to send nothing at all, or nothing would be left.
std::optional<std::set<int>> ChooseWhatToLeaveOut(const CDocHandle& from, const CDocHandle& to,
                                                  bool may_ask = true);

/// Sends the cursor's paragraph again to viewers that accept corrections, or all paragraphs from
/// the start of the block to its end. Only works while the transcript's text goes to the outputs.
void RetransmitText(EditSession& edit);

/// Sends the fields of the "Attachment" command at the cursor to viewers. The command has bars
/// between them. "%PAGENUM", "%LINENUM", "%DATE" and "%TIME" are filled in.
void SendRedi(EditSession& edit);

/// Sends bytes unchanged to the outputs whose numbers are in a range such as "1,3-4". "^C" and
/// "\x1B" stand for bytes that can't be typed.
void SendDirectOutput(RealtimeOutputs& outputs, std::string_view data, std::string_view range);

}  // namespace quorvex
