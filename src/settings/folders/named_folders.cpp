#include <algorithm>
#include <array>

#include "core/files/files.h"
#include "core/files/paths.h"
#include "settings/user_set.h"

namespace quorvex {

namespace fs = std::filesystem;

namespace {

/// A folder that the user has not set up is kept where the other one is.
struct Fallback {
  std::string_view name;
  std::string_view other;
};
constexpr Fallback kFallbacks[] = {
    {"INCLUDE", "BLOCKREAD"}, {"LIST", "BLOCKREAD"}, {"BLOCKREAD", "BLOCK"}, {"WAVREC", "WAV"},
    {"WAVPLAY", "WAV"},       {"DIXMAIN", "DIX"},    {"DIXJOB", "DIX"},      {"DIVISION", "NET"},
    {"AUX", "BACKUP"},        {"NET", "BACKUP"},     {"BLOCK", "JOB"},       {"WAV", "JOB"},
    {"DIX", "JOB"},           {"ASCII", "JOB"},      {"IMPORT", "JOB"},      {"EXPORT", "JOB"},
    {"BLOCKWRITE", "JOB"},    {"NOT", "JOB"},        {"PHONE", "JOB"},       {"LOG", "JOB"},
    {"VOICE", "JOB"},         {"SPELL", "JOB"},      {"ASCIIOUT", "WRITER"}, {"KEY", "WRITER"},
    {"FLOPPY", "WRITER"},
};

std::string_view FallbackOf(std::string_view name) {
  for (const auto& fallback : kFallbacks) {
    if (fallback.name == name) return fallback.other;
  }
  return "MAIN";
}

constexpr std::string_view kBuiltIn[] = {"PROG", "DOC", "DESKTOP", "MAIN"};

bool IsBuiltIn(std::string_view name) {
  return std::find(std::begin(kBuiltIn), std::end(kBuiltIn), name) != std::end(kBuiltIn);
}

/// Where these folders are unless the user sets them up.
constexpr std::pair<std::string_view, std::string_view> kPlaces[] = {
    {"BACKUP", "{MAIN}Backup"},
    {"OLD", "{MAIN}Old"},
    {"LESSON", "{JOB}Lesson"},
    {"WRITER", "{MAIN}Writer"},
};

std::optional<std::string> GetNewUsersFolder(std::string_view name) {
  for (const std::string& line : DefaultSettings().lists[SettingsList::kPaths]) {
    const std::size_t equals = line.find('=');
    if (line.substr(0, equals) == name) return line.substr(equals + 1);
  }
  return std::nullopt;
}

}  // namespace

bool CUserSet::IsNamedFolderDefined(std::string_view name) const {
  return FindValue(SettingsList::kPaths, name).has_value();
}

std::string CUserSet::MapFolderName(std::string_view name) const {
  while (!IsNamedFolderDefined(name) && !IsBuiltIn(name) && name != "BACKUP") {
    name = FallbackOf(name);
  }
  return std::string(name);
}

fs::path CUserSet::FolderPlace(std::string_view name, int depth) const {
  if (name == "PROG") return program_folder_;
  if (name == "DOC") return places_.documents;
  if (name == "DESKTOP") return places_.desktop;
  // Folders may be named by each other in a circle: after some steps the main folder ends it.
  constexpr int kDeepest = 8;
  if (name == "MAIN" || depth > kDeepest) {
    return depth > kDeepest + 1 ? places_.documents
                                : ExpandBraces(installation.main_folder, depth + 1);
  }
  const auto path = absent_folders_.contains(name) ? GetNewUsersFolder(name)
                                                   : FindValue(SettingsList::kPaths, name);
  if (path && !path->empty()) {
    auto place = ExpandBraces(*path, depth + 1);
    return place.is_relative() ? FolderPlace("MAIN", depth + 1) / place : place;
  }
  for (const auto& [place, path] : kPlaces) {
    if (place == name) return ExpandBraces(path, depth + 1);
  }
  return FolderPlace(FallbackOf(name), depth + 1);
}

fs::path CUserSet::ExpandBraces(std::string_view text, int depth) const {
  // Only braces at the beginning name a folder. Further on they belong to a folder's own name.
  const auto close = text.find('}');
  if (!text.starts_with('{') || close == std::string_view::npos) return StoredPath(text);
  auto folder = FolderPlace(text.substr(1, close - 1), depth);
  text.remove_prefix(close + 1);
  while (!text.empty() && IsSeparator(text.front())) text.remove_prefix(1);
  if (text.empty()) return folder;
  return StoredPath(text, folder);
}

fs::path CUserSet::ResolveFolder(std::string_view folder, std::string_view file) {
  if (folder.empty()) return ExpandBraces(file, 0);
  const bool is_path = folder.find_first_of("{\\/:") != std::string_view::npos;
  auto path = is_path ? ExpandBraces(folder, 0) : FolderPlace(folder, 0);
  // Whoever uses the folder finds out that it can't be made, as on a drive that isn't there.
  (void)MakeDirectory(path);
  if (file.empty()) return path;
  path = StoredPath(file, path);
  (void)MakeDirectory(path.parent_path());
  return path;
}

std::optional<std::string> CUserSet::FindAbsentFolder() const {
  for (const std::string& line : List(SettingsList::kPaths)) {
    const std::string name = line.substr(0, line.find('='));
    if (!absent_folders_.contains(name) && !MakeDirectory(FolderPlace(name, 0))) return name;
  }
  return std::nullopt;
}

std::string CUserSet::ShortenFolder(const fs::path& folder) const {
  const auto main = FolderPlace("MAIN", 0);
  const auto relative = MakeRelativePath(folder, main);
  if (relative.is_absolute()) return PathText(folder);
  return relative == "." ? "{MAIN}" : "{MAIN}" + PathText(relative);
}

void CUserSet::SetNamedFolder(std::string_view name, const fs::path& folder) {
  if (name == "MAIN") {
    RememberUsersFolder();
    installation.main_folder = PathText(folder);
    if (user_file_.empty()) {
      (void)profile.WriteText(Profile::kUserInfo, "MainDirectory5", installation.main_folder);
    } else {
      // The user file stays in the earlier main folder and has to be found there at the next start.
      // The profile is written together with it, so that the two still agree after a crash.
      SetUserFile(user_file_);
    }
    return;
  }
  if (name.empty() || IsBuiltIn(name)) return;
  auto line = std::string(name) + '=' + ShortenFolder(folder);
  auto& lines = List(SettingsList::kPaths);
  const int place = FindEntry(SettingsList::kPaths, name);
  if (place < 0) {
    lines.push_back(std::move(line));
  } else {
    lines[static_cast<std::size_t>(place)] = std::move(line);
  }
}

void CUserSet::SetNamedFolder(std::string_view name, const fs::path& file, std::string& setting) {
  SetNamedFolder(name, file.parent_path());
  setting = PathText(file.filename());
}

}  // namespace quorvex
