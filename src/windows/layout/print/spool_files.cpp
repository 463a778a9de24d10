#include "windows/layout/print/spool_files.h"

#include <QDir>
#include <QFile>
#include <cerrno>
#include <csignal>

#include <unistd.h>

namespace quorvex {
namespace {

/// Whether the process that has made this file no longer runs. CUPS names the file after the
/// process id and the time, both in hexadecimal.
bool IsNamedAfterEndedProcess(const QString& name) {
  constexpr int kTimeDigits = 8;
  constexpr int kLeastProcessDigits = 5;
  if (name.size() < kLeastProcessDigits + kTimeDigits) return false;
  const pid_t process = name.chopped(kTimeDigits).toInt(nullptr, 16);
  return process > 0 && kill(process, 0) != 0 && errno == ESRCH;
}

/// Whether the file is one of ours: other programs put their print jobs into the same folder.
bool HoldsOurPages(QFile& file) {
  constexpr int kHead = 4096;
  if (!file.open(QIODevice::ReadOnly)) return false;
  // Removes the zeros of UTF-16, in which the name is written.
  const QByteArray head = file.read(kHead).replace('\0', "");
  return head.startsWith("%PDF") && head.contains("/Creator (\xFE\xFFQuorvex)");
}

}  // namespace

void RemoveAbandonedSpoolFiles(const std::filesystem::path& folder) {
  for (const QFileInfo& entry : QDir(folder).entryInfoList(QDir::Files | QDir::NoSymLinks)) {
    if (!IsNamedAfterEndedProcess(entry.fileName()) || entry.ownerId() != geteuid()) continue;
    if (QFile file(entry.filePath()); HoldsOurPages(file)) file.remove();
  }
}

}  // namespace quorvex
