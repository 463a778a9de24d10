#include "lessons/files/lesson_user.h"

#include "core/files/paths.h"
#include "core/text/chars.h"
#include "settings/user_set.h"

namespace quorvex {

std::filesystem::path FindLessonUser(CUserSet& user, std::string_view name) {
  if (name.empty()) return {};
  const bool is_path = name.find('\\', 1) != name.npos;
  const std::string wanted = is_path ? GetFileNamePart(name) : std::string(name);
  const std::vector<std::filesystem::path> files =
      is_path ? FindFiles(user.ResolveFolder(GetFolderPart(name)), "*.ini") : user.ListUserFiles();
  for (const std::filesystem::path& file : files) {
    std::string known = ToUpperCase(PathText(file.stem()));
    std::erase(known, ' ');
    if (known == wanted) return file;
  }
  return {};
}

}  // namespace quorvex
