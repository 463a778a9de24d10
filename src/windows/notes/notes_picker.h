#pragma once

#include <filesystem>
#include <optional>

#include "windows/kit/file_picker.h"

namespace quorvex {

/// Asks for a file in the user's folder of notes. `title` is a string; 0 leaves the usual one.
std::optional<std::filesystem::path> PickNotesFile(QWidget* parent, CFilePicker::Mode mode,
                                                   unsigned flags, int title = 0);

/// Whether the user wants strokes added to notes that are there already.
bool ConfirmAppending();

}  // namespace quorvex
