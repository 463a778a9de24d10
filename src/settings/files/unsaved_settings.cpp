#include "settings/files/unsaved_settings.h"

#include "core/files/files.h"
#include "core/log.h"
#include "settings/files/settings_table.h"
#include "settings/user_set.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;

fs::path UnsavedPath(const fs::path& user_file) {
  fs::path name = ".";
  name += user_file.stem();
  return user_file.parent_path() / (name += ".unsaved");
}

Result Keep(const CUserSet& user) {
  std::string text;
  if (auto result = ReadWholeFile(user.user_file(), text); !result) return result;
  SettingsFile file = SettingsFile::Parse(text);
  UserSettings saved;
  ReadSettings(file, PartSet::All(), Reading::kWholeUser, saved);  // marks its lines as known
  if (user.hooks.saving) user.hooks.saving();
  const std::string saved_text = file.ToText();
  file.Update(WriteSettings(user.settings, PartSet::All()));
  if (file.ToText() == saved_text) return DropUnsavedSettings(user.user_file()), Result::Ok();
  return ReplaceFile(UnsavedPath(user.user_file()), file.ToMarkedText(), kOnlyOwner);
}

}  // namespace

void KeepUnsavedSettings(const CUserSet& user) {
  if (!user.UserLoaded()) return;
  if (const Result result = Keep(user); !result) {
    WriteLog("A crash would lose the settings. " + result.reason());
  }
}

void DropUnsavedSettings(const fs::path& user_file) {
  std::error_code error;
  fs::remove(UnsavedPath(user_file), error);
}

void TakeUnsavedSettings(const fs::path& user_file, SettingsFile& file) {
  std::error_code error;
  const auto kept = fs::last_write_time(UnsavedPath(user_file), error);
  if (error || kept < fs::last_write_time(user_file, error)) return;
  std::string text;
  if (!ReadWholeFile(UnsavedPath(user_file), text)) return;
  SettingsFile unsaved = SettingsFile::Parse(text);
  if (unsaved.IsCutShort()) return;
  WriteLog("The last run was cut short; its settings go on.");
  file = std::move(unsaved);
}

}  // namespace quorvex
