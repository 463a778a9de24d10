#pragma once

#include <filesystem>

#include "writers/notes/note_tape.h"

namespace quorvex {

// Strokes on their way between notes files. False when the user has cancelled or has been told what
// went wrong; what was copied before that stays.

/// To the end of the file, which is made when there is none. Nothing is marked afterwards.
bool WriteMarkedStrokes(NoteTape& tape, const std::filesystem::path& path);
bool AppendNotesFile(CNoteDoc& notes, const std::filesystem::path& path);

/// The notes that hold what was copied last. Only this user can read them.
std::filesystem::path GetNotesClipboard();
bool CopyMarkedStrokes(NoteTape& tape);

/// Whether strokes of these notes may leave the program: their transcript hides nothing, or the
/// user lets them go all the same. Notes are whole, whatever it hides.
bool MayGoOut(const std::filesystem::path& notes);

/// The job dictionary of notes that belong to no open transcript: the user's for all jobs, if there
/// is one, else one of their own name, where the transcript of that name finds it.
std::filesystem::path GetJobDictionaryOf(const CNoteDoc& notes);

}  // namespace quorvex
