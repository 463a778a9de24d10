#include "core/files/paths.h"

#include <algorithm>
#include <map>

#include "core/files/path_text.h"
#include "core/text/chars.h"
#include "core/text/code_page.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;

std::map<char, fs::path>& DriveFolders() {
  static std::map<char, fs::path> folders;
  return folders;
}

/// Whether the path begins with a drive, such as "C:". Elsewhere a colon is an ordinary character
/// of a name.
bool HasDrive(std::string_view path) {
  const char letter = path.empty() ? ' ' : ToUpperChar(path[0]);
  return path.size() >= 2 && path[1] == ':' && letter >= 'A' && letter <= 'Z';
}

std::size_t NameStart(std::string_view path) {
  const std::size_t separator = path.find_last_of("\\/");
  if (separator != path.npos) return separator + 1;
  return HasDrive(path) ? 2 : 0;
}

std::u16string Folded(const fs::path& name) { return ToLowerW(Utf8ToWide(name.native())); }

/// Calls `see` for each entry of a folder until it answers false.
template <typename See>
void ForEachEntry(const fs::path& folder, See see) {
  std::error_code error;
  fs::directory_iterator entry(folder.empty() ? fs::path(".") : folder, error);
  for (; !error && entry != fs::directory_iterator(); entry.increment(error)) {
    if (!see(*entry)) return;
  }
}

/// Whether a file's name matches the pattern. As usual on this system, "*" doesn't match the dot of
/// a hidden file.
bool IsMatch(const fs::directory_entry& entry, std::string_view pattern) {
  const std::string name = PathText(entry.path().filename());
  return (!name.starts_with('.') || pattern.starts_with('.')) && MatchesPattern(name, pattern);
}

/// The name in `folder` that differs from `name` in letter case at most. Where there are several,
/// it is always the same one.
fs::path FindPart(const fs::path& folder, const std::string& name) {
  std::error_code error;
  const fs::path exact = folder / name;
  if (fs::exists(fs::symlink_status(exact, error))) return exact;
  const std::u16string folded = Folded(name);
  fs::path found;
  ForEachEntry(folder, [&](const fs::directory_entry& entry) {
    const fs::path entry_name = entry.path().filename();
    if (Folded(entry_name) == folded && (found.empty() || entry_name < found)) found = entry_name;
    return true;
  });
  return found.empty() ? exact : folder / found;
}

}  // namespace

std::string GetFolderPart(std::string_view path) {
  return std::string(path.substr(0, NameStart(path)));
}

std::string GetFileNamePart(std::string_view path) {
  return std::string(path.substr(NameStart(path)));
}

std::string GetFileExtension(std::string_view path) {
  const std::string_view name = path.substr(NameStart(path));
  const std::size_t dot = name.rfind('.');
  if (dot == name.npos) return {};
  const std::string_view extension = name.substr(dot + 1);
  if (extension.size() > 5 || extension.find(' ') != extension.npos) return {};
  return std::string(extension);
}

bool HasExtension(const fs::path& path, std::string_view extension) {
  return ToUpperCase(GetFileExtension(PathText(path))) == ToUpperCase(extension);
}

std::string StripFileExtension(std::string_view path) {
  const std::size_t extension = GetFileExtension(path).size();
  return std::string(extension == 0 ? path : path.substr(0, path.size() - extension - 1));
}

std::string GetFileBaseName(std::string_view path) {
  return StripFileExtension(GetFileNamePart(path));
}

std::string SetFileExtension(std::string_view path, std::string_view extension) {
  const std::size_t dot = path.rfind('.');
  // What follows the dot of "Smith v. Li" is no extension.
  if (dot != path.npos && dot >= NameStart(path) && dot + 4 >= path.size() &&
      path.find(' ', dot) == path.npos) {
    path = path.substr(0, dot);
  }
  return std::string(path) + '.' + std::string(extension);
}

void SetDriveFolder(char drive, const fs::path& folder) {
  DriveFolders()[ToUpperChar(drive)] = folder;
}

fs::path StoredPath(std::string_view text, const fs::path& folder) {
  fs::path path = folder;
  if (HasDrive(text)) {
    const auto mapped = DriveFolders().find(ToUpperChar(text[0]));
    path = mapped != DriveFolders().end() ? mapped->second : "/";
    text.remove_prefix(2);
  } else if (!text.empty() && IsSeparator(text[0])) {
    path = "/";
  }
  while (!text.empty()) {
    const std::size_t end = std::min(text.find_first_of("\\/"), text.size());
    if (end > 0) path = FindPart(path, NameFromText(text.substr(0, end)));
    text.remove_prefix(std::min(end + 1, text.size()));
  }
  return path;
}

