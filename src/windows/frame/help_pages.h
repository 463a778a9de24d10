#pragma once

#include <filesystem>
#include <string_view>

namespace quorvex {

// What the installation has to read, in the folder Documentation of the program. An empty path: it
// isn't there.

/// The help page for an id of a message, dialog or command; the page of contents without one.
std::filesystem::path FindHelpPage(int id = 0);
/// A file of the folder; the folder itself for an empty name.
std::filesystem::path FindDocumentation(std::string_view name);

/// Opens a file or folder with the program that the system has for it.
void OpenInBrowser(const std::filesystem::path& path);

}  // namespace quorvex
