#pragma once

#include <filesystem>
#include <string>

namespace quorvex {

/// A report on a transcript from the head of its file: who worked on it, its speakers, figures and
/// variables. Each line begins with CR LF. Empty for a file that is no transcript.
std::u16string BuildInfoText(const std::filesystem::path& transcript);

}  // namespace quorvex
