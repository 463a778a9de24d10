#pragma once

#include <filesystem>

namespace quorvex {

struct TranslationChoice;

/// Brings the files of a job that is to be translated to where it looks for them.
void BringFilesToChosen(const std::filesystem::path& text);
/// Has a job that is about to get live text begin its notes and its recording. From now on these
/// are its own, whatever others have its name (`FindPlaceForNotes`). Returns where those of another
/// job are now that lay there, if nobody else takes them; `is_recording` tells that its sound has
/// begun already.
std::filesystem::path BeginFiles(TranslationChoice& choice, bool is_recording);

}  // namespace quorvex
