#pragma once

#include <algorithm>
#include <chrono>
#include <cstdint>
#include <filesystem>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "document/model/stretch.h"
#include "realtime/captions/caption_screen.h"
#include "realtime/kept_words.h"
#include "realtime/line_state.h"
#include "realtime/links/output_wire.h"
#include "realtime/output_event.h"
#include "realtime/output_host.h"
#include "realtime/output_status.h"
#include "realtime/output_switch.h"
#include "realtime/receivers_letters.h"
#include "realtime/said_words.h"
#include "settings/values/output_settings.h"

namespace quorvex {

/// Types of output as settings keep them.
enum OutputType : int {
  kOutLaw = 0,
  kOutLA = 1,
  kOutLiveNote = 2,
  kOutCaseView = 3,
  kOutCC = 4,
  kOutSR = 5,
  kOutAnsi = 6,
  kOutRS = 7,
  kOutKey = 8,
  kOutDW = 9,
  kOutTT = 10,
  kOutLC = 11,
  kOutInc = 12,
  kOutCO = 13,
  kOutCART = 14,
  kOutGoogle = 15,
};

enum OutputConnection : int {
  kComPort = 0,
  kSharedFile = 1,
  kTcp = 2,
  kSession = 3,
  kFirstModem = 4,
};

/// Takes what an output would send, as lessons do.
class LessonSink {
 public:
  virtual void OnText(std::string_view text) = 0;
  virtual void OnStroke(std::string_view stroke) = 0;  ///< as `OutputEvent::kStroke` carries it

 protected:
  ~LessonSink() = default;
};

/// A receiver of live text. This class follows the line that is being written and turns events into
/// calls of its virtual functions; a class for each kind of receiver turns those into bytes. The
/// bytes go over a wire that keeps their order and does all waiting: no call here waits.
///
/// The line is wide text of the letters that the receiver has. It becomes bytes when it goes to
/// that class (`ToBytes`).
class COutReal {
 public:
  using Time = std::chrono::steady_clock::time_point;

  COutReal(const OutputSettings& settings, OutputHost& host,
           ShownLetters letters = ShownLetters::kCodePage);
  virtual ~COutReal();
  COutReal(const COutReal&) = delete;
  COutReal& operator=(const COutReal&) = delete;

  const OutputSettings& settings() const { return settings_; }
  /// Takes other settings if they only say how and when words go out: the line goes on with them.
  /// False when its receiver needs an output that begins anew.
  bool TakeSettings(const OutputSettings& changed);
  int type() const { return settings_.output_type; }
  bool enabled() const { return switch_.is_on(); }
  void SetEnabled(bool enabled) { switch_.Set(enabled); }
  OutputSwitch& live_switch() { return switch_; }
  /// Whether output is off, or this one alone: then a colleague may write on the same screen.
  bool IsOff() const { return GetOffSince().has_value(); }
  /// Under whose name people read the last whole caption; empty when they may not know.
  std::u16string& caption_speaker() { return caption_speaker_; }

