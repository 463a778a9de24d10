#include "windows/kit/send_mail.h"

#include <QCoreApplication>
#include <QDeadlineTimer>
#include <QProcess>

#include "core/prompts.h"
#include "core/text/strings.h"
#include "settings/user_set.h"
#include "string_ids/core.h"
#include "string_ids/kit.h"
#include "windows/kit/qt_text.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;

/// How long to wait for a failure. The helper may run as long as the mail program that it has
/// started, so its end can't be waited for.
constexpr std::chrono::seconds kTimeToFail{2};
constexpr int kLookEveryMs = 10;

QStringList MakeArguments(const std::vector<fs::path>& files,
                          const std::vector<std::string>& recipients) {
  const EditSettings& settings = GetUserSet().settings.edit;
  QStringList arguments{"--utf8"};
  const auto add = [&arguments](const char* option, const QString& value) {
    if (!value.isEmpty()) arguments << option << value;
  };
  QString body = ToQt(settings.mail_body).remove('\r');
  for (const fs::path& file : files) body += '\n' + PathToQt(file.filename());
  add("--subject", ToQt(settings.mail_subject));
  add("--body", body);
  for (const std::string& recipient : recipients) add("--to", ToQt(TrimBlanks(recipient)));
  for (const fs::path& file : files) add("--attach", PathToQt(file));
  return arguments;
}

bool TellOfFailure(const QProcess& helper) {
  constexpr int kFileIsMissing = 2, kFileIsClosed = 5;
  const int code = helper.exitCode();
  if (helper.exitStatus() == QProcess::NormalExit && code == 0) return false;
  ShowAlert(code == kFileIsMissing || code == kFileIsClosed ? str::kMailFileMissing
                                                            : str::kNoMailProgram);
  return true;
}

bool EndsSoon(QProcess& helper) {
  const auto progress = StartProgress(str::kOpeningMail, str::kProcessing);
  const QDeadlineTimer end(kTimeToFail);
  while (helper.state() != QProcess::NotRunning && !end.hasExpired() && progress->Advance(0)) {
    helper.waitForFinished(kLookEveryMs);
  }
  return helper.state() == QProcess::NotRunning;
}

/// Reports a failure that comes later. If this program ends first, only the helper ends with it,
/// and the letter stays open.
void TellOfLaterFailure(QProcess* helper) {
  helper->setParent(QCoreApplication::instance());
  QObject::connect(
      helper, &QProcess::finished, helper,
      [helper] {
        TellOfFailure(*helper);
        helper->deleteLater();
      },
      Qt::QueuedConnection);
}

}  // namespace

bool SendMapiMail(const std::vector<fs::path>& files, const std::vector<std::string>& recipients) {
  auto helper = std::make_unique<QProcess>();
  helper->setStandardInputFile(QProcess::nullDevice());
  helper->setProcessChannelMode(QProcess::ForwardedChannels);
  helper->start("xdg-email", MakeArguments(files, recipients));
  if (!helper->waitForStarted()) {
    ShowAlert(str::kNoMailHelper);
    return false;
  }
  if (EndsSoon(*helper)) return !TellOfFailure(*helper);
  TellOfLaterFailure(helper.release());
  return true;
}

}  // namespace quorvex
