#include "jobs/files/folder_names.h"

#include "core/files/paths.h"
#include "core/text/chars.h"
#include "core/text/code_page.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;

std::u16string Folded(const fs::path& file) {
  return ToLowerW(Utf8ToWide(file.filename().native()));
}

}  // namespace

const FolderNames::Names& FolderNames::NamesIn(const fs::path& folder) {
  const auto [place, is_new] = folders_.try_emplace(folder);
  if (!is_new) return place->second;
  std::error_code error;
  for (fs::directory_iterator entry(folder, error); !error && entry != fs::directory_iterator();
       entry.increment(error)) {
    place->second.emplace(Folded(entry->path()), entry->path());
  }
  return place->second;
}

fs::path FolderNames::Find(const fs::path& file) {
  if (PathExists(file)) return file;
  const Names& names = NamesIn(file.parent_path());
  const auto found = names.find(Folded(file));
  return found != names.end() && PathExists(found->second) ? found->second : file;
}

}  // namespace quorvex
