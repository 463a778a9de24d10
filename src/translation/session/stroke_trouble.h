#pragma once

#include <string>

namespace quorvex {

class CTranThread;

// What keeps strokes from getting on record, in words for the user. All are empty while nothing
// does.

/// "Stentura 8000 on COM1: no answer"
std::string DescribeWriterTrouble(const CTranThread& session);
/// "Audio: paused. No sound is recorded."
std::string DescribeMissingSound(const CTranThread& session);
/// How many strokes of open notes are in memory only, and why.
std::string DescribeNotesTrouble();
/// Paragraphs for the head of the report, when the writer may hold strokes that the job lacks.
std::string WarnOfMissingStrokes(const CTranThread& session);

/// Whether notes are still open though their session has ended, since the user doesn't give up
/// strokes that could not be written. The program must not end as long as there are such strokes.
bool HasUnwrittenStrokes();
/// Asks the user about these strokes once more. False when she still doesn't give them up.
bool CloseLeftNotes();

}  // namespace quorvex
