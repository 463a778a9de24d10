#pragma once

#include <QString>
#include <QUrl>
#include <functional>

namespace quorvex {

/// A web address from text that the user may have typed. Characters that browsers don't accept are
/// encoded, and https is assumed if there is no scheme. Empty unless the scheme is http or https,
/// since others could start programs.
QUrl WebAddress(const QString& address);

/// Opens a web address in the user's browser. `tell` is called when the address isn't valid or no
/// browser starts.
void OpenUrl(const QString& address, std::function<void()> tell);

}  // namespace quorvex