std::string PathText(const fs::path& path) { return TextFromName(path.native()); }

bool PathExists(const fs::path& path) {
  std::error_code error;
  return fs::exists(path, error);
}

bool IsRegularFile(const fs::path& path) {
  std::error_code error;
  return fs::is_regular_file(path, error);
}

bool IsFolder(const fs::path& path) {
  std::error_code error;
  return fs::is_directory(path, error);
}

fs::path FollowLinks(fs::path path) {
  constexpr int kMostLinks = 40;
  std::error_code error;
  for (int links = 0; links < kMostLinks && fs::is_symlink(path, error); ++links) {
    path = path.parent_path() / fs::read_symlink(path, error);
  }
  return path;
}

bool IsDesktopsFile(std::string_view name) {
  const std::string small = ToLowerCase(name);
  return name.starts_with("._") || name.starts_with(".~lock.") || name.starts_with("~$") ||
         small == ".ds_store" || small == "desktop.ini" || small == "thumbs.db";
}

std::vector<fs::path> FindFiles(const fs::path& folder, std::string_view pattern) {
  std::vector<fs::path> files;
  ForEachEntry(folder, [&](const fs::directory_entry& entry) {
    std::error_code error;
    if (!entry.is_directory(error) && IsMatch(entry, pattern) &&
        !IsDesktopsFile(entry.path().filename().native())) {
      files.push_back(folder / entry.path().filename());
    }
    return true;
  });
  std::ranges::sort(files, {},
                    [](const fs::path& file) { return std::pair(Folded(file.filename()), file); });
  return files;
}

bool MatchesPattern(std::string_view name, std::string_view pattern) {
  if (pattern == "*.*") return true;
  // When the rest doesn't match, the last "*" takes in one character more and the comparison begins
  // again behind it.
  std::size_t n = 0, p = 0, star = pattern.npos, swallowed = 0;
  while (n < name.size()) {
    if (p < pattern.size() && pattern[p] == '*') {
      star = p++;
      swallowed = n;
    } else if (p < pattern.size() &&
               (pattern[p] == '?' || ToLowerChar(pattern[p]) == ToLowerChar(name[n]))) {
      ++p;
      ++n;
    } else if (star != pattern.npos) {
      p = star + 1;
      n = ++swallowed;
    } else {
      return false;
    }
  }
  return pattern.find_first_not_of('*', p) == pattern.npos;
}

fs::path WholePath(const fs::path& path) {
  std::error_code error;
  const fs::path whole = fs::weakly_canonical(fs::absolute(path, error), error);
  return error ? path : whole;
}

bool IsSameFile(const fs::path& a, const fs::path& b) {
  std::error_code ignored;
  return a == b || fs::equivalent(a, b, ignored);
}

fs::path FindNameBeside(const fs::path& file, std::string_view remark) {
  constexpr std::size_t kRoom = 200;  // a longer name would leave no room for the remark
  const std::string start =
      file.stem().native().substr(0, kRoom) + " (" + std::string(remark) + " ";
  std::error_code error;
  for (int number = 1;; ++number) {
    const fs::path name =
        file.parent_path() / (start + std::to_string(number) + ")" + file.extension().native());
    if (!fs::exists(name, error)) return name;
  }
}

fs::path MakeRelativePath(const fs::path& path, const fs::path& folder) {
  const auto is_below = [](const fs::path& relative) {
    return !relative.empty() && *relative.begin() != "..";
  };
  if (fs::path relative = path.lexically_relative(folder); is_below(relative)) return relative;
  // One of them may lead through a link.
  if (path.is_relative() || folder.empty()) return path;
  fs::path relative = WholePath(path).lexically_relative(WholePath(folder));
  return is_below(relative) ? relative : path;
}

bool IsPlainFileName(std::string_view name) {
  return !name.empty() && name != "." && name != ".." && !HasDrive(name) &&
         std::ranges::none_of(name, [](char c) {
           return IsSeparator(c) || static_cast<unsigned char>(c) < 32 || c == 127;
         });
}

}  // namespace quorvex
