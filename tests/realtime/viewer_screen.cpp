#include "realtime/viewer_screen.h"

#include <algorithm>
#include <stdexcept>

namespace quorvex {

namespace {

int WordAt(std::string_view bytes, std::size_t at) {
  return static_cast<unsigned char>(bytes[at]) | static_cast<unsigned char>(bytes[at + 1]) << 8;
}

/// The number of bytes between a command's letter and its ETX. These bytes may have any value, even
/// that of an ETX.
std::size_t ContentLength(std::string_view bytes, std::size_t at) {
  constexpr std::string_view kFileName = "\n{FILENAME}";
  switch (bytes[at]) {
    case 'F':
    case 'N':
      return 1;
    case 'P':
      return 2;
    case 'T':
      return 4;
    case 'R':
      return 8;
    case 'C':
      return 2 + static_cast<std::size_t>(WordAt(bytes, at + 1));
    case 'G':
      if (bytes.substr(at + 1).starts_with(kFileName)) {
        const std::size_t length = at + 1 + kFileName.size();
        return kFileName.size() + 1 + static_cast<unsigned char>(bytes[length]);
      }
      return bytes.find('\x03', at) - at - 1;
    case 'D':
    case 'K':
    case 'E':
      return 0;
    default:
      throw std::runtime_error("no such command");
  }
}

}  // namespace

void ViewerScreen::Take(std::string_view bytes) {
  for (std::size_t at = 0; at < bytes.size(); ++at) {
    if (bytes[at] != '\x02') {
      if (shown().empty()) throw std::runtime_error("text before any line");
      shown().back().text += bytes[at];
      continue;
    }
    const char command = bytes[++at];
    const std::size_t length = ContentLength(bytes, at);
    Command(command, bytes.substr(at + 1, length));
    at += length + 1;
    if (bytes[at] != '\x03') throw std::runtime_error("a command without its end");
  }
}

void ViewerScreen::Command(char command, std::string_view content) {
  if (command == 'P') page_ = WordAt(content, 0);
  if (command == 'N') shown().push_back({{}, page_, static_cast<unsigned char>(content[0]), {}});
  if (command == 'T' && !shown().empty()) shown().back().time = content;
  if (command == 'D') {
    std::vector<Line>& lines = shown();
    const bool goes_back = lines.back().text.empty() && lines.size() > 1;
    if (goes_back) lines.pop_back();
    const bool is_kept = goes_back && keeps_line_above_;
    if (!is_kept && !lines.back().text.empty()) lines.back().text.pop_back();
  }
  if (command == 'R') {
    is_refresh_ = true;
    refresh_begin_ = content.substr(0, 4);
    refresh_end_ = content.substr(4);
  }
  if (command == 'E') {
    is_refresh_ = false;
    const auto is_replaced = [this](const Line& line) {
      return !line.time.empty() && line.time >= refresh_begin_ && line.time < refresh_end_;
    };
    auto place = std::ranges::find_if(lines_, is_replaced);
    if (place == lines_.end()) {
      place = std::ranges::find_if(lines_,
                                   [this](const Line& line) { return line.time >= refresh_end_; });
    }
    const auto index = place - lines_.begin();
    std::erase_if(lines_, is_replaced);
    lines_.insert(lines_.begin() + index, refresh_.begin(), refresh_.end());
    refresh_.clear();
    if (lines_.empty()) lines_.emplace_back();
  }
}

std::vector<std::string> ViewerScreen::Text() const {
  std::vector<std::string> text;
  for (const Line& line : lines_) {
    const std::size_t end = line.text.find_last_not_of(' ') + 1;
    if (end > 0) text.push_back(line.text.substr(0, end));
  }
  return text;
}

}  // namespace quorvex
