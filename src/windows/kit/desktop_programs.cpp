#include "windows/kit/desktop_programs.h"

#include <QCoreApplication>
#include <QElapsedTimer>
#include <QProcess>

#include <unistd.h>

#include "core/files/paths.h"
#include "core/prompts.h"
#include "windows/kit/qt_text.h"

namespace quorvex {
namespace {

/// A failure after this time isn't reported. The helper may run as long as the program that it has
/// started, and then returns that program's result, which doesn't tell whether a program was found.
constexpr std::chrono::seconds kTimeToFail{20};

}  // namespace

void ShowOnDesktop(const QUrl& target, std::function<void()> tell) {
  auto* const helper = new QProcess(QCoreApplication::instance());
  helper->setStandardInputFile(QProcess::nullDevice());
  helper->setProcessChannelMode(QProcess::ForwardedChannels);
  // The program that is started must go on when this one ends, even if that happens by Ctrl+C in a
  // terminal.
  helper->setChildProcessModifier([] { setsid(); });
  QElapsedTimer since;
  since.start();
  const auto end = [helper, tell, since](bool has_failed) {
    if (has_failed && !since.hasExpired(std::chrono::milliseconds(kTimeToFail).count())) tell();
    helper->deleteLater();
  };
  QObject::connect(
      helper, &QProcess::finished, helper,
      [end](int code, QProcess::ExitStatus status) {
        end(code != 0 || status != QProcess::NormalExit);
      },
      Qt::QueuedConnection);
  QObject::connect(
      helper, &QProcess::errorOccurred, helper,
      [end](QProcess::ProcessError error) {
        if (error == QProcess::FailedToStart) end(true);
      },
      Qt::QueuedConnection);
  helper->start("xdg-open", {target.toString(QUrl::FullyEncoded)});
}

void ShowOnDesktop(const std::filesystem::path& file, int message) {
  ShowOnDesktop(QUrl::fromLocalFile(PathToQt(file)),
                [file, message] { ShowAlert(message, Buttons::kOk, PathText(file)); });
}

}  // namespace quorvex
