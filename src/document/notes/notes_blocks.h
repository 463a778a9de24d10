#pragma once

#include <filesystem>

#include "writers/notes/note_tape.h"

namespace quorvex {

// Copy strokes between notes files. They return false when the user has cancelled or has been told
// of a failure; strokes that were copied before that stay in the target.

/// Appends the marked strokes to a notes file, which is made if it doesn't exist, and removes the
/// marks.
bool WriteMarkedStrokes(NoteTape& tape, const std::filesystem::path& path);
bool AppendNotesFile(CNoteDoc& notes, const std::filesystem::path& path);

/// The notes file that serves as the clipboard. Other users can't read it.
std::filesystem::path GetNotesClipboard();
bool CopyMarkedStrokes(NoteTape& tape);

/// Whether strokes of these notes may be given to others. If the transcript hides anything, the
/// user is asked, since notes always hold all strokes.
bool MayGoOut(const std::filesystem::path& notes);

/// The job dictionary for notes without an open transcript. It is the one that the user has set for
/// all jobs or, without such a setting, the one with the name of the notes, at the place where a
/// transcript of that name would find it.
std::filesystem::path GetJobDictionaryOf(const CNoteDoc& notes);

}  // namespace quorvex
