#pragma once

#include <filesystem>

class QWidget;

namespace quorvex {

/// Lets the user choose a folder, starting at `folder`. False leaves that as it was.
bool BrowseForFolder(QWidget* parent, std::filesystem::path& folder);

}  // namespace quorvex
