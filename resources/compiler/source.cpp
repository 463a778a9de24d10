#include "source.h"

#include <algorithm>
#include <charconv>
#include <fstream>
#include <iostream>

namespace resources {

void Faults::Add(const Place& place, const std::string& text) {
  ++count_;
  std::cerr << place.Text() << ": error: " << text << '\n';
}

std::vector<Line> ReadLines(const std::filesystem::path& file, Faults& faults) {
  std::vector<Line> lines;
  Place place{file.string(), 0};
  std::ifstream in(file, std::ios::binary);
  if (!in) faults.Add(place, "cannot be read");
  for (std::string text; std::getline(in, text);) {
    ++place.line;
    if (text.ends_with('\r')) text.pop_back();
    const std::size_t indent = text.find_first_not_of(' ');
    if (indent == std::string::npos || text[indent] == '#') continue;
    if (text[indent] == '\t') {
      faults.Add(place, "indent with blanks, not with tabs");
      continue;
    }
    lines.push_back({place, static_cast<int>(indent), text.substr(indent)});
  }
  return lines;
}

std::vector<std::string> ListSubjects(const std::filesystem::path& folder) {
  std::vector<std::string> subjects;
  for (const auto& entry : std::filesystem::directory_iterator(folder)) {
    if (entry.path().extension() == ".txt") subjects.push_back(entry.path().stem().string());
  }
  std::ranges::sort(subjects);
  return subjects;
}

std::optional<std::string> Unescape(std::string_view text) {
  std::string plain;
  for (std::size_t i = 0; i < text.size(); ++i) {
    if (text[i] != '\\') {
      plain += text[i];
      continue;
    }
    switch (++i < text.size() ? text[i] : '\0') {
      case 'n':
        plain += '\n';
        break;
      case 't':
        plain += '\t';
        break;
      case '"':
        plain += '"';
        break;
      case '\\':
        plain += '\\';
        break;
      default:
        return std::nullopt;
    }
  }
  return plain;
}

std::string_view Trim(std::string_view text) {
  const std::size_t first = text.find_first_not_of(' ');
  if (first == std::string_view::npos) return {};
  return text.substr(first, text.find_last_not_of(' ') - first + 1);
}

std::optional<int> ParseId(std::string_view text) {
  int id = 0;
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), id);
  if (text.empty() || error != std::errc() || end != text.data() + text.size()) return std::nullopt;
  return id;
}

std::string Scanner::Word(std::string_view stops) {
  const std::size_t end = std::min(rest_.find(' '), rest_.find_first_of(stops));
  const std::string word(rest_.substr(0, end));
  rest_ = Trim(rest_.substr(word.size()));
  return word;
}

std::optional<std::string> Scanner::Quoted() {
  if (!AtQuote()) return std::nullopt;
  std::size_t end = 1;
  while (end < rest_.size() && rest_[end] != '"') end += rest_[end] == '\\' ? 2 : 1;
  if (end >= rest_.size()) return std::nullopt;
  const std::string_view inside = rest_.substr(1, end - 1);
  rest_ = Trim(rest_.substr(end + 1));
  return Unescape(inside);
}

bool Scanner::Skip(char c) {
  if (!rest_.starts_with(c)) return false;
  rest_ = Trim(rest_.substr(1));
  return true;
}

}  // namespace resources
