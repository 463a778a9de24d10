#pragma once

#include <QUrl>
#include <filesystem>
#include <functional>

namespace quorvex {

/// Has the desktop show a file, folder or web page. `tell` runs, a little later, when no program
/// on this computer does.
void ShowOnDesktop(const QUrl& target, std::function<void()> tell);

/// The message names the file.
void ShowOnDesktop(const std::filesystem::path& file, int message);

}  // namespace quorvex
