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
/// Strokes of any open notes that are in memory only.
std::string DescribeNotesTrouble();
/// Paragraphs for the head of the report, when the writer may hold strokes that the job lacks.
std::string WarnOfMissingStrokes(const CTranThread& session);

/// Whether notes are still open behind their session, since the user doesn't give up strokes that
/// could not be written. The program must not end as long as there are such.
bool HasUnwrittenStrokes();
/// Asks about them once more. False when the user still keeps some.
bool CloseLeftNotes();

}  // namespace quorvex
