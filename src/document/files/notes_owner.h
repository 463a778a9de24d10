#pragma once

#include <filesystem>
#include <vector>

#include "core/steno/steno.h"

namespace quorvex {

class CEngDoc;

// Whose notes a file has, and whose sound lies beside it, is told by the strokes: both notes and
// transcript keep them with their times. A name may have passed to another job since.

/// Whether notes and transcript have most of their strokes in common.
bool AreNotesOf(const std::filesystem::path& notes, const CEngDoc& transcript);
/// Whether both have strokes, and these are different ones.
bool AreNotesOfAnother(const std::filesystem::path& notes, const CEngDoc& transcript);
bool AreNotesOfAnother(const std::filesystem::path& notes, const std::filesystem::path& transcript);
/// The same for two transcripts, one of which may be an earlier copy of the other.
bool AreOfDifferentJobs(const std::filesystem::path& a, const std::filesystem::path& b);

/// The job in whose notes a transcript without any has its strokes: it was separated from that one,
/// or is a copy under another name. Empty if there is none.
std::filesystem::path FindSourceJob(const CEngDoc& transcript);
/// Where the strokes of a transcript are: in its own notes or, without any, in those of that job.
/// The place for its own if they are nowhere.
std::filesystem::path FindNotes(const CEngDoc& transcript);

/// Whether a job has notes with every stroke of a copy, so that the copy can do without them.
bool HasAllStrokesOf(const std::filesystem::path& job, const CEngDoc& copy);

/// Whether notes have the strokes that a transcript has and its own notes lack: it was separated
/// from their job, or copied without them.
bool HaveMissingStrokesOf(const std::filesystem::path& transcript,
                          const std::filesystem::path& notes);

/// Whether the notes of a job lack strokes that have been recorded in this copy of it: a colleague
/// has gone on elsewhere, and the sound is there.
bool WasRecordedElsewhere(const std::filesystem::path& notes, const CEngDoc& copy);

/// The strokes of notes as the file has them now: another program may be writing into it.
std::vector<TimedStroke> ReadNotesFile(const std::filesystem::path& path);
/// The notes that have a text, in the folders for notes and where these lie.
std::vector<std::filesystem::path> ListOtherNotes(const std::filesystem::path& notes);

/// The notes of other jobs from which strokes of these were copied: all of them, or passages that
/// follow a gap.
std::vector<std::filesystem::path> FindSources(const std::filesystem::path& notes);

/// Whether a job was written there, and not only read from a machine for one that may be yet to
/// come.
bool WereWrittenLive(const std::filesystem::path& notes);

}  // namespace quorvex
