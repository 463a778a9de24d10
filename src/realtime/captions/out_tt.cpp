#include "realtime/captions/out_tt.h"

#include <algorithm>

#include "realtime/captions/encoder_talk.h"
#include "realtime/captions/teletext.h"

namespace quorvex {
namespace {

constexpr int kMostRows = 8;
constexpr int kBelowScreen = 25;
constexpr int kRowsOnScreen = kBelowScreen / 2;
/// The page for pass mode. No inserter shows it, so captions from elsewhere are seen.
constexpr std::string_view kPassPage = "999";

/// Puts blanks for control characters, which would be taken for codes of teletext.
std::string Printable(std::string_view text) {
  std::string shown(text);
  std::ranges::replace_if(
      shown, [](unsigned char c) { return c < ' '; }, ' ');
  return shown;
}

/// What a line begins with, as its row holds it.
std::string MakeRowStart(std::string_view text) {
  std::string start = Printable(text);
  std::fill_n(start.begin(), std::min(start.find_first_not_of(' '), start.size()), kTeletextIndent);
  return start;
}

}  // namespace

COutTT::Window COutTT::GetWindow() const { return rows_.GetWindow(std::max(caption_.rows, 1)); }

/// Each word sends its whole row again, so this waits for endings that may still join the word.
std::chrono::milliseconds COutTT::FlushDelay() const {
  constexpr std::chrono::milliseconds kUsual{100};
  return settings().flush_word_delay == 0 ? kUsual : COutReal::FlushDelay();
}

// Text --------------------------------------------------------------------------------------------

void COutTT::SendText(std::string_view text) {
  text = LeaveOutLoneMark(text);
  if (text.empty()) return;
  if (settings().auto_block) SetCaptionMode(kBlockMode);
  if (!IsPopOn()) SendAttributes();
  rows_.Append(Printable(text));
  if (IsPopOn()) return;
  const std::optional<int> moved = rows_.TakeMoved();
  if (moved.value_or(0) > 0) AwaitReadersOfRow();
  SendRows(moved.has_value());
}

void COutTT::WriteText(std::string_view text, bool /*always*/) {
  if (text.empty()) return;
  // Now is the time for this: later it would clear the screen, and the speaker's name with it.
  if (settings().auto_block) SetCaptionMode(kBlockMode);
  rows_.Append(MakeRowStart(text));
  ShowRollUpInPreview();
}

void COutTT::NewLine() {
  rows_.NewLine();
  ShowRollUpInPreview();
}

void COutTT::TakeBackNewLine() {
  rows_.TakeBackNewLine();
  ShowRollUpInPreview();
}

/// A row goes out with its first word: one that only has a speaker's name can still be taken back.
bool COutTT::IsHeadWaiting(std::string_view head) const {
  return rows_.GetLetters() == MakeRowStart(head);
}

void COutTT::TakeBackWaitingHead() {
  for (std::size_t i = rows_.GetLetters().size(); i > 0; --i) rows_.Erase();
  TakeBackNewLine();
}

/// The row isn't sent again for this: viewers see the change with the next word.
void COutTT::Backspace() {
  if (!rows_.Erase() && !IsPopOn()) line_.is_row_free = true;
  ShowRollUpInPreview();
}

void COutTT::SetTextAttributes(int attributes) {
  if (attributes == caption_.attributes && !IsPopOn()) return;
  caption_.attributes = attributes & ~kAttrNewColor;
  SendAttributes();
}

/// The code for the present colour or font. Bold text flashes.
char COutTT::GetAttributeCode() const {
  return caption_.attributes & kAttrBold ? kTeletextFlash : TeletextColor(caption_.color);
}

void COutTT::SendAttributes() {
  const char code = GetAttributeCode();
  if (IsPopOn() || !rows_.HasCode(code)) rows_.AppendCode(code);
}

void COutTT::SendRows(bool all) {
  // Rows cover only their window, not all of a caption that was taller.
  const bool shows_others = std::exchange(shows_others_, false);
  if (shows_others) AwaitReadersOfOthers();
  if (shows_others || std::ssize(shown_) > caption_.rows) {
    AwaitReaders();
    Send(kTeletextClear);
    shown_.clear();
    all = true;
  }
  Window window = GetWindow();
  ShowInPreview(window);
  const int first = all ? 0 : static_cast<int>(window.size()) - 1;
  window.erase(window.begin(), window.begin() + first);
  SendSaidWithRow(TeletextRollUpPacket(caption_.top_row + 2 * first, window));
}

// Pop-on captions ---------------------------------------------------------------------------------

void COutTT::BeginCaption() {
  if (settings().auto_block) SetCaptionMode(kBlockMode);
  screen_.Clear();
  AwaitReaders();
  if (caption_.pre_send) EndOfCaption(finished_.value_or(Window()));
  finished_.reset();
  rows_.Clear();
  caption_.pop_on_row = caption_.top_row;
}

void COutTT::FlushCaption() {
  // A caption that is too long for its window grows upwards, and from the top of the screen
  // downwards: its first words would be lost.
  finished_ = GetCaption(rows_);
  if (!caption_.pre_send) EndOfCaption(*finished_);
}

COutTT::Window COutTT::GetCaption(const TeletextRows& rows) const {
  return rows.GetWindow(std::clamp(rows.size(), caption_.rows, kRowsOnScreen));
}

void COutTT::EndOfCaption(Window window) {
  const auto count_extra_rows = [this](const Window& rows) {
    return std::max(static_cast<int>(rows.size()) - caption_.rows, 0);
  };
  const int extra_rows = count_extra_rows(window);
  const bool has_other_rows = !shown_.empty() && extra_rows != count_extra_rows(shown_);
  const bool shows_others = std::exchange(shows_others_, false);
  if (shows_others) AwaitReadersOfOthers();
  if (shows_others || has_other_rows) Send(kTeletextClear);
  shown_ = window;
  ShowInPreview(window);
  while (!window.empty() && window.back().empty()) window.pop_back();
  SendWholeCaption(TeletextPopOnPacket(std::max(caption_.top_row - 2 * extra_rows, 1), window));
}

// The caption window ------------------------------------------------------------------------------

void COutTT::Reset() {
  shows_others_ = true;  // once the first text comes
  caption_.mode.reset();
  caption_.style.reset();
  finished_.reset();
  AwaitReadersOfOthers();
  SetCaptionMode(settings().mode);
  COutReal::Reset();
  if (host().show_preview) host().show_preview();
  SendAttributes();
}

/// The page's packet also clears the screen.
void COutTT::ResumeBroadcast() {
  if (settings().auto_block) caption_.mode = kBlockMode;
  SendPage();
  NewLine();
  if (IsPopOn()) screen_.Clear();  // rows are sent again
}

void COutTT::LeaveRows() {
  rows_.Clear();
  shown_.clear();
  shows_others_ = true;
}

std::function<void()> COutTT::KeepRows() {
  return [this, screen = COutReal::KeepRows(), rows = rows_, shown = shown_] {
    screen();
    rows_ = rows;
    shown_ = shown;
  };
}

void COutTT::SetCaptionRows() {
  caption_.rows = std::clamp(caption_.rows, 1, kMostRows);
  caption_.top_row = std::clamp(caption_.top_row, 1, kBelowScreen - 2 * caption_.rows);
  screen_.SetWindow(caption_.top_row, caption_.rows);
  shows_others_ ? ForgetRows() : ClearScreen();  // the first text clears a colleague's
}

void COutTT::ClearScreen() {
  AwaitReaders();
  Send(kTeletextClear);
  ForgetRows();
}

void COutTT::ForgetRows() {
  screen_.Clear();
  rows_.Clear();
  shown_.clear();
  line_.word.clear();
}

/// A pop-on caption may be taller than the window that the preview has.
std::string COutTT::GetTextOnScreen() const {
  if (!IsPopOn()) return COutReal::GetTextOnScreen();
  std::string text;
  for (const std::string& row : shown_) text += ' ' + row;
  std::erase_if(text, IsTeletextCode);
  std::ranges::replace(text, kTeletextIndent, ' ');
  return text;
}

void COutTT::ShowRollUpInPreview() {
  if (!IsPopOn()) ShowInPreview(GetWindow());
}

void COutTT::ShowInPreview(const Window& window) {
  screen_.Clear();
  for (const std::string& row : window) {
    screen_.RollUp();
    int color = kCaptionWhite;
    for (const char c : row) {
      if (c == kTeletextFlash) {
        screen_.Mark(kAttrBold, color);
      } else if (IsTeletextCode(c)) {
        screen_.Mark(0, color = ColorOfTeletextCode(c));
      } else {
        screen_.Append(std::string(1, c == kTeletextIndent ? ' ' : c));
      }
    }
  }
}

// The inserter ------------------------------------------------------------------------------------

void COutTT::SetCaptionMode(int mode) {
  if (mode == caption_.style || mode == caption_.mode) return;
  caption_.style = host().caption_style = style();
  screen_.SetMode(style());
  if (mode == kRollUp || mode == kPopOn) return;
  screen_.SetMode(mode);
  caption_.mode = static_cast<CaptionMode>(mode);
  if (mode == kPassMode) AwaitReaders();  // no inserter shows that page
  if (SendPage()) SetCaptionRows();
}

/// Tells the inserter its page. True when its answer is waited for.
bool COutTT::SendPage() {
  const std::string_view channel = settings().caption_channel;
  if (channel.size() < kPassPage.size()) return false;
  const std::string packet = TeletextPagePacket(caption_.mode == kBlockMode ? channel : kPassPage);
  if (!wire() || !wire()->link().CanAnswer()) {
    SendSetting(packet);
    return false;
  }
  wire()->queue().AddExchange(AcknowledgedCommand(
      packet, [this](bool answered) { screen_.SetResponding(answered && IsOpen()); }));
  wire()->queue().AddPause(kModeChangeTime);
  return true;
}

/// What hasn't been sent yet may be whole rows with the word in them: the screen is sent again in
/// its place.
void COutTT::HideShownWord(const RedactedWord& word) {
  rows_.HideWord(word);
  // In captions that are complete every such word is hidden, since other text may have followed
  // them.
  for (const std::u16string& reading : word.readings) {
    for (std::string& row : shown_) HideWord(row, reading);
    if (!finished_) continue;
    for (std::string& row : *finished_) HideWord(row, reading);
  }
  if (!wire()->queue().HasSaidAll()) ShowScreenAgain();
}

void COutTT::ShowScreenAgain() {
  wire()->queue().Clear();
  SendPage();
  const auto name = FindNameAboveRows();
  if (IsPopOn()) {
    TeletextRows named;
    if (name) named.Append(*name);
    for (const std::string& row : shown_) named.AppendRow(row);
    EndOfCaption(name ? GetCaption(named) : shown_);
    return MarkRowsShownAgain();
  }
  if (name) rows_.PutOnTop(*name, caption_.rows);
  SendRows(true);
  MarkRowsShownAgain();
}

}  // namespace quorvex
