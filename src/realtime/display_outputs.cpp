#include "realtime/display_outputs.h"

#include <algorithm>

#include "realtime/jobs_on_air.h"
#include "realtime/links/caption_file_link.h"
#include "realtime/links/packed_text.h"
#include "realtime/links/shared_file_link.h"

namespace quorvex {
namespace {

/// A "\b" alone only moves back over the character, which would stay behind the end of the line.
constexpr std::string_view kEraseCharacter = "\b \b";

constexpr int kSignRows = 4;

}  // namespace

// Type 5 ------------------------------------------------------------------------------------------

void COutSR::Backspace() { Send(kEraseCharacter); }

void COutSR::NewLine() {
  AwaitReadersOfRow();
  Send(MakeRow({}));
}

std::string COutSR::MakeRow(std::string_view text) const {
  return "\x1B\x43\x1BS2\r\n" + std::string(text);
}

void COutSR::SetCaptionRows() { caption_.rows = kSignRows; }

void COutSR::Reset() {
  ResumeBroadcast();
  COutReal::Reset();
}

void COutSR::ResumeBroadcast() { SendSetting("\x1B\x03\x0F\x0C\x04"); }

void COutSR::ClearScreen() {
  AwaitReaders();
  for (int row = 0; row < kSignRows; ++row) Send(MakeRow({}));
}

// Type 6 ------------------------------------------------------------------------------------------

void COutAnsi::SendText(std::string_view text) {
  if (text.empty()) return;
  line_has_text_ = true;
  SendSaid(text);
}

void COutAnsi::Backspace() { Send(kEraseCharacter); }

void COutAnsi::NewLine() {
  if (std::exchange(line_has_text_, false)) Send("\r\n");
}

void COutAnsi::TakeBackNewLine() {
  line_has_text_ = false;
  COutReal::TakeBackNewLine();
}

/// An interrupted job may go on in the midst of a line. That may also hold a label, or text behind
/// which a paragraph has begun that nobody has got. The line may also be another job's, and the
/// program that has written it may have died, or a colleague's who takes turns.
void COutAnsi::Reset() {
  const bool follows_others =
      position() && !FindTimesOnAir(position()->GetDocument()).of_others.empty();
  line_has_text_ |= FollowsText() || follows_others || host().sends_captions;
}

void COutAnsi::ClearScreen() { Send("\r\n\r\n\r\n"); }

// Type 9 ------------------------------------------------------------------------------------------

void COutDW::SendText(std::string_view text) {
  if (text.empty()) return;
  Send(MakeAddress(column_));
  SendSaid(text);
  Send("\x01");
  written_row_ = caption_.top_row + caption_.rows - 1;
  column_ += static_cast<int>(text.size());
}

std::string COutDW::MakeAddress(int column) const {
  std::string address = "\x01 ";
  address += static_cast<char>(caption_.top_row + caption_.rows + 30);
  return address += static_cast<char>(column + ' ');
}

void COutDW::Backspace() {
  if (column_ == 0) return;
  --column_;
  SendText(" ");
  --column_;
}

void COutDW::NewLine() {
  AwaitReadersOfRow();
  Send(MakeRow({}));
  column_ = 0;
}

std::string COutDW::MakeRow(std::string_view text) const {
  const std::string row = "\x01 \x7F\x46  \x01";
  return text.empty() ? row : row + MakeAddress(0) + std::string(text) + '\x01';
}

/// The old rows would stay, and be written over. Nothing clears the wall but rows that push them
/// out.
void COutDW::SetCaptionRows() {
  const bool has_moved = written_row_ != caption_.top_row + caption_.rows - 1;
  if (written_row_ == 0 || !has_moved) return;
  AwaitReaders();
  for (; written_row_ > 0; --written_row_) Send(MakeRow({}));
  column_ = 0;
  line_.column = settings().left_margin;
  line_.has_words = line_.in_word = false;
}

void COutDW::WriteText(std::string_view text, bool /*always*/) {
  const std::size_t indent = std::min(text.find_first_not_of(' '), text.size());
  column_ += static_cast<int>(indent);
  SendText(text.substr(indent));
}

// Type 12 -----------------------------------------------------------------------------------------

namespace {

constexpr std::size_t kCaptionWidth = 32;

/// Readers of the file expect rows of the full width.
std::string PadLines(std::string text) {
  for (std::size_t start = 0; start < text.size();) {
    const std::size_t end = std::min(text.find('\r', start), text.size());
    if (end - start < kCaptionWidth) text.insert(end, kCaptionWidth - (end - start), ' ');
    start += kCaptionWidth + 1;
    while (start < text.size() && static_cast<unsigned char>(text[start]) < ' ') ++start;
  }
  return text;
}

/// Where the last `rows` lines of a text begin.
std::size_t LastLines(std::string_view text, int rows) {
  std::size_t start = text.size() + 1;
  for (int row = 0; row < rows && start > 0; ++row) {
    const std::size_t end = start < 2 ? text.npos : text.rfind('\n', start - 2);
    start = end == text.npos ? 0 : end + 1;
  }
  return std::min(start, text.size());
}

}  // namespace

std::unique_ptr<OutputLink> COutInc::MakeLink(std::string_view job_name) {
  return std::make_unique<CaptionFileLink>(OutputFilePath(settings().address, job_name, "CC.txt"));
}

void COutInc::SendText(std::string_view text) {
  if (text.empty()) return;
  text_ += text;
  ShowText();
}

void COutInc::NewLine() {
  line_ends_.push_back(!text_.empty() && !text_.ends_with('\n'));
  if (!line_ends_.back()) return;
  text_ += "\r\n";
  ShowText();
}

void COutInc::TakeBackNewLine() {
  if (line_ends_.empty()) return;
  if (line_ends_.back() && text_.ends_with('\n')) return Backspace();
  line_ends_.pop_back();
}

void COutInc::Backspace() {
  if (text_.empty()) return;
  text_.pop_back();
  if (text_.ends_with('\r')) {
    text_.pop_back();
    if (!line_ends_.empty()) line_ends_.pop_back();
  }
  ShowText();
}

void COutInc::Reset() {
  line_ends_.clear();
  text_.clear();
  caption_.rows = std::max(1, settings().total_rows);
}

namespace {

/// Replaces the file when its turn has come.
class ShowLines : public Exchange {
 public:
  explicit ShowLines(std::string lines) : lines_(std::move(lines)) {}
  bool Advance(OutputLink& link, Time /*now*/) override {
    static_cast<CaptionFileLink&>(link).Show(std::move(lines_));
    return true;
  }

