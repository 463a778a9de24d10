#pragma once

#include <filesystem>
#include <vector>

#include "core/result.h"
#include "settings/keys/key_tables.h"

namespace quorvex {

struct KeyboardSettings;

/// Appends the macro with the lowest command that is free. False when none is.
bool AddWithNewCommand(std::vector<CMacro>& macros, CMacro macro);

/// Removes the macros at these places, and their keys: the next new macro gets such a command.
void DeleteMacros(KeyboardSettings& keyboard, std::vector<std::size_t> places);

/// Adds another user's macros and own shortcuts. Of two macros of one name, and of two shortcuts
/// with the same keys, the other's counts.
void MergeKeyboard(const KeyboardSettings& other, KeyboardSettings& keyboard);

/// By name, in whatever letter case.
void SortMacros(std::vector<CMacro>& macros);

/// A portable file has a macro in each line.
Result ExportMacros(const std::vector<CMacro>& macros, const std::filesystem::path& file);
/// For a name that is taken the user says whether that macro gets the keystrokes, or the new one
/// stands beside it.
Result ImportMacros(const std::filesystem::path& file, std::vector<CMacro>& macros);

}  // namespace quorvex
