#include "editor/job/dictionary_list.h"

#include <algorithm>

#include "core/files/paths.h"
#include "settings/user_set.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;

fs::path FileOf(const DictionaryList& list, int place) {
  return StoredPath(list[place].name + ".dix", GetDictionaryFolder(place));
}

std::string NameFor(int place, const fs::path& file) {
  return PathText(MakeRelativePath(file, GetDictionaryFolder(place)).replace_extension());
}

int FindFile(const DictionaryList& list, const fs::path& file) {
  for (int place = 0; place < std::ssize(list); ++place) {
    if (!list[place].name.empty() && FileOf(list, place) == file) return place;
  }
  return -1;
}

}  // namespace

bool IsMainDictionaryName(const fs::path& file) {
  return PathText(file.filename()) == GetUserSet().settings.general.main_dictionary;
}

int AddDictionary(DictionaryList& list, const fs::path& file) {
  if (const int listed = FindFile(list, file); listed >= 0) return listed;
  const int place =
      static_cast<int>(std::ranges::find(list, "", &JobDictionaryRef::name) - list.begin());
  if (place == std::ssize(list)) list.emplace_back();
  list[place] = {.use = 1, .name = NameFor(place, file)};
  return place;
}

void PutDictionary(DictionaryList& list, int place, const fs::path& file) {
  if (FindFile(list, file) < 0) list[place].name = NameFor(place, file);
}

void SwapDictionaries(DictionaryList& list, int one, int other) {
  for (const auto& [from, to] : {std::pair{one, other}, std::pair{other, one}}) {
    const fs::path file = FileOf(list, from);
    if (!list[from].name.empty() && PathExists(file)) list[from].name = NameFor(to, file);
  }
  std::swap(list[one], list[other]);
}

}  // namespace quorvex
