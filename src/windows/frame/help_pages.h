#pragma once

#include <filesystem>
#include <string_view>

class QObject;

namespace quorvex {

// These find the documentation that is installed with the program, in its folder Documentation. The
// path is empty when something isn't there.

/// A page of the guide by its name in resources/guide.
std::filesystem::path FindGuidePage(std::string_view name);
/// The page of the guide that helps with a message or dialog; the first page when there is none for
/// it.
std::filesystem::path FindHelpPage(int id = 0);
/// A file of the documentation; for an empty name, the folder itself.
std::filesystem::path FindDocumentation(std::string_view name);

/// Opens a file or folder with the program that the system has for it.
void OpenInBrowser(const std::filesystem::path& path);

/// As long as `owner` exists, F1 in a dialog opens the page of the guide for it.
void OfferHelpInDialogs(QObject& owner);

}  // namespace quorvex
