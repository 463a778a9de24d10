#include "windows/kit/file_icons.h"

#include <QFileIconProvider>

#include "command_ids.h"
#include "windows/kit/qt_text.h"
#include "windows/kit/style.h"

namespace quorvex {
namespace {

/// The command whose icon stands for this kind of file; 0 if the system has a better one.
int CommandOf(const QString& extension) {
  static const std::map<QString, int> commands = {
      {"not", cmd::kOpenNotes},      {"pnt", cmd::kOpenNotes},
      {"qvx", cmd::kOpenText},       {"eng", cmd::kOpenText},
      {"dix", cmd::kOpenDictionary}, {"pdx", cmd::kOpenDictionary},
      {"rtf", cmd::kConvert},        {"mbp", cmd::kConvert},
      {"dez", cmd::kConvert},        {"ini", cmd::kUserSettings},
      {"set", cmd::kUserSettings},   {"esp", cmd::kCheckSpelling},
      {"dat", cmd::kCheckSpelling},  {"esd", cmd::kCheckSpelling},
      {"mac", cmd::kLetterkeys},     {"htm", cmd::kInternetSupport},
      {"phb", cmd::kPhoneNumbers},   {"scl", cmd::kSendScript},
      {"wav", cmd::kPlay},           {"pdf", cmd::kCreatePdf},
      {"txt", cmd::kCreateAscii},    {"zip", cmd::kBackup},
  };
  if (extension.size() == 3 && extension.startsWith("us") && extension[2].isDigit()) {
    return cmd::kUserSettings;
  }
  const auto found = commands.find(extension);
  return found == commands.end() ? 0 : found->second;
}

}  // namespace

const QIcon& FileIcons::Of(const FileEntry& entry) {
  // Folders are stored under "/", which no extension can contain.
  const auto [place, is_new] = by_extension_.try_emplace(entry.is_folder ? "/" : entry.extension);
  if (is_new) {
    const int command = entry.is_folder ? cmd::kFileManagement : CommandOf(entry.extension);
    place->second =
        command ? CommandIcon(command) : QFileIconProvider().icon(QFileInfo(PathToQt(entry.path)));
  }
  return place->second;
}

}  // namespace quorvex