  /// The one entry for everything that happens in the text. A position stays the caller's.
  void Output(OutputEvent event, const EventText& text = {}, const CDocHandle* position = nullptr);
  /// The same for an event that tells what stands in these places of the transcript. It doesn't go
  /// out if the receiver has missed all of them, or something there is redacted before it has left.
  void OutputRecord(OutputEvent event, const EventText& text, const std::vector<Stretch>& places);
  /// Takes each stroke as it is written, for receivers that translate strokes themselves: "~" and
  /// bytes 1 to 15 of a `TimedStroke`, or several of those for a word of the text layout.
  virtual void OutputStroke(std::string_view /*stroke*/, bool /*is_on_air*/, bool /*takes_back*/) {}
  /// Bytes for the receiver as they are. A closed output drops them.
  virtual void Send(std::string_view bytes);
  /// Sends what the user has typed, unchanged. Live words go on in a row of their own behind text.
  void SendTyped(std::string_view bytes);
  /// Text of the transcript in the letters that the receiver has.
  std::u16string FindLetters(std::u16string_view text);
  /// Those in whose place it has got a "?" since the output was opened. The user sees them as they
  /// are, and has to be told.
  const std::u16string& lost_letters() const { return lost_letters_; }
  /// Sends text in capitals or as it is, as the user wants it for this output.
  void SendLetters(std::u16string_view text);
  /// Sends a word of the transcript in the same way. `place` is where its first character stands;
  /// none when nobody knows. If it is redacted before it has left, blanks go out in its place.
  void SendWord(const std::u16string& text, const std::optional<CDocHandle>& place);
  /// Ends the line behind the last word that has come. Older words than the last stroke's may wait
  /// to come, and viewers sort lines by their times.
  void EndLineBehindText();
  /// Sends the word that is held back.
  void FlushWord();
  /// To be called before somebody writes for the first time since a crash, if a colleague may have
  /// taken over the captions: leaves out what they were still to get then. False if he hasn't.
  bool LeaveOutOldCaptions();
  /// Whether there are words that the receiver is still to get. Adds what has changed with them
  /// since the last call, or all of them; `index` is the output's place in the list.
  bool FindHeldWords(int index, bool all, std::vector<HeldChange>& changes);
  /// Tells an output that shows whole captions where the text begins that stands in none yet. Its
  /// receiver is still to get all of that.
  void SetNextCaption(const std::optional<CDocHandle>& at);
  /// Gets text again that the output had when the program died. A function gives it with events and
  /// returns its last paragraph.
  void TakeUpText(const std::function<int()>& give);

  virtual void Open(std::string_view job_name);
  /// What was written goes out first, held-back words included; the connection ends when it has.
  virtual void Close();
  /// To be called before `Close` when the job may go on: what hasn't gone out until then is held
  /// for it, as after a crash.
  void AwaitReturn() { awaits_return_ = true; }
  /// Has a closed output send nothing more to a receiver that is away.
  void GiveUpWaiting();
  /// To be called behind that: what is held waits for its job from now on. False when nothing is,
  /// or the output still sends it.
  bool LeaveHeldWords();
  /// For an output that takes the place of another one of its type, whose receiver may have got a
  /// part of something. When that one `has_given_back` its words, this one knows which were seen.
  void TakeOverBegunRecord(COutReal& earlier, bool has_given_back) {
    begun_record_ = std::move(earlier.begun_record_);
    has_screen_ = earlier.has_screen_;
    if (has_given_back || !begun_record_.second.words.empty()) TakeOverWords(earlier);
  }
  /// To be called before `Close` when another output goes on with its receiver, which stays as it
  /// is until that one tells it more.
  void AwaitSuccessor() { awaits_successor_ = true; }
  /// Leaves the words that its receiver is still to get to the output that takes its place, by
  /// adding them to `changes`. What the link has still goes out.
  void GiveBackWords(int successor, std::vector<HeldChange>& changes);
  /// To be called when another output is still sending its last bytes over the same port: then it
  /// is no error that `Open` can't have it.
  void AwaitPort() { awaits_port_ = true; }
  /// For an open output that takes the place of another one: it sends what still waits there first,
  /// unless that has a receiver of its own to go to.
  void TakeOverWaiting(COutReal& earlier);
  bool HasReceiverOf(const COutReal& other) const;
  bool IsOpen() const { return open_; }
  /// Whether nothing that it sends will get through: the user hasn't entered its session.
  bool HasNoWayOut() const { return wire_ && wire_->link().state() == OutputLink::State::kEnded; }
  /// The shared file that this output is writing; empty when it writes none.
  std::filesystem::path GetSharedFile() const;
  /// Has text go to another shared file from now on, until the output is opened again.
  void GoOnInFile(const std::filesystem::path& file);
  /// To be called when the program ends: see `OutputWire`.
  void HoldNothingBack();
  /// Whether bytes of a closed output are still on their way.
  bool IsClosing() const { return !open_ && (wire_ || !old_wires_.empty()); }
  /// Whether they get on, or may do so in a few seconds: the program can wait for that.
  bool IsSendingOn() const;
  /// The bytes that are still to leave this computer, also for earlier receivers.
  std::size_t CountWaiting() const;
  /// What a reader who is away lacks of a job that has ended.
  enum class Lack {
    kNothing,
    kIsTried,  ///< he gets it once he is back
    kIsLeft,   ///< only when the job goes on
  };
  Lack FindLack() const;
  /// The day on which the output was closed last and the transcript: see `DescribeDayOnAir`.
  const std::string& closed_on() const { return closed_on_; }
  /// Whether the last line of its receiver may be one of this transcript.
  bool MayHaveLastLineOf(const CEngDoc& document) const;
  /// Does what is due: words whose time has come, waits that are over, connections to try again.
  void Pump(Time now);
  OutputStatus GetStatus(Time now) const;

