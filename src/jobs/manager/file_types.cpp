#include "jobs/manager/file_types.h"

#include <algorithm>
#include <utility>

#include "core/prompts.h"
#include "core/text/chars.h"
#include "core/text/strings.h"
#include "string_ids/jobs.h"

namespace quorvex {
namespace {

constexpr std::pair<std::string_view, std::string_view> kOwnNames[] = {
    {"zip", "Archive"},       {"not", "Notes"},      {"qvx", "Transcript"},
    {"dix", "Dictionary"},    {"wav", "Wave Sound"}, {"txt", "Text"},
    {"pdf", "PDF document"},  {"rtf", "Rich Text"},  {"htm", "Web page"},
    {"ini", "User settings"}, {"dra", "Speech"},     {"esp", "Word list"},
    {"esd", "Deleted words"},
};

}  // namespace

FileTypeTable::FileTypeTable() {
  for (const std::string_view extension : {"zip", "not", "qvx", "dix"}) FindFileType(extension);
}

int FileTypeTable::FindFileType(std::string_view extension) {
  const std::string small = ToLowerCase(extension);
  const auto found = std::ranges::find(entries_, small, &FileTypeEntry::extension);
  const auto index = static_cast<int>(found - entries_.begin());
  if (found == entries_.end()) entries_.push_back({small, Describe(small)});
  return index;
}

const std::string& FileTypeTable::GetFileTypeDescription(std::string_view extension) {
  const int index = FindFileType(extension);
  return entries_[index].description;
}

std::string FileTypeTable::Describe(const std::string& extension) const {
  if (extension.empty()) return {};
  std::string name;
  for (const auto& [own, own_name] : kOwnNames) {
    if (own == extension) name = own_name;
  }
  if (name.empty() && ask_system) name = ask_system(extension);
  return name.empty() ? extension + " file" : '[' + extension + "] " + name;
}

void FileTypeTable::TellOfNeededType(std::string_view extension) {
  ShowAlert(str::kFileTypeNeeded, Buttons::kOk,
            '"' + GetFileTypeDescription(extension) + "\" (." + ToLowerCase(extension) + ')');
}

bool IsAudioOrVideo(std::string_view extension) {
  return IsListedType(kAudioAndVideoTypes, extension);
}

bool IsListedType(std::string_view list, std::string_view extension) {
  std::string types = ToUpperCase(list);
  std::ranges::replace_if(
      types, [](char c) { return !IsLetter(c) && !IsDigitChar(c); }, ',');
  return !extension.empty() && std::ranges::count(SplitString(types, ','), ToUpperCase(extension));
}

}  // namespace quorvex
