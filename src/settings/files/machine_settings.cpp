#include "settings/files/machine_settings.h"

#include <string>
#include <utility>

#include "core/files/paths.h"
#include "core/log.h"
#include "core/text/code_page.h"
#include "settings/user_set.h"

namespace quorvex {

void ApplyMachineSettings(const Profile& profile) {
  const std::string page = profile.ReadText(Profile::kUserInfo, "CodePage");
  if (page == "1251") {
    SetCodePage(CodePage::kWindows1251);
  } else if (page == "1252") {
    SetCodePage(CodePage::kWindows1252);
  } else if (!page.empty()) {
    WriteLog("There is no code page " + page + ".");
  }
  for (char drive = 'A'; drive <= 'Z'; ++drive) {
    const std::string folder = profile.ReadText("Drives", std::string(1, drive));
    if (!folder.empty()) SetDriveFolder(drive, folder);
  }
}

Result WriteInstallation(const Installation& installation, Profile& profile) {
  const std::pair<std::string_view, std::string> values[] = {
      {"UserFile5", installation.user_file},
      {"MainDirectory5", installation.main_folder},
      {"EarlierDirectories", installation.earlier_folders},
      {"Autostart5", installation.auto_start ? "1" : "0"},
      {"Server", installation.server},
      {"Certificate", installation.certificate},
  };
  for (const auto& [key, value] : values) {
    if (auto result = profile.WriteText(Profile::kUserInfo, key, value); !result) return result;
  }
  return Result::Ok();
}

}  // namespace quorvex
