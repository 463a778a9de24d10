#pragma once

#include <filesystem>
#include <functional>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <unordered_set>
#include <vector>

#include "core/files/home_folder.h"
#include "core/result.h"
#include "core/steno/steno.h"
#include "settings/files/profile.h"
#include "settings/files/settings_file.h"
#include "settings/files/settings_parts.h"
#include "settings/rules/one_stroke_rule.h"
#include "settings/user_settings.h"

namespace quorvex {

class CDocHandle;

/// Two words and their contraction, such as "do", "not" and "don't", for the suggestions.
struct Contraction {
  std::u16string first;
  std::u16string second;
  std::u16string contracted;
};

/// Values that last only as long as the program runs.
struct SessionRecord {
  std::string program_version;
  bool stroke_entry_open = false;
  WindowRect stroke_entry;
  WindowPlacement settings_sheet;
  bool global_suggestions = false;
  bool initial_block = true;  ///< turned on again when a user is loaded, like `final_block`
  bool final_block = true;
  bool spell_button_focus = false;
  /// AutoBlock files that have been read, by base name, each with its time of change and its text.
  std::map<std::string, std::pair<std::int64_t, std::string>> auto_blocks;
};

/// What belongs to the installation and not to a user: the profile's section "User Info".
struct Installation {
  std::string user_file;  ///< name of the user file in the folder USER
  std::string main_folder = "{DOC}Quorvex";
  std::string earlier_folders;  ///< main folders of before that still hold users; "|" between them
  bool auto_start = false;      ///< open the last user without offering the others
  std::string server;           ///< host and port of the session server; empty: none
  std::string certificate = "newcert.pem";  ///< authority whose certificate the server has to show
};

/// What the settings ask of code above them, which sets these functions. One that isn't set does
/// nothing.
struct SettingsHooks {
  /// Called when settings have been read: outputs have to be built anew.
  std::function<void()> loaded;
  /// Called when a save begins: outputs write what was changed in them back into the settings.
  std::function<void()> saving;
  std::function<void()> build_accelerator_tables;
  /// Lets the user edit a list as text; nothing when cancelled.
  std::function<std::optional<std::string>(SettingsList list, std::string text)> edit_text;
  /// Lets the user choose a font, starting from `preset`.
  std::function<std::optional<FontEntry>(const FontEntry& preset)> choose_font;
  /// Asks which of the parts in a file to import, and whether to merge them. Returns nothing when
  /// it was cancelled.
  std::function<std::optional<std::pair<PartSet, bool>>(PartSet present)> choose_parts;
  /// Asks which of these user files to open. Returns nothing when it was cancelled.
  std::function<std::optional<std::filesystem::path>(const std::vector<std::filesystem::path>&)>
      choose_user;
  /// Asks for the full and the short name of a new user. Returns nothing when it was cancelled.
  std::function<std::optional<std::pair<std::string, std::string>>()> name_new_user;
  /// Suits a new user's settings to the screen.
  std::function<void(UserSettings&)> fit_to_screen;
  /// Makes the first dictionary and the word list of a new user.
  std::function<Result(const std::filesystem::path& dictionary,
                       const std::filesystem::path& word_list)>
      make_dictionary;
};

/// Folders that the system gives.
struct SystemPlaces {
  std::filesystem::path program;
  std::filesystem::path documents;
  std::filesystem::path desktop;
  std::filesystem::path profile;  ///< the profile's file; empty: kept in memory only

  static SystemPlaces OfThisSystem();
};

/// The current user: the settings, the files they live in, and what is worked out from them.
class CUserSet {
 public:
  explicit CUserSet(SystemPlaces places = {});
  CUserSet(const CUserSet&) = delete;
  CUserSet& operator=(const CUserSet&) = delete;

  UserSettings settings;
  SessionRecord session;
  SettingsHooks hooks;
  Profile profile;
  Installation installation;

  // --- Users and their files

