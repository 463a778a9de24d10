#include "document/job/user_dictionaries.h"

#include "core/files/paths.h"
#include "settings/user_set.h"

namespace quorvex {

std::vector<JobDictionaryRef> GetUserDictionaries(CUserSet& user) {
  const std::filesystem::path folder = user.ResolveFolder("DIXJOB");
  std::vector<JobDictionaryRef> dictionaries;
  for (const auto& [name, use] : user.settings.edit.dictionaries) {
    JobDictionaryRef& listed = dictionaries.emplace_back(JobDictionaryRef{use, {}});
    if (name.empty()) continue;
    listed.name = StripFileExtension(PathText(MakeRelativePath(StoredPath(name, folder), folder)));
  }
  return dictionaries;
}

void SetUserDictionaries(CUserSet& user, const std::vector<JobDictionaryRef>& dictionaries) {
  std::vector<DictionaryChoice>& listed = user.settings.edit.dictionaries;
  listed.assign(std::max(listed.size(), dictionaries.size()), {.use = false});
  for (std::size_t i = 0; i < dictionaries.size(); ++i) {
    const auto& [use, name] = dictionaries[i];
    // Without ".dix", the end of "Smith v. Jones" would count as an extension.
    listed[i] = {GetFileExtension(name).empty() ? name : name + ".dix", use != 0};
  }
}

}  // namespace quorvex