  /// What viewers of captions see.
  const CaptionScreen& screen() const { return screen_; }
  CaptionScreen& screen() { return screen_; }
  /// The caption window, as the receiver has it now.
  const CaptionState& caption() const { return caption_; }
  CaptionState& caption() { return caption_; }

  /// Whether text that goes on looks plain. Live words before it may have been in a colour.
  bool IsPlain() const {
    const bool is_white = caption_.color == kCaptionWhite || caption_.color == settings_.foreground;
    return is_white && caption_.attributes == settings_.attribute;
  }

  /// Whether it shows captions, whose rows leave the screen for good: what is sent can hardly be
  /// corrected.
  virtual bool ShowsCaptions() const { return false; }
  /// Whether its screen is cleared when a broadcast is over. Viewers keep their text.
  virtual bool IsClearedAtEnd() const { return ShowsCaptions(); }
  /// Whether it shows nothing of live text before a caption is complete.
  virtual bool ShowsWholeCaptions() const { return false; }
  /// The style of captions, where the output's settings decide it and no script can.
  virtual std::optional<CaptionMode> GetFixedStyle() const { return {}; }
  /// Whether a line can be read only when it has ended: a script then ends each of its lines at
  /// once.
  virtual bool ShowsLineAtItsEnd() const { return false; }
  /// Leaves the next end of line away if it would only make an empty one.
  virtual void SpareEmptyLine() {}
  /// The columns of the screen on which the audience sees the text; 0 when it is as wide as the
  /// text.
  virtual int CountColumns() const { return 0; }
  /// The columns that codes take on each of its rows.
  virtual int CountCodesOfRow() const { return 0; }
  /// Whether the captioner can move its window and switch its encoder.
  virtual bool HasEncoder() const { return false; }
  /// Whether its readers get what they have missed even if the job has had a break since. On a
  /// screen for captions only the present counts.
  virtual bool CatchesUp() const { return false; }
  /// Whether corrected paragraphs are sent again.
  virtual bool TakesRefreshes() const { return false; }
  /// Whether its receiver was told another page or line for the start of this paragraph.
  virtual bool ShowsElsewhere(const CDocHandle& /*paragraph*/) const { return false; }
  /// Whether characters that were sent can be taken back with backspaces.
  bool CanTakeBackText() const;
  /// True once after each `OutputEvent::kFlush`.
  bool TakeReleaseRequest() { return std::exchange(release_requested_, false); }

  /// From now on the sink gets everything and no connection is made. The output counts as open.
  void SetLessonSink(LessonSink* sink);
  LessonSink* lesson() const { return lesson_; }

 protected:
  // What each kind of receiver does in its own way ------------------------------------------------

