#include "settings/files/settings_file.h"

#include <algorithm>
#include <utility>

#include "core/files/files.h"
#include "core/files/paths.h"
#include "core/text/strings.h"

namespace quorvex {

namespace {

constexpr std::string_view kBeginning = "[settings with an end]";
constexpr std::string_view kEnd = "[end]";

/// A line end inside a value would make two lines of it.
void AppendLinePart(std::string& text, std::string_view part) {
  for (const char c : part) text += c == '\r' || c == '\n' ? ' ' : c;
}

}  // namespace

void SettingsFile::Add(Line line) {
  if (line.has_value) {
    const auto [place, is_new] = index_.try_emplace(line.key, lines_.size());
    if (!is_new) {
      lines_[place->second] = std::move(line);
      return;
    }
  }
  lines_.push_back(std::move(line));
}

SettingsFile SettingsFile::Parse(std::string_view text) {
  SettingsFile file;
  const auto count = static_cast<std::size_t>(std::count(text.begin(), text.end(), '\n')) + 1;
  file.lines_.reserve(count);
  file.index_.reserve(count);
  while (!text.empty()) {
    const std::string_view line = TakeLine(text);
    if (line == kBeginning || line == kEnd) {
      file.is_cut_short_ = line == kBeginning;
      continue;
    }
    const auto equals = line.find('=');
    if (equals == std::string_view::npos || equals == 0) {
      file.Add({std::string(line), {}, false});
    } else {
      file.Add({std::string(line.substr(0, equals)), std::string(line.substr(equals + 1))});
    }
  }
  return file;
}

std::string SettingsFile::ToText() const {
  std::string text;
  std::size_t size = 0;
  for (const auto& line : lines_) size += line.key.size() + line.value.size() + 3;
  text.reserve(size);
  for (const auto& line : lines_) {
    AppendLinePart(text, line.key);
    if (line.has_value) {
      text += '=';
      AppendLinePart(text, line.value);
    }
    text += "\r\n";
  }
  return text;
}

std::string SettingsFile::ToMarkedText() const {
  return std::string(kBeginning) + "\r\n" + ToText() + std::string(kEnd) + "\r\n";
}

std::optional<std::string_view> SettingsFile::Take(std::string_view key) {
  const auto place = index_.find(key);
  if (place == index_.end()) return std::nullopt;
  auto& line = lines_[place->second];
  line.known = true;
  return line.value;
}

void SettingsFile::Update(std::vector<Line> fresh) {
  const auto old = std::exchange(lines_, {});
  const auto old_index = std::exchange(index_, {});
  lines_.reserve(old.size() + fresh.size());
  index_.reserve(old.size() + fresh.size());

  constexpr std::size_t kNone = -1;
  std::vector<std::size_t> replacement(old.size(), kNone);
  std::vector<bool> is_new(fresh.size(), true);
  for (std::size_t i = 0; i < fresh.size(); ++i) {
    fresh[i].known = true;
    const auto place = old_index.find(fresh[i].key);
    if (place == old_index.end()) continue;
    replacement[place->second] = i;
    is_new[i] = false;
  }

  // Adds a fresh line and those behind it that the file didn't have yet.
  const auto add_from = [&](std::size_t i) {
    do {
      Add(std::move(fresh[i]));
      ++i;
    } while (i < fresh.size() && is_new[i]);
  };
  if (!fresh.empty() && is_new.front()) add_from(0);
  for (std::size_t i = 0; i < old.size(); ++i) {
    if (replacement[i] != kNone) {
      add_from(replacement[i]);
    } else if (!old[i].known) {
      Add(old[i]);
    }
  }
}

Result ReadSettingsFile(const std::filesystem::path& path, SettingsFile& file) {
  std::string text;
  if (auto result = ReadWholeFile(path, text); !result) return result;
  file = SettingsFile::Parse(text);
  const auto& lines = file.lines();
  const bool has_values =
      std::any_of(lines.begin(), lines.end(), [](const auto& line) { return line.has_value; });
  if (file.IsCutShort()) {
    return Result::Failure(PathText(path.filename()) + " is damaged: its end is missing.");
  }
  if (has_values && text.find('\0') == std::string::npos) return Result::Ok();
  return Result::Failure(PathText(path.filename()) +
                         " is not a settings file of this version and cannot be read.");
}

}  // namespace quorvex
