#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "document/job/doc_info.h"
#include "document/model/doc_handle.h"
#include "document/model/stretch.h"
#include "document/notes/begun_paragraphs.h"
#include "document/notes/redacted_strokes.h"
#include "realtime/output_event.h"
#include "realtime/unsent_text.h"
#include "translation/entries/tran_entry.h"
#include "translation/strokes/entry_history.h"
#include "translation/strokes/pass_queue.h"
#include "translation/text/hidden_places.h"
#include "translation/text/tran_state.h"
#include "translation/translation_host.h"

namespace quorvex {

class COutReal;
class TranslationAids;
class WholeCaptions;
struct EntryPiece;
struct ScriptLine;
struct WaitingText;

/// What one or more strokes have been translated to.
struct TranslatedEntry {
  std::string text;           ///< as the dictionary has it; texts to choose from begin with "\"
  std::string conflict_data;  ///< the dictionary's AI data, by which conflicts are resolved
  ParagraphTime time;         ///< of the last stroke
  int strokes = 0;
  int text_type = kPlainText;       ///< kUntranslated for steno as it stands
  bool takes_hidden_place = false;  ///< see `HiddenPlaces`
  bool is_late = false;             ///< its strokes were not written just now
  std::span<const BegunParagraph> earlier_paragraphs = {};  ///< that it has begun before
};

/// The translator's output stage: entries of dictionaries go in one after the other, text with the
/// right spaces, capitals, marks, numbers and paragraphs comes out in the transcript and at the
/// realtime outputs. What can't be written before the next word is known is held back.
///
///   CTranInfo stage(end_of_transcript, host);
///   stage.ApplyEntry({.text = "{Q}", .strokes = 1});
///   stage.ApplyEntry({.text = "where were you", .strokes = 2});
///   stage.TakeBackEntry();  // the transcript, its counters and the outputs are as before
///   stage.Flush();
///   stage.after_pass().Run();
///
/// The strokes themselves are in the transcript before they are translated (CParagraph::AppendUnit
/// on the last paragraph). The stage writes codes that say how many of them each text stands for,
/// and taking text back leaves them where they are.
class CTranInfo {
 public:
  enum class Mode {
    kAtEnd,    ///< a session: writes at the end of the position's paragraph, holds units back
    kInPlace,  ///< the editor: writes everything at once, where the position stands
  };

  /// The position stays the caller's and moves along behind the text.
  CTranInfo(CDocHandle& at, TranslationHost& host, Mode mode = Mode::kAtEnd);
  ~CTranInfo();
  CTranInfo(const CTranInfo&) = delete;
  CTranInfo& operator=(const CTranInfo&) = delete;

  // Writing -------------------------------------------------------------------------------------

  void ApplyEntry(const TranslatedEntry& entry);
  /// Writes what is held back.
  void Flush();
  /// Puts an entry in the place of the last characters: what was written in several steps has
  /// turned out to be one thing. Its strokes are those of the text it replaces, and it is taken
  /// back together with the entry that follows. False, and nothing changes, while something is held
  /// back.
  bool ReplaceEnd(int characters, TranslatedEntry entry);

  /// Begins a paragraph of this format, as the captioner has chosen.
  void BeginParagraph(int format, const ParagraphTime& time);
  /// Puts a line of a script on record, which the outputs get from elsewhere, and says where it
  /// begins. Nothing before it can be taken back exactly any more, and live text goes on in a new
  /// paragraph.
  CDocHandle WriteScriptLine(const ScriptLine& line, const ParagraphTime& time);
  /// For a line that is on record already.
  void GoOnBehindRepeatedLine(const ScriptLine& line);
  /// Whether nothing has gone out behind that.
  bool FollowsRepeatedLine() const;

  // Taking back ---------------------------------------------------------------------------------