  enum OpenOption {
    kOpenDefaults = 1,  ///< the settings that every new user starts with
    kOfferUsers = 2,    ///< let the user pick one
    kAskPassword = 4,   ///< with kOfferUsers: also ask for that user's password
    kAllParts = 8,      ///< import a portable file whole, without asking
  };
  /// Opens a user, or reads a portable file (".set") into the present user's settings. False when
  /// the user gave up or the file could not be read; the user has been told why by then.
  bool OpenUser(int options, const std::filesystem::path& file = {});
  /// The user files of everybody on this computer, one for each name, without those of an older
  /// version. Some may lie in an earlier main folder: users stay where they were when another one
  /// is chosen.
  std::vector<std::filesystem::path> ListUserFiles();
  /// Lets one of the existing users be picked, unless one is loaded already. Without a pick, or
  /// without users, makes a new one.
  bool CreateOrPickUser();
  /// The folder of the user who was last at work, if it can't be found now, as on an unplugged
  /// drive.
  std::optional<std::filesystem::path> FindMissingFolder() const;
  /// Fails with the reason when a new user's files can't have this name.
  Result CheckNewName(std::string_view name);
  /// Makes a user with files of their own: settings, main dictionary, word list. Those that are
  /// there already stay as they are.
  Result CreateUser(std::string_view full_name, std::string_view short_name);

  /// Reads a user file and makes its user the current one. After a failure nothing has changed.
  Result LoadUser(const std::filesystem::path& file);
  /// Writes the user file, the profile and a copy in the folder BACKUP.
  Result Save();
  /// Saves the user under another file name and goes on with that file. A name without a folder
  /// goes into the folder USER.
  Result SaveAs(std::string_view name);
  Result ExportParts(const std::filesystem::path& file, PartSet parts);
  /// Reads some parts of a portable file. With `merge`, rule lists keep the lines that the file
  /// doesn't replace.
  Result ImportParts(const std::filesystem::path& file, PartSet parts, bool merge);
  /// Files of the format before this one can't be read: the result says so and nothing changes.
  Result ImportLegacyUserFile(const std::filesystem::path& file);

  const std::filesystem::path& user_file() const { return user_file_; }
  bool UserLoaded() const { return user_loaded_; }

  // --- Folders

  /// The path of a named folder ("JOB"), or of a path that begins with one in braces
  /// ("{JOB}Smith"), with `file` behind it. Missing folders are made. Without a folder it is the
  /// path of `file` alone.
  std::filesystem::path ResolveFolder(std::string_view folder, std::string_view file = {});
  /// The named folder whose place this one shares while the user hasn't given it one: "DIX" for
  /// "DIXJOB".
  std::string MapFolderName(std::string_view name) const;
  bool IsNamedFolderDefined(std::string_view name) const;
  /// The name of a folder that the user has set up and that can't be made now, as on an unplugged
  /// drive. The program can go on without it: until the next start it is where new users have it.
  std::optional<std::string> FindAbsentFolder() const;
  void GoOnWithout(const std::string& folder) { absent_folders_.insert(folder); }
  void SetNamedFolder(std::string_view name, const std::filesystem::path& folder);
  /// Gives the named folder the place where the chosen file lies, and puts the file's name into
  /// `setting`.
  void SetNamedFolder(std::string_view name, const std::filesystem::path& file,
                      std::string& setting);
  const std::filesystem::path& program_folder() const { return program_folder_; }
  const std::filesystem::path& documents_folder() const { return places_.documents; }

  // --- Lists

  StringList& List(SettingsList list) { return settings.lists[list]; }
  const StringList& List(SettingsList list) const { return settings.lists[list]; }
  /// The index of the line with this key, or -1.
  int FindEntry(SettingsList list, std::string_view key) const;
  /// What stands behind the key's "="; nothing when there is no such line.
  std::optional<std::string> FindValue(SettingsList list, std::string_view key) const;
  /// Lets the user edit a list as text. False when it was cancelled.
  bool EditList(SettingsList list);
  std::string ListText(SettingsList list) const;
  void SetListText(SettingsList list, std::string_view text);
  /// Renews what is worked out from the settings. To be called after lists or number settings were
  /// changed directly.
  void RebuildDerived();