  /// Text as `SendText`, `WriteText` and `MakeWord` get it.
  virtual std::string ToBytes(std::u16string_view text) const;
  virtual void SendText(std::string_view text) { SendSaid(text); }
  /// The bytes of a word's letters. None where `SendText` sends more than these, such as whole
  /// rows.
  virtual std::optional<std::string> MakeWord(std::string_view letters) const {
    return std::string(letters);
  }
  virtual void Backspace() { Send("\b"); }
  virtual void NewLine() { Send("\r\n"); }
  /// The line that `NewLine` began is empty again and no longer wanted. Where it can't be taken
  /// away, it serves for what comes next.
  virtual void TakeBackNewLine() { line_.is_row_free = true; }
  /// Sends what a paragraph begins with, if that waits for its first word, which goes to the next
  /// row.
  virtual void SendWaitingHead() {}
  /// Whether what a paragraph begins with still waits for its first word.
  virtual bool IsHeadWaiting(std::string_view /*head*/) const { return false; }
  /// Takes it back while it waits, and its new line.
  virtual void TakeBackWaitingHead() {}
  /// To be called when a word has just been redacted: a screen that is sent again must not show it.
  virtual void HideShownWord(const RedactedWord& /*word*/) {}
  virtual bool CanShiftText() const { return true; }  ///< shows raised and lowered letters
  /// Whether the "URL / Header" text is a header, which stands in front of lines or pages.
  virtual bool SendsHeader() const { return true; }
  /// `always`: also when the output breaks lines by itself.
  virtual void WriteText(std::string_view text, bool always);
  /// Called when live text begins in another document.
  virtual void Reset();
  /// The next text follows a broadcast that was ending. Of what the receiver was told since, it has
  /// got nothing or only a part: tells it what the text needs.
  virtual void ResumeBroadcast() { SetCaptionRows(); }
  /// Notes bytes that the user has typed. Returns whether text that follows has to begin a row.
  virtual bool TakeTyped(std::string_view /*bytes*/) { return false; }
  /// Others may have written on the screen since: what comes next has nothing to do with the rows
  /// here, and until then nothing is sent for it.
  virtual void LeaveRows() {}
  /// What brings the present rows back when they have been cleared here, but not at the receiver.
  virtual std::function<void()> KeepRows() {
    return [this, screen = screen_] { screen_.BringBack(screen); };
  }
  virtual void SendBlock(std::string_view /*fields*/) {}
  virtual void SendNewEntry(std::string_view /*entry*/) {}
  /// What stands for a redacted record where its place can't be closed: it tells nothing and leaves
  /// the text around it as it is.
  virtual std::string MakeEmptyRecord(std::size_t length) const { return std::string(length, ' '); }
  virtual void BeginRefresh(std::string_view /*times*/) {}
  virtual void EndRefresh() {}
  virtual void SetCaptionRows() {}
  virtual void ColorChanged() {}
  virtual void SetCaptionMode(int /*mode*/) {}
  virtual void ClearScreen() {}
  virtual void SetTextAttributes(int /*attributes*/) {}
  virtual void SendEncoderPing() {}
  virtual void FlushCaption() {}
  /// Shows live text that only waits for more of its caption.
  virtual void ShowHeldBack() {}
  virtual void BeginCaption() {}
  virtual void SendMark() {}
  virtual void SendTimecode(const StrokeTime& /*time*/) {}
  virtual void SendStroke(std::string_view /*stroke*/) {}