  /// Takes the last entry back that stands for strokes, and all that was written after it. Text,
  /// held units, counters and outputs are then as they were before it. Returns the number of
  /// strokes, which wait for a translation again; they are the last ones that the transcript counts
  /// but for those that were waiting already. Nothing, and nothing changes, when there is no such
  /// entry or when the outputs can't take text back.
  ///
  /// When somebody has begun another paragraph behind the entry, only its last stroke is taken
  /// back: `write_rest` gets the others, which wrote in that paragraph and still do.
  ///
  /// Text that an earlier session wrote is read from the transcript.
  using WriteRest = std::function<void(const std::vector<ParagraphUnit>& strokes)>;
  std::optional<int> TakeBackEntry(const WriteRest& write_rest = {});
  /// The same for a paragraph behind which somebody has begun another.
  std::optional<int> TakeBackFrom(CParagraph& left, const WriteRest& write_rest);
  /// Holds back again what the last Flush has written. False when there is nothing, or somebody has
  /// changed the text there since.
  bool TakeBackFlush();
  /// To be called when that has gone out before a break, so nobody lacks it.
  void NoteHeldAsSent() {
    if (state_.held.IsNumber()) state_.held.air_mark = AirMark::kOnAirBefore;
  }
  /// The strokes of the entry that TakeBackEntry would take back.
  int GetLastStrokes() const;
  /// Begins anew behind the text that is there, as a session does.
  void GoOnWithText();
  /// The same in a paragraph of its own, which names no speaker.
  void GoOnApart(const ParagraphTime& time);
  /// The same when more is known than the text tells: the state in which the last session ended and
  /// what its last entries did. False when somebody has changed their text since.
  bool GoOnWithState(TranState state, std::vector<EntryHistory::KeptEntry> last,
                     HiddenPlaces::Kept hidden);
  std::vector<EntryHistory::KeptEntry> GetLastEntries(int count) const;
  HiddenPlaces::Kept GetHiddenPlaces() const { return hidden_places_.Keep(); }
  /// Makes all text that was written final.
  void ForgetHistory();
  /// For text that others replace: see `EntryHistory`.
  EntryHistory& history();
  const EntryHistory& history() const { return const_cast<CTranInfo*>(this)->history(); }

  // State ---------------------------------------------------------------------------------------

  /// Everything that is remembered from one entry to the next.
  const TranState& state() const { return state_; }
  TranState& EditState() { return state_; }

  /// Whoever has been renamed has the new name in what is written from now on.
  void RenameSpeaker(const std::string& old_name, const std::string& new_name);
  /// See `TranState::FollowCorrections`.
  void FollowCorrections(const SpeakersInText& then, const SpeakersInText& now);

  /// For notes that are translated again: redacts what these strokes write.
  void SetRedacted(RedactedStrokes strokes) { redacted_ = std::move(strokes); }
  /// The same for who speaks in the paragraphs that they begin.
  void SetEarlierParagraphs(std::shared_ptr<const BegunParagraphs> earlier) {
    earlier_paragraphs_ = std::move(earlier);
    RepeatFromLastParagraph();
  }
  /// The entry that begins a paragraph with the next strokes as it did then, though the
  /// dictionaries no longer have it. Null when there is none. `keys` may end before the entry's.
  const BeginningEntry* FindKeptEntry(std::string_view keys) const;
  /// The same for the stored texts that they put in. None when nobody knows them.
  void SetEarlierTexts(std::shared_ptr<const IncludedTexts> earlier) {
    earlier_texts_ = std::move(earlier);
  }
  const IncludedTexts* earlier_texts() const { return earlier_texts_.get(); }
  /// Whether somebody has begun another paragraph between the last entry and the next strokes, now
  /// or in that transcript.
  bool IsCutOff() const;
  /// Lets the paragraphs be those of then, but for the last one, which is still being written
  /// unless this is `to_end`.
  void RepeatParagraphs(bool to_end = false);
  /// Lets whole paragraphs stand where somebody had moved them there. To be called when all is
  /// written.
  void RepeatMoves();
  /// For a stroke that a writer has sent again: redacts what it writes if that is redacted where it
  /// was noted first.
  void RedactLike(const TimedStroke& noted, const TimedStroke& again);
  /// Whether what is written next is redacted.
  bool IsRedacting() const { return state_.redact || hidden_places_.HidesWordAt(at_); }

  bool IsHolding() const { return state_.held.IsWaiting() || state_.conflict.IsWaiting(); }
  int GetHeldStrokes() const { return state_.CountWaitingStrokes(); }
  /// Whether the last paragraph is a script's.
  bool FollowsScript() const { return state_.before_script != 0; }
  /// What is held back, as users see it behind the live text: "{Question}", "five hundred".
  std::string GetHeldText() const;

  // Outputs -------------------------------------------------------------------------------------

  /// To be set for a live session: text goes to the outputs, and suggestions are looked for.
  void SetLive(bool live) { live_ = live; }
  bool IsLive() const { return live_; }
  /// To be called when a session goes on behind a break: see `OutputWriter`.
  void BeginBehindBreak();
  /// Switches sending on or off. What is written while it is off never goes out by itself.
  void SetSendingOutput(bool on);
  /// The same for one output. What waits to go out still belongs to the time before.
  void SwitchOutput(COutReal& output, bool on);
  /// See `TranslationSink`.
  void EndWholeCaption();
  /// Whether the text written last is for receivers.
  AirMark GetLastAirMark() const;
  /// Whether sending was on at some time.
  bool HasOutputs() const;
  bool IsSendingOutput() const { return sending_output_; }
  /// Sends events that stand beside the text. Most only go out while text does.
  void SendToOutputs(OutputEvent event, const EventText& text = {}, const CDocHandle* at = nullptr);
  /// Whether text that has gone out may still be erased.
  bool CanTakeBackText() const;

