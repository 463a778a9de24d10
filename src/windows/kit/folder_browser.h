#pragma once

#include <filesystem>

class QWidget;

namespace quorvex {

/// Lets the user choose a folder, starting in `folder`, which gets the result. When it returns
/// false, `folder` is unchanged.
bool BrowseForFolder(QWidget* parent, std::filesystem::path& folder);

}  // namespace quorvex
