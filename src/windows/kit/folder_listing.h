#pragma once

#include <QDateTime>
#include <QString>
#include <cstdint>
#include <filesystem>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace quorvex {

// What the file dialog knows about folders and names. None of it needs a window.

struct FileEntry {
  std::filesystem::path path;  ///< for a link, the path that it leads to
  QString name;                ///< as it is shown
  QString title;               ///< the name without its extension
  QString extension;           ///< in small letters; empty for folders
  bool is_folder = false;
  std::int64_t size = 0;
  QDateTime created;
  QDateTime modified;
};

/// Whether a pattern admits an extension: "*.qvx;*.txt" admits qvx and txt, "*.us?" also us1.
bool AdmitsExtension(std::string_view pattern, const QString& extension);

/// The folders, and the files that the pattern admits. A link counts as the file or folder that it
/// leads to. Empty when the folder can't be read.
std::vector<FileEntry> ReadFolder(const std::filesystem::path& folder, std::string_view pattern);

enum class FileColumn { kName, kSize, kCreated, kModified };

/// Sorts the entries. Folders come first in both directions.
void SortEntries(std::vector<FileEntry>& entries, FileColumn column, bool forward);

/// Whether an entry stays in the list while this text is typed: "rep" and "rep*" keep names that
/// begin so, "*port" those that end so. Letter case doesn't matter.
bool MatchesTypedName(const QString& typed, const FileEntry& entry);

/// The size as text: "3K". Kilobytes are rounded up.
QString SizeText(std::int64_t size);

struct FileType {
  std::string description;
  std::string pattern;
};
/// Splits a filter such as "Dictionary (*.dix)|*.dix||" into its types. The result always has at
/// least one.
std::vector<FileType> ReadFileFilter(std::string_view filter);

/// The full name for a new file: the typed text with the extension of the chosen type, unless that
/// type admits the text as it is.
QString CompleteName(const QString& typed, std::string_view pattern, std::string_view extension);

/// The file with this name, in any letter case.
const FileEntry* FindFile(const std::vector<FileEntry>& entries, const QString& name);
/// The entry that a typed name means when something existing is wanted: the file with exactly this
/// name, with or without its extension, or else the first one in the list that begins so. Folders
/// are considered only if no file fits.
const FileEntry* FindMeantEntry(const std::vector<FileEntry>& entries, const QString& typed,
                                const QString& complete);

}  // namespace quorvex
