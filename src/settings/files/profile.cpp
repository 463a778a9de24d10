#include "settings/files/profile.h"

#include <utility>

#include "core/files/files.h"
#include "core/text/strings.h"

namespace quorvex {

namespace fs = std::filesystem;

namespace {

/// The version before the present one. Ports and folders stand nowhere else, and without them no
/// writer is found after a power cut that has emptied the file.
fs::path EarlierVersion(const fs::path& file) { return fs::path(file) += ".last"; }

bool ReadVersion(const fs::path& file, std::string& text) {
  if (!ReadWholeFile(file, text)) return false;
  return text.find('=') != text.npos || ReadWholeFile(EarlierVersion(file), text);
}

}  // namespace

Profile::Profile(fs::path file) : file_(std::move(file)) {
  std::string text;
  if (!ReadVersion(file_, text)) return;
  // A file that the user has made in a text editor may be readable by others: take that away.
  std::error_code ignored;
  fs::permissions(file_, fs::perms::group_all | fs::perms::others_all, fs::perm_options::remove,
                  ignored);
  Section* section = &sections_[""];
  for (std::string_view line : SplitString(text, '\n')) {
    if (line.ends_with('\r')) line.remove_suffix(1);
    const auto equals = line.find('=');
    if (line.starts_with('[') && line.ends_with(']')) {
      section = &sections_[std::string(line.substr(1, line.size() - 2))];
    } else if (equals != std::string_view::npos) {
      (*section)[std::string(line.substr(0, equals))] = line.substr(equals + 1);
    }
  }
}

std::string Profile::ReadText(std::string_view section, std::string_view key,
                              std::string_view missing) const {
  const auto in = sections_.find(section);
  if (in == sections_.end()) return std::string(missing);
  const auto value = in->second.find(key);
  return value == in->second.end() ? std::string(missing) : value->second;
}

int Profile::ReadInt(std::string_view section, std::string_view key, int missing) const {
  const auto text = ReadText(section, key);
  return text.empty() ? missing : StringToInt(text);
}

Result Profile::WriteText(std::string_view section, std::string_view key, std::string_view value) {
  // Another running copy, or the user in a text editor, may have changed other values meanwhile:
  // begin from what the file holds now.
  if (Profile present(file_); !present.sections_.empty()) sections_ = std::move(present.sections_);
  if (ReadText(section, key, "\n") == value) return Result::Ok();
  sections_[std::string(section)][std::string(key)] = value;
  if (file_.empty()) return Result::Ok();
  std::string text;
  for (const auto& [name, keys] : sections_) {
    if (keys.empty()) continue;
    text += '[' + name + "]\n";
    for (const auto& [known_key, known_value] : keys) text += known_key + '=' + known_value + '\n';
  }
  if (auto result = MakeDirectory(file_.parent_path()); !result) return result;
  std::error_code ignored;
  fs::remove(EarlierVersion(file_), ignored);
  fs::create_hard_link(file_, EarlierVersion(file_), ignored);
  // Only the owner may read it, since it may hold the owner's password for PDFs.
  return ReplaceFile(file_, text, kOnlyOwner);
}

Result Profile::WriteInt(std::string_view section, std::string_view key, int value) {
  return WriteText(section, key, IntToString(value));
}

}  // namespace quorvex
