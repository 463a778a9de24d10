#pragma once

#include <string_view>
#include <vector>

#include "core/result.h"
#include "dictionary/dix_entry.h"
#include "lessons/files/lesson_files.h"

namespace quorvex {

class CEngDoc;

// The lessons that come with the program are kept as text: the options, then a line for each
// paragraph with the steno of each unit.
//
//   S=60|NOS
//   {Q}=STKPWHR- Did=TKEUD you=KWROU see=SAOE it=T- ?=STPH-
//   {A}=-FRPBLGTS Yes=KWRES .=-FPLT

/// Writes a lesson that is kept as such text into an empty transcript.
void WriteLessonSource(std::string_view source, CEngDoc& lesson);

/// Makes the transcript and the dictionary of a lesson. The dictionary gets those of the `known`
/// entries that write the lesson's units.
Result MakeLessonFiles(std::string_view source, const std::vector<DixEntry>& known,
                       const LessonFiles& files);

}  // namespace quorvex
