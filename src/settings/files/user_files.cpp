#include <algorithm>

#include "core/files/files.h"
#include "core/files/paths.h"
#include "core/log.h"
#include "core/prompts.h"
#include "core/resources.h"
#include "core/text/chars.h"
#include "core/text/strings.h"
#include "settings/files/machine_settings.h"
#include "settings/files/settings_merge.h"
#include "settings/files/settings_table.h"
#include "settings/files/unsaved_settings.h"
#include "settings/user_set.h"
#include "string_ids/core.h"
#include "string_ids/settings.h"

namespace quorvex {

namespace fs = std::filesystem;

namespace {

std::string TextWithoutEndSeparators(std::string text) {
  while (text.size() > 1 && (text.ends_with('\\') || text.ends_with('/'))) text.pop_back();
  return text;
}

/// Offers to go on with a copy of a user file that is damaged or lost: the one that the last save
/// has made in BACKUP, or else what a crash has left beside it.
bool OfferCopy(CUserSet& user, const fs::path& damaged, const std::string& reason) {
  for (const fs::path& copy :
       {user.ResolveFolder("BACKUP", PathText(damaged.filename())), GetUnsavedFile(damaged)}) {
    SettingsFile kept;
    if (copy == damaged || !ReadSettingsFile(copy, kept)) continue;
    if (ShowAlert(str::kRestoreUserFile, Buttons::kYesNo, reason) != Answer::kYes) return false;
    std::error_code ignored;  // a file that is missing can't be renamed
    fs::rename(damaged, fs::path(damaged) += ".damaged", ignored);
    const Result restored = ReplaceFile(damaged, kept.ToMarkedText(), kOnlyOwner);
    // With the time of the copy, what a crash has left since is still taken up.
    fs::last_write_time(damaged, fs::last_write_time(copy, ignored), ignored);
    return static_cast<bool>(restored);
  }
  return false;
}

}  // namespace

// --- The profile

void CUserSet::ReadProfile() {
  ApplyMachineSettings(profile);
  const auto read = [&](std::string_view key) { return profile.ReadText(Profile::kUserInfo, key); };
  auto user_file = read("UserFile5");
  if (user_file.empty()) user_file = read("UserFile");
  if (user_file.empty()) user_file = GetFileNamePart(read("UserPath4"));
  if (user_file.empty()) user_file = GetFileNamePart(read("UserPath"));
  installation.user_file = user_file;

  auto main_folder = read("MainDirectory5");
  if (main_folder.empty()) {
    main_folder = read("MainDirectory");
    if (main_folder.find("Program Files") != std::string::npos) main_folder.clear();
  }
  if (!main_folder.empty()) installation.main_folder = TextWithoutEndSeparators(main_folder);

  installation.earlier_folders = read("EarlierDirectories");

  auto program_folder = read("ProgramDirectory5");
  if (program_folder.empty()) program_folder = read("ProgramDirectory");
  program_folder_ = program_folder.empty() ? places_.program
                                           : StoredPath(TextWithoutEndSeparators(program_folder));

  installation.auto_start = profile.ReadInt(Profile::kUserInfo, "Autostart5") != 0;
  installation.server = read("Server");
  if (const auto certificate = read("Certificate"); !certificate.empty()) {
    installation.certificate = certificate;
  }
}

Result CUserSet::WriteProfile() { return WriteInstallation(installation, profile); }

// --- User files

fs::path CUserSet::UserFilePath(std::string_view name) { return ResolveFolder("USER", name); }

fs::path CUserSet::SecretsPath() const { return GetSecretsFile(*this); }

namespace {

/// Keeps the user's dictionary within reach when somebody has chosen another main folder for
/// everybody. If the dictionary is only found below the earlier one, beside the user file, the
/// user's folders stay there.
void KeepFoldersBesideUserFile(CUserSet& user) {
  constexpr std::string_view kMain = "={MAIN}";
  const std::string& dictionary = user.settings.general.main_dictionary;
  const auto has_dictionary = [&] {
    return IsRegularFile(user.ResolveFolder("DIXMAIN", dictionary));
  };
  if (dictionary.empty() || has_dictionary()) return;
  const StringList folders = user.List(SettingsList::kPaths);
  const std::string beside = '=' + PathText(user.user_file().parent_path()) + '/';
  for (std::string& line : user.List(SettingsList::kPaths)) {
    if (const std::size_t at = line.find(kMain); at != line.npos) {
      line.replace(at, kMain.size(), beside);
    }
  }
  if (!has_dictionary()) user.List(SettingsList::kPaths) = folders;
}

}  // namespace

Result CUserSet::LoadUser(const fs::path& path) {
  SettingsFile file;
  if (auto result = ReadSettingsFile(path, file); !result) return result;
  UserSettings user;
  SettingsFile saved = file;
  ReadSettings(saved, PartSet::All(), Reading::kWholeUser, user);
  SavedSettings as_saved{WriteSettings(user, PartSet::All()), saved.ToMarkedText()};
  const bool is_again = user_loaded_ && path == user_file_;
  SetUserFile(path);
  std::string secrets_text;
  if (!ReadWholeFile(SecretsPath(), secrets_text)) secrets_text.clear();
  if (is_again) {
    DropUnsavedSettings(*this);  // the user is loaded again to get back what was saved
  } else {
    TakeUnsavedSettings(*this, file, secrets_text);
  }
  user = {};
  ReadSettings(file, PartSet::All(), Reading::kWholeUser, user);
  auto secrets = SettingsFile::Parse(secrets_text);
  ReadSecrets(secrets, user);

  as_saved_ = std::move(as_saved);
  ReplaceSettings(std::move(user));
  file_ = std::move(file);
  session.initial_block = session.final_block = true;
  session.settings_sheet = {};
  session.spell_button_focus = false;
  user_loaded_ = true;
  if (auto& general = settings.general;
      general.user_speller.empty() && !general.main_dictionary.empty()) {
    general.user_speller = GetFileBaseName(general.main_dictionary) + ".esp";
  }
  KeepFoldersBesideUserFile(*this);
  absent_folders_.clear();
  AfterLoading();
  ConfigureSpeller();
  return Result::Ok();
}

void CUserSet::SetUserFile(const fs::path& path) {
  user_file_ = path;
  home_.Settle(path);
  const bool in_place = path.parent_path() == ResolveFolder("USER");
  installation.user_file = PathText(in_place ? path.filename() : path);
}

void CUserSet::ReplaceSettings(UserSettings changed) {
  // Open dialogs hold references to their layouts, so the map keeps its records and only their
  // values change.
  auto layouts = std::move(settings.display.dialogs);
  auto& changed_layouts = changed.display.dialogs;
  for (auto& [dialog, layout] : layouts) layout = changed_layouts[dialog];
  layouts.merge(changed_layouts);
  changed_layouts.clear();
  settings = std::move(changed);
  settings.display.dialogs = std::move(layouts);
}

void CUserSet::AfterLoading() {
  RebuildDerived();
  if (hooks.loaded) hooks.loaded();
  BuildAcceleratorTables();
}

Result CUserSet::Save() {
  if (user_file_.empty()) return Result::Ok();
  if (auto result = home_.Check(user_file_); !result) return result;
  if (hooks.saving) hooks.saving();
  // Secrets are written first: the user file may still be the only one that holds them, and loses
  // them with this save.
  const auto secrets = WriteSecrets(settings).ToText();
  std::error_code error;
  if (!secrets.empty() || fs::exists(SecretsPath(), error)) {
    if (auto result = MakeDirectory(SecretsPath().parent_path()); !result) return result;
    if (auto result = ReplaceFile(SecretsPath(), secrets, kOnlyOwner); !result) return result;
  }
  auto lines = WriteSettings(settings, PartSet::All());
  file_.Update(WithOthersChanges(lines));
  const auto text = file_.ToMarkedText();
  if (auto result = ReplaceFile(user_file_, text, kOnlyOwner); !result) return result;
  as_saved_ = {std::move(lines), text};
  DropUnsavedSettings(*this);
  if (auto result = WriteProfile(); !result) return result;

  const auto copy = ResolveFolder("BACKUP", PathText(user_file_.filename()));
  if (!fs::equivalent(copy, user_file_, error)) {
    if (const auto result = ReplaceFile(copy, text, kOnlyOwner); !result) {
      WriteLog("The copy of the user settings could not be written. " + result.reason());
    }
  }
  return Result::Ok();
}

/// The lines to save: `mine`, merged with what another copy of the program has written since this
/// one read the file.
std::vector<SettingsFile::Line> CUserSet::WithOthersChanges(
    const std::vector<SettingsFile::Line>& mine) {
  SettingsFile present;
  if (as_saved_.lines.empty() || !ReadSettingsFile(user_file_, present) ||
      present.ToMarkedText() == as_saved_.text) {
    return mine;
  }
  UserSettings theirs;
  ReadSettings(present, PartSet::All(), Reading::kWholeUser, theirs);
  file_ = std::move(present);
  return MergeSettings(as_saved_.lines, mine, WriteSettings(theirs, PartSet::All()));
}

Result CUserSet::SaveAs(std::string_view name) {
  const bool has_folder = name.find_first_of("\\/:") != std::string_view::npos;
  if (user_loaded_) DropUnsavedSettings(*this);  // the changes were made for the new file
  const auto before = std::exchange(user_file_, has_folder ? StoredPath(name) : UserFilePath(name));
  const auto name_before = std::exchange(installation.user_file, PathText(user_file_.filename()));
  const auto saved_before = std::exchange(as_saved_, {});
  home_.Settle(user_file_);
  auto result = Save();
  if (result) {
    user_loaded_ = true;
  } else {
    user_file_ = before;
    home_.Settle(before);
    installation.user_file = name_before;
    as_saved_ = saved_before;
  }
  return result;
}

// --- Portable files

Result CUserSet::ExportParts(const fs::path& path, PartSet parts) {
  if (hooks.saving) hooks.saving();
  parts.Set(SettingsPart::kGeneral, false);
  SettingsFile file;
  file.Update(WriteSettings(settings, parts));
  return ReplaceFile(path, file.ToText());
}

Result CUserSet::ImportParts(const fs::path& path, PartSet parts, bool merge) {
  SettingsFile file;
  if (auto result = ReadSettingsFile(path, file); !result) return result;
  if (hooks.saving) hooks.saving();
  parts.Set(SettingsPart::kGeneral, false);
  auto changed = settings;
  ReadSettings(file, parts, merge ? Reading::kMerge : Reading::kReplace, changed);
  // What is redacted stays hidden.
  changed.document.page_layout.redact |= settings.document.page_layout.redact;
  ReplaceSettings(std::move(changed));
  AfterLoading();
  return Result::Ok();
}

bool CUserSet::ImportFile(const fs::path& path, bool ask) {
  SettingsFile file;
  if (const auto result = ReadSettingsFile(path, file); !result) {
    Prompts::Get().ShowText(result.reason(), Buttons::kOk);
    return false;
  }
  auto parts = PartsOf(file);
  bool merge = false;
  if (ask && hooks.choose_parts) {
    const auto choice = hooks.choose_parts(parts);
    if (!choice) return false;
    std::tie(parts, merge) = *choice;
  }
  return static_cast<bool>(ImportParts(path, parts, merge));
}

Result CUserSet::ImportLegacyUserFile(const fs::path& path) {
  return Result::Failure("User settings of the previous format cannot be read: " +
                         PathText(path.filename()) + ". Your settings are as they were.");
}

// --- Choosing a user

std::optional<fs::path> CUserSet::FindMissingFolder() const {
  if (installation.user_file.empty()) return std::nullopt;
  // ResolveFolder would make the folder, even where an unplugged drive is going to be mounted.
  const auto folder = StoredPath(installation.user_file, FolderPlace("USER", 0)).parent_path();
  return PathExists(folder) ? std::nullopt : std::optional(folder);
}

std::vector<fs::path> CUserSet::ListUserFiles() {
  std::vector<fs::path> files;
  const auto add = [&files](const fs::path& file) {
    const bool is_older = PathText(file.filename()).find("(v3)") != std::string::npos;
    const auto has_name = [&file](const auto& known) {
      return known.filename() == file.filename();
    };
    if (!is_older && std::ranges::none_of(files, has_name)) files.push_back(file);
  };
  const auto add_folder = [&add](const fs::path& folder) {
    std::ranges::for_each(FindFiles(folder, "*.ini"), add);
  };
  const fs::path present = user_loaded_ ? user_file_ : UserFilePath(installation.user_file);
  const bool has_present = present.has_filename() && IsRegularFile(present);
  if (has_present) add(present);
  add_folder(ResolveFolder("USER"));
  if (has_present) add_folder(present.parent_path());
  for (const std::string& earlier : SplitString(installation.earlier_folders, '|')) {
    if (!earlier.empty()) add_folder(StoredPath(earlier));
  }
  // A service that keeps folders alike puts versions aside as "Mary (conflicted copy 2027-01-02)".
  // Users may call theirs "Mary (court)", but end no name with a date.
  const auto is_put_aside = [all = files](const fs::path& file) {
    return std::ranges::any_of(all, [&file](const fs::path& user) {
      return MatchesPattern(PathText(file.stem()), PathText(user.stem()) + " (*20*-*-*)");
    });
  };
  std::erase_if(files, [&](const fs::path& file) { return file != present && is_put_aside(file); });
  std::ranges::sort(files, {}, [](const auto& file) { return file.filename(); });
  return files;
}

void CUserSet::RememberUsersFolder() {
  std::string& earlier = installation.earlier_folders;
  for (const fs::path& folder : {ResolveFolder("USER"), user_file_.parent_path()}) {
    const bool is_known = std::ranges::count(SplitString(earlier, '|'), PathText(folder)) > 0;
    if (folder.empty() || is_known || FindFiles(folder, "*.ini").empty()) continue;
    earlier += (earlier.empty() ? "" : "|") + PathText(folder);
  }
}

std::optional<fs::path> CUserSet::ChooseUser() {
  const auto files = ListUserFiles();
  if (files.size() == 1) return files.front();
  if (hooks.choose_user) return hooks.choose_user(files);
  std::vector<std::string> names;
  for (const auto& file : files) names.push_back(PathText(file.stem()));
  const int choice = names.empty() ? -1 : Prompts::Get().PickFromList(str::kUserName, names);
  if (choice < 0) return std::nullopt;
  return files[static_cast<std::size_t>(choice)];
}

namespace {

/// Asks until the password is right or the user gives up.
bool AskPassword(const PasswordHash& password) {
  while (!password.IsEmpty()) {
    std::string typed;
    if (!AskForText(str::kPassword, typed)) return false;
    if (password.Matches(typed)) break;
    ShowAlert(str::kIncorrectPassword);
  }
  return true;
}

}  // namespace

bool CUserSet::OpenUser(int options, const fs::path& file) {
  if ((options & kOpenDefaults) != 0) {
    auto changed = DefaultSettings();
    changed.general = settings.general;
    ReplaceSettings(std::move(changed));
    AfterLoading();
    return true;
  }
  if (HasExtension(file, "SET")) {
    const bool is_global = ToUpperCase(PathText(file.stem())) == "GLOBAL";
    return ImportFile(file, (options & kAllParts) == 0 && !is_global);
  }

  auto path = file;
  if (path.empty() && (options & kOfferUsers) != 0) {
    const auto choice = ChooseUser();
    if (!choice) return false;
    path = *choice;
  }
  if (path.empty()) path = user_file_.empty() ? UserFilePath(installation.user_file) : user_file_;

  SettingsFile settings_file;
  auto result = ReadSettingsFile(path, settings_file);
  if (!result && OfferCopy(*this, path, result.reason())) {
    result = ReadSettingsFile(path, settings_file);
  }
  if (result) {
    if ((options & kAskPassword) != 0) {
      const auto password = settings_file.Take("Password");
      if (password && !AskPassword(PasswordHash::FromStored(*password))) return false;
    }
    result = LoadUser(path);
  }
  if (!result) Prompts::Get().ShowText(result.reason(), Buttons::kOk);
  return static_cast<bool>(result);
}

namespace {

/// Where a new user's file will lie: by the default folders, since the present user may have
/// folders of their own.
fs::path PlaceForNewUser(CUserSet& present, std::string_view folder, const std::string& file) {
  StringList folders = DefaultSettings().lists[SettingsList::kPaths];
  std::swap(folders, present.List(SettingsList::kPaths));
  const fs::path place = present.ResolveFolder(folder, file);
  std::swap(folders, present.List(SettingsList::kPaths));
  return place;
}

}  // namespace

Result CUserSet::CheckNewName(std::string_view stem) {
  if (!IsPlainFileName(stem)) return Result::Failure("That name cannot be used for files.");
  const std::string name(stem);
  const auto is_users = [&](const fs::path& file) { return PathText(file.stem()) == name; };
  if (PathExists(ResolveFolder("USER", name + ".ini")) ||
      std::ranges::any_of(ListUserFiles(), is_users)) {
    return Result::Failure(LoadResString(str::kNameIsUsed));
  }
  if (PathExists(PlaceForNewUser(*this, "JOB", name + ".qvx")) ||
      PathExists(PlaceForNewUser(*this, "DIXMAIN", name + ".qvx"))) {
    return Result::Failure(LoadResString(str::kNameIsJobs));
  }
  return Result::Ok();
}

/// Loads a user whose file is gone from its copy in BACKUP, if there is one and the user agrees.
bool CUserSet::BringBack(const fs::path& path) {
  return OfferCopy(*this, path, PathText(path.filename()) + " is missing.") && LoadUser(path) &&
         WriteProfile();
}

Result CUserSet::CreateUser(std::string_view full_name, std::string_view short_name) {
  const auto stem = TrimBlanks(short_name.empty() ? full_name : short_name);
  if (auto result = CheckNewName(stem); !result) return result;
  RememberUsersFolder();
  const auto path = UserFilePath(stem + ".ini");
  if (BringBack(path)) return Result::Ok();

  UserSettings user = DefaultSettings();
  user.general.user_name = full_name;
  user.general.main_dictionary = stem + ".dix";
  user.general.user_speller = stem + ".esp";
  if (hooks.fit_to_screen) hooks.fit_to_screen(user);
  if (hooks.make_dictionary) {
    auto result =
        hooks.make_dictionary(PlaceForNewUser(*this, "DIXMAIN", user.general.main_dictionary),
                              PlaceForNewUser(*this, "SPELL", user.general.user_speller));
    if (!result) return result;
  }
  SettingsFile file;
  file.Update(WriteSettings(user, PartSet::All()));
  if (auto result = ReplaceFile(path, file.ToMarkedText(), kOnlyOwner); !result) return result;
  if (auto result = LoadUser(path); !result) return result;
  return WriteProfile();
}

bool CUserSet::CreateOrPickUser() {
  const bool has_users = !ListUserFiles().empty();
  if (!user_loaded_ && has_users && OpenUser(kOfferUsers | kAskPassword)) return true;

  std::string full_name;
  std::string short_name;
  if (hooks.name_new_user) {
    const auto names = hooks.name_new_user();
    if (!names) return false;
    std::tie(full_name, short_name) = *names;
  } else {
    if (!AskForName(str::kUserName, full_name)) return false;
  }
  if (full_name.empty()) return false;
  const auto result = CreateUser(full_name, short_name);
  if (!result) Prompts::Get().ShowText(result.reason(), Buttons::kOk);
  return static_cast<bool>(result);
}

}  // namespace quorvex
