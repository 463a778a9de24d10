#include "realtime/captions/out_co.h"

#include <algorithm>
#include <chrono>

#include "core/files/files.h"
#include "core/files/paths.h"
#include "core/text/strings.h"
#include "settings/user_set.h"

namespace quorvex {
namespace {

constexpr int kMostRows = 5;
constexpr int kLastRow = 15;
constexpr std::size_t kKeptLines = 32;  ///< more than anybody takes back

/// Builds a command: "\TP\15\\".
std::string Command(std::initializer_list<std::string> fields) {
  std::string command;
  for (const std::string& field : fields) command += '\\' + field;
  return command + "\\\\";
}

/// Puts "/" for each backslash in what is said: that would begin a command.
std::string Harmless(std::string_view text) {
  std::string shown(text);
  std::ranges::replace(shown, '\\', '/');
  return shown;
}

}  // namespace

void COutCO::SendText(std::string_view text) {
  text = LeaveOutLoneMark(text);
  if (text.empty()) return;
  if (lacks_window_) screen_.Clear();
  const std::string shown = Harmless(text);
  line_has_text_ = true;
  lines_.back().text += shown;
  if (settings().caption_mode == kPopOn) {
    held_back_ += shown.size();
    return;
  }
  GoToLine();
  screen_.Append(shown);
  SendSaid(shown);
}

void COutCO::ShowHeldBack() {
  if (held_back_ > 0) GoToLine();
  screen_.Append(GetHeldBack());
  Send(GetHeldBack());
  held_back_ = 0;
}

/// The last words of a speech would be seen only when somebody speaks again.
void COutCO::DoTimedWork(Time now) {
  constexpr std::chrono::seconds kPause(2);
  if (held_back_ > 0 && HasWaited(now, kPause)) ShowHeldBack();
}

/// What hasn't been sent yet may be whole rows with the word in them. It is thrown away, and the
/// receiver gets the present window in its place.
void COutCO::HideShownWord(const RedactedWord& word) {
  std::vector<std::string*> rows;
  for (Line& line : lines_) rows.push_back(&line.text);
  HideWord(rows, word);
  screen_.HideWord(word);
  for (const std::u16string& reading : word.readings) wire()->queue().HideInSentRows(reading);
  if (wire()->queue().HasSaidAll()) return;
  wire()->queue().Clear();
  ShowWindowAgain();
}

void COutCO::ResumeBroadcast() {
  ShowWindowAgain();
  NewLine();
}

void COutCO::ShowWindowAgain() {
  lacks_window_ = true;
  SendLinesAbove();
  Send(GetShown());
}

void COutCO::ShowScreenAgain() {
  wire()->queue().Clear();
  if (const auto name = FindNameAboveRows()) PutOnTop(*name);
  ShowWindowAgain();
  MarkRowsShownAgain();
}

/// Puts the name above the lines of the window or, if they fill it, in front of the first one,
/// whose first words make room.
void COutCO::PutOnTop(const std::string& name) {
  if (caption_.rows < 2) return;  // the line that is being written keeps its columns
  const auto top = lines_.end() - caption_.rows;
  const auto first = std::find_if(top, std::prev(lines_.end()),
                                  [](const Line& line) { return !line.text.empty(); });
  std::string& text = first == top ? first->text : std::prev(first)->text;
  const auto has_room = [&] {
    return !settings().force_margins || std::ssize(text) + std::ssize(name) <= GetRightMargin();
  };
  while (!text.empty() && !has_room()) text.erase(0, std::min(text.find(' '), text.size() - 1) + 1);
  text.insert(0, name);
  ShowInPreview();
}

void COutCO::ShowInPreview() {
  screen_.Clear();
  for (auto line = lines_.end() - std::max(caption_.rows, 1); line != lines_.end(); ++line) {
    screen_.RollUp();
    screen_.Append(&*line == &lines_.back() ? GetShown() : line->text);
  }
}

void COutCO::WriteText(std::string_view text, bool /*always*/) {
  if (text.empty()) return;
  if (lacks_window_) screen_.Clear();
  ShowHeldBack();
  const std::string shown = Harmless(text);
  line_has_text_ = true;
  lines_.back().text += shown;
  GoToLine();
  screen_.SetLine(shown);
  Send(shown);
}

void COutCO::Backspace() {
  if (!lines_.back().text.empty()) lines_.back().text.pop_back();
  if (held_back_ > 0) {
    --held_back_;
    return;
  }
  if (screen_.Erase()) return Send(Command({"LB"}));
  line_.is_row_free = true;
}

void COutCO::NewLine() {
  if (!std::exchange(line_has_text_, false)) {
    ++lines_.back().spared_ends;
    return;
  }
  screen_.Append(GetHeldBack());
  held_back_ = 0;
  lines_.emplace_back();
  if (lines_.size() > kKeptLines) lines_.pop_front();
  screen_.RollUp();
  AwaitReadersOfRow();
  SendLinesAbove();
}

/// A window that was empty is only moved when somebody speaks.
void COutCO::GoToLine() {
  if (has_moved_) SendLinesAbove();
}

/// Writes the upper rows of the window anew, and goes to the start of the last one.
void COutCO::SendLinesAbove() {
  if (std::exchange(lacks_window_, false)) {
    AwaitReadersOfOthers();
    SendStartFile();
    Send(Command({"PB"}));
  }
  has_moved_ = false;
  int row = caption_.top_row;
  for (auto line = lines_.end() - std::max(caption_.rows, 1); line != lines_.end() - 1; ++line) {
    Send(Command({"TU", IntToString(++row), line->text.empty() ? " " : line->text}));
  }
  Send(Command({"TP", IntToString(++row)}));
}

void COutCO::TakeBackNewLine() {
  if (lines_.back().spared_ends > 0) {
    --lines_.back().spared_ends;
    return;
  }
  const bool is_kept = std::ssize(lines_) > std::max(caption_.rows, 1);
  if (!is_kept || !lines_.back().text.empty() || settings().caption_mode == kPopOn) {
    line_.is_row_free = true;  // the empty line serves for the next
    return;
  }
  lines_.pop_back();
  line_.is_row_free = false;
  line_has_text_ = true;
  SendLinesAbove();
  Send(lines_.back().text);
  ShowInPreview();
}

std::function<void()> COutCO::KeepRows() {
  return [this, screen = COutReal::KeepRows(), lines = lines_] {
    screen();
    lines_ = lines;
    while (std::ssize(lines_) < caption_.rows) lines_.emplace_front();
    line_has_text_ = !lines_.back().text.empty();
  };
}

void COutCO::SetCaptionRows() {
  caption_.rows = std::clamp(caption_.rows, 1, kMostRows);
  caption_.top_row = std::min(caption_.top_row, kLastRow - caption_.rows);
  screen_.SetWindow(caption_.top_row, caption_.rows);
  has_moved_ = true;
  lacks_window_ ? LeaveRows() : ClearScreen();
}

bool COutCO::TakeTyped(std::string_view bytes) {
  if (lacks_window_ || bytes.empty() || bytes[0] == '\\') return false;
  lines_.back().text += bytes;
  screen_.Append(bytes);
  return line_has_text_ = true;
}

void COutCO::LeaveRows() {
  lines_.assign(static_cast<std::size_t>(std::max(caption_.rows, 1)), {});
  held_back_ = 0;
  line_has_text_ = false;
  has_moved_ = lacks_window_ = true;
}

void COutCO::ClearScreen() {
  ShowHeldBack();
  screen_.Clear();
  AwaitReaders();
  Send(Command({"PB"}));
  lines_.assign(static_cast<std::size_t>(std::max(caption_.rows, 1)), {});
  line_.word.clear();
  if (std::exchange(line_has_text_, false)) SendLinesAbove();
}

/// A colleague may write there until the first words come.
void COutCO::Reset() {
  lacks_window_ = true;
  COutReal::Reset();
  if (host().show_preview) host().show_preview();
}

void COutCO::SendStartFile() {
  std::string lines;
  if (!ReadWholeFile(StoredPath("CODI.txt", user().program_folder()), lines)) return;
  std::erase_if(lines, [](char c) { return c == '\r' || c == '\n'; });
  Send(lines);
}

}  // namespace quorvex
