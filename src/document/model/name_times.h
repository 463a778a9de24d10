#pragma once

#include <optional>
#include <string>

#include "document/eng_doc.h"

namespace quorvex {

// A name holds behind some stroke. If that was the last one when the name was given, the computer
// may have missed others since, and only the time tells which of these came before the name.

/// To be called when somebody gets another name behind that many strokes.
void KeepNameTime(CEngDoc& document, int strokes);
/// When names were given at this place, in ms of the day; nothing if other strokes followed.
std::optional<int> FindNameTime(const CEngDoc& document, const std::string& place);
/// Lets the names that hold behind one place hold behind another one.
void MoveNames(CEngDoc& document, const std::string& from, const std::string& to);

}  // namespace quorvex
