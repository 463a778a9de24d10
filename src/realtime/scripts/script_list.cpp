#include "realtime/scripts/script_list.h"

#include <algorithm>
#include <utility>

#include "core/files/files.h"
#include "core/text/chars.h"
#include "core/text/strings.h"

namespace quorvex {
namespace {

constexpr std::string_view kFileMark = " <File: ";
constexpr std::string_view kHeader = "[Quorvex Script List]";
constexpr std::string_view kOlderHeader = "[QuorvexNT Script List]";

}  // namespace

std::optional<ScriptSection> ScriptSection::Parse(std::string_view entry) {
  const std::size_t mark = entry.rfind(kFileMark);
  if (mark == entry.npos) return {};
  std::string_view file = entry.substr(mark + kFileMark.size());
  if (!file.empty()) file.remove_suffix(1);
  return ScriptSection{std::string(entry.substr(0, mark)), std::string(file)};
}

std::string ScriptSection::ToText() const { return name + std::string(kFileMark) + file + '>'; }

/// Looks for an entry from the second one on, and at the first one last.
int ScriptList::Find(std::string_view text, bool whole) const {
  const std::string wanted = ToUpperCase(text);
  for (int i = 1; i <= size(); ++i) {
    const int row = i % size();
    const std::string entry = ToUpperCase(entries_[row]);
    if (whole ? entry == wanted : entry.starts_with(wanted)) return row;
  }
  return kNone;
}

void ScriptList::Select(int row) {
  if (row >= 0 && row < size()) selected_ = row;
}

void ScriptList::Select(const ScriptSection& section) {
  const int own = Find(section.ToText(), true);
  Select(own != kNone ? own : Find(section.name + " <", false));
}

void ScriptList::Add(const ScriptSection& section) {
  entries_.push_back(section.ToText());
  selected_ = size() - 1;
}

void ScriptList::RemoveSelected() {
  if (selected_ == kNone) return;
  entries_.erase(entries_.begin() + selected_);
  selected_ = std::min(selected_, size() - 1);
}

void ScriptList::Clear() {
  entries_.clear();
  selected_ = kNone;
}

void ScriptList::SwapSelectedWith(int row) {
  if (selected_ == kNone || row < 0 || row >= size()) return;
  std::swap(entries_[selected_], entries_[row]);
  selected_ = row;
}

std::string ScriptList::ToText() const {
  std::string text;
  for (const std::string& entry : entries_) text += entry + "\r\n";
  return text;
}

bool ScriptList::Load(const std::filesystem::path& file) {
  std::string text;
  if (!ReadWholeFile(file, text)) return false;
  std::erase(text, '\r');
  if (text.ends_with('\n')) text.pop_back();
  const std::vector<std::string> lines = SplitString(text, '\n');
  if (lines.front() != kHeader && lines.front() != kOlderHeader) return false;
  entries_.assign(lines.begin() + 1, lines.end());
  selected_ = kNone;
  return true;
}

Result ScriptList::Save(const std::filesystem::path& file) const {
  return ReplaceFile(file, std::string(kHeader) + "\r\n" + ToText());
}

}  // namespace quorvex
