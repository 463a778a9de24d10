#pragma once

#include <QString>
#include <QUrl>
#include <functional>

namespace quorvex {

/// The address with what a browser can't take encoded; one without a scheme is taken for https.
/// Empty unless it leads to the web: other schemes would start programs.
QUrl WebAddress(const QString& address);

/// Shows a web address in the user's browser. `tell` runs when it is none or no browser starts.
void OpenUrl(const QString& address, std::function<void()> tell);

}  // namespace quorvex
