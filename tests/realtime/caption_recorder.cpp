#include "realtime/caption_recorder.h"

#include <algorithm>
#include <cstdio>
#include <fstream>
#include <regex>

namespace quorvex {
namespace {

constexpr int kLastColumn = 31;
constexpr std::string_view kDeleteToEndOfRow = "\x14\x24";
constexpr std::string_view kTransparentSpace = "\x11\x39";

int WithOddParity(int byte) { return byte | (__builtin_parity(byte) ? 0 : 0x80); }

}  // namespace

void CaptionRecorder::Take(std::int64_t milliseconds, std::string_view bytes) {
  for (std::size_t i = 0; i < bytes.size(); ++i) {
    const auto byte = static_cast<std::uint8_t>(bytes[i]);
    if (in_command_) {
      // Encoder commands such as "Ctrl+C Ctrl+A 3" end with a carriage return.
      if (byte == '3') blocks_ = true;
      if (byte == '7') blocks_ = false;
      in_command_ = byte != '\r';
    } else if (byte == 0x03) {
      in_command_ = true;
    } else if (!blocks_) {
      continue;
    } else if (byte >= 0x10 && byte < 0x20 && i + 1 < bytes.size()) {
      TakeCode(byte, static_cast<std::uint8_t>(bytes[++i]));
    } else {
      ShowCharacter({bytes[i]});
    }
  }
  EndWord();
  if (words_.empty()) return;

  const std::int64_t frame = std::max(next_frame_, milliseconds * 30 / 1000);
  next_frame_ = frame + static_cast<std::int64_t>(words_.size());
  char text[32];
  std::snprintf(text, sizeof text, "\n%02d:%02d:%02d:%02d\t", int(frame / 108000),
                int(frame / 1800 % 60), int(frame / 30 % 60), int(frame % 30));
  scc_ += text;
  for (const std::uint16_t word : words_) {
    std::snprintf(text, sizeof text, "%02x%02x ", WithOddParity(word >> 8),
                  WithOddParity(word & 0xFF));
    scc_ += text;
  }
  scc_ += '\n';
  words_.clear();
}

void CaptionRecorder::TakeCode(int first, int second) {
  // Commands for the second field have a different first byte. An SCC file has only one field, so
  // they are written as commands for the first.
  if (field_ == Field::kSecond && first == 0x15 && second < 0x30) first = 0x14;
  const std::string code = {static_cast<char>(first), static_cast<char>(second)};
  const bool is_command = first == 0x14 && second < 0x30;
  if (first == 0x11 && second < 0x40) return ShowCharacter(code);  // a special one or a colour
  if (is_command && second == 0x21) return EraseCharacter();

  if (second >= 0x40) {  // sets the row, and perhaps an indent
    row_address_ = {code[0], static_cast<char>(second & 0x60)};
    row_ = {};
    column_ = second & 0x10 ? (second & 0x0E) * 2 : 0;
    at_last_ = false;
  } else if (first == 0x12 || first == 0x13) {  // replaces the character before it
    row_[at_last_ ? kLastColumn : column_ - 1] += code;
  }
  Write(code);
}

void CaptionRecorder::ShowCharacter(std::string bytes) {
  const bool appended = !at_last_ && VisibleColumns() <= column_;
  row_[column_] = std::move(bytes);
  if (appended) Write(row_[column_]);
  at_last_ = column_ == kLastColumn;
  column_ = std::min(column_ + 1, kLastColumn);
  if (!appended) WriteRowAgain();
}

void CaptionRecorder::EraseCharacter() {
  if (column_ == 0) return;
  row_[--column_].clear();
  at_last_ = false;
  WriteRowAgain();
}

/// Sends the whole row again, since ffmpeg understands neither the backspace nor a second character
/// in the last column.
void CaptionRecorder::WriteRowAgain() {
  Write(row_address_);
  const int end = std::max(VisibleColumns(), column_);
  for (int i = 0; i < end; ++i) Write(row_[i].empty() ? " " : row_[i]);
  if (end <= kLastColumn) Write(kDeleteToEndOfRow);
}

int CaptionRecorder::VisibleColumns() const {
  int end = kLastColumn + 1;
  while (end > 0 && (row_[end - 1].empty() || row_[end - 1] == kTransparentSpace)) --end;
  return end;
}

void CaptionRecorder::Write(std::string_view bytes) {
  for (std::size_t i = 0; i < bytes.size(); ++i) {
    const auto byte = static_cast<std::uint8_t>(bytes[i]);
    if (byte >= 0x10 && byte < 0x20) {
      EndWord();
      const auto second = static_cast<std::uint8_t>(bytes[++i]);
      words_.insert(words_.end(), 2, static_cast<std::uint16_t>(byte << 8 | second));
    } else if (waiting_character_ < 0) {
      waiting_character_ = byte;
    } else {
      words_.push_back(static_cast<std::uint16_t>(waiting_character_ << 8 | byte));
      waiting_character_ = -1;
    }
  }
}

void CaptionRecorder::EndWord() {
  if (waiting_character_ >= 0) {
    words_.push_back(static_cast<std::uint16_t>(waiting_character_ << 8));
  }
  waiting_character_ = -1;
}

std::vector<std::string> CaptionRecorder::Watch(const std::filesystem::path& folder) const {
  const auto file = folder / (field_ == Field::kFirst ? "first.scc" : "second.scc");
  std::ofstream(file) << "Scenarist_SCC V1.0\n" << scc_;
  const std::string command = "ffmpeg -v error -f scc -i '" + file.string() + "' -f srt -";
  std::string srt;
  if (FILE* pipe = popen(command.c_str(), "r")) {
    char buffer[4096];
    while (const std::size_t got = fread(buffer, 1, sizeof buffer, pipe)) srt.append(buffer, got);
    pclose(pipe);
  }

  std::vector<std::string> screens;
  std::size_t start = 0;
  for (std::size_t end; (end = srt.find("\n\n", start)) != srt.npos; start = end + 2) {
    std::string screen = srt.substr(start, end - start);
    screen.erase(0, screen.find('\n', screen.find("-->")) + 1);
    screen = std::regex_replace(screen, std::regex("<[^>]*>|\\{[^}]*\\}|\\\\h|\r"), "");
    screen = std::regex_replace(screen, std::regex("\u00A0"), " ");
    screen = std::regex_replace(screen, std::regex(" *\n *"), "|");
    screens.push_back(std::regex_replace(screen, std::regex("^ +| +$"), ""));
  }
  return screens;
}

}  // namespace quorvex
