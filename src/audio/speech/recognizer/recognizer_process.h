#pragma once

// The recogniser's library exits or crashes on a damaged model, so it gets a process of its own:
// another run of the program, with kRecognizerOption and the folder of the model.

#include <filesystem>
#include <memory>

#include "audio/speech/recognizer/recognizer.h"

namespace quorvex {

inline constexpr char kRecognizerOption[] = "--recognize";

/// All that such a run does: it answers on its standard input until that closes.
void ServeRecognizer(const std::filesystem::path& model_folder);
/// Names the program that knows the option.
void SetRecognizerProgram(std::filesystem::path program);

/// A recogniser in a process of its own. When the process ends, it is started again, and hears the
/// utterance once more. Where no program was named, the recogniser stays in this process.
std::unique_ptr<Recognizer> MakeRecognizerProcess(std::filesystem::path model_folder);

}  // namespace quorvex
