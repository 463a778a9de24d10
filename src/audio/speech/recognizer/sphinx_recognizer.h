#pragma once

#include <filesystem>
#include <memory>

#include "audio/speech/recognizer/recognizer.h"

namespace quorvex {

/// Recognition by pocketsphinx, whose library and model are loaded by `Load` and not before. The
/// folder holds "en-us", "en-us.lm.bin" and "cmudict-en-us.dict"; empty: the installed one.
std::unique_ptr<Recognizer> MakeSphinxRecognizer(std::filesystem::path model_folder = {});

}  // namespace quorvex
