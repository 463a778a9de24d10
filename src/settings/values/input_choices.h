#pragma once

#include <string>
#include <string_view>

namespace quorvex {

struct TranslationSettings;

// Choices of the user about the writer and realtime that set more than one value, or not as typed.

/// Chooses a writer, which brings its own speed.
void ChooseWriter(TranslationSettings& settings, int type);
/// Whether the program can format the disks of this type of writer.
bool HasDiskToFormat(int type);

/// A physical key that gives no steno key.
inline constexpr int kUnmappedKey = -1;

enum class KeyMapPreset { kAllKeys, kLinkZAndS, kLinkStarAndTilde, kNumbersAsBar };
void ApplyKeyMapPreset(TranslationSettings& settings, KeyMapPreset preset);

/// Without the characters that would lead out of the folder of jobs.
std::string CleanNameTemplate(std::string text);

/// Asks for the number of a network port until it is one, or nothing. False when cancelled.
bool AskForPortNumber(std::string& port);

}  // namespace quorvex
