#pragma once

#include <QUrl>
#include <filesystem>
#include <functional>

namespace quorvex {

/// Asks the desktop to show a file, folder or web page. If no program on this computer can show it,
/// `tell` is called a little later.
void ShowOnDesktop(const QUrl& target, std::function<void()> tell);

/// As above, for a file. `message` is the id of the message for a failure, which also names the
/// file.
void ShowOnDesktop(const std::filesystem::path& file, int message);

}  // namespace quorvex
