#pragma once

#include <filesystem>

namespace quorvex {

/// A new case may begin as a copy of another one's text, with its layout and its title page but
/// without a word of its testimony. Has such a copy forget that job's strokes before live text
/// comes, so that its notes and its recording begin anew. Returns the folder where those are now
/// that were copied; empty if there are none.
std::filesystem::path BeginEmptiedCopy(const std::filesystem::path& transcript);

}  // namespace quorvex
