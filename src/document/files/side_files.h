#pragma once

#include <filesystem>
#include <string_view>

namespace quorvex {

/// The absolute path without links, so that a file has only one.
std::filesystem::path WholePath(const std::filesystem::path& path);

/// A free name beside a transcript, for content that can't go into it and must not be lost: "Smith
/// (damaged 1).qvx" beside "Smith.qvx".
std::filesystem::path FindNameBeside(const std::filesystem::path& transcript,
                                     std::string_view remark);

}  // namespace quorvex
