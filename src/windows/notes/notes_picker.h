#pragma once

#include <filesystem>
#include <optional>

#include "windows/kit/file_picker.h"

namespace quorvex {

/// Asks for a file in the user's folder of notes. `title` is the id of a string; 0 means the usual
/// title.
std::optional<std::filesystem::path> PickNotesFile(QWidget* parent, CFilePicker::Mode mode,
                                                   unsigned flags, int title = 0);

/// Asks whether strokes should be added to the notes that the file has already.
bool ConfirmAppending();

}  // namespace quorvex