  const std::vector<OneStrokeRule>& one_stroke_rules() const { return one_stroke_rules_; }
  const std::vector<Contraction>& contractions() const { return contractions_; }
  /// Strokes that the Ardelis search doesn't try to explain.
  const std::unordered_set<StenoKeys>& excluded_strokes() const { return excluded_strokes_; }
  /// Pieces of steno text that the Ardelis search doesn't try to explain.
  const StringList& excluded_steno() const { return excluded_steno_; }
  /// Whether a line of the Ardelis list excludes this text: "=text" is the whole text, "<text" its
  /// beginning, ">text" its end, "+text" any part of it.
  bool MatchStringPatterns(std::string_view text) const;
  /// Replaces a stroke by the one that is meant, if the user's list has it as a typical slip.
  void ApplyStrokeSubstitution(TimedStroke& stroke) const;
  /// Remembers that the user typed `typed` over `replaced`.
  void RecordTrackedCorrection(std::string_view replaced, std::string_view typed);

  // --- Keys, messages, windows

  void SetAccelerator(const Accelerator& entry, KeyTable table, bool ask);
  std::vector<Accelerator>& Keys(KeyTable table);
  const CMacro* FindMacroByCommand(int command) const;
  std::string GetCommandDescription(const Accelerator& entry) const;
  bool IsAlertShown(int id) const;
  void SuppressAlert(int id);
  /// The stored layout of a dialog. The reference stays valid for the life of this object, whatever
  /// user is loaded.
  DialogLayout& GetDialogLayout(int dialog);

  // --- Documents, writer, web

  /// The paragraph format that all print commands share.
  const PghFormatData& PrintCommandFormat() const;
  /// The web search host for the user's language, from the profile; empty: no web search.
  std::string GetWebSearchSite() const;

  // --- Work that is done by the hooks and the speller

  void BuildAcceleratorTables();
  /// Opens the spelling and grammar data that the settings name.
  void ConfigureSpeller();
  /// Lets the user choose a font, starting from entry `index` of the list. The chosen font is added
  /// unless the list has an equal one. Returns its index, or -1 when cancelled.
  int PickFont(std::vector<FontEntry>& fonts, int index);

 private:
  /// Whether this is the user set that the program runs with. Only that one sets up the word rules
  /// and the speller, which all share; an object that just reads another user's file leaves them
  /// alone.
  bool IsProgramsOwn() const;
  void ReadProfile();
  Result WriteProfile();
  std::filesystem::path UserFilePath(std::string_view name);
  std::filesystem::path SecretsPath() const;
  std::optional<std::filesystem::path> ChooseUser();
  bool BringBack(const std::filesystem::path& path);
  bool ImportFile(const std::filesystem::path& file, bool ask);
  void SetUserFile(const std::filesystem::path& path);
  void RememberUsersFolder();
  std::vector<SettingsFile::Line> WithOthersChanges(const std::vector<SettingsFile::Line>& mine);
  void ReplaceSettings(UserSettings changed);
  void AfterLoading();

  std::filesystem::path FolderPlace(std::string_view name, int depth) const;
  std::filesystem::path ExpandBraces(std::string_view path, int depth) const;
  std::string ShortenFolder(const std::filesystem::path& folder) const;

  SystemPlaces places_;
  std::filesystem::path program_folder_;
  std::set<std::string, std::less<>> absent_folders_;
  std::filesystem::path user_file_;
  HomeFolder home_;    ///< of the user file
  SettingsFile file_;  ///< as last read or written, with the lines that this version doesn't know
  struct SavedSettings {
    std::vector<SettingsFile::Line> lines;
    std::string text;  ///< the whole file's
  };
  SavedSettings as_saved_;  ///< the file as last read or saved, to tell what another copy changes
  bool user_loaded_ = false;
  mutable PghFormatData print_command_format_;
  std::string grammar_data_;
  std::string class_frequencies_;

  std::vector<OneStrokeRule> one_stroke_rules_;
  std::vector<Contraction> contractions_;
  std::unordered_set<StenoKeys> excluded_strokes_;
  StringList excluded_steno_;
};

/// The user settings of the running program.
CUserSet& GetUserSet();

/// Makes another object the program's user set for as long as this lives, as tests do.
class UserSetReplacement {
 public:
  explicit UserSetReplacement(CUserSet& user_set);
  ~UserSetReplacement();
  UserSetReplacement(const UserSetReplacement&) = delete;
  UserSetReplacement& operator=(const UserSetReplacement&) = delete;

 private:
  CUserSet* before_;
};

}  // namespace quorvex