  /// A whole row with this text, for signs: they show only the present, too, but nobody keeps their
  /// rows here. None for others.
  virtual std::string MakeRow(std::string_view /*text*/) const { return {}; }
  /// To be called when an encoder may have forgotten its mode.
  virtual void TellModeAgain() {}
  /// What can be read on the screen, where `ShowsCaptions`.
  virtual std::string GetTextOnScreen() const;
  /// Shows the present screen in place of all that waits, where `ShowsCaptions`.
  virtual void ShowScreenAgain() {}
  /// Whether its own text is on the screen, or to be shown there. A colleague may write on the same
  /// one before the first words and while output is off.
  bool HasScreen() const { return has_screen_ || !ShowsCaptions(); }
  /// Called with every `Pump`.
  virtual void DoTimedWork(Time /*now*/) {}
  /// The link that the settings ask for; none when there can't be one now.
  virtual std::unique_ptr<OutputLink> MakeLink(std::string_view job_name);
  /// What is wrong though the receiver can be reached.
  virtual std::string DescribeTrouble() const { return {}; }
  /// How long the last word waits for what may belong to it.
  virtual std::chrono::milliseconds FlushDelay() const;
  /// Whether the last text has waited so long for what may belong to it. Once output is off,
  /// somebody else may write on a screen for captions, so it waits no longer.
  bool HasWaited(Time now, std::chrono::milliseconds time) const;
  /// Whether output has gone off for longer than by a slip, and nothing has come since. A colleague
  /// may go on there.
  bool IsLeaving(Time now, Time last_output) const;

  // What they work with ---------------------------------------------------------------------------

  /// Sends what a display goes by from then on, whatever else it misses.
  void SendSetting(std::string_view bytes);
  /// The letters that `SendText` was given, as the receiver reads them, or a whole record.
  void SendSaid(std::string_view letters);
  /// The same for a row that is sent again since they have joined it.
  void SendSaidWithRow(std::string_view row);
  /// The same for a caption that is shown whole.
  void SendWholeCaption(std::string_view caption);
  /// To be called before something is sent that erases text: readers get the time for what they
  /// haven't read yet, unless the captioner wants it to go.
  void AwaitReaders() {
    if (wire_) wire_->queue().BeginErasing(clears_at_once_, line_.is_of_script);
  }
  /// The same for rows that a colleague may have written until this output was switched on.
  void AwaitReadersOfOthers(std::chrono::milliseconds to_read = std::chrono::seconds(2));
  /// To be called before a row is sent that pushes another one off the screen.
  void AwaitReadersOfRow() {
    if (wire_) wire_->queue().BeginRow(std::max(caption_.rows, 1), line_.is_of_script);
  }
  /// To be called when the whole screen has been sent again.
  void MarkRowsShownAgain();
  /// Where the text being sent stands; none when nobody knows.
  const CDocHandle* position() const { return position_; }
  const CUserSet& user() const { return host_.user; }
  OutputHost& host() { return host_; }
  /// None before the first `Open`, and for receivers that need none.
  OutputWire* wire() { return wire_.get(); }
  /// For an output that takes the place of another one: its receiver goes on with the text which
  /// that one has sent.
  void TakeOverWords(COutReal& earlier) { said_ = std::move(earlier.said_); }
  /// Whether the transcript has text before the position.
  bool FollowsText() const;
  /// Notes that the output is open or closed. An open one begins with an empty line.
  void SetOpen(bool open);
  /// To be called with the text that comes next where the screen is cleared in a pause. The mark of
  /// the sentence before that would stand alone.
  std::string_view LeaveOutLoneMark(std::string_view text);

  /// The name of whoever has said the first words on the screen, if it has left that: rows that are
  /// shown again begin with it. None when it is there or nobody knows.
  std::optional<std::string> FindNameAboveRows() const;

  /// Up to which column text may stand.
  int GetRightMargin() const {
    return std::min(settings_.right_margin, GetLastColumn()) - CountCodesOfRow();
  }
  /// The last one that the receiver has.
  virtual int GetLastColumn() const { return settings_.right_margin; }

  LineState line_;
  CaptionState caption_;
  CaptionScreen screen_;

