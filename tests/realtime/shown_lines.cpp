#include "realtime/shown_lines.h"

#include <algorithm>
#include <array>
#include <cstdint>
#include <map>
#include <utility>

#include "realtime/out_real.h"
#include "realtime/viewer_screen.h"

namespace quorvex {
namespace {

using Lines = std::vector<std::string>;

std::string Trimmed(std::string text) {
  text.erase(text.find_last_not_of(' ') + 1);
  return text.erase(0, text.find_first_not_of(' '));
}

/// A terminal: what it is given stands there, but for the bytes that its table knows.
class Terminal {
 public:
  Lines lines{""};
  void Add(char c) { lines.back() += c; }
  void Erase() {
    if (!lines.back().empty()) lines.back().pop_back();
  }
  void NewLine() { lines.emplace_back(); }
};

Lines ReadPlain(int type, std::string_view bytes) {
  Terminal screen;
  const auto starts = [&](std::string_view code) { return bytes.starts_with(code); };
  using namespace std::string_view_literals;
  while (!bytes.empty()) {
    std::size_t used = 1;
    if (type == kOutLA && bytes[0] == '^') {
      screen.Erase();
    } else if (type == kOutLA && starts("\r\n\vT")) {
      screen.NewLine();
      used = bytes.find('\f') + 1;
    } else if ((type == kOutLiveNote || type == kOutCaseView) && bytes[0] == '\xF9') {
      screen.NewLine();
      used = 6;
    } else if ((type == kOutLiveNote || type == kOutCaseView) && bytes[0] == '\x0F') {
      used = 9;
    } else if ((type == kOutLiveNote || type == kOutCaseView) && bytes[0] == '\f') {
      used = 5;
    } else if ((type == kOutSR || type == kOutAnsi) && starts("\b \b")) {
      screen.Erase();
      used = 3;
    } else if (type == kOutSR && starts("\x1B\x43\x1B\x53\x32\r\n")) {
      screen.NewLine();
      used = 7;
    } else if (type == kOutSR && starts("\x1B\3\x0F\f\4")) {
      used = 5;
    } else if (type == kOutLC && (bytes[0] == '\x1A' || bytes[0] == '\x1C')) {
      used = 2;
    } else if (type == kOutLC && (bytes[0] == '\t' || bytes[0] == '\x1B')) {
    } else if (bytes[0] == '\b') {
      screen.Erase();
    } else if (type == kOutLC ? bytes[0] == '\r' || bytes[0] == '\f' : starts("\r\n")) {
      screen.NewLine();
      if (bytes[0] == '\f') screen.NewLine();  // nothing is left above
      used = type == kOutLC ? 1 : 2;
    } else {
      screen.Add(bytes[0]);
    }
    bytes.remove_prefix(std::min(used, bytes.size()));
  }
  return screen.lines;
}

Lines ReadWall(std::string_view bytes) {
  Lines lines{""};
  while (bytes.size() >= 5 && bytes[0] == 1) {
    const std::size_t end = bytes.find('\1', 4);
    if (bytes[2] == '\x7F') {
      lines.emplace_back();
    } else {
      const auto column = static_cast<std::size_t>(static_cast<std::uint8_t>(bytes[3]) - 32);
      const std::string_view text = bytes.substr(4, end - 4);
      std::string& line = lines.back();
      line.resize(std::max(line.size(), column + text.size()), ' ');
      line.replace(column, text.size(), text);
    }
    bytes.remove_prefix(end + 1);
  }
  return lines;
}

/// The rows of a window that scrolls, and those that have left it.
class Scroll {
 public:
  Lines lines{""};
  /// The whole window is written anew, the writing row last.
  void SetWindow(const Lines& window) {
    if (window.empty()) return;
    while (lines.size() < window.size()) lines.insert(lines.begin(), "");
    const int rows = static_cast<int>(window.size()) - 1;
    // By how many rows it has moved: the rows above tell.
    int best = 1;
    std::size_t most = 0;
    for (const int moved : {1, 0, -1, 2, 3, -2, -3}) {
      std::size_t same = 0;
      for (int i = 0; i < rows; ++i) {
        const int old = static_cast<int>(lines.size()) - 1 - rows + i + moved;
        if (old < 0 || old >= std::ssize(lines)) {
          same += window[i].empty() ? 1 : 0;
        } else if (Trimmed(lines[old]) == Trimmed(window[i])) {
          same += 1 + window[i].size();  // a label alone may stand on several rows
        }
      }
      if (same > most) best = moved, most = same;
    }
    for (int i = 0; i < best; ++i) lines.emplace_back();
    for (int i = best; i < 0; ++i) lines.pop_back();
    for (int i = 0; i <= rows; ++i) {
      const int at = static_cast<int>(lines.size()) - 1 - rows + i;
      if (at >= 0) lines[at] = window[i];
    }
  }
};

Lines ReadTeletext(std::string_view bytes, bool is_pop_on) {
  static constexpr std::string_view kHamming =
      "\x15\x02\x49\x5E\x64\x73\x38\x2F\xD0\xC7\x8C\x9B\xA1\xB6\xFD\xEA";
  Scroll scroll;
  Lines captions;
  while (!bytes.empty()) {
    if (bytes[0] == '\x0E') {
      bytes.remove_prefix(6);
      continue;
    }
    if (bytes[0] != '\x8F') {
      if (bytes[0] == '\x98' && !Trimmed(scroll.lines.back()).empty()) {
        for (int i = 0; i < 8; ++i) scroll.lines.emplace_back();
      }
      bytes.remove_prefix(1);
      continue;
    }
    const std::size_t count = kHamming.find(bytes[1]);
    Lines rows;
    for (std::size_t i = 0, at = 2; i < count; ++i, at += 42) {
      std::string row;
      for (const char c : bytes.substr(at + 2, 40)) {
        if ((c & 0x7F) >= ' ') row += static_cast<char>(c & 0x7F);
      }
      rows.push_back(Trimmed(row));
    }
    if (is_pop_on) {
      std::string caption;
      for (const std::string& row : rows) caption += row + ' ';
      caption = Trimmed(caption);
      // One that was shown in a pause may grow afterwards.
      if (!captions.empty() && caption.starts_with(captions.back())) captions.pop_back();
      captions.push_back(caption);
    } else if (count == 1) {
      scroll.lines.back() = rows[0];
    } else {
      scroll.SetWindow(rows);
    }
    const std::size_t end = bytes.find('\x10', 2 + count * 42);
    bytes.remove_prefix(std::min(end, bytes.size() - 1) + 1);
  }
  return is_pop_on ? captions : scroll.lines;
}

Lines ReadGenerator(std::string_view bytes) {
  Scroll scroll;
  Lines above;
  while (!bytes.empty()) {
    const auto command = [&](std::string_view name) { return bytes.starts_with(name); };
    const std::size_t end = bytes.find("\\\\", 1);
    if (command("\\TU\\")) {
      const std::size_t text = bytes.find('\\', 4) + 1;
      above.emplace_back(bytes.substr(text, end - text));
    } else if (command("\\TP\\")) {
      above.emplace_back();
      scroll.SetWindow(above);
      above.clear();
    } else if (command("\\LB\\")) {
      if (!scroll.lines.back().empty()) scroll.lines.back().pop_back();
    } else if (command("\\PB\\")) {
      for (int i = 0; i < 5; ++i) scroll.lines.emplace_back();
    } else {
      scroll.lines.back() += bytes[0];
      bytes.remove_prefix(1);
      continue;
    }
    bytes.remove_prefix(end + 2);
  }
  return scroll.lines;
}

/// A caption decoder behind an encoder that lets ours in. Its rows have 32 columns.
class Decoder {
 public:
  Lines seen;

