#pragma once

#include <filesystem>
#include <string_view>

namespace quorvex {

/// The one way to write a file's place, whatever links and folders led to it.
std::filesystem::path WholePath(const std::filesystem::path& path);

/// A name that no file has yet, for something that must not get lost and can't go into a
/// transcript: "Smith (damaged 1).qvx" beside "Smith.qvx".
std::filesystem::path FindNameBeside(const std::filesystem::path& transcript,
                                     std::string_view remark);

}  // namespace quorvex