 private:
  void TellAll(const std::vector<OutputSwitch::MissedEvent>& missed);
  void Take(OutputEvent event, std::u16string_view text, const CDocHandle* position);
  void HandleEvent(OutputEvent event, std::u16string_view text);
  void HandleRecord(OutputEvent event, std::u16string_view text);
  void HandleCaptionEvent(OutputEvent event, std::u16string_view text);
  void GoOnBehindRefresh();
  void FlushSession();
  void EndRecord();
  void WriteRunningText(std::u16string text);
  void AddToWord(std::u16string_view text, const std::optional<CDocHandle>& place);
  void EndLine(std::u16string_view end = {});
  bool GoesOnInLine();
  void GoOnBehindTakenUpWord(std::u16string& text, const std::optional<CDocHandle>& place);
  void TakeBackRunningText();
  void TakeBackCharacter();
  void TakeBackWrap();
  void TakeBackLineText(std::u16string_view text);
  void TakeBackLineEnd();
  void TakeBackParagraph(std::u16string_view text);
  bool IsRowEmpty() const;
  void CheckNameAbove();
  void TakeBackNameAbove();
  std::u16string MakeHead(std::u16string_view text) const;
  void LeaveOutShownText(std::u16string& text, std::optional<CDocHandle>& place);
  bool IsTextAbove(std::u16string_view text) const;
  bool IsMarkAbove(std::u16string_view text) const;
  bool LacksHalfWord() const;
  bool RepeatHalfWord();
  bool KeepsTakenBackText() const;
  void SpareShownText(std::u16string& text, std::optional<CDocHandle>& place);
  void RepeatWordStart(std::u16string& text, std::optional<CDocHandle>& place);
  void LeaveOutMark(std::u16string_view mark);
  void KeepWordDistance();
  void WriteLineText(std::u16string_view text);
  void BeginParagraph(std::u16string_view text);
  void ChangeAttributes(std::string_view text);
  void SetRows(std::string_view rows);
  void ChangeMode(int mode);
  void RestoreCaptionState();
  void ResumeLiveText();
  void RestoreCaps();
  void WrapLine();
  void TakeWordAlong();
  void FillRows();
  void BeginRowAnew();
  void ClearCaptions();
  void EndBroadcast(bool clears);
  void BeginEnding(std::chrono::seconds reading_time);
  void WorkBeforeEnd(const std::function<void()>& work);
  void GoOnWithBroadcast();
  std::optional<Time> GetOffSince() const;
  void LeaveScreen(Time now);
  void EndTurn(Time now);
  void LeaveLine();
  void TakeLine();
  bool CanErase() const { return settings_.allow_backspaces && has_line_; }
  void GoOnBelowOthers();
  bool IsScreenOfOthers() const;
  void AskForScreen(OutputEvent event, std::u16string_view text);
  void TakeScreen();
  void CheckTimers(Time now);

  const CDocHandle* DocumentPosition() const;
  void UseLink(std::unique_ptr<OutputLink> link);
  void SetWordDistance();
  void SendOn(Time now);
  void KeepHeldWords() const;
  SendQueue::BegunRecord GiveUpWire();
  void GoOnWithBegunRecord();
  bool IsLeftForReturn() const;
  bool IsFinished(Time now) const;
  /// By what `FindHeldWords` goes: nothing has changed as long as this is the same.
  struct HeldState {
    int next = 0;  ///< the first word that hasn't left; 0 when all have
    int last = 0;
    std::u16string word;
    const CDocHandle* waiting = nullptr;  ///< where the first text stands that hasn't been sent on
    const CEngDoc* document = nullptr;
    std::uint64_t revision = 0;