  void Take(std::string_view bytes) {
    for (std::size_t i = 0; i < bytes.size(); ++i) {
      const auto byte = static_cast<std::uint8_t>(bytes[i]);
      if (is_command_) {
        is_command_ = byte != '\r';
      } else if (byte == 3) {
        is_command_ = true;
      } else if (byte >= 0x10 && byte < 0x20 && i + 1 < bytes.size()) {
        Code(byte, static_cast<std::uint8_t>(bytes[++i]));
      } else if (byte >= 0x20) {
        Write(bytes[i]);
      }
    }
    Leave();
  }

 private:
  using Row = std::array<char, 32>;

  Row& row() {
    return (is_loading_ ? hidden_ : shown_).try_emplace(number_, Empty()).first->second;
  }
  static Row Empty() {
    Row row;
    row.fill(' ');
    return row;
  }
  void Write(char c) {
    row()[column_] = c;
    if (column_ < 31) {
      ++column_;
    } else {
      is_full_ = true;
    }
  }
  void Leave() {
    for (const auto& [number, row] : shown_) {
      const std::string text = Trimmed({row.begin(), row.end()});
      if (!text.empty()) seen.push_back(text);
    }
    shown_.clear();
  }
  void Code(int first, int second) {
    if (first == 0x11 && second >= 0x20 && second < 0x40)
      return Write(second >= 0x30 && second != 0x39 ? '#' : ' ');
    if ((first == 0x12 || first == 0x13) && second < 0x40) return;  // for the character before it
    if (first == 0x10 && second < 0x30) return;                     // for the blank before it
    if (first == 0x17 && second < 0x30) return;
    if (second >= 0x40) {
      static constexpr int kRows[] = {11, 1, 3, 12, 14, 5, 7, 9};
      const int row = kRows[first & 7] + (second & 0x20 && (first & 7) != 0 ? 1 : 0);
      // The rows of a roll-up window move along.
      if (!is_loading_) {
        std::map<int, Row> moved;
        for (const auto& [number, cells] : shown_) moved[number + row - number_] = cells;
        shown_ = std::move(moved);
      }
      number_ = row;
      column_ = second & 0x10 ? (second & 0x0E) * 2 : 0;
      is_full_ = false;
      return;
    }
    switch (second) {
      case 0x20:
        is_loading_ = true;
        break;
      case 0x21:
        if (is_full_ ? column_ = 31, is_full_ = false, false : column_ == 0) break;
        row()[--column_] = ' ';
        break;
      case 0x25:
      case 0x26:
      case 0x27:
        is_loading_ = false;
        break;
      case 0x2C:
      case 0x2D:
        Leave();
        column_ = 0;
        is_full_ = false;
        break;
      case 0x2E:
        hidden_.clear();
        break;
      case 0x2F:
        Leave();
        std::swap(shown_, hidden_);
        is_loading_ = true;
        break;
      default:
        break;
    }
  }

  std::map<int, Row> shown_, hidden_;
  int number_ = 15, column_ = 0;
  bool is_full_ = false, is_loading_ = false, is_command_ = false;
};

}  // namespace

std::vector<std::string> ReadShownLines(const OutputSettings& output, std::string_view bytes) {
  switch (output.output_type) {
    case kOutLaw: {
      ViewerScreen viewer;
      viewer.Take(bytes);
      return viewer.Text();
    }
    case kOutCC: {
      Decoder decoder;
      decoder.Take(bytes);
      return decoder.seen;
    }
    case kOutTT:
      return ReadTeletext(bytes, output.caption_mode == kPopOn);
    case kOutCO:
      return ReadGenerator(bytes);
    case kOutDW:
      return ReadWall(bytes);
    default:
      return ReadPlain(output.output_type, bytes);
  }
}

}  // namespace quorvex
