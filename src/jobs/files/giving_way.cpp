#include "jobs/files/giving_way.h"

#include <algorithm>
#include <cstdlib>

#include "core/files/files.h"
#include "core/files/paths.h"
#include "core/files/zip_archive.h"
#include "dictionary/files/dix_file.h"
#include "dictionary/first_entries.h"
#include "document/document_registry.h"
#include "document/files/present_version.h"
#include "document/files/transcript_file.h"
#include "settings/user_set.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;

/// Whether both lie beside states of one transcript, which may have its other files in folders
/// apart.
bool AreOfOneJob(const fs::path& old, const fs::path& coming) {
  std::string title = coming.stem();
  for (std::size_t end = title.size(); end != title.npos; end = title.rfind('_')) {
    title.resize(end);
    const std::string name = title + ".qvx";
    const fs::path beside = coming.parent_path() / name;
    const fs::path text = PathExists(beside) ? beside : GetUserSet().ResolveFolder("JOB") / name;
    if (!PathExists(text)) continue;
    const auto created = ReadCreation(text);
    return created && !created->empty() && ReadCreation(old.parent_path() / name) == created;
  }
  return false;
}

bool HoldsArchive(const fs::path& coming, const fs::path& old) {
  ZipReader before;
  ZipReader now;
  if (!before.Open(old) || !now.Open(coming)) return false;
  return std::ranges::all_of(before.items(), [&now](const ZipItem& item) {
    const auto same = std::ranges::find(now.items(), item.name, &ZipItem::name);
    return same != now.items().end() && same->modified >= item.modified;
  });
}

bool HoldsDictionary(const fs::path& coming, const fs::path& old) {
  const DixRegistry::Lease now = DocumentRegistry::Get().dictionaries.FindOpen(coming);
  DixFile::Content before;
  return now && DixFile(old, false).Read(before, {}) && before.kind == DixFile::Kind::kNative &&
         std::ranges::all_of(before.entries, [&now](const DixEntry& entry) {
           DixEntry present = entry;
           return now->store().FindExact(present) &&
                  (present.text == entry.text || present.modified >= entry.modified);
         });
}

}  // namespace

bool IsEarlierState(const fs::path& old, const fs::path& coming) {
  constexpr std::time_t kCoarsestTime = 2;  // of sticks
  const FileVersion before = GetPresentVersion(old);
  const FileVersion now = FileVersion::Of(coming);
  if (before.size == now.size && std::abs(before.written - now.written) <= kCoarsestTime) {
    return true;
  }
  if (before.written > now.written) return false;
  if (HasExtension(coming, "zip")) return HoldsArchive(coming, old);
  return HasExtension(coming, "ini") || AreOfOneJob(old, coming) ||
         (HasExtension(coming, "dix") && HoldsDictionary(coming, old));
}

bool IsAsItBegan(const fs::path& file) {
  if (HasExtension(file, "esp") || HasExtension(file, "esd")) {
    std::string words;
    return ReadWholeFile(file, words) && words.find('\n') == words.rfind('\n');  // only its head
  }
  DixRegistry& registry = DocumentRegistry::Get().dictionaries;
  const DixRegistry::Lease present = registry.FindOpen(file);
  if (!present) return false;
  const DixRegistry::Lease first = registry.Open(fs::path(CDixDoc::kBuiltInPath));
  return first && std::ssize(FindFirstEntries(*present, first->store().Snapshot())) ==
                      present->GetIndex().GetCount();
}

}  // namespace quorvex