    bool operator==(const HeldState&) const = default;
  };
  const CDocHandle* GetWaitingPlace() const;
  HeldState GetHeldState() const;
  HeldWords ReadWordsOnTheirWay() const;
  void HideRedacted(Time now);
  void ReadLeaving(SendQueue& queue);
  bool IsToHave(const CDocHandle& at) const;
  void HandOver(std::string_view bytes, int word);
  std::string FindTrouble(Time now) const;
  void LogTrouble(Time now);
  void RepeatLastParagraphs(const OutputWire& wire) const;
  const CDocHandle* FindNextWord(int from) const;
  std::u16string FindNameAt(const CDocHandle* at) const;
  void LeaveOutMissedRows();
  bool ShowsOnlyScreen(std::chrono::steady_clock::duration absence);
  void HandleReached(const OutputWire& wire, std::chrono::steady_clock::duration absence);
  void GoOnAfterAbsence(std::chrono::steady_clock::duration absence);

  OutputSettings settings_;
  OutputHost& host_;
  OutputSwitch switch_;
  ShownLetters letters_;
  std::u16string lost_letters_;
  bool open_ = false;
  bool lacks_link_ = false;  ///< it was to be opened, and there was no connection
  bool awaits_return_ = false;
  bool awaits_successor_ = false;
  std::string closed_on_;
  HeldWords on_their_way_;  ///< when it was closed: the job may be translated again meanwhile
  bool awaits_port_ = false;
  bool flush_now_ = false;
  bool has_screen_ = false;        ///< see `HasScreen`
  bool has_line_ = true;           ///< nobody else can have written behind its text
  std::optional<int> left_at_;     ///< `line_.characters` where somebody can have done so
  bool lacks_mode_ = false;        ///< the encoder came back meanwhile, and may have forgotten it
  bool lacks_rows_ = false;        ///< they have been chosen meanwhile
  bool lacks_end_ = false;         ///< what has waited when output went off was left out
  bool is_cleared_ = false;        ///< the screen, and no text has followed
  bool blanked_ = false;           ///< the last sentence isn't on the screen any more
  bool shows_wrong_name_ = false;  ///< above the last text, as the name was taken back too late
  /// While it's off, nobody is told the name of another job, nor is a screen cleared that somebody
  /// else may use: that comes when it's on again.
  bool lacks_start_ = false;
  int named_again_at_ = 0;  ///< `line_.characters` before a name that only this output has
  std::vector<OutputSwitch::MissedEvent> named_again_;  ///< what has brought it
  bool clears_at_once_ = false;
  bool has_ended_ = false;  ///< the broadcast, and nothing has been said since
  struct BeforeEnd {
    CaptionState caption;
    std::function<void()> bring_back_rows;
  };
  std::optional<BeforeEnd> before_end_;  ///< of a broadcast whose end may still be called off
  bool is_taking_up_ = false;
  bool is_taking_back_ = false;  ///< what stands there now is still to go out by itself
  bool release_requested_ = false;
  LessonSink* lesson_ = nullptr;

  SaidWords said_{letters_};
  int saying_ = 0;  ///< the number of the word or record that is just being sent
  std::optional<CDocHandle> next_place_;      ///< of the text that comes next
  std::optional<LetterPlace> waiting_place_;  ///< of `line_.word`
  std::optional<CDocHandle> next_caption_;    ///< see `SetNextCaption`
  std::u16string caption_speaker_;
  int shown_caption_ = 0;   ///< the first word of the last one that was sent
  int caption_begins_ = 0;  ///< the first word of one that hasn't been sent yet
  Time next_look_{};        ///< for words that were redacted
  KeptWords kept_words_;
  HeldState kept_state_;
  Time next_look_at_kept_{};  ///< at all of them

  std::optional<CDocHandle> document_position_;
  const CDocHandle* position_ = nullptr;
  std::optional<CaptionState> saved_caption_;
  std::optional<LineState> line_before_refresh_;

  std::unique_ptr<OutputWire> wire_;
  std::vector<std::unique_ptr<OutputWire>> old_wires_;  ///< of other receivers, still sending
  /// A receiver whose wire was given up, and the rest of what it has got only a part of.
  std::pair<std::string, SendQueue::BegunRecord> begun_record_;
  bool in_trouble_ = false;
};

}  // namespace quorvex
