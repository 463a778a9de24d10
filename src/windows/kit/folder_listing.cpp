#include "windows/kit/folder_listing.h"

#include <QDir>
#include <QFileInfo>
#include <algorithm>

#include "core/files/paths.h"
#include "core/text/strings.h"
#include "windows/kit/qt_text.h"

namespace quorvex {
namespace {

FileEntry MakeEntry(const QFileInfo& info) {
  FileEntry entry;
  entry.name = info.fileName();
  entry.is_folder = info.isDir();
  entry.path = PathFromQt(info.isSymLink() ? info.symLinkTarget() : info.filePath());
  entry.title = entry.is_folder ? entry.name : info.completeBaseName();
  if (!entry.is_folder) {
    // A link is filtered and shown like the file that it leads to.
    entry.extension = QFileInfo(PathToQt(entry.path)).suffix().toLower();
    entry.size = info.size();
  }
  entry.created = info.birthTime().isValid() ? info.birthTime() : info.lastModified();
  entry.modified = info.lastModified();
  return entry;
}

bool IsSame(const QString& a, const QString& b) { return a.compare(b, Qt::CaseInsensitive) == 0; }

template <class Value>
bool ComesFirst(const Value& a, const Value& b, bool forward) {
  return forward ? a < b : b < a;
}

}  // namespace

bool AdmitsExtension(std::string_view pattern, const QString& extension) {
  const std::vector<std::string> parts = SplitString(pattern, ';');
  return std::ranges::any_of(parts, [&](const std::string& part) {
    const std::size_t dot = part.rfind('.');
    return dot != std::string::npos &&
           MatchesPattern(FromQt(extension), TrimBlanks(part.substr(dot + 1)));
  });
}

std::vector<FileEntry> ReadFolder(const std::filesystem::path& folder, std::string_view pattern) {
  const QDir directory(PathToQt(folder));
  std::vector<FileEntry> entries;
  for (const QFileInfo& info :
       directory.entryInfoList(QDir::Dirs | QDir::Files | QDir::NoDotAndDotDot, QDir::NoSort)) {
    FileEntry entry = MakeEntry(info);
    // A pattern such as "SMITH.bk*" limits the name too, not only the extension.
    const bool is_admitted = pattern.starts_with('*')
                                 ? AdmitsExtension(pattern, entry.extension)
                                 : MatchesPattern(NameFromQt(info.fileName()), pattern);
    if (entry.is_folder || is_admitted) {
      entries.push_back(std::move(entry));
    }
  }
  return entries;
}

void SortEntries(std::vector<FileEntry>& entries, FileColumn column, bool forward) {
  std::ranges::sort(entries, [=](const FileEntry& a, const FileEntry& b) {
    if (a.is_folder != b.is_folder) return a.is_folder;
    switch (column) {
      case FileColumn::kName:
        return ComesFirst(a.name.compare(b.name, Qt::CaseInsensitive), 0, forward);
      case FileColumn::kSize:
        return ComesFirst(a.size, b.size, forward);
      case FileColumn::kCreated:
        return ComesFirst(a.created, b.created, forward);
      case FileColumn::kModified:
        return ComesFirst(a.modified, b.modified, forward);
    }
    return false;
  });
}

bool MatchesTypedName(const QString& typed, const FileEntry& entry) {
  const auto fits = [&](const QString& name) {
    if (typed.startsWith('*')) return name.endsWith(typed.mid(1), Qt::CaseInsensitive);
    const QString beginning = typed.endsWith('*') ? typed.chopped(1) : typed;
    return name.startsWith(beginning, Qt::CaseInsensitive);
  };
  return fits(entry.title) || fits(entry.name);
}

QString SizeText(std::int64_t size) { return QString::number((size + 1023) / 1024) + "K"; }

std::vector<FileType> ReadFileFilter(std::string_view filter) {
  std::vector<FileType> types;
  std::vector<std::string> parts = SplitString(filter, '|');
  std::erase_if(parts, [](const std::string& part) { return part.empty(); });
  for (std::size_t i = 0; i + 1 < parts.size(); i += 2) types.push_back({parts[i], parts[i + 1]});
  if (types.empty()) types.push_back({"Any type (*.*)", "*.*"});
  return types;
}

QString CompleteName(const QString& typed, std::string_view pattern, std::string_view extension) {
  const std::string own_extension = GetFileExtension(FromQt(typed));
  if (!own_extension.empty() && AdmitsExtension(pattern, ToQt(own_extension))) return typed;
  // The extension comes from the pattern if that names one ("*.dix"). For "*.*" and "*.us?" it is
  // the caller's usual extension.
  const std::string first = TrimBlanks(pattern.substr(0, pattern.find(';')));
  std::string added(extension);
  if (first.starts_with("*.") && first.find_first_of("*?", 2) == std::string::npos) {
    added = first.substr(2);
  }
  return added.empty() ? typed : typed + "." + ToQt(added);
}

const FileEntry* FindFile(const std::vector<FileEntry>& entries, const QString& name) {
  const FileEntry* found = nullptr;
  for (const FileEntry& entry : entries) {
    if (entry.is_folder || !IsSame(entry.name, name)) continue;
    if (entry.name == name) return &entry;  // and not one that differs in letter case
    if (!found) found = &entry;
  }
  return found;
}

const FileEntry* FindMeantEntry(const std::vector<FileEntry>& entries, const QString& typed,
                                const QString& complete) {
  for (const QString& name : {typed, complete}) {
    if (const FileEntry* file = FindFile(entries, name)) return file;
  }
  for (const bool folder : {false, true}) {
    for (const bool exact : {true, false}) {
      for (const FileEntry& entry : entries) {
        const bool fits = exact ? IsSame(entry.title, typed) : MatchesTypedName(typed, entry);
        if (entry.is_folder == folder && fits) return &entry;
      }
    }
  }
  return nullptr;
}

}  // namespace quorvex
