#pragma once

#include <filesystem>
#include <memory>

namespace quorvex {

class CEngDoc;

/// Reads a transcript without asking the user anything, since that can't be done in the middle of a
/// pass. If the file is open in a window, this is the transcript there; else its change log counts,
/// too. Null when it can't be read.
std::shared_ptr<CEngDoc> ReadQuietly(const std::filesystem::path& path);
/// The same for a job that is about to go on, and may have been renamed since a crash. Its change
/// log is looked for among all others.
std::shared_ptr<CEngDoc> ReadJobQuietly(const std::filesystem::path& path);

/// Brings a job's files to where it looks for them. What opening the transcript would do comes too
/// late for its notes, and for whoever copies, moves or renames them together with it.
void BringFilesTo(const std::filesystem::path& transcript);

/// Where the strokes of a transcript are that has perhaps no notes of its own (`FindNotes`).
std::filesystem::path FindNotesOf(const std::filesystem::path& transcript);

/// What the change log alone tells of a job whose file is missing, empty or damaged; else an empty
/// transcript.
std::shared_ptr<CEngDoc> ReadFromLog(const std::filesystem::path& path);

}  // namespace quorvex
