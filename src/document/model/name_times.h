#pragma once

#include <optional>
#include <string>

#include "document/eng_doc.h"

namespace quorvex {

// A name holds behind some stroke. If that was the last one when the name was given, the computer
// may have missed others since, and only the time tells which of these came before the name.

/// To be called when somebody gets another name behind that many strokes. The machine may keep
/// strokes from before that if it isn't heard.
void KeepNameTime(CEngDoc& document, int strokes, bool is_heard = true);
/// The place of the last names if they were given while the machine wasn't heard; else empty.
std::string GetUnheardNames(const CEngDoc& document);
/// To be called when all that the machine has kept until then is written.
void MarkAsHeard(CEngDoc& document);
/// When names were given at this place, in ms of the day; nothing if other strokes followed.
std::optional<int> FindNameTime(const CEngDoc& document, const std::string& place);
/// Lets the names that hold behind one place hold behind another one.
void MoveNames(CEngDoc& document, const std::string& from, const std::string& to);

}  // namespace quorvex
