#pragma once

#include <filesystem>

namespace quorvex {

struct TranslationChoice;

/// Brings the files of a job that is to be translated to where it looks for them.
void BringFilesToChosen(const std::filesystem::path& text);
/// Has a job that is about to get live text begin its notes and its recording. From now on these
/// are its own, whatever others have its name (`FindPlaceForNotes`).
void BeginFiles(const TranslationChoice& choice);

}  // namespace quorvex
