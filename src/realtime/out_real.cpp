#include "realtime/out_real.h"

#include <algorithm>

#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "core/text/surrogates.h"
#include "core/time/clock.h"
#include "document/editing/typing_gap.h"
#include "document/model/redaction.h"
#include "document/sharing/switched_output.h"
#include "realtime/air_lines.h"
#include "realtime/held_words.h"
#include "realtime/output_types.h"

namespace quorvex {

namespace {

/// For the last words of a broadcast, before its captions are cleared.
constexpr std::chrono::seconds kReadingTime(3);

/// The pieces of a paragraph before a position that aren't hidden.
std::vector<Stretch> GetOpenText(const CDocHandle& end) {
  CParagraph& paragraph = end.GetParagraph();
  const int length = end.GetCharIndex();
  const HiddenText hidden =
      HidesRedacted(end.GetDocument()) ? HiddenText(paragraph, 0, length) : HiddenText();
  std::vector<Stretch> open;
  bool was_open = false;
  for (int i = paragraph.text().SkipCodes(0); i < length; i = paragraph.text().NextText(i)) {
    const bool is_open = !hidden.Holds(i);
    const CDocHandle at(end.GetDocument(), paragraph, i);
    if (is_open && !was_open) open.push_back({at, at});
    if (is_open) open.back().end = CDocHandle(end.GetDocument(), paragraph, i + 1);
    was_open = is_open;
  }
  return open;
}

/// Lets nothing pass before a moment has come.
class Barrier : public Exchange {
 public:
  explicit Barrier(std::function<bool()> is_open) : is_open_(std::move(is_open)) {}
  bool Advance(OutputLink& /*link*/, Time /*now*/) override { return is_open_(); }

