#pragma once

#include <QString>
#include <QUrl>

namespace quorvex {

/// The address with what a browser can't take encoded; one without a scheme is taken for https.
/// Empty unless it leads to the web: other schemes would start programs.
QUrl WebAddress(const QString& address);

/// Shows a web address in the user's browser. False when it is none, or no browser starts.
bool OpenUrl(const QString& address);

}  // namespace quorvex
