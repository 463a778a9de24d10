#pragma once

#include <string>
#include <string_view>

namespace quorvex {

struct TranslationSettings;

// Choices about the writer and realtime that set more than one value, or store something else than
// what the user has typed.

/// Chooses a type of writer and sets the baud rate that it needs.
void ChooseWriter(TranslationSettings& settings, int type);
/// Whether the program can format the disks of this type of writer.
bool HasDiskToFormat(int type);

/// Stands in the key map for a physical key that gives no steno key.
inline constexpr int kUnmappedKey = -1;

enum class KeyMapPreset { kAllKeys, kLinkZAndS, kLinkStarAndTilde, kNumbersAsBar };
void ApplyKeyMapPreset(TranslationSettings& settings, KeyMapPreset preset);

/// A template for job names without the characters that would lead out of the folder of jobs.
std::string CleanNameTemplate(std::string text);

/// Asks for a network port until the answer is a port number or empty. False when cancelled.
bool AskForPortNumber(std::string& port);

}  // namespace quorvex