 private:
  std::string lines_;
};

}  // namespace

void COutInc::ClearScreen() {
  text_.clear();
  AwaitReaders();
  if (wire()) wire()->queue().AddExchange(std::make_unique<ShowLines>(std::string()));
}

void COutInc::HideShownWord(const RedactedWord& word) {
  HideWord({&text_}, word);
  if (wire()) wire()->queue().Clear();
  ShowText();
}

void COutInc::ShowText() {
  std::string shown = text_.substr(0, text_.find_last_not_of("\r\n") + 1);
  text_.erase(0, LastLines(shown, caption_.rows));
  if (wire()) {
    wire()->queue().AddExchange(std::make_unique<ShowLines>(PadLines(std::move(shown))));
  }
}

// Type 14 -----------------------------------------------------------------------------------------

namespace {

constexpr char16_t kEraseInWindow = u'\b';
constexpr char16_t kEndLineInWindow = u'\n';
constexpr char16_t kClearWindow = u'\f';

/// The way to the window. It is open as long as something is still to be shown there.
class WindowLink : public OutputLink {
 public:
  explicit WindowLink(std::shared_ptr<TextWindow> window) : window_(std::move(window)) {}

  std::string receiver() const override { return "CART window"; }
  void Pump(Time /*now*/) override {}
  State state() const override { return State::kConnected; }
  bool Send(std::string_view bytes) override {
    for (const char16_t character : UnpackWide(bytes)) {
      switch (character) {
        case kEraseInWindow:
          window_->EraseChar();
          break;
        case kEndLineInWindow:
          window_->EndLine();
          break;
        case kClearWindow:
          window_->Clear();
          break;
        default:
          window_->AddText({&character, 1});
      }
    }
    return true;
  }

 private:
  std::shared_ptr<TextWindow> window_;
};

}  // namespace

std::string COutCART::ToBytes(std::u16string_view text) const { return PackWide(text); }

void COutCART::Backspace() { COutReal::Send(PackWide({&kEraseInWindow, 1})); }

void COutCART::NewLine() { COutReal::Send(PackWide({&kEndLineInWindow, 1})); }

void COutCART::ClearScreen() {
  AwaitReaders();
  COutReal::Send(PackWide({&kClearWindow, 1}));
}

void COutCART::HideShownWord(const RedactedWord& word) {
  const auto window = window_.lock();
  if (!window) return;
  RedactedWord shown(word);  // the window has nothing yet of what waits
  shown.behind.resize(word.behind.size() - word.waiting);
  window->HideWord(shown);
}

std::unique_ptr<OutputLink> COutCART::MakeLink(std::string_view /*job_name*/) {
  auto window = window_.lock();
  if (!window && host().open_cart_window) window = host().open_cart_window();
  window_ = window;
  return window ? std::make_unique<WindowLink>(std::move(window)) : nullptr;
}

}  // namespace quorvex