  /// From now on the last words stay back so that they can be corrected before they go out
  /// ("EditWordBuf"). `ReleaseText` is to be called after each pass, with the cursor of the window
  /// that has the focus or none; `ReleaseAllText` before the outputs are closed or get a
  /// script. Captions that are only shown whole go out by the same two.
  void HoldTextBack();
  void ReleaseText(const CDocHandle* cursor);
  bool SendOpenWordsInTime();
  void ReleaseAllText();
  /// To be called before somebody writes: captions go on with what a crash has held back, or
  /// without that if a colleague must have taken over.
  void TakeUpCaptions();
  /// To be called before output is switched off: see `COutReal::LeaveOutOldCaptions`.
  void LeaveOutOldCaptions();
  /// See `OutputLines`.
  void BeginOpenWords();
  void EndOpenWords();
  /// What was written for receivers and hasn't gone out, for a session that follows a crash.
  UnsentText GetUnsentText() const;
  /// To be called when no output is open: what is written from now on is still to go out.
  void KeepUnsentText();
  void RecallUnsentText(const UnsentText& unsent);
  /// The same for what only receivers without corrections still lack.
  std::vector<WaitingText> GetWaitingText() const;
  /// Gives the outputs back what they themselves held when the program died.
  void GiveBackHeldWords();
  /// Receivers have what is written between these two, but for the words that were held back: a
  /// crash has taken it from the transcript alone. `was_on`: it was written while output was on.
  void BeginRepeating();
  void EndRepeating(bool was_on);
  /// How far the transcript has gone out; none unless text is held back.
  const CDocHandle* GetSentPosition() const;
  /// The same, and also while text that somebody has typed at the end waits for the next stroke:
  /// what is still to go out is not to be sent as a correction before.
  const CDocHandle* GetUnsentStart() const;
  /// See `OutputLines`.
  int GetSplitParagraph() const;
  void OnLineResent();
  void SendChanged(const Stretch& words);
  void PassSentTextOn(CParagraph& paragraph, int from, int to, int end);
  void OnParagraphResent(CParagraph& paragraph);

  // ----------------------------------------------------------------------------------------------

  /// Adds to one of the transcript's counters of entries, conflicts and untranslates.
  void AdjustDocCounter(DocInfoKey key, int delta);
  /// Whether what is written now is counted.
  bool IsCounting() const;

  /// Work that may ask, open or end something. The owner runs it when its pass is over.
  PassQueue& after_pass() { return after_pass_; }
  /// Grammar, briefs and AutoBlocks take part from now on; see translation_aids.h.
  void SetAids(TranslationAids* aids) { aids_ = aids; }
  TranslationAids* aids() const { return aids_; }

  CDocHandle& position() { return at_; }
  TranslationHost& host() { return host_; }

  /// Every decision is told in a line, for tests and for finding out why a text came out as it did.
  using Trace = std::function<void(const std::string& line)>;
  void SetTrace(Trace trace) { trace_ = std::move(trace); }
  const Trace& trace() const { return trace_; }

 private:
  struct Parts;

  void AskForNumber();
  bool TakeBackLoneName();
  void ReleaseDue(const CDocHandle* cursor);
  void ForEachWholeCaption(const std::function<void(WholeCaptions& captions)>& work =
                               [](WholeCaptions&) {});
  void Apply(const TranslatedEntry& entry);
  struct TakenText {
    HiddenPlaces::Kind kind;
    bool is_hidden = false;  ///< by hand, as opposed to a redaction that was in force
  };
  /// Takes back the last entry of the history. `strokes` becomes the number of its strokes.
  TakenText TakeBackLast(std::optional<int>& strokes);
  void MarkWaitingWords(AirMark written);
  int FindNextStroke() const;
  /// The next strokes behind those that have been written or are held back.
  std::vector<ParagraphUnit> ReadNextStrokes(int count) const;
  bool WereNextRedacted(int count) const;
  std::span<const BegunParagraph> FindEarlierParagraphs(int count) const;
  int FindEarlierChoice(const TranslatedEntry& entry) const;
  void RepeatFromLastParagraph();
  CTranEntry Read(const EntryPiece& piece, TranslatedEntry& entry);

  CDocHandle& at_;
  TranslationHost& host_;
  const Mode mode_;
  TranState state_;
  HiddenPlaces hidden_places_;
  std::optional<RedactedStrokes> redacted_;        ///< what they write is redacted at once
  std::optional<RedactedStrokes> noted_redacted_;  ///< those of the text, if some come again
  std::shared_ptr<const BegunParagraphs> earlier_paragraphs_;
  std::shared_ptr<const IncludedTexts> earlier_texts_;
  CDocHandle repeated_;  ///< in the first paragraph that may still differ from them
  PassQueue after_pass_;
  TranslationAids* aids_ = nullptr;
  Trace trace_;
  bool live_ = false;
  bool sending_output_ = false;
  bool save_is_due_ = false;
  std::unique_ptr<Parts> parts_;
};

}  // namespace quorvex
