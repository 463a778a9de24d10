#include "settings/files/machine_settings.h"

#include <string>

#include "core/files/paths.h"
#include "core/log.h"
#include "core/text/code_page.h"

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

}  // namespace quorvex
