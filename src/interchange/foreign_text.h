#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace quorvex {

// Text files of other programs: their lines and their code pages.

/// The bytes of the file. Nothing when it can't be read, which the user has been told.
std::optional<std::string> ReadImportedFile(const std::filesystem::path& file);

/// Like ReadImportedFile, for text. What Windows calls "Unicode", UTF-16 behind its mark, becomes
/// UTF-8.
std::optional<std::string> ReadImportedText(const std::filesystem::path& file);

/// The lines without their ends, which may be CR LF, CR or LF.
std::vector<std::string_view> SplitLines(std::string_view text);

bool HasHighBytes(std::string_view text);
/// The text of a file that is UTF-8 beyond doubt, without the mark in front. Nothing for others.
std::optional<std::u16string> ReadAsUtf8(std::string_view bytes);

/// The text in the user's code page. Nothing when the code page lacks a letter: "Łódź" without its
/// first one is another word.
std::optional<std::string> ToOwnLetters(std::u16string_view text);

/// Turns text of the DOS code page that goes with the user's into the user's own. The byte 0xFF, a
/// mark in old dictionaries, stays.
std::string DosToAnsi(std::string_view text);

/// Asks the user whether a file came from a DOS program.
bool AskIfDosText();

}  // namespace quorvex
