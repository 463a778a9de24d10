#pragma once

#include <optional>
#include <string>

#include "interchange/text/speech_text.h"
#include "interchange/transcripts/exported_text.h"

namespace quorvex {

// A transcript's words without its pages. Each returns nothing when the user cancels. What is
// written in the user's code page adds the letters that it has as "?" to `lost_letters`.

/// A line for each paragraph. "[14]" in the text stands for the byte with that octal number.
std::optional<std::string> MakePlainText(const ExportRange& range, const SpeechText& speech,
                                         std::u16string* lost_letters = nullptr);
std::optional<std::string> MakeHtml(const ExportRange& range, const SpeechText& speech);
/// For Trellis: a record for each display line, with its time, page and number.
std::optional<std::string> MakeLineFile(const ExportRange& range, const SpeechText& speech,
                                        std::u16string* lost_letters = nullptr);

}  // namespace quorvex
