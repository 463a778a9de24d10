#pragma once

#include <filesystem>
#include <string>
#include <vector>

#include "audio/speech/words/speech_index.h"
#include "core/result.h"

namespace quorvex {

/// A change of dictated text that the recogniser hasn't been told yet.
struct SpeechCorrection {
  std::string dictated;
  std::string text;
  SpokenRange range;
};

/// The ".cor" file beside a transcript. It has a line for each correction, with tabs between the
/// dictated words, the new text, and the start and the end.
std::filesystem::path GetCorrectionsFile(std::filesystem::path transcript);
/// Adds the corrections that the file has. Lines with fewer fields are passed over.
Result ReadSpeechCorrections(const std::filesystem::path& file,
                             std::vector<SpeechCorrection>& corrections);
/// Replaces the file. Without any corrections it is deleted.
Result WriteSpeechCorrections(const std::filesystem::path& file,
                              const std::vector<SpeechCorrection>& corrections);
Result AppendSpeechCorrection(const std::filesystem::path& file, SpeechCorrection correction);

}  // namespace quorvex
