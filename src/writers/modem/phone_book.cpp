#include "writers/modem/phone_book.h"

#include "core/files/files.h"
#include "core/files/paths.h"
#include "core/text/strings.h"
#include "settings/user_set.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;

constexpr char kHeader[] = "[Quorvex Phone Book]";
constexpr char kLineEnd[] = "\r\n";

}  // namespace

Result ReadPhoneBook(const fs::path& path, PhoneBook& book) {
  std::string text;
  if (Result read = ReadWholeFile(path, text); !read) return read;
  std::erase(text, '\r');
  if (text.ends_with('\n')) text.pop_back();
  std::vector<std::string> lines = SplitString(text, '\n');
  ReplaceAll(lines.front(), "QuorvexNT", "Quorvex");
  if (lines.front() != kHeader) return Result::Failure(PathText(path) + " is no phone book.");
  book.assign(lines.begin() + 1, lines.end());
  return Result::Ok();
}

Result WritePhoneBook(const fs::path& path, const PhoneBook& book) {
  std::string text = std::string(kHeader) + kLineEnd;
  for (const std::string& entry : book) text += entry + kLineEnd;
  return ReplaceFile(path, text);
}

fs::path FindPhoneBook(CUserSet& user) {
  std::string& name = user.settings.translation.phone_list;
  const bool has_folder = !GetFolderPart(name).empty();
  for (const fs::path& path : {has_folder ? fs::path() : user.ResolveFolder("PHONE", name),
                               user.ResolveFolder("JOB", GetFileNamePart(name))}) {
    if (IsRegularFile(path)) return path;
  }
  const fs::path path = StoredPath(name);
  if (!has_folder || !IsRegularFile(path)) return {};
  user.SetNamedFolder("PHONE", path, name);
  return path;
}

std::string NumberOfEntry(std::string_view entry) {
  const std::size_t colon = entry.find(':');
  // An address without a name has a colon of its own.
  const bool has_name = colon != entry.npos && !entry.substr(colon).starts_with("://");
  return TrimBlanks(has_name ? entry.substr(colon + 1) : entry);
}

}  // namespace quorvex
