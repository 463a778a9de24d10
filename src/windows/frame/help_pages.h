#pragma once

#include <filesystem>
#include <string_view>

class QObject;

namespace quorvex {

// What the installation has to read, in the folder Documentation of the program. An empty path: it
// isn't there.

/// A page of the guide by its name in resources/guide.
std::filesystem::path FindGuidePage(std::string_view name);
/// The page that helps with a message or dialog; the first page where there is none.
std::filesystem::path FindHelpPage(int id = 0);
/// A file of the folder; the folder itself for an empty name.
std::filesystem::path FindDocumentation(std::string_view name);

/// Opens a file or folder with the program that the system has for it.
void OpenInBrowser(const std::filesystem::path& path);

/// As long as `owner` lives, F1 in a dialog opens the page for it.
void OfferHelpInDialogs(QObject& owner);

}  // namespace quorvex
