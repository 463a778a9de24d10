#pragma once

#include <chrono>
#include <cstdint>
#include <filesystem>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "core/prompts.h"
#include "core/time/clock.h"
#include "dictionary/dix_entry.h"
#include "document/editing/change_scope.h"
#include "document/model/document_links.h"
#include "layout/layout_options.h"
#include "realtime/moved_lines.h"
#include "translation/globals/translations.h"
#include "translation/session/division.h"
#include "translation/session/live_state.h"
#include "translation/session/recording_watch.h"
#include "translation/session/session_external_text.h"
#include "translation/session/session_host.h"
#include "translation/session/session_modes.h"
#include "translation/session/session_start.h"
#include "translation/session/working_dictionaries.h"
#include "translation/strokes/longest_match.h"
#include "translation/strokes/pending_strokes.h"
#include "translation/strokes/retranslation.h"
#include "translation/strokes/returned_strokes.h"
#include "translation/strokes/spoken_phrase.h"
#include "translation/strokes/stroke_source.h"
#include "translation/tran_info.h"
#include "writers/host_packets.h"

namespace quorvex {

struct StrokeSpan;

/// The translation of one transcript. It is no thread, despite its name: the program's pump calls
/// `TranslateStroke`, which takes strokes from the writer or the notes, puts them on record and
/// writes what they mean.
///
/// Three numbers are the same after every call: strokes received, strokes in the notes file, and
/// stroke units that the transcript has got from this session.
class CTranThread final : public TranslationSink,
                          public HostPacketTarget,
                          public std::enable_shared_from_this<CTranThread> {
 public:
  /// Made and started by BeginTranslation.
  CTranThread(CEngDoc& document, const TranslationRequest& request, SessionHost& host);
  ~CTranThread() override;
  CTranThread(const CTranThread&) = delete;
  CTranThread& operator=(const CTranThread&) = delete;

  // Strokes -------------------------------------------------------------------------------------

  /// One pass: takes the strokes that may come now and writes one entry at most. True while strokes
  /// wait to be translated. What the pass has to ask or run is done when it is over, before this
  /// returns. Called under such a question, this makes another pass; called from within a pass, it
  /// does nothing.
  bool TranslateStroke();
  /// Translates what waits now, longer entries or not.
  void FlushPending();
  /// To be called when a new entry joins strokes that wait with some that are written.
  void JoinWaitingStrokes();
  /// To be called when words that the stage holds back have another entry now.
  void TranslateHeldAnew();
  /// Makes a change that nobody makes by hand, such as a global. It returns whether it has told the
  /// stage who speaks now; if not, the text tells that. Unless it `changes_last_words`, the next
  /// stroke still joins these, though they may read otherwise now.
  void Rewrite(const std::function<bool()>& change, bool changes_last_words);
  /// Writes an entry as if its strokes had been translated to it. It may have a key or none.
  void CommitEntry(const DixEntry& entry);
  /// Writes and sends all that was said so far, since a script is about to follow it.
  void MakeWayForScript();
  /// Sends all that has been written or typed so far.
  void SendAllText();
  /// To be called when receivers that take no corrections have got a line of this transcript behind
  /// the last words. Whoever speaks goes on under his own name.
  void GoOnBehindRepeatedLine(const ScriptLine& line);
  /// See CTranInfo for these two.
  CDocHandle WriteScriptLine(const ScriptLine& line);
  void BeginParagraph(int format);
  /// Cuts the transcript into files by the clock; see Division.
  void WriteDivision();

  /// See RecordingWatch for these two.
  void FollowRecording() { recording_.FollowRecording(); }
  /// To be called when a recording has begun, before `SetRecordingStart`. What was written before
  /// the job's first one isn't in it.
  void OnRecordingBegun();
  bool WritesWithoutSound() const { return recording_.WritesWithoutSound(); }

  /// Lets go of the writer and connects to the one that the settings name now. Only in realtime.
  void ReopenWriter();
  /// Whether realtime has no writer, or the user has given up on it.
  bool LacksWriter() const;

  /// What would be written now if no further stroke came.
  PendingText GetPendingText();
  const PendingStrokes& pending() const { return pending_; }
  /// Whether the notes are at their end, or the user has stopped their replay.
  bool IsAtEnd() const { return end_of_input_; }
  /// Whether a pass is under way, or the end of the session: the pump has to leave it alone.
  bool IsBusy() const { return in_pass_ || phase_ >= Phase::kFinishing; }

  bool IsPlayingKeys() const { return host_.IsPlayingKeys(); }

  /// To be called when the user has switched something that the transcript doesn't show.
  void KeepStateNow();
  /// The same when somebody has corrected who speaks: the session goes on with that.
  void KeepCorrectedSpeakers();

  // What others look at -------------------------------------------------------------------------

  CEngDoc& document() const { return document_; }
  TranslationMode mode() const { return request_.mode; }
  /// Whether strokes come from a writer, or from notes that are played as if they were.
  bool IsLive() const {
    return mode() == TranslationMode::kRealtime || mode() == TranslationMode::kVirtualRealtime;
  }
  StrokeMode stroke_mode() const { return stroke_mode_; }
  /// Changes the mode by hand. What was written so far still has the meaning of before.
  void SetStrokeMode(StrokeMode mode);
  void LeaveStrokeMode() { SetStrokeMode(StrokeMode::kNormal); }
  CTranInfo& stage() { return stage_; }
  CWriter* writer() const { return source_.writer(); }
  CDixDoc* session_dictionary() const { return dictionaries_.session(); }
  const WorkingDictionaries& dictionaries() const { return dictionaries_; }
  CNoteDoc* notes() const { return source_.notes(); }
  /// A second look at doubtful translations ("TranArdelis"); none unless somebody sets it.
  void SetArdelisStep(ArdelisStep* step) { ardelis_ = step; }

  // TranslationSink
  bool IsRunning() const override {
    return phase_ == Phase::kRunning || phase_ == Phase::kFinishing;
  }
  bool HasStopped() const override { return failed_; }
  void Finish() override;
  /// To be called before `Finish` when nobody wants this end: the system ends the program, and
  /// people go on speaking. The next session goes on as after a crash, with what the machine has
  /// kept until then.
  void AwaitReturn() { awaits_return_ = mode() == TranslationMode::kRealtime; }
  bool IsSendingOutput() const override { return stage_.IsSendingOutput(); }
  bool HasOutputs() const override { return stage_.HasOutputs(); }
  /// Switches live text on or off for the outputs. What was written so far still belongs to the
  /// time before. A live session that began without outputs opens them when they are first switched
  /// on.
  void SetSendingOutput(bool on);
  /// The same for one output.
  void SwitchOutput(COutReal& output, bool on);
  /// What the user has chosen. Nothing is sent even so while strokes come that may belong to
  /// another job.
  bool IsOutputWanted() const { return sends_behind_older_.value_or(IsSendingOutput()); }
  /// Whether a replayed stroke runs its command now. If that switches output, it's the switch of
  /// that day: what the user has chosen for the replay stays.
  bool IsRunningReplayedCommand() const { return runs_replayed_command_; }
  bool WasOnAirInReplay() const { return !source_.IsNextHeldBack(); }
  void SwitchAsInReplay(bool on) { source_.SwitchAsInReplay(on); }
  /// How many strokes weren't sent to everybody, since the machine has kept them while the user was
  /// switching output. Some may be off the record.
  int CountKeptOverSwitching() const { return unsent_; }
  const CDocHandle* GetWritingPosition() const override { return &at_; }
  void ResendParagraph(const CDocHandle& at) override;
  /// Sends all of a paragraph to viewers, as the reporter has asked. False if none gets it, or if
  /// it is still to go out as live text.
  bool RetransmitParagraph(const CDocHandle& at);
  void EndWholeCaption() override { stage_.EndWholeCaption(); }
  void GiveBackHeldWords() override { stage_.GiveBackHeldWords(); }
  void WriteWaitingWords() override;
  void TakeInSpokenWords() override;
  void PassSentTextOn(CParagraph& paragraph, int from, int to, int end) override {
    stage_.PassSentTextOn(paragraph, from, to, end);
  }
  void WriteWaitingEnding() override;
  bool IsRedacting() const override { return stage_.IsRedacting(); }
  void OnSpeakerRenamed(const std::string& old_name, const std::string& new_name) override {
    stage_.RenameSpeaker(old_name, new_name);
  }

  // HostPacketTarget
  CWriter* StrokeWriter() override { return source_.writer(); }
  void DefineSessionEntry(const HostEntry& entry) override;
  HostAudio* AudioFile() override;

 private:
  friend bool BeginTranslation(CEngDoc&, const TranslationRequest&, SessionHost&,
                               std::unique_ptr<CWriter>);
  friend bool WriteLastWords(CEngDoc&, const std::filesystem::path&, SessionHost&,
                             bool is_for_copy);

  enum class Phase {
    kOpening,    ///< no strokes are taken yet
    kStarting,   ///< strokes go on record, but can't be translated yet
    kRunning,    ///< at first perhaps with strokes that only the notes hold
    kFinishing,  ///< the last strokes and the closing entries are written
    kEnded
  };

  /// A pass is under way as long as this object lives. Changes that are made meanwhile count as the
  /// translator's.
  class PassGuard {
   public:
    explicit PassGuard(CTranThread& session)
        : flag_(session.in_pass_),
          before_(std::exchange(flag_, true)),
          origin_(session.document_, ChangeOrigin::kTranslator) {}
    ~PassGuard() { flag_ = before_; }
    PassGuard(const PassGuard&) = delete;
    PassGuard& operator=(const PassGuard&) = delete;

   private:
    bool& flag_;
    const bool before_;
    const ChangeScope origin_;
  };

  // session_start.cpp
  /// In realtime, with a writer that is open already or else with a new one.
  bool StartSession(std::unique_ptr<CWriter> writer);
  void OpenDictionaries();
  void StartOutputs();
  void BeginNextDay();
  void StartRecording();
  void LearnModeEndings();
  void WriteInitialBlock();
  bool EndsInBegunParagraph();
  void MakeRoomAtEnd();
  void WriteText(std::string text);

  // session_writer.cpp
  void UseWriter(std::unique_ptr<CWriter> opened);
  void BeginDictation();
  void WatchWriter();

  // session_catch_up.cpp
  void FindWhereToGoOn();
  LiveState GetState() const;
  void KeepState();
  void FollowCorrectedSpeakers();
  void LeaveState();
  bool RecallState();
  void TakeBackTextForReader(const LiveState& state);
  bool TranslateForReader();
  void ReadUntranslatedAgain();
  int CountUntranslated();
  void CatchUp();
  void EndRepeating();
  bool HasSentMissedText() const;
  void FinishMissed();

  // session_finish.cpp
  void AwaitKeptStrokes();
  /// Ends the session: all that waits is translated, and what it has opened is closed.
  void TranslateNotes();
  void FinishText();
  void TakeLastStrokes();
  void TakeArrivedStrokes(bool is_last);
  void ProtectDictionaries();
  void WriteClosingEntries();
  void EndBroadcast(bool clears);
  void SendRest();
  void CountRestOfStrokes();
  void CloseDevices();
  void KeepBriefs();
  void CloseFiles();
  bool LeavesEarlierText() const;
  std::string BuildReport() const;

  // session_corrections.cpp
  bool IsBeingTyped(const CParagraph& paragraph);
  bool HasWaitedInLine(const CParagraph& written);
  bool IsAtRest() const;
  bool MaySendCorrections() const;
  void SendCorrections(bool all);
  void ResendWrittenLine(const CDocHandle* sent, bool is_due);
  void NoteResent(const std::vector<CParagraph*>& paragraphs);
  void SendMovedLines(bool all);

  // tran_thread.cpp
  void RunPass();
  /// Whether strokes are being written, or played as if they were: there is somebody to type for,
  /// and time counts. Those that are only read from notes are old.
  bool HappensNow() const { return IsLive() && !source_.IsCatchingUp(); }
  /// Whether somebody is writing these strokes now. A replay can be halted at any stroke, which
  /// says nothing about the pauses of that day.
  bool IsWrittenNow() const { return mode() == TranslationMode::kRealtime && HappensNow(); }
  /// Whether strokes run their commands. Those that may belong to another job don't.
  bool RunsCommands() const {
    return HappensNow() && (mode() == TranslationMode::kVirtualRealtime || !MayBeOthers());
  }
  /// Whether the strokes that come now may belong to another job.
  bool MayBeOthers() const { return sends_behind_older_ && !is_kept_over_switching_; }
  void TellOutputsWhatFollows();
  /// With `text_goes_on`, an outline or a number may reach over this moment. What that writes is
  /// for nobody then.
  void SwitchSending(bool on, bool text_goes_on = false);
  void NoteSwitching();
  void NoteOnAir(bool is_on);
  void SwitchOneOutput(COutReal& output, bool on);
  void Broadcast(OutputEvent event, const EventText& text);
  void SendStroke(std::string_view event);
  bool CancelStrokes();
  bool RunSpokenSignal();
  StrokeMode GetModeInForce() const;
  bool SwitchStrokeMode();
  bool BeginsParagraph(const std::string& keys, LayoutId layout) const;
  bool EndsTyping(const StenoStroke& stroke) const;
  void EndTypingBefore(const DictionaryMatch& match);
  bool RunMacroStroke();
  void TranslateInMode();
  void Translate();
  bool WriteKeptEntry(const std::string& keys);
  bool SendsCaptions() const;
  bool MayBecomeMore(const DictionaryMatch& match) const;
  void KeepBrief(const DictionaryMatch& match);
  void WriteExternalText();
  void SettleText();
  void GiveTimeToEnd();
  void RejoinEarlyWords();
  std::optional<FlushedWords> FindHeldWords() const;
  void TakeBackHeldWords(int held, bool with_paragraph = true);
  bool HasEarlyText() const;
  void NoteEarlyText();
  void KeepPlaces();

  // stroke_intake.cpp
  bool TakeStroke();
  void FollowSpokenWord(int strokes);
  void WithdrawSpokenWord();
  int FindTakenNote() const;
  int CountWaitingWords() const;
  bool EndsOutline(int delete_stroke) const;
  std::optional<TimedStroke> ReadStroke();
  std::optional<TimedStroke> ReadLiveStroke();
  bool FollowsCutOutline(const TimedStroke& next) const;
  std::optional<TimedStroke> ReadNote();
  bool PassBreak(const TimedStroke& next);
  void BeginAnew(const TimedStroke& next);
  std::string RecordStroke(const TimedStroke& stroke);
  std::chrono::steady_clock::duration GetLongestWait() const;
  void CheckTimeOut();
  /// Whether output has to be switched before the next stroke.
  bool IsOtherAge() const {
    return source_.IsNextHeldBack() != sends_behind_older_.has_value() && !FinishesOutline();
  }
  bool FinishesOutline() const;
  void HoldBackOlder();
  void HoldBack(bool is_older);
  void BeginKeptOverSwitching(bool sends);
  void EndKeptOverSwitching();

  // commit.cpp
  void CommitMatch(DictionaryMatch match);
  void Commit(DixEntry entry);
  void Write(DixEntry entry, int strokes);
  void ReplaceTextKeys(DixEntry& entry);
  void KeepForEditing(const DixEntry& entry);
  void RunMacro(const DixEntry& entry);
  void TypeKeys(const DixEntry& entry);
  bool HasRunBefore(const DixEntry& entry);
  void KeepCommand(const DixEntry& entry, WrittenEntries::Command command);
  void ShowProgress();

  // retranslation.cpp
  std::vector<int> TakeBackStroke(int delete_strokes);
  void DeleteSpoken(const DixEntry& entry);
  void TakeBackCommand(const WrittenEntries::Command& command, int delete_strokes);
  bool LookBack();
  bool LookBackAtSpelled();
  void EndOutlineBeforePending();
  void EndOutlineBehind(int note);
  bool IsFollowedByOthersText() const;
  bool GoOnBeforeOthersText(int entries);
  std::optional<Translation> FindLastTranslation() const;
  std::u16string ReadLastWords() const;
  bool ShortenBeforeOthersText();
  bool FinishWordBeforeOthersText(const DictionaryMatch& match);
  void RewriteLast(const Translation& last, int first, const std::string& keys);
  void RewriteWords(const StrokeSpan& strokes, const std::vector<TranslatedEntry>& entries);
  bool JoinWritten(const std::string& keys, int entries);

  CEngDoc& document_;
  const CUserSet& user_;
  const TranslationRequest request_;
  bool uses_outputs_ = request_.enable_output;
  SessionHost& host_;

  const OngoingTime ongoing_time_;
  CDocHandle at_;  ///< the end of the transcript
  CTranInfo stage_;
  WorkingDictionaries dictionaries_;
  DictionarySearch search_;
  RecordingWatch recording_;
  StrokeSource source_;
  PendingStrokes pending_;
  ReturnedStrokes returned_;
  std::map<int, AirMark> marks_of_notes_;  ///< the same for strokes that come again after a crash
  WrittenEntries written_;
  SpokenPhrase phrase_;
  Division division_;
  ExternalText external_text_;
  MovedLines moved_lines_;
  std::chrono::steady_clock::time_point next_moved_lines_{};
  /// The corrected paragraph in which the cursor stands, and since when it has had this text.
  struct {
    int id = 0;
    std::u16string text;
    std::chrono::steady_clock::time_point since{};
  } typed_;
  struct {
    int id = 0;
    std::chrono::steady_clock::time_point since;
  } line_to_correct_;  ///< that is being written

  std::uint64_t kept_revision_ = 0;          ///< of the transcript when the state was last kept
  SpeakersInText speakers_;                  ///< as the text told them then
  bool interrupted_ = false;                 ///< the last session broke off, nothing has come since
  AirMark missed_mark_ = AirMark::kUnknown;  ///< of the strokes that it had not translated yet
  /// While strokes are translated again after a crash: receivers have the text of so many notes.
  std::optional<int> repeated_notes_;
  bool output_was_off_ = false;        ///< see `GoesOnOffAir`
  bool recording_was_paused_ = false;  ///< by the user, at that time
  std::unique_ptr<Progress> progress_;
  std::optional<HostAudio> host_audio_;
  ArdelisStep* ardelis_ = nullptr;

  Phase phase_ = Phase::kOpening;
  bool awaits_return_ = false;
  bool failed_ = false;  ///< no writer or notes were found, or the user has cancelled
  bool in_pass_ = false;
  bool end_of_input_ = false;
  bool flush_due_ = false;  ///< the strokes are written without waiting for a longer entry
  bool idle_ = true;        ///< nothing has changed since the strokes were last looked up
  bool look_back_ = false;  ///< the next stroke may join what has been written

  StrokeMode stroke_mode_ = StrokeMode::kNormal;
  bool is_mode_chosen_ = false;         ///< by hand, and the notes aren't marked with it yet
  bool is_mode_for_dialog_ = false;     ///< strokes began to be typed outside of transcripts
  std::set<std::string> mode_endings_;  ///< strokes that end spelling
  /// The mode that the first pending stroke has ended, as long as that stroke waits.
  std::optional<StrokeMode> ended_mode_;
  /// Whether output goes on behind strokes that are held back, as long as these come.
  std::optional<bool> sends_behind_older_;
  bool runs_replayed_command_ = false;
  bool runs_spoken_command_ = false;          ///< or has run it, and no word has come since
  bool is_kept_over_switching_ = false;       ///< what is held back: see `IsNextKeptOverSwitching`
  std::optional<int> first_unsent_;           ///< the first of these strokes in the notes
  int unsent_ = 0;                            ///< see `CountKeptOverSwitching`
  std::set<const COutReal*> held_back_from_;  ///< as long as they come, though these are on
  StrokeSource::Moment switched_at_ = StrokeSource::Moment::min();  ///< for all, by the user
  std::optional<EarlierAirMark> mark_of_read_in_;  ///< while strokes come that were read in
  std::time_t last_stroke_ = 0;  ///< when it came; a steady clock rests with the computer
  ParagraphTime time_;           ///< of the entry that is being written
  /// Words that were written before their time, since somebody was about to change the text behind
  /// them. Until he has, they may still become part of a longer entry or number.
  struct EarlyWords {
    /// Of the last key that somebody has pressed there.
    std::chrono::steady_clock::time_point time;

    std::optional<int> open_outline;  ///< the last note of one that might have gone on
    int paragraph = 0;                ///< the id of theirs
    int paragraph_before = 0;         ///< and that of the one in front of it
    std::u16string text;              ///< of theirs, from the last words on
    FlushedWords held;                ///< those of them that had waited for the next one
    bool is_history_lost = false;     ///< a global before them has made the stage forget these
    std::u16string words;             ///< the last ones, as strokes have written them
    ParagraphAttributes attributes;   ///< of their paragraph
    std::optional<AirMark> air_mark;  ///< theirs, if they were on air on another day
  };
  std::optional<EarlyWords> early_words_;
  bool keeps_places_ = false;   ///< the last stroke may have taken some of them back
  int held_before_others_ = 0;  ///< so many of the last strokes had waited when others typed
  bool typed_herself_ = false;  ///< the reporter may have typed that, so her number is over
};

}  // namespace quorvex