 private:
  const std::function<bool()> is_open_;
};

}  // namespace

COutReal::COutReal(const OutputSettings& settings, OutputHost& host, ShownLetters letters)
    : settings_(settings), host_(host), letters_(letters) {
  screen_.SetMaximumRow(settings.max_rows);
  caption_.attributes = settings.attribute;
}

COutReal::~COutReal() = default;

void COutReal::Output(OutputEvent event, const EventText& told, const CDocHandle* position) {
  std::u16string_view text = told;
  if (event == OutputEvent::kTakeBackHeld) {
    if (line_.word.empty()) return;
    ++line_.taken_back_early;
    event = OutputEvent::kBackspace;
  } else if (event == OutputEvent::kBackspace && line_.taken_back_early > 0) {
    --line_.taken_back_early;
    return;
  }
  // What is taken up was written for this receiver, though the output may have been switched off
  // since, and whoever corrects a paragraph leaves out what it has missed.
  const bool is_live = !is_taking_up_ && !line_before_refresh_;
  const bool keeps_lines = !settings_.force_margins;
  if (is_live && !switch_.Passes(event, text, position, keeps_lines)) return;
  if (!open_ && event != OutputEvent::kOpen) return;
  if (is_live && event == OutputEvent::kEndOfLine && text == line_end::kParagraph) RepeatHalfWord();
  // A script names its speakers itself.
  if (is_live && event == OutputEvent::kWord && !line_.is_of_script) {
    if (!TakesRefreshes()) TellAll(switch_.TakeOtherSpeaker());
    auto start = switch_.TakeMissedStart();
    TellAll(start);
    named_again_at_ =
        switch_.was_named() ? line_.characters : std::min(named_again_at_, line_.characters);
    if (switch_.was_named()) named_again_ = std::move(start);
  }
  Take(event, text, position);
}

void COutReal::TellAll(const std::vector<OutputSwitch::MissedEvent>& missed) {
  for (const auto& [event, text, at] : missed) Take(event, text, &at);
}

void COutReal::Take(OutputEvent event, std::u16string_view told, const CDocHandle* position) {
  const std::u16string text = FindLetters(told);
  position_ = position ? position : DocumentPosition();
  // Words from before it was off may still come.
  const bool brings_words = event == OutputEvent::kText && !text.empty() && !line_before_refresh_;
  // Whoever is on too early waits for a colleague's last word, and who ends a job without having
  // been on the air has nothing to show.
  const bool is_quiet = event == OutputEvent::kPass || event == OutputEvent::kFlush ||
                        event == OutputEvent::kAwaitReaders || event == OutputEvent::kClearScreen;
  const bool is_on = !IsOff() && !is_quiet;
  const bool is_heard = is_on || is_taking_up_ || brings_words;
  if (lacks_start_ && is_heard && event != OutputEvent::kDocument) {
    lacks_start_ = false;
    Reset();
  }
  AskForScreen(event, text);
  HandleEvent(event, text);
  position_ = nullptr;
  EndRecord();
  // A refresh goes out in one piece, and so does what is taken up.
  const bool brings_nothing = event == OutputEvent::kWord;
  is_taking_back_ = event == OutputEvent::kBackspace;
  if (!line_before_refresh_ && !is_taking_up_ && !brings_nothing) SendOn(Clock::Get().Steady());
  is_taking_back_ = false;
}

std::u16string COutReal::FindLetters(std::u16string_view text) {
  return ToReceiversLetters(text, letters_, lesson_ ? nullptr : &lost_letters_);
}

std::string COutReal::ToBytes(std::u16string_view text) const {
  std::string bytes;
  for (const char16_t c : text) {
    if (!IsLowSurrogate(c)) bytes += static_cast<char>(WideToByte(c));
  }
  return bytes;
}

bool COutReal::FollowsText() const {
  return position_ &&
         (position_->GetParagraph().Previous() || !position_->GetParagraphText().empty());
}

/// A refresh can't be left in its midst.
void COutReal::EndRecord() {
  if (wire_ && !line_before_refresh_) wire_->queue().EndRecord();
}

void COutReal::OutputRecord(OutputEvent event, const EventText& text,
                            const std::vector<Stretch>& places) {
  const auto is_missed = [this](const Stretch& place) {
    const CDocHandle last = LetterBefore(place.end);
    return last.GetParagraph().air().At(last.index()) == AirMark::kOffAir ||
           switch_.missed().Holds(last);
  };
  if (!places.empty() && std::ranges::all_of(places, is_missed)) return;
  saying_ = said_.AddRecord(places);
  Output(event, text);
  saying_ = 0;
}

void COutReal::HandleEvent(OutputEvent event, std::u16string_view text) {
  switch (event) {
    case OutputEvent::kOpen:
      return Open(WStringToStdString(text));
    case OutputEvent::kDocument:
      document_position_.reset();
      if (position_) document_position_.emplace(*position_);
      if (position_ && MayHaveLastLineOf(position_->GetDocument())) {
        said_.FindGone(FindWordsAgain(position_->GetDocument(), on_their_way_));
      }
      on_their_way_ = {};
      // Some begin with an empty screen, and others may have the last line of another job.
      if (FollowsText() && (IsClearedAtEnd() || !MayHaveLastLineOf(position_->GetDocument()))) {
        switch_.ForgetSpeaker();
      }
      caption_speaker_.clear();
      shows_wrong_name_ = false;
      named_again_at_ = 0;
      blanked_ = FollowsText() && !said_.IsInWord();
      // Viewers are corrected in what they have of a job, though they are off.
      lacks_start_ = IsOff();
      line_.is_row_earlier = settings_.force_margins && !ShowsCaptions() && FollowsText();
      return lacks_start_ && !(TakesRefreshes() && FollowsText()) ? void() : Reset();
    case OutputEvent::kWord:
      next_place_.reset();
      if (position_) next_place_.emplace(*position_);
      return;
    case OutputEvent::kText:
      return WriteRunningText(std::u16string(text));
    case OutputEvent::kEndOfLine:
      GoOnWithBroadcast();
      return EndLine(text);
    case OutputEvent::kLineText:
      return WriteLineText(text);
    case OutputEvent::kParagraph:
      if (is_taking_up_ && text.find_first_not_of(u' ') != text.npos) switch_.NoteSpeaker();
      return BeginParagraph(text);
    case OutputEvent::kBackspace:
      TakeBackNameAbove();
      TakeBackRunningText();
      return CheckNameAbove();
    case OutputEvent::kTakeBack:
      return TakeBackLineText(text);
    case OutputEvent::kTakeBackLineEnd:
      TakeBackLineEnd();
      return CheckNameAbove();
    case OutputEvent::kTakeBackParagraph:
      return TakeBackParagraph(text);
    case OutputEvent::kFlush:
      flush_now_ = true;
      release_requested_ |= !is_taking_up_;  // what it alone gets releases nothing for others
      return;
    case OutputEvent::kPass:
      return CheckTimers(Clock::Get().Steady());
    default:
      return HandleRecord(event, text);
  }
}

/// Handles what isn't live text: records, and lines that are sent again.
void COutReal::HandleRecord(OutputEvent event, std::u16string_view text) {
  const std::string bytes = WStringToStdString(text);
  switch (event) {
    case OutputEvent::kBeginRefresh:
      FlushWord();
      line_before_refresh_ = line_;
      return BeginRefresh(bytes);
    case OutputEvent::kEndRefresh:
      GoOnBehindRefresh();
      return FlushSession();
    case OutputEvent::kBlock:
      // The fields stand before it. What is hidden by now has been left out of them.
      if (position_) saying_ = said_.AddRecord(GetOpenText(*position_));
      SendBlock(bytes);
      saying_ = 0;
      return;
    case OutputEvent::kNewEntry:
      SendNewEntry(bytes);
      return FlushSession();
    case OutputEvent::kFlushSession:
      return FlushSession();
    case OutputEvent::kStroke:
      return SendStroke(bytes);
    case OutputEvent::kMark:
      return SendMark();
    case OutputEvent::kTimecode:
      if (bytes.size() < 4) return;
      return SendTimecode({static_cast<std::uint8_t>(bytes[0]), static_cast<std::uint8_t>(bytes[1]),
                           static_cast<std::uint8_t>(bytes[2]),
                           static_cast<std::uint8_t>(bytes[3])});
    case OutputEvent::kRawBytes:
      return Send(bytes);
    default:
      return HandleCaptionEvent(event, text);
  }
}

void COutReal::GoOnBehindRefresh() {
  EndRefresh();
  if (line_before_refresh_) line_ = *std::exchange(line_before_refresh_, std::nullopt);
  // The line that is being written has been sent anew, with the blank that was left away.
  if (!position_ || position_->GetParagraph().Next()) return;
  line_.skipped_blanks.clear();
  line_.wraps.clear();
  line_.skipped_space = false;
}

void COutReal::FlushSession() {
  // What was said in this event has to be with the link first.
  SendOn(Clock::Get().Steady());
  if (wire_) wire_->link().Flush();
}

// Captions ----------------------------------------------------------------------------------------

void COutReal::HandleCaptionEvent(OutputEvent event, std::u16string_view text) {
  switch (event) {
    case OutputEvent::kCaptionRows:
      return SetRows(WStringToStdString(text));
    case OutputEvent::kCaptionMode:
      return ChangeMode(WStringToInt(text));
    case OutputEvent::kSaveCaptionState:
      if (!saved_caption_) saved_caption_ = caption_;
      return;
    case OutputEvent::kClearScreen:
      if (has_ended_) return;
      line_.TrimWord();
      FlushWord();
      clears_at_once_ = text != kWhenRead;
      ClearCaptions();
      clears_at_once_ = false;
      return;
    case OutputEvent::kAwaitReaders:
      return EndBroadcast(text != kWithoutClearing && !IsOff() && HasScreen());
    case OutputEvent::kAttributes:
      if (!has_ended_) GoOnWithBroadcast();
      return ChangeAttributes(WStringToStdString(text));
    case OutputEvent::kHold:
      line_.held = true;
      FlushWord();
      line_.is_of_script = false;
      if (wire_) wire_->queue().SetPicked(false);
      return;
    case OutputEvent::kRelease:
      // The last live word may still wait: readers need more time for it than for the script's.
      if (!line_.word.empty()) FlushWord();
      line_.held = false;
      line_.is_of_script = true;
      if (wire_) wire_->queue().SetPicked(text != kOfLiveText);
      return;
    case OutputEvent::kSuspendCaps:
      // Live words that still wait were meant in capitals.
      FlushWord();
      line_.caps_suspended = true;
      return;
    case OutputEvent::kRestoreCaps:
      line_.caps_suspended = false;
      return;
    case OutputEvent::kBeginCaption:
      GoOnWithBroadcast();
      said_.EndWord();
      BeginCaption();
      if (ShowsWholeCaptions()) caption_begins_ = said_.last_number() + 1;
      return;
    case OutputEvent::kFlushCaption:
      FlushWord();
      return FlushCaption();
    case OutputEvent::kEncoderPing:
      return SendEncoderPing();
    default:
      return;
  }
}

std::string_view COutReal::LeaveOutLoneMark(std::string_view text) {
  if (!blanked_) return text;
  text.remove_prefix(std::min(text.find_first_not_of(LineState::kBlankBytes), text.size()));
  const bool begins_anew = waiting_place_ && !JoinsTextBefore(*waiting_place_);
  const bool is_mark = !text.empty() && IsMarkOfWord(text.front()) && !begins_anew;
  if (is_mark && (text.size() == 1 || text[1] == ' ')) text.remove_prefix(1);
  blanked_ = text.empty();  // the blanks behind the mark are left out, too
  return text;
}

void COutReal::ChangeAttributes(std::string_view text) {
  if (text.size() < 2) return;
  int attributes = static_cast<std::uint8_t>(text[0]);
  const int color = static_cast<std::uint8_t>(text[1]);
  if (color != caption_.color) {
    FlushWord();
    attributes |= kAttrNewColor;
    caption_.color = color;
    ColorChanged();
  }
  const bool shifted = attributes & (kAttrSuperscript | kAttrSubscript);
  if (shifted && !CanShiftText()) return;
  FlushWord();
  SetTextAttributes(attributes);
}

void COutReal::SetRows(std::string_view rows) {
  FlushWord();
  if (rows.size() < 2) return;
  const int top_row = static_cast<std::uint8_t>(rows[0]);
  const int count = static_cast<std::uint8_t>(rows[1]);
  if (top_row != 0) caption_.top_row = top_row;
  if (count != 0) caption_.rows = count;
  if (!HasScreen() && IsOff()) {  // it would move a colleague's
    lacks_rows_ = true;
    return;
  }
  screen_.SetWindow(top_row, count);
  SetCaptionRows();
  BeginRowAnew();
}

/// What goes on the screen next has nothing to do with the last word.
void COutReal::ClearCaptions() {
  ClearScreen();
  if (IsClearedAtEnd()) switch_.ForgetLoneName();
  BeginRowAnew();
  said_.EndWord();
  blanked_ = is_cleared_ = true;
}

void COutReal::SendTyped(std::string_view bytes) {
  if (!open_ || !ShowsCaptions() || !HasScreen()) return Send(bytes);
  position_ = DocumentPosition();
  FlushWord();
  Send(bytes);
  if (TakeTyped(bytes)) {
    if (wire_) wire_->queue().NoteLetters(GetLetters(StdStringToWString(bytes)).size());
    NewLine();
    BeginRowAnew();
  }
  position_ = nullptr;
}

/// While output is off, a colleague may write on the same screen. Captions go on below his, under
/// their speaker's name, and take nothing back there.
void COutReal::LeaveScreen(Time now) {
  if ((ShowsCaptions() ? !has_screen_ : !has_line_) || line_.HoldsLetters()) return;
  if (!IsLeaving(now, Time::min())) return;
  if (ShowsCaptions()) return EndTurn(now);
  // What is still to leave may be corrected until then.
  const bool is_on_its_way = wire_ && wire_->IsConnected() && wire_->queue().GetNextWord();
  if (!is_on_its_way) LeaveLine();
}

/// What was said leaves at once, and what a script still has to show never does: that may take as
/// long as readers need for it. Nor does what the line doesn't take now.
void COutReal::EndTurn(Time now) {
  has_screen_ = false;
  if (wire_) {
    SendQueue& queue = wire_->queue();
    const bool is_record = settings_.connection_type == kSharedFile;  // nobody else writes there
    lacks_end_ = !is_record && queue.LeaveOutPicked();
    queue.SetWaitingForNobody(true);
    SendOn(now);
    queue.SetWaitingForNobody(false);
    lacks_end_ |= queue.GetNextWord().has_value();
    queue.KeepLastRows(0);
    if (lacks_end_) screen_.Clear();  // the captioner mustn't see there what nobody else has seen
  }
  GoOnBelowOthers();
}

/// On a text feed beside captions, a colleague may write behind the last words: no backspace is for
/// them any more, and whoever goes on begins a line.
void COutReal::LeaveLine() {
  if (!host_.sends_captions || !GetOutputType(type()).has_connection) return;
  has_line_ = false;
  left_at_ = line_.characters;
  switch_.GoOnBehindOthers(true);
}

void COutReal::GoOnBelowOthers() {
  blanked_ = true;
  LeaveRows();
  BeginRowAnew();
  line_.is_row_free = true;
  said_.EndWord();
  switch_.GoOnBehindOthers();
}

/// What a crash has held back would come in the midst of what a colleague writes there by now.
bool COutReal::IsScreenOfOthers() const {
  const CDocHandle* const at = DocumentPosition();
  const auto* const output = at ? at->GetDocument().Find<SwitchedOutput>() : nullptr;
  return !HasScreen() && output && output->taken_over_until;
}

bool COutReal::LeaveOutOldCaptions() {
  if (!open_ || !IsScreenOfOthers()) return false;
  FlushWord();
  if (wire_) wire_->queue().KeepLastRows(0);
  GoOnBelowOthers();
  return true;
}

/// To be called before each event: only words take the screen, and what is asked for by hand.
void COutReal::AskForScreen(OutputEvent event, std::u16string_view text) {
  const bool writes = event == OutputEvent::kText || event == OutputEvent::kLineText ||
                      event == OutputEvent::kParagraph;
  if (!wire_ || !IsScreenOfOthers()) {
    // The mark of what was said before ends a line that others may have left behind.
    const bool may_end_line =
        event == OutputEvent::kText && (!next_place_ || JoinsTextBefore(*next_place_));
    const auto is_new = [&](char16_t c) { return c != u' ' && !(may_end_line && IsMarkOfWord(c)); };
    if (writes && std::ranges::any_of(text, is_new)) TakeScreen();
    return;
  }
  // Whole captions of live text are made like a script's.
  const bool is_asked_for = (line_.is_of_script && !is_taking_up_) ||
                            event == OutputEvent::kClearScreen || event == OutputEvent::kRawBytes;
  if (is_asked_for || event == OutputEvent::kAwaitReaders) LeaveOutOldCaptions();
  if (event == OutputEvent::kAwaitReaders) return wire_->queue().Clear();
  if (is_asked_for) return TakeScreen();
  if ((!writes && event != OutputEvent::kEndOfLine) || wire_->queue().GetNextWord()) return;
  wire_->queue().AddExchange(std::make_unique<Barrier>([this] {
    if (IsScreenOfOthers()) return false;
    if (!has_screen_) TakeScreen();
    return true;
  }));
}

void COutReal::TakeScreen() {
  has_screen_ = true;
  lacks_end_ = false;
  if (std::exchange(lacks_mode_, false)) TellModeAgain();
  if (std::exchange(lacks_rows_, false)) {
    SetRows(CaptionRowsText(caption_.top_row, caption_.rows));
  }
}

/// Whoever takes over may have been on for a while, and waited for a colleague's last word.
void COutReal::AwaitReadersOfOthers(std::chrono::milliseconds to_read) {
  constexpr std::chrono::seconds kLongestWait(5);
  const CDocHandle* const at = DocumentPosition();
  const auto* const output = at ? at->GetDocument().Find<SwitchedOutput>() : nullptr;
  const Time on_since = output ? output->on_since.value_or(Time::min()) : Time::min();
  const Time rested_until =
      std::max(output && output->has_rested ? on_since : Time::min(), switch_.switched_at());
  const Time now = Clock::Get().Steady();
  const Time read_at = std::max(on_since, std::min(now, rested_until + kLongestWait)) + to_read;
  if (!wire_ || now >= read_at) return;
  wire_->queue().AddExchange(
      std::make_unique<Barrier>([read_at] { return Clock::Get().Steady() >= read_at; }));
}

/// Captions go on in an empty row, whatever has been counted for the last one.
void COutReal::BeginRowAnew() {
  line_.left_above.clear();
  if (!ShowsCaptions()) return;
  // A name that still waits for its first word comes with that.
  const CDocHandle* const named = said_.FindEmptyParagraph();
  const std::u16string head =
      named ? quorvex::MakeHead(named->GetDocument(), named->GetParagraph()) : u"";
  const bool is_waiting = named && IsHeadWaiting(ToBytes(MakeHead(FindLetters(head))));
  if (!is_waiting) switch_.ForgetLoneName();
  line_.column_before_paragraph = settings_.left_margin;
  line_.had_words_before_paragraph = false;
  if (!line_.has_words) return;
  line_.column = settings_.left_margin;
  line_.has_words = line_.in_word = false;
}

/// The last words stay until they can have been read. All that follows, up to the close of the
/// output and the start of the next job, waits for that, but not what is said next.
void COutReal::EndBroadcast(bool clears) {
  if (!wire_ || !IsClearedAtEnd()) return;
  has_ended_ = true;  // also when nothing has been said since the last one
  if (wire_->queue().IsEnding()) return;
  line_.TrimWord();
  FlushWord();
  // No other caption comes that the last one could wait for: an empty one takes that part.
  if (caption_.pre_send && caption_.style == kPopOn) {
    BeginCaption();
    FlushCaption();
  }
  if (IsOff() && ShowsCaptions() && has_screen_) EndTurn(Clock::Get().Steady());
  BeginEnding(kReadingTime);
  if (clears) ClearCaptions();
}

void COutReal::BeginEnding(std::chrono::seconds reading_time) {
  ShowHeldBack();
  has_ended_ = true;
  before_end_ = {caption_, KeepRows()};
  wire_->queue().BeginEnding(reading_time);
}

void COutReal::GoOnWithBroadcast() {
  has_ended_ = false;
  const auto before = std::exchange(before_end_, std::nullopt);
  if (!wire_) return;
  const bool is_seen = before && !wire_->queue().HasBegunEnding();
  if (!wire_->queue().DropEnding()) return;
  if (is_seen) {
    caption_.style = before->caption.style;
    before->bring_back_rows();
  }
  ResumeBroadcast();
}

/// Does something with the screen that the receiver has, or is to get, before a broadcast that is
/// over leaves it.
void COutReal::WorkBeforeEnd(const std::function<void()>& work) {
  const bool was_open = std::exchange(open_, true);
  if (before_end_ && wire_ && wire_->queue().IsEnding()) {
    const BeforeEnd now{caption_, KeepRows()};
    const LineState line = line_;
    caption_ = before_end_->caption;
    before_end_->bring_back_rows();
    wire_->queue().SetEndingAside(work);
    before_end_->bring_back_rows = KeepRows();
    caption_ = now.caption;
    now.bring_back_rows();
    line_ = line;
  } else {
    work();
  }
  open_ = was_open;
}

void COutReal::ChangeMode(int mode) {
  if (!settings_.force_margins) line_.TrimWord();
  FlushWord();
  SetCaptionMode(mode);
  screen_.SetMode(mode);
}

void COutReal::ResumeLiveText() {
  SetCaptionMode(kRollUp);
  if (!line_.row_pending) EndLine();
  line_.held = false;
  line_.drop_space = true;
  RestoreCaptionState();
}

void COutReal::RestoreCaptionState() {
  if (!saved_caption_) return;
  const CaptionState saved = *std::exchange(saved_caption_, std::nullopt);
  if (saved.style) SetCaptionMode(*saved.style);
  FlushWord();
  caption_.top_row = saved.top_row;
  caption_.rows = saved.rows;
  screen_.SetWindow(saved.top_row, saved.rows);
  SetCaptionRows();
}

void COutReal::Reset() {
  caption_.color = settings_.foreground;
  caption_.pre_send = settings_.pre_send != 0;
  SetRows(CaptionRowsText(settings_.starting_row, settings_.total_rows));
}

bool COutReal::CanTakeBackText() const {
  if (!ShowsCaptions()) return true;
  if (!line_.word.empty()) return true;
  return settings_.allow_backspaces && !line_.row_pending && HasScreen();
}

}  // namespace quorvex
