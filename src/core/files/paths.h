#pragma once

#include <filesystem>
#include <string>
#include <string_view>
#include <vector>

namespace quorvex {

// Stored files and settings name paths with "\" or "/", drive letters and any letter case. Text
// functions below take such paths as they stand; StoredPath turns them into files of this system.

constexpr bool IsSeparator(char c) { return c == '\\' || c == '/'; }
std::string GetFolderPart(std::string_view path);    ///< with its last separator or ":"
std::string GetFileNamePart(std::string_view path);  ///< what follows the last separator or ":"
/// Without the dot; empty when it holds a blank or is longer than five characters. Looked for in
/// the file name only.
std::string GetFileExtension(std::string_view path);
/// In any letter case.
bool HasExtension(const std::filesystem::path& path, std::string_view extension);
std::string StripFileExtension(std::string_view path);
std::string GetFileBaseName(std::string_view path);
std::string SetFileExtension(std::string_view path, std::string_view extension);

/// Maps "C:", "D:" and so on to folders. Without a mapping a drive letter is left away.
void SetDriveFolder(char drive, const std::filesystem::path& folder);

/// The file that a stored path means: separators and drive translated, and every part that exists
/// found whatever its letter case. Parts that don't exist stay as written. A path without a drive
/// or a separator in front is looked for in `folder`.
std::filesystem::path StoredPath(std::string_view path, const std::filesystem::path& folder = {});
/// Code-page text of a path, as settings and transcripts store it. StoredPath gives back the same
/// path, also when its name holds characters that the code page lacks.
std::string PathText(const std::filesystem::path& path);

/// Whether something is there. Unlike the standard library's these don't throw where a folder is
/// closed to us, a name too long or a link leads in a circle: then nothing is there.
bool PathExists(const std::filesystem::path& path);
bool IsRegularFile(const std::filesystem::path& path);
bool IsFolder(const std::filesystem::path& path);
/// Where a chain of symbolic links ends, though there be no file yet.
std::filesystem::path FollowLinks(std::filesystem::path path);

/// Whether it is a file that desktops leave beside ours: "._Smith.qvx", "desktop.ini".
bool IsDesktopsFile(std::string_view name);
/// Files (not folders) of a folder that match a pattern such as "*.qvx", in any case, sorted.
/// Those of desktops are left out.
std::vector<std::filesystem::path> FindFiles(const std::filesystem::path& folder,
                                             std::string_view pattern);
bool MatchesPattern(std::string_view name, std::string_view pattern);

/// `path` relative to `folder` when it lies below it, else the path itself.
std::filesystem::path MakeRelativePath(const std::filesystem::path& path,
                                       const std::filesystem::path& folder);

/// Whether a name that a user or peer gave stays where it belongs: no separator, no "..", no
/// control character, not empty.
bool IsPlainFileName(std::string_view name);

}  // namespace quorvex
