#pragma once

#include <optional>

namespace quorvex {

class CEngDoc;
class CNoteDoc;

// A transcript bears a mark from the start of realtime to its orderly end. One that is found with
// the mark was interrupted: its notes, which are written first, may be some strokes ahead of it.
// Without the mark, strokes that it lacks were taken out on purpose.

/// The notes from `first_note` on are meant for this transcript.
void SetLiveMark(CEngDoc& document, int first_note);
void ForgetLiveMark(CEngDoc& document);

/// The first stroke of the notes that has not reached an interrupted transcript; their number when
/// all have. Nothing when the transcript wasn't interrupted.
std::optional<int> FindMissedNotes(const CEngDoc& document, const CNoteDoc& notes);

}  // namespace quorvex
