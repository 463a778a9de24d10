#pragma once

#include <chrono>
#include <cstdint>
#include <deque>
#include <filesystem>
#include <functional>
#include <iterator>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "core/time/clock.h"
#include "document/document_registry.h"
#include "translation/session/machine_bookmark.h"
#include "writers/notes/note_doc.h"
#include "writers/writer.h"

namespace quorvex {

class CEngDoc;
class RecordingWatch;
class ReplayControl;
class SessionHost;
struct TranslationRequest;

/// The writer of whoever practises, or else the user's. None when it can't be opened.
std::unique_ptr<CWriter> OpenWriter(const TranslationRequest& request, SessionHost& host,
                                    bool resume);

/// Opens the notes of realtime, with the strokes that they have lost and the transcript still has.
/// People are speaking, so a file that can't be read as notes is put aside.
OpenDocuments<CNoteDoc>::Lease OpenLiveNotes(const CEngDoc& document,
                                             const std::filesystem::path& path);

/// The index of the first stroke that a job's own notes have got since they were translated. If the
/// transcript doesn't know these notes, they may be an earlier one's. Then only strokes count that
/// were read in for this one.
std::optional<int> FindFirstAdded(const CEngDoc& document, const CNoteDoc& notes);
/// Tells that the words of strokes from before others stand behind theirs for now.
void TellOfWordsBehind(int strokes);
/// Counts what the job's notes hold as translated, since the user doesn't want it in the text.
void LeaveOutNotes(CEngDoc& document);

/// Where the strokes of a session come from: the writer, whose strokes go into the notes before
/// anything else happens, or notes that are there already. The flags of a stroke say what else is
/// known of it (`NoteMark`); the session decides what becomes of it.
class StrokeSource {
 public:
  StrokeSource(CEngDoc& document, const TranslationRequest& request, SessionHost& host,
               const RecordingWatch& recording);

  // The notes -----------------------------------------------------------------------------------

  bool OpenNotes();
  void CloseNotes();
  std::string BringNotesHome();
  void AwaitReturn();
  /// Whether these are the notes of an interrupted job, behind which realtime can still go on.
  bool AreInterrupted() const;
  /// Whether the transcript has had all of these notes before the session.
  bool HasNothingToAdd() const {
    return (next_note_ > 0 || AreInterrupted()) && CountUnread() == 0;
  }
  void CheckTranslated();
  std::string AddToNotesOfJob();
  /// Keeps in the transcript how many of the job's own notes it has now.
  void KeepTranslated() const;
  CNoteDoc* notes() const { return notes_.get(); }
  /// Keeps in the transcript that the notes from `first_note` on belong to it; see live_mark.h.
  void MarkAsLive(int first_note) const;
  void MarkInNotes(const std::vector<int>& notes, std::uint8_t mark) const;

  // The writer ----------------------------------------------------------------------------------

  /// Called when the writer has sent a stroke again that an earlier sitting has noted.
  std::function<void(const TimedStroke& noted, const TimedStroke& again)> on_repeated;
  CWriter* UseWriter(std::unique_ptr<CWriter> writer);
  /// Says that another machine goes on, which lacks what was written since the last one was lost.
  void MarkExchange() { is_exchanged_ = true; }
  /// Lets go of the writer. What it still sends goes to `on_late_stroke`.
  void RetireWriter(std::function<void(const TimedStroke&)> on_late_stroke = {});
  /// Whether such strokes may still come.
  bool IsWriterLeaving() const { return !leaving_.expired(); }
  CWriter* writer() const { return writer_.get(); }
  bool HasOurClock() const;
  /// To be called when the session ends in order.
  void EndBookmark();

  /// Puts all strokes that the writer has by now into the notes. They are taken in their turn.
  void NoteEarlyStrokes();
  void NoteLateStroke(const TimedStroke& stroke);
  std::optional<TimedStroke> TakeEarlyStroke();
  /// Gives back the stroke that was taken last: what came before has to be finished first.
  void PutBack(const TimedStroke& stroke) { early_strokes_.push_front(stroke); }
  bool HasEarlyStroke() const { return !early_strokes_.empty(); }
  /// Whether nobody is to be sent the text of the next stroke unasked: it may be another job's
  /// (`CWriter::IsNextOlder`), was written while output was switched and nobody heard the machine,
  /// was read into the notes of an interrupted job, or is replayed and was off the record.
  bool IsNextHeldBack() const;
  /// To be called when a stroke of a replay switches output. Where the notes' job tells what was
  /// off the record, that decides.
  void SwitchAsInReplay(bool on) {
    if (air_marks_.empty()) off_the_record_.assign(CountNotes(), !on);
  }
  /// Takes a stroke only if one of the first two is as true of it as `held_back` says.
  std::optional<TimedStroke> FetchStroke(bool held_back);

  using Moment = std::chrono::steady_clock::time_point;
  /// To be called when the user switches output on or off, for all or for one receiver.
  void NoteSwitching() { switched_at_ = Clock::Get().Steady(); }
  /// Whether that was while the cable was out, and nobody has heard the machine since.
  bool IsSwitchedUnheard() const;
  /// To be called before `NoteSwitching` if it was so when the last session broke off.
  void ForgetTouch() { heard_at_ = {}; }
  /// Whether the machine has kept the stroke of this note while it wasn't heard.
  bool WasKept(int note) const { return note <= last_kept_note_; }
  /// Whether nobody knows if the next stroke was written before that moment or after it: the
  /// machine has kept it since before then.
  bool IsNextKeptOver(Moment moment) const;
  /// Whether only that holds the next stroke back. It's certainly this job's.
  bool IsNextKeptOverSwitching() const;

