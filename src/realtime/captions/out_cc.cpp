#include "realtime/captions/out_cc.h"

#include <algorithm>

#include "core/text/strings.h"
#include "core/time/clock.h"
#include "document/eng_doc.h"
#include "realtime/captions/encoder_talk.h"
#include "realtime/captions/line21.h"
#include "settings/user_set.h"

namespace quorvex {

namespace {

constexpr std::chrono::seconds kTimeToAnswer(3);
constexpr std::chrono::milliseconds kTimeForRow(500);  ///< that line 21 takes to carry it

/// Nobody could tell two captioners apart in one row, which would be too long for both.
constexpr std::chrono::milliseconds kTimeForLastWords(800);

enum Encoder : int {
  kSmart = 0,
  kEeg = 1,
  kCharacterGenerator = 2,
  kLinkEncoder = 3,
  kEvertz = 4,
  kUltech = 5,
};

std::size_t CountIndent(std::string_view text) {
  return std::min(text.find_first_not_of(' '), text.size());
}

/// Bold text flashes; flashing has no underlined form.
std::string AttributeCode(int attributes, int color) {
  const bool underline = attributes & kAttrUnderline;
  if (attributes & kAttrItalic) return Line21Italics(underline);
  if (attributes & kAttrBold) return Line21Code(Line21Command::kFlashOn, false);
  return Line21Color(color, underline);
}

/// Words that have no room behind the name are left out.
void PutInFront(CaptionScreen::Row& row, std::string_view name, int columns) {
  while (!row.empty() && std::ssize(row) + std::ssize(name) > columns) {
    const auto blank = std::ranges::find(row, ' ', &CaptionScreen::Cell::character);
    row.erase(row.begin(), blank == row.end() ? blank : std::next(blank));
  }
  CaptionScreen::Row cells;
  for (const char c : name) cells.push_back({.character = c});
  row.insert(row.begin(), cells.begin(), cells.end());
}

/// The colour in which a paragraph begins, 0x00BBGGRR.
std::uint32_t LabelColor(const CDocHandle& at) {
  const int font = at.GetParagraphLabelFont();
  return at.GetDocument().GetFont(font != 0 ? font : at.GetFormatDefinition().font).color;
}

}  // namespace

int COutCC::CountPopOnRows() const {
  return std::clamp(kLine21Rows - caption_.top_row + 1, 1, CaptionScreen::kPopOnRows);
}

bool COutCC::IsDoubled() const { return settings().encoder == kCharacterGenerator; }

void COutCC::SendCommand(Line21Command command) {
  Send(Line21Code(command, settings().caption_channel == "CC3"));
}

void COutCC::SendRollUp() {
  Send(Line21RollUp(caption_.rows, settings().caption_channel == "CC3"));
}

void COutCC::SendRowAddress(int row) { Send(Line21Row(row) + Background()); }

/// The code for the background that the user has chosen, since every row begins on black.
std::string COutCC::Background() const {
  const bool semi_transparent = settings().semi_transparent != 0;
  if (settings().background == kCaptionBlack && !semi_transparent) return {};
  return ' ' + Line21Background(settings().background, semi_transparent);
}

// Text --------------------------------------------------------------------------------------------

void COutCC::SendText(std::string_view text) {
  text = LeaveOutLoneMark(text);
  if (text.empty()) return;
  // The blank in front of a line's end would wipe out the last column.
  if (text == " " && screen_.IsLineFull(CountCodesOfRow()) && !line_.row_pending) return;
  if (text == " " && IsBetweenCaptions()) return;
  const bool begins_row = line_.row_pending || pending_line_;
  PrepareText();
  // A row begins in white, and so does the text behind a label.
  if (begins_row && IsStyled()) {
    if (text.front() == ' ') {
      text.remove_prefix(1);  // the code takes its column
      --line_.column;
    }
    SendStyle();
  }
  screen_.Append(text);
  row_used_ = true;
  line_.skipped_space = false;
  SendSaid(TranslateCaptionText(text, IsDoubled()));
}

void COutCC::HideShownWord(const RedactedWord& word) {
  screen_.HideWord(word);
  if (wire() && wire()->queue().HoldsRows()) ShowScreenAgain();
}

void COutCC::PrepareText() {
  // Live text belongs to no pop-on caption: nobody would ever see it in one.
  if (IsBetweenCaptions()) SetCaptionMode(kRollUp);
  if (settings().auto_block) SetCaptionMode(kBlockMode);
  if (line_.row_pending) BeginRow();
  if (pending_line_) SendPendingLine();
}

void COutCC::BeginRow() {
  if (!row_used_) return;
  if (settings().auto_block) SetCaptionMode(kBlockMode);
  screen_.RollUp();
  row_used_ = line_.row_pending = false;
  line_.skipped_space = true;
  if (IsPopOn()) {
    const bool is_full = caption_.pop_on_row >= caption_.top_row + CountPopOnRows();
    if (is_full && loads_caption_) GoOnInNextCaption();
    return;
  }
  if (std::exchange(follows_others_, false)) {
    AwaitReadersOfOthers(kTimeForLastWords);
    screen_.Clear();  // the rows above are those of others
  }
  AwaitReadersOfRow();
  if (caption_.mode == kBlockMode && settings().mode_reiteration && !IsDoubled()) {
    Send(EncoderCommand(kBlockMode));
    if (!asked_at_) asked_at_ = Clock::Get().Steady();
  }
  SendRollUp();
  SendCommand(Line21Command::kCarriageReturn);
  SendRowAddress(BottomRow());
}

void COutCC::WriteText(std::string_view text, bool /*always*/) { pending_line_ = text; }

void COutCC::SendPendingLine() {
  const std::string line = *std::exchange(pending_line_, std::nullopt);
  if (line.empty()) return;
  row_used_ = true;

  const std::size_t indent = CountIndent(line);
  std::string text = line.substr(indent);
  const std::uint32_t color = position() ? LabelColor(*position()) : 0;
  const CaptionColor caption_color = CaptionColorOf(color);
  const bool is_colored = color != 0;
  const bool has_color_code = is_colored && (caption_color != kCaptionWhite || color == 0xFFFFFF);

  std::string bytes = Line21IndentedRow(IsPopOn() ? caption_.pop_on_row : BottomRow(),
                                        static_cast<int>(indent / 4));
  for (std::size_t i = 0; i < indent % 4; ++i) {
    bytes += kLine21TransparentSpace;
    if (IsDoubled()) bytes += kLine21TransparentSpace;
  }
  bytes += Background();
  screen_.SetLine(line.substr(0, indent));
  if (has_color_code) {
    bytes += Line21Color(caption_color);
    screen_.Mark(0, caption_color);
  }
  if (is_colored) text.erase(text.find_last_not_of(LineState::kBlankBytes) + 1);
  bytes += TranslateCaptionText(text, IsDoubled());
  screen_.Append(text);
  if (is_colored) {
    // The colour's code takes the column of the space behind the label.
    bytes += Line21Color(kCaptionWhite);
    screen_.Mark(0, kCaptionWhite);
  }
  Send(bytes);
}

void COutCC::Backspace() {
  const auto& row = screen_.row(screen_.current_row());
  const int columns =
      row.empty() || row.back().is_mark ? 1 : CountCaptionColumns(row.back().character);
  for (int i = 0; i < columns; ++i) {
    // On a full row the cursor stands on the last character, not behind it.
    const std::string code =
        screen_.IsLineFull(CountCodesOfRow())
            ? std::string(kLine21TransparentSpace)
            : Line21Code(Line21Command::kBackspace, settings().caption_channel == "CC3");
    Send(code);
    if (IsDoubled()) Send(code);
  }
  if (!screen_.Erase()) line_.is_row_free = true;
}

/// Takes back a line's end. Rows don't roll down again, so the empty one serves for the next line.
void COutCC::TakeBackNewLine() {
  const std::string row = screen_.RowText(screen_.current_row());
  if (!line_.row_pending && row.find_first_not_of(' ') == row.npos) line_.is_row_free = true;
}

void COutCC::SendWaitingHead() {
  if (pending_line_ && !pending_line_->empty()) PrepareText();
}

void COutCC::TakeBackWaitingHead() {
  pending_line_.reset();
  // The text goes on behind what was sent last, unless that stands elsewhere by now.
  line_.row_pending = line_.skipped_space = !line_.had_words_before_paragraph;
}

void COutCC::NewLine() {
  if (pending_line_ && !pending_line_->empty() && line_.row_pending) {
    // The line keeps its row though nothing was said on it. A by-line names who says the next one.
    if (!line_.is_by_line) pending_line_->assign(pending_line_->size(), ' ');
    BeginRow();
    SendPendingLine();
  }
  line_.skipped_space = line_.row_pending = true;
  if (IsPopOn()) {
    SendRowAddress(++caption_.pop_on_row);
    caption_.color = kCaptionWhite;
  }
}

void COutCC::SetTextAttributes(int attributes) {
  if (attributes == caption_.attributes && !line_.row_pending) return;
  caption_.attributes = attributes & ~kAttrNewColor;
  SendAttributes();
}

void COutCC::SendAttributes() {
  const int color = caption_.color;
  FlushWord();
  PrepareText();
  caption_.color = color;  // a new row or mode begins in white
  line_.is_styled = IsStyled();
  // On a full row the code would wipe out the last letter, and the next one begins with it.
  if (settings().force_margins && line_.column >= GetRightMargin()) return;
  SendStyle();
  line_.drop_space = true;  // the code has taken its column
}

void COutCC::SendStyle() {
  Send(AttributeCode(caption_.attributes, caption_.color));
  screen_.Mark(caption_.attributes, caption_.color);
  ++line_.column;
}

// The caption window ------------------------------------------------------------------------------

void COutCC::Reset() {
  live_switch().HideLoneLabels();
  caption_.mode.reset();
  caption_.style.reset();
  row_used_ = true;
  line_.row_pending = false;
  pending_line_.reset();
  SetCaptionMode(settings().mode);
  COutReal::Reset();
  SetCaptionMode(settings().caption_mode);
  if (host().show_preview) host().show_preview();
}

void COutCC::ResumeBroadcast() {
  caption_.mode.reset();
  SetCaptionMode(settings().auto_block ? kBlockMode : settings().mode);
  row_used_ = line_.row_pending = true;
}

/// Commands begin with a control character.
bool COutCC::TakeTyped(std::string_view bytes) {
  if (IsPopOn() || bytes.empty() || static_cast<std::uint8_t>(bytes[0]) < ' ') return false;
  screen_.Append(bytes);
  row_used_ = true;
  return !line_.row_pending;
}

void COutCC::LeaveRows() {
  follows_others_ = true;
  row_used_ = line_.row_pending = line_.skipped_space = true;
  pending_line_.reset();
}

/// Behind a reset, and where others have the screen, the next text brings the row's address: until
/// then the cursor may stand in a colleague's row.
void COutCC::SetCaptionRows() {
  if (line_.held) {
    ClearScreen();
    SetCaptionMode(host().caption_style);
  }
  if (HasScreen() && IsPopOn()) {
    SendRowAddress(caption_.pop_on_row);
  } else if (HasScreen() && caption_.style) {
    SendRowAddress(BottomRow());
    SendRollUp();
  }
  line_.row_pending = true;
  caption_.color = kCaptionWhite;
}

void COutCC::ClearScreen() {
  screen_.ClearSeen();
  AwaitReaders();
  SendCommand(Line21Command::kEraseDisplayed);
  line_.row_pending = false;
  pending_line_.reset();
  NewLine();
  if (!position() || settings().force_margins) return;
  const int indent = CPghFormat(position()->GetFormatDefinition()).GetMargin4();
  WriteText(std::string(std::max(0, indent), ' '), false);
}

void COutCC::BeginCaption() {
  if (settings().auto_block) SetCaptionMode(kBlockMode);
  AwaitReaders();
  if (caption_.pre_send) {
    if (!IsPopOn()) screen_.Clear();  // no caption waits: the screen gets empty
    EndOfCaption();
  }
  screen_.BeginUnseen();
  SendCommand(Line21Command::kResumeDirect);
  SendCommand(Line21Command::kEraseHidden);
  SendCommand(Line21Command::kResumeLoading);
  caption_.pop_on_row = caption_.top_row;
  caption_shown_ = false;
  loads_caption_ = true;
  SendRowAddress(caption_.pop_on_row);
}

/// A caption that is too long for the screen is shown in parts, each until it can have been read.
void COutCC::GoOnInNextCaption() {
  FlushCaption();
  AwaitReaders();
  // They see its first word only when televisions have got the last one.
  if (wire()) wire()->queue().AddPause(CountPopOnRows() * kTimeForRow);
  BeginCaption();
}

void COutCC::FlushCaption() {
  loads_caption_ = false;
  if (!caption_.pre_send) EndOfCaption();
}

void COutCC::EndOfCaption() {
  SendCommand(Line21Command::kEndOfCaption);
  caption_shown_ = true;
  screen_.Show();
  if (!caption_.pre_send) return;
  // Nobody could read it when its letters were sent.
  std::size_t letters = 0;
  for (int number = screen_.top_row(); number <= kLine21Rows; ++number) {
    letters += screen_.row(number).size();
  }
  if (wire()) wire()->queue().NoteLetters(letters);
}

/// Rows that roll up take the caption's place, also that of one which still waits for its cue.
void COutCC::LeaveCaption() {
  if (caption_.pre_send && !caption_shown_ && !loads_caption_) {
    AwaitReaders();
    EndOfCaption();
  }
  AwaitReaders();
  screen_.Clear();
}

// The encoder -------------------------------------------------------------------------------------

void COutCC::SetCaptionMode(int mode) {
  if (mode == caption_.style || mode == caption_.mode) return;
  screen_.SetMode(mode);
  if (mode != kRollUp && mode != kPopOn) return SetEncoderMode(static_cast<CaptionMode>(mode));
  if (IsPopOn()) LeaveCaption();
  const bool is_reset = !caption_.style;
  caption_.style = host().caption_style = static_cast<CaptionMode>(mode);
  if (mode == kRollUp && !is_reset) SetCaptionRows();
}

std::string COutCC::EncoderCommand(CaptionMode mode) const {
  const auto& keys = user().settings.translation;
  const bool cc3 = settings().caption_channel == "CC3";
  if (mode == kPassMode) return DecodeControlEscapes(cc3 ? keys.cc_pass3 : keys.cc_pass1);
  if (mode == kBlockMode) return DecodeControlEscapes(cc3 ? keys.cc_block3 : keys.cc_block1);
  return {};
}

void COutCC::SetEncoderMode(CaptionMode mode) {
  caption_.mode = mode;
  if (!wire()) return;
  if (mode == kPassMode) AwaitReaders();  // captions from elsewhere take the screen
  const std::string command = EncoderCommand(mode);
  const bool can_answer = wire()->link().CanAnswer() && !command.empty();
  const auto on_end = [this](bool answered) { NoteAnswer(answered); };
  switch (settings().encoder) {
    case kCharacterGenerator:
      return;
    case kSmart:
    case kEeg:
    case kEvertz:
      if (can_answer) {
        wire()->queue().AddExchange(RepeatedCommand(command, on_end));
      } else {
        SendSetting(command);
      }
      break;
    case kLinkEncoder:
      SendSetting("\x01\x13\r" + command + command + command);
      break;
    case kUltech:
      if (can_answer) wire()->queue().AddExchange(EchoedCommand(command, on_end));
      break;
    default:
      break;
  }
  wire()->queue().AddPause(kModeChangeTime);
  if (mode == kBlockMode) SetCaptionRows();
}

void COutCC::SendEncoderPing() { Send("\x06\x06"); }

void COutCC::NoteAnswer(bool answered) {
  encoder_is_silent_ = !answered;
  if (IsOpen()) screen_.SetResponding(answered);
}

/// Over a network an encoder says "*" whenever it likes. On a line it may have been switched off:
/// then it stops answering the rows, and once it answers again it is shown those that it lacks.
void COutCC::DoTimedWork(Time now) {
  if (!wire()) return;
  const bool answers_at_once = wire()->link().CanAnswer();
  if (answers_at_once && !(wire()->queue().empty() && wire()->link().HasDelivered())) {
    if (asked_at_) asked_at_ = now;  // what waits may be the question, or a talk that reads answers
    return;
  }
  const bool answered = wire()->link().Receive().find('*') != std::string::npos;
  const bool is_missed = answers_rows_ && asked_at_ && now - *asked_at_ > kTimeToAnswer;
  if (!answered && !is_missed) return;
  answers_rows_ |= answers_at_once && asked_at_;
  asked_at_.reset();
  NoteAnswer(answered);
  const bool has_missed_rows = std::exchange(misses_rows_, !answered);
  if (answered && has_missed_rows) HasScreen() ? ShowScreenAgain() : TellModeAgain();
}

std::string COutCC::DescribeTrouble() const {
  return encoder_is_silent_ ? "The encoder doesn't answer" : std::string();
}

void COutCC::TellModeAgain() {
  if (caption_.mode && !IsDoubled()) Send(EncoderCommand(*caption_.mode));
}

void COutCC::ShowScreenAgain() {
  wire()->queue().Clear();
  asked_at_.reset();  // that may have been in the queue
  if (follows_others_) return TellModeAgain();  // the rows here are those of her last turn
  const bool row_pending = line_.row_pending;
  const int color = caption_.color;
  const bool held = std::exchange(line_.held, false);  // a change of mode would clear the screen
  if (const auto mode = std::exchange(caption_.mode, std::nullopt)) SetCaptionMode(*mode);
  line_.held = held;
  line_.row_pending = row_pending;
  caption_.color = color;

  IsPopOn() ? LoadCaptionAgain() : RollUpAgain();
  MarkRowsShownAgain();
}

void COutCC::RollUpAgain() {
  AwaitReadersOfOthers();
  SendCommand(Line21Command::kEraseDisplayed);  // the encoder may show them still
  std::vector<CaptionScreen::Row> rows;
  for (int number = screen_.top_row(); number <= screen_.current_row(); ++number) {
    if (!screen_.row(number).empty()) rows.push_back(screen_.row(number));
  }
  if (const auto name = FindNameAboveRows()) {
    if (std::ssize(rows) < caption_.rows) rows.emplace(rows.begin());
    if (rows.size() > 1) PutInFront(rows.front(), *name, CountColumns() - CountCodesOfRow());
  }
  for (const CaptionScreen::Row& row : rows) {
    SendRollUp();
    SendCommand(Line21Command::kCarriageReturn);
    SendRowAddress(BottomRow());
    SendCells(row);
  }
}

void COutCC::LoadCaptionAgain() {
  SendCommand(Line21Command::kEraseHidden);
  SendCommand(Line21Command::kResumeLoading);
  const int last_written = caption_.pop_on_row - (line_.row_pending ? 1 : 0);
  for (int number = screen_.top_row(); number <= screen_.current_row(); ++number) {
    if (screen_.row(number).empty()) continue;
    SendRowAddress(last_written - (screen_.current_row() - number));
    SendCells(screen_.row(number));
  }
  if (line_.row_pending) SendRowAddress(caption_.pop_on_row);
  if (caption_shown_) EndOfCaption();
}

void COutCC::SendCells(const CaptionScreen::Row& row) {
  for (const auto& cell : row) {
    Send(cell.is_mark ? AttributeCode(cell.attributes, cell.color)
                      : TranslateCaptionText({&cell.character, 1}, IsDoubled()));
  }
}

}  // namespace quorvex
