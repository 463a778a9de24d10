#include "realtime/captions/out_co.h"

#include <algorithm>

#include "core/files/files.h"
#include "core/files/paths.h"
#include "core/text/strings.h"
#include "settings/user_set.h"

namespace quorvex {
namespace {

constexpr int kMostRows = 5;
constexpr int kLastRow = 15;

/// "\TP\15\\"
std::string Command(std::initializer_list<std::string> fields) {
  std::string command;
  for (const std::string& field : fields) command += '\\' + field;
  return command + "\\\\";
}

/// A backslash in what is said would begin a command.
std::string Harmless(std::string_view text) {
  std::string shown(text);
  std::ranges::replace(shown, '\\', '/');
  return shown;
}

}  // namespace

void COutCO::SendText(std::string_view text) {
  if (text.empty()) return;
  if (std::exchange(blanked_, false) && text.starts_with('.')) text.remove_prefix(1);
  const std::string shown = Harmless(text);
  line_has_text_ = true;
  lines_.back() += shown;
  if (settings().caption_mode == kPopOn) return;
  screen_.Append(shown);
  Send(shown);
}

void COutCO::WriteText(std::string_view text, bool /*always*/) {
  if (text.empty()) return;
  const std::string shown = Harmless(text);
  line_has_text_ = true;
  lines_.back() += shown;
  screen_.SetLine(shown);
  Send(shown);
}

void COutCO::Backspace() {
  if (!lines_.back().empty()) lines_.back().pop_back();
  screen_.Erase() ? Send(Command({"LB"})) : OweBackspace();
}

/// Lines don't move down again: the empty one serves for the next.
void COutCO::TakeBackNewLine() { line_.hard_join = true; }

void COutCO::NewLine() {
  if (!std::exchange(line_has_text_, false)) return;
  lines_.erase(lines_.begin());
  screen_.RollUp();
  int row = caption_.top_row;
  for (const std::string& line : lines_) {
    Send(Command({"TU", IntToString(++row), line.empty() ? " " : line}));
  }
  lines_.emplace_back();
  Send(Command({"TP", IntToString(++row)}));
}

void COutCO::SetCaptionRows() {
  caption_.rows = std::clamp(caption_.rows, 1, kMostRows);
  caption_.top_row = std::min(caption_.top_row, kLastRow - caption_.rows);
  screen_.SetWindow(caption_.top_row, caption_.rows);
  ClearScreen();
}

void COutCO::ClearScreen() {
  screen_.Clear();
  Send(Command({"PB"}));
  lines_.assign(static_cast<std::size_t>(std::max(caption_.rows, 1)), {});
  line_.word.clear();
  NewLine();
}

void COutCO::Reset() {
  COutReal::Reset();
  SendStartFile();
  if (host().show_preview) host().show_preview();
  // The empty window is written out, which leaves the generator on its last line.
  line_has_text_ = true;
  ClearScreen();
}

void COutCO::SendStartFile() {
  std::string lines;
  if (!ReadWholeFile(StoredPath("CODI.txt", user().program_folder()), lines)) return;
  std::erase_if(lines, [](char c) { return c == '\r' || c == '\n'; });
  Send(lines);
}

}  // namespace quorvex