  // Strokes that only the notes hold ------------------------------------------------------------

  /// Lets realtime go on behind its notes, or after a crash with `missed`, the first stroke that
  /// has no text.
  void GoOnFrom(std::optional<int> missed);
  /// Goes back, so that these strokes before the next one come once more. False when the notes have
  /// others there.
  bool GoBack(const std::vector<TimedStroke>& strokes);
  /// Takes the sound from strokes that say they are behind this place of the recording.
  void LeaveWithoutSound(std::int32_t begin);
  /// Says whether realtime takes its strokes from the notes for now.
  void SetCatchingUp(bool on) { catching_up_ = on; }
  bool IsCatchingUp() const { return catching_up_; }

  /// Whether all notes have been read, or the user has stopped their replay.
  bool IsAtEnd() const;
  /// Whether the next note may come now: a replay keeps it until its time.
  bool TakeTurn();
  /// The next note. It stays the next one until `PassNote` is called.
  std::optional<TimedStroke> GetNextNote() const;
  void PassNote() {
    do ++next_note_;
    while (IsLeftOut(next_note_));
  }
  int next_note() const { return next_note_; }
  /// Whether this stroke of the notes doesn't go on with what was said before it there: strokes may
  /// be missing in between, or it was read in and lacks its place.
  bool StandsApart(const TimedStroke& stroke, int note) const;
  /// Whether somebody had switched all outputs on or off before this stroke of the notes.
  bool IsSwitchedBefore(int note) const {
    return note < std::ssize(air_marks_) &&
           (FindAirMark(note) == AirMark::kOnAir) != (FindAirMark(note - 1) == AirMark::kOnAir);
  }
  /// Whether that stroke of the notes was on air, as far as their job has told it.
  AirMark FindAirMark(int note) const {
    return note >= 0 && note < std::ssize(air_marks_) ? air_marks_[note] : AirMark::kUnknown;
  }
  int CountUnread() const;
  int CountNotes() const;
  int FindLastNote() const;

 private:
  ReplayControl* replay() const;
  bool HasNotesOfJob() const;
  /// Strokes of another job have no place in this one's recording.
  void LeaveOtherSound(TimedStroke& stroke) const {
    if (has_other_sound_) stroke.milliseconds = LeaveSound(stroke.milliseconds);
  }
  void ReadAirMarks();
  void PassTranslated();
  void PassRepeated();
  void PassKnown(const std::vector<TimedStroke>& known);
  void PassLeftOut(std::vector<bool> left_out);
  bool IsLeftOut(int note) const {
    return note >= 0 && note < std::ssize(left_out_) && left_out_[note];
  }
  void KeepTranslated(const CNoteDoc& notes, int count) const;
  std::filesystem::path FindNotes() const;
  TimedStroke NoteStroke(TimedStroke stroke, std::uint8_t marks = 0);
  TimedStroke NoteFromBefore(TimedStroke stroke, std::int64_t strokes, bool is_before_job);
  bool ReachesBack(const StenoKeys& doubtful);
  bool IsWriterHoldingBack() const;
  void FollowTouch();

  CEngDoc& document_;
  const TranslationRequest& request_;
  SessionHost& host_;
  const RecordingWatch& recording_;

  std::unique_ptr<CWriter> writer_;
  std::weak_ptr<void> leaving_;  ///< held by all who may bring a late stroke
  OpenDocuments<CNoteDoc>::Lease notes_;
  MachineBookmark bookmark_;
  std::deque<TimedStroke> early_strokes_;  ///< in the notes, but not yet in the transcript
  int next_note_ = 0;                      ///< the next to be read; in realtime, only after a crash
  std::vector<bool> left_out_;             ///< of the notes, mostly since the job has them
  std::vector<bool> off_the_record_;       ///< of the notes that are replayed
  std::vector<AirMark> air_marks_;         ///< see `FindAirMark`
  bool catching_up_ = false;
  bool adds_to_text_ = false;     ///< the transcript had text or strokes before
  bool are_anothers_ = false;     ///< the notes are those of another transcript
  bool has_other_sound_ = false;  ///< and that has another recording
  bool follows_read_in_ = false;  ///< the job's own notes end so, behind which others come
  bool is_exchanged_ = false;     ///< the machine, since a lost one was heard last
  bool is_copy_ = false;          ///< of an interrupted job, and has had no new stroke yet
  bool reads_from_before_ = false;  ///< some strokes have come that are older than all noted ones
  bool begins_sitting_ = false;   ///< with the next stroke, behind others in the notes
  int doubtful_strokes_ = 0;      ///< may be older than the session, so stars take them back first
  Moment switched_at_ = Moment::min();       ///< see `NoteSwitching`
  Moment heard_at_ = Clock::Get().Steady();  ///< the machine, whose strokes had all come then
  bool follows_kept_ = false;                ///< that it has kept since, and more may come
  int last_kept_note_ = -1;
};

}  // namespace quorvex
