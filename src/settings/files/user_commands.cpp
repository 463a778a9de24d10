#include "settings/files/user_commands.h"

#include "core/files/file_prompts.h"
#include "core/files/paths.h"
#include "core/prompts.h"
#include "core/text/chars.h"
#include "core/text/strings.h"
#include "settings/user_set.h"
#include "string_ids/core.h"
#include "string_ids/settings_pages.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;

bool Succeeds(const Result& result) {
  ShowExceptionMessage({}, result);
  return static_cast<bool>(result);
}

}  // namespace

bool SaveUserUnderAskedName(CUserSet& user) {
  std::string name = PathText(user.user_file().stem());
  while (AskForName(str::kEnterFileName, name)) {
    name = TrimBlanks(name);
    if (!IsPlainFileName(name) || name.find(':') != name.npos) {
      ShowAlert(str::kSettingsNameUnusable, Buttons::kOk, name);
      continue;
    }
    const std::string file = name + ".ini";
    const fs::path path = user.ResolveFolder("USER", file);
    if (path == user.user_file() || ConfirmOverwrite(path)) return Succeeds(user.SaveAs(file));
  }
  return false;
}

bool LoadOtherUser(CUserSet& user, const fs::path& file) {
  if (!Succeeds(user.Save())) return false;
  if (file.empty() && user.ListUserFiles().size() == 1) {
    ShowAlert(str::kNoOtherUser);
    return false;
  }
  if (!user.OpenUser(CUserSet::kOfferUsers | CUserSet::kAskPassword, file)) return false;
  // Otherwise the program would start with the earlier user, and with that one's dictionary, after
  // a crash.
  Succeeds(user.profile.WriteText(Profile::kUserInfo, "UserFile5", user.installation.user_file));
  return true;
}

bool CreateOtherUser(CUserSet& user) { return Succeeds(user.Save()) && user.CreateOrPickUser(); }

bool RevertUser(CUserSet& user) { return user.OpenUser(CUserSet::kAskPassword); }

bool ImportSettings(CUserSet& user, const fs::path& file) {
  const std::string extension = ToUpperCase(GetFileExtension(PathText(file)));
  if (extension == "SET") return user.OpenUser(0, file);
  return extension.starts_with("US") && Succeeds(user.ImportLegacyUserFile(file));
}

namespace {

bool HasFiles(const fs::path& folder) { return !FindFiles(folder, "*").empty(); }

}  // namespace

void RelocateFolder(CUserSet& user, std::string_view name, const fs::path& folder) {
  const GeneralSettings& general = user.settings.general;
  const struct {
    const char* folder;
    const std::string& file;
    fs::path before;
  } kept[] = {
      {"DIXMAIN", general.main_dictionary, user.ResolveFolder("DIXMAIN", general.main_dictionary)},
      {"SPELL", general.user_speller, user.ResolveFolder("SPELL", general.user_speller)},
  };
  // Jobs and backups lie in the main folder unless the user has given them a place.
  const std::pair<const char*, fs::path> below_main[] = {{"JOB", user.ResolveFolder("JOB")},
                                                         {"BACKUP", user.ResolveFolder("BACKUP")}};
  user.SetNamedFolder(name, folder);
  for (const auto& [own, before] : below_main) {
    if (own != name && HasFiles(before) && !HasFiles(user.ResolveFolder(own))) {
      user.SetNamedFolder(own, before);
    }
  }
  for (const auto& own : kept) {
    if (IsRegularFile(own.before) && !PathExists(user.ResolveFolder(own.folder, own.file))) {
      user.SetNamedFolder(own.folder, own.before.parent_path());
    }
  }
}

}  // namespace quorvex
