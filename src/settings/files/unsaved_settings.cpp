#include "settings/files/unsaved_settings.h"

#include "core/files/files.h"
#include "core/log.h"
#include "settings/files/machine_settings.h"
#include "settings/files/settings_table.h"
#include "settings/user_set.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;

Result KeepSecrets(const fs::path& file, const std::string& secrets) {
  if (auto result = MakeDirectory(file.parent_path()); !result) return result;
  return ReplaceFile(GetUnsavedFile(file), secrets, kOnlyOwner);
}

Result Keep(CUserSet& user) {
  if (auto result = WriteInstallation(user.installation, user.profile); !result) return result;
  std::string text;
  if (auto result = ReadWholeFile(user.user_file(), text); !result) return result;
  SettingsFile file = SettingsFile::Parse(text);
  UserSettings saved;
  ReadSettings(file, PartSet::All(), Reading::kWholeUser, saved);  // marks its lines as known
  if (user.hooks.saving) user.hooks.saving();
  const std::string saved_text = file.ToText();
  file.Update(WriteSettings(user.settings, PartSet::All()));
  std::string saved_secrets;
  if (!ReadWholeFile(GetSecretsFile(user), saved_secrets)) saved_secrets.clear();
  const std::string secrets = WriteSecrets(user.settings).ToText();
  if (file.ToText() == saved_text && secrets == saved_secrets) {
    DropUnsavedSettings(user);
    return Result::Ok();
  }
  if (auto result = KeepSecrets(GetSecretsFile(user), secrets); !result) return result;
  return ReplaceFile(GetUnsavedFile(user.user_file()), file.ToMarkedText(), kOnlyOwner);
}

}  // namespace

fs::path GetUnsavedFile(const fs::path& user_file) {
  fs::path name = ".";
  name += user_file.stem();
  return user_file.parent_path() / (name += ".unsaved");
}

void KeepUnsavedSettings(CUserSet& user) {
  if (!user.UserLoaded()) return;
  if (const Result result = Keep(user); !result) {
    WriteLog("A crash would lose the settings. " + result.reason());
  }
}

void DropUnsavedSettings(const CUserSet& user) {
  std::error_code error;
  fs::remove(GetUnsavedFile(user.user_file()), error);
  fs::remove(GetUnsavedFile(GetSecretsFile(user)), error);
}

void TakeUnsavedSettings(const CUserSet& user, SettingsFile& file, std::string& secrets) {
  const fs::path& user_file = user.user_file();
  std::error_code error;
  const auto kept = fs::last_write_time(GetUnsavedFile(user_file), error);
  if (error || kept < fs::last_write_time(user_file, error)) return;
  SettingsFile unsaved;
  if (!ReadSettingsFile(GetUnsavedFile(user_file), unsaved)) return;
  WriteLog("The last run was cut short; its settings go on.");
  file = std::move(unsaved);
  if (std::string kept_secrets; ReadWholeFile(GetUnsavedFile(GetSecretsFile(user)), kept_secrets)) {
    secrets = std::move(kept_secrets);
  }
}

fs::path GetSecretsFile(const CUserSet& user) {
  const fs::path& folder = user.profile.Folder();
  fs::path name = user.user_file().stem();
  return (folder.empty() ? user.user_file().parent_path() : folder) / "secrets" / (name += ".ini");
}

}  // namespace quorvex
