#include "windows/kit/send_mail.h"

#include <QProcess>

#include "windows/kit/qt_text.h"

namespace quorvex {

void SendMapiMail(const std::vector<std::filesystem::path>& files,
                  const std::vector<std::string>& recipients) {
  QStringList arguments;
  for (const std::filesystem::path& file : files) arguments << "--attach" << PathToQt(file);
  for (const std::string& recipient : recipients) arguments << ToQt(recipient);
  QProcess::startDetached("xdg-email", arguments);
}

}  // namespace quorvex
