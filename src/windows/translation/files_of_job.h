#pragma once

#include <filesystem>

namespace quorvex {

struct TranslationChoice;

/// Brings a job's files to where it looks for them. What opening the transcript would do comes too
/// late for its notes.
void BringFilesTo(const std::filesystem::path& text);
/// Has a job that is about to get live text begin its notes and its recording. From now on these
/// are its own, whatever others have its name (`FindPlaceForNotes`).
void BeginFiles(const TranslationChoice& choice);

}  // namespace quorvex
