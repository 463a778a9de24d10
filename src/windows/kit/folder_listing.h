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

// What the file dialog knows about folders and names, without its window.

struct FileEntry {
  std::filesystem::path path;  ///< of a link: where it leads
  QString name;                ///< as shown
  QString title;               ///< without the extension
  QString extension;           ///< in small letters; empty for folders
  bool is_folder = false;
  std::int64_t size = 0;
  QDateTime created;
  QDateTime modified;
};

/// What stands behind the "*." of the parts of a pattern: "*.qvx;*.txt" admits qvx and txt, "*.us?"
/// also us1.
bool AdmitsExtension(std::string_view pattern, const QString& extension);

/// The folders, and the files that the pattern admits. A link counts as what it leads to. Empty
/// when the folder can't be read.
std::vector<FileEntry> ReadFolder(const std::filesystem::path& folder, std::string_view pattern);

enum class FileColumn { kName, kSize, kCreated, kModified };

/// Folders first, whatever the direction.
void SortEntries(std::vector<FileEntry>& entries, FileColumn column, bool forward);

/// Whether an entry stays in the list while this is typed: "rep" and "rep*" keep what begins so,
/// "*port" what ends so. Letter case doesn't count.
bool MatchesTypedName(const QString& typed, const FileEntry& entry);

/// "3K": begun kilobytes.
QString SizeText(std::int64_t size);

struct FileType {
  std::string description;
  std::string pattern;
};
/// Takes apart "Dictionary (*.dix)|*.dix||". Always gives at least one.
std::vector<FileType> ReadFileFilter(std::string_view filter);

/// The name that a new file gets: what was typed, with the extension of the chosen type unless that
/// type admits the name as it is.
QString CompleteName(const QString& typed, std::string_view pattern, std::string_view extension);

/// The file of this name, in whatever letter case.
const FileEntry* FindFile(const std::vector<FileEntry>& entries, const QString& name);
/// What a typed name means when something existing is wanted: the file of exactly this name, with
/// or without its extension, else the first in the list that begins so; a folder only if no file
/// does.
const FileEntry* FindMeantEntry(const std::vector<FileEntry>& entries, const QString& typed,
                                const QString& complete);

}  // namespace quorvex
