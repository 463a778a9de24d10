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
/// The extension without its dot; empty when it holds a blank or is longer than five characters.
/// Dots in the names of folders don't count.
std::string GetFileExtension(std::string_view path);
/// Whether the path has this extension, in any letter case.
bool HasExtension(const std::filesystem::path& path, std::string_view extension);
std::string StripFileExtension(std::string_view path);
std::string GetFileBaseName(std::string_view path);
std::string SetFileExtension(std::string_view path, std::string_view extension);

/// Sets the folder that "C:", "D:" and so on stand for. A drive letter without a folder is left out
/// of the path.
void SetDriveFolder(char drive, const std::filesystem::path& folder);

/// The file of this system that a stored path means: separators and drive are translated, and each
/// part that exists is found whatever its letter case. Other parts stay as written. A path that
/// begins with neither a drive nor a separator is looked for in `folder`.
std::filesystem::path StoredPath(std::string_view path, const std::filesystem::path& folder = {});
/// A path as text in the code page, the form in which settings and transcripts store it. StoredPath
/// gives back the same path, even when a name has characters that the code page lacks.
std::string PathText(const std::filesystem::path& path);

/// Whether there is a file or folder at this path. Where the standard library's functions would
/// throw (a closed folder, a name that is too long, links in a circle), these answer that nothing
/// is there.
bool PathExists(const std::filesystem::path& path);
bool IsRegularFile(const std::filesystem::path& path);
bool IsFolder(const std::filesystem::path& path);
/// The path at the end of a chain of symbolic links. There need not be a file yet.
std::filesystem::path FollowLinks(std::filesystem::path path);

/// Whether a name is that of a file that desktops put beside the user's: "._Smith.qvx",
/// "desktop.ini".
bool IsDesktopsFile(std::string_view name);
/// The files of a folder, without its folders, that match a pattern such as "*.qvx" in any letter
/// case, sorted. Files that desktops have put there are left out.
std::vector<std::filesystem::path> FindFiles(const std::filesystem::path& folder,
                                             std::string_view pattern);
bool MatchesPattern(std::string_view name, std::string_view pattern);

/// The absolute path without links, so that a file has only one.
std::filesystem::path WholePath(const std::filesystem::path& path);

/// Whether two paths lead to one file or folder. It may have gone meanwhile, as when its folder was
/// renamed.
bool IsSameFile(const std::filesystem::path& a, const std::filesystem::path& b);

/// A free name beside a file, for content that can't go into it and must not be lost: "Smith
/// (damaged 1).qvx" beside "Smith.qvx".
std::filesystem::path FindNameBeside(const std::filesystem::path& file, std::string_view remark);

/// `path` relative to `folder` when it lies below it, else the path itself.
std::filesystem::path MakeRelativePath(const std::filesystem::path& path,
                                       const std::filesystem::path& folder);

/// Whether a name that a user or peer has given is safe as a file name: not empty, without
/// separators, ".." or control characters.
bool IsPlainFileName(std::string_view name);

}  // namespace quorvex
