// Strokes that are on record but have no text when a session begins, since a crash has left them
// behind.

#include <algorithm>
#include <limits>
#include <optional>
#include <utility>
#include <vector>

#include "core/log.h"
#include "document/files/saving.h"
#include "document/job/day_on_air.h"
#include "document/job/job_dictionaries.h"
#include "realtime/outputs.h"
#include "translation/globals/rewriting.h"
#include "translation/session/later_names.h"
#include "translation/session/later_version.h"
#include "translation/session/live_mark.h"
#include "translation/session/live_state.h"
#include "translation/session/session_aids.h"
#include "translation/text/state_of_text.h"
#include "translation/tran_thread.h"

namespace quorvex {
namespace {

/// How many of the last entries delete strokes can still take back exactly after a crash.
constexpr int kKeptEntries = 10;

int CountStrokesWithoutText(CEngDoc& document) {
  CDocHandle end(document);
  end.MoveToDocumentEnd();
  return end.GetStrokeCount() - end.GetStrokeRange().end();
}

}  // namespace

void CTranThread::FindWhereToGoOn() {
  const bool is_realtime = mode() == TranslationMode::kRealtime;
  const std::optional<int> missed =
      is_realtime ? FindMissedNotes(document_, *notes()) : std::nullopt;
  interrupted_ = missed.has_value();
  if (!is_realtime || interrupted_) {
    TakeOverRedactions(document_, *notes(), missed.value_or(source_.next_note()));
    stage_.SetRedacted(RedactedStrokes(document_));
  }
  LaterNames& names = document_.Get<LaterNames>();
  names.FindIn(*notes());
  if (is_realtime && !interrupted_) names.PassAll();
  const bool is_recalled = RecallState();
  // Strokes without text are counted now, or every new word of the paragraph would stand on an
  // earlier stroke than its own. After a crash they still get their text.
  if (!interrupted_) CountRestOfStrokes();
  if (!is_realtime) return;
  source_.CheckTranslated();
  source_.GoOnFrom(missed);
  if (interrupted_) ReadUntranslatedAgain();
  // Without the old state, or behind an outline that was written early, new strokes join nothing
  // that stood there before the crash. The notes are marked so that another translation of them
  // does the same. No pause has ended any other outline: somebody may define it later.
  const bool goes_on = is_recalled && !early_words_ && !typed_herself_;
  if (interrupted_ && !goes_on) source_.MarkInNotes({source_.next_note() - 1}, kPauseFollows);
  if (interrupted_ && !is_recalled) is_mode_chosen_ = true;
  // State and mark reach the disk together, since the next crash may come before the first stroke.
  KeepState();
  source_.MarkAsLive(source_.next_note());
  notes()->on_moved = [weak = weak_from_this()] {
    const auto session = weak.lock();
    if (!session) return;
    const StrokeSource& source = session->source_;
    const bool is_live = session->IsRunning() && !source.IsCatchingUp();
    source.MarkAsLive(is_live ? source.CountNotes() : source.next_note());
  };
}

LiveState CTranThread::GetState() const {
  return {.text = stage_.state(),
          .last = stage_.GetLastEntries(kKeptEntries),
          .hidden = stage_.GetHiddenPlaces(),
          .mode = stroke_mode_,
          .ended_mode = ended_mode_,
          .is_mode_chosen = is_mode_chosen_,
          .looks_back = look_back_,
          .written = written_.GetLast(),
          .returned = returned_.marks(),
          .early = stage_.IsHolding() ? std::nullopt : FindHeldWords(),
          .speakers = ReadLastSpeakers(document_),
          .last_words = ReadLiveEnd(at_),
          .notes = notes()->GetStrokeCount(),
          .unsent = stage_.GetUnsentText(),
          .late = stage_.GetWaitingText(),
          .is_switched_unheard = source_.IsSwitchedUnheard()};
}

/// Keeps in the transcript all that the session knows, in case it has to go on after a crash.
void CTranThread::KeepState() {
  if (mode() != TranslationMode::kRealtime || document_.revision() == kept_revision_) return;
  LiveState state = GetState();
  speakers_ = state.speakers;
  KeepLiveState(document_, std::move(state));
  // What was switched before a crash holds until all strokes of that time have their text.
  if (phase_ == Phase::kRunning && !source_.IsCatchingUp()) {
    KeepLastAirMark(document_, document_.GetAirMark());
    const bool is_off = (stage_.HasOutputs() || output_was_off_) && !IsOutputWanted();
    KeepOutputsOff(document_, is_off, host_.outputs());
    if (stage_.HasOutputs()) KeepMissedText(document_, *host_.outputs());
    document_.SetInfoInt(DocInfoKey::kLiveRecordingIsPaused, recording_.IsPausedByHand());
  }
  kept_revision_ = document_.revision();
}

/// Somebody may have corrected who has spoken, while she writes.
void CTranThread::FollowCorrectedSpeakers() {
  if (mode() != TranslationMode::kRealtime || document_.revision() == kept_revision_) return;
  const SpeakersInText now = ReadLastSpeakers(document_);
  stage_.FollowCorrections(std::exchange(speakers_, now), now);
}

/// Keeps and saves the state at once. A crash must not undo what the user has just switched, though
/// nobody has written anything since.
void CTranThread::KeepStateNow() {
  if (mode() != TranslationMode::kRealtime || !IsRunning()) return;
  kept_revision_ = 0;
  KeepState();
  document_.EditHeaderKeepingLayout();  // the change log takes the state with the header
  CheckAutoSave(document_, true);
}

void CTranThread::KeepCorrectedSpeakers() {
  FollowCorrectedSpeakers();
  KeepStateNow();
}

/// Writes what waits for the next word, since the session ends, and keeps all that it knows. The
/// next one goes on as behind a pause.
void CTranThread::LeaveState() {
  const std::optional<FlushedWords> early = FindHeldWords();
  {
    const PassGuard pass(*this);
    stage_.Flush();
    const SpeakersInText speakers = ReadLastSpeakers(document_);
    stage_.RepeatParagraphs(true);
    stage_.FollowCorrections(speakers, ReadLastSpeakers(document_));
  }
  CountRestOfStrokes();
  LiveState state = GetState();
  state.last = stage_.GetLastEntries(kMostTakenBack);
  state.mode = StrokeMode::kNormal;
  state.is_mode_chosen = false;
  state.early = early;
  state.unsent = {};
  state.late = {};
  state.is_switched_unheard = false;
  KeepLiveState(document_, std::move(state));
}

/// Takes over what the last session knew. Where that is lost, the text tells it; but what the user
/// had switched before a crash holds in any case. False when not all is known.
bool CTranThread::RecallState() {
  std::optional<LiveState> state = FindLiveState(document_);
  if (interrupted_) {
    missed_mark_ = GetLastAirMark(document_);
    recording_was_paused_ = document_.GetInfoInt(DocInfoKey::kLiveRecordingIsPaused) != 0;
  }
  if (!state) return false;
  if (interrupted_) {
    stage_.RecallUnsentText(state->unsent);
    RecallWaitingText(document_, state->late);
    returned_ = ReturnedStrokes(state->returned);
    if (state->is_switched_unheard) {
      source_.ForgetTouch();
      NoteSwitching();
    }
  }
  if (!FitsTextEnd(*state, document_)) return false;
  const bool is_unchanged = stage_.GoOnWithState(std::move(state->text), std::move(state->last),
                                                 std::move(state->hidden));
  stage_.FollowCorrections(state->speakers, ReadLastSpeakers(document_));
  if (mode() != TranslationMode::kRealtime) {
    // Another translation of the notes passes over strokes that were typed, and so does this one.
    std::erase_if(state->written, [](const WrittenEntries::Step& step) {
      return step.command && step.command->was_typed;
    });
  }
  written_ = WrittenEntries(state->written);
  stroke_mode_ = state->mode;
  ended_mode_ = state->ended_mode;
  is_mode_chosen_ = state->is_mode_chosen;
  look_back_ = state->looks_back;
  // What somebody has changed or typed behind stays as he has read it, and a number is over unless
  // he has typed that while others spoke.
  const bool is_followed = IsFollowedByOthersText();
  const bool is_changed = ReadLiveEnd(at_) != state->last_words;
  typed_herself_ = is_changed || (is_followed && !state->early);
  const bool is_last = is_unchanged && !is_followed && !is_changed;
  if (is_last && interrupted_ && state->steps_for_reader) {
    TakeBackTextForReader(*state);
  } else if (state->early && is_changed) {
    held_before_others_ = state->early->strokes;
  } else if (state->early) {
    early_words_.emplace().held = *state->early;
    if (!is_followed) NoteEarlyText();
    const AirMark last = GetLastAirMark(document_);
    if (last == AirMark::kOnAir && !WasOnAirToday(document_)) early_words_->air_mark = last;
  }
  return is_last || state->steps_for_reader.value_or(0) == 0;
}

/// Takes back text that was only written for somebody who has opened the interrupted transcript.
/// Live viewers haven't got it, and the strokes that follow now may change what it means.
void CTranThread::TakeBackTextForReader(const LiveState& state) {
  const PassGuard pass(*this);
  const EarlierAirMark earlier(document_, missed_mark_);
  if (state.early) stage_.TakeBackFlush();
  for (int i = 0; i < *state.steps_for_reader; ++i) {
    if (const auto command = written_.LastCommand()) {
      if (command->wrote_held_text) stage_.TakeBackFlush();
    } else {
      // The file takes text that was on air for lines that live viewers have.
      const AirMark last = stage_.GetLastAirMark();
      const AirMark mark = std::min(last, AirMark::kOnAir.After(last.switchings));
      returned_.PutBack(stage_.TakeBackEntry().value_or(0), mark);
    }
    stroke_mode_ = written_.RemoveLast(stroke_mode_);
  }
}

bool CTranThread::TranslateForReader() {
  if (search_.main() == nullptr || !source_.OpenNotes()) return false;
  // Without new notes, somebody has had the last strokes translated before, and may have deleted
  // words since. Notes on a full disk wait for realtime, which keeps in memory what they lack.
  if (!HasNewNotes(document_, *notes()) || !FindLostNotes(document_, *notes()).empty()) {
    CloseFiles();
    return false;
  }
  FindWhereToGoOn();
  dictionaries_.RecallForReader();
  ReopenJobDictionaries(document_);
  StartAids(*this, search_, AidsFor::kReader);
  phase_ = Phase::kFinishing;
  stage_.KeepUnsentText();
  CatchUp();
  const int caught_up = written_.CountNew();
  FinishMissed();
  const std::optional<FlushedWords> early = FindHeldWords();
  const bool holds_text = stage_.IsHolding();
  if (holds_text) {
    const PassGuard pass(*this);
    stage_.Flush();
  }
  // Realtime that goes on takes these steps back and translates their strokes again. When there are
  // more than it remembers, only those of the last outline, which the next stroke may continue.
  const std::vector<WrittenEntries::Step> written = written_.GetLast();
  const int all = written_.CountNew();
  const int steps = all <= std::ssize(written) ? all : std::max(all - caught_up, 0);
  const bool writes_text = holds_text || steps > 0;
  const LiveState state{.text = stage_.state(),
                        .last = stage_.GetLastEntries(std::max(kKeptEntries, steps)),
                        .hidden = stage_.GetHiddenPlaces(),
                        .mode = stroke_mode_,
                        .is_mode_chosen = is_mode_chosen_,
                        .looks_back = look_back_ && steps == 0,
                        .written = written,
                        .early = early,
                        .speakers = ReadLastSpeakers(document_),
                        .last_words = ReadLiveEnd(at_),
                        .steps_for_reader = writes_text ? std::optional(steps) : std::nullopt,
                        .notes = notes()->GetStrokeCount(),
                        .unsent = stage_.GetUnsentText(),
                        .late = stage_.GetWaitingText(),
                        .is_switched_unheard = source_.IsSwitchedUnheard()};
  KeepLiveState(document_, state);
  source_.MarkAsLive(notes()->GetStrokeCount());
  phase_ = Phase::kEnded;
  EndAids(*this);
  CloseFiles();
  return true;
}

/// Reads the transcript's last strokes, which have no text yet, once more from the notes: these
/// also tell what became of each. Strokes that the notes lack stay where they are.
void CTranThread::ReadUntranslatedAgain() {
  CParagraph& last = document_.GetLastParagraph();
  const int first = last.CountEntries() - CountUntranslated();
  const int first_unit = last.FindEntryStart(first);
  std::vector<TimedStroke> untranslated;
  for (int i = first_unit; i < last.GetUnitCount(); ++i) {
    untranslated.push_back(last.GetUnit(i).ToStroke());
  }
  if (!source_.GoBack(untranslated)) return;
  // Deleted strokes go with the one before them: they may have been of one entry.
  const std::vector<AirMark>& marks = returned_.marks();
  std::size_t returned = 0;
  for (int i = 0; i < std::ssize(untranslated); ++i) {
    if (last.GetUnit(first_unit + i).mark == 0) ++returned;
    if (returned > marks.size()) break;
    if (returned > 0) marks_of_notes_[source_.next_note() + i] = marks[returned - 1];
  }
  // Removing all strokes of a paragraph also removes the commands before the first one: keep them.
  const auto& units = last.units().all();
  const std::vector<ParagraphUnit> commands(units.begin(),
                                            units.begin() + (first == 0 ? first_unit : 0));
  last.RemoveUnitsFrom(first);
  for (const ParagraphUnit& command : commands) last.AppendUnit(command);
}

int CTranThread::CountUntranslated() {
  return std::max(CountStrokesWithoutText(document_) - stage_.GetHeldStrokes(), 0);
}

/// Translates what the interrupted session had no time for. An outline stays open: the strokes that
/// the machine has kept go on with it.
void CTranThread::CatchUp() {
  const int untranslated = CountUntranslated();
  const int missed = source_.CountUnread();
  if (untranslated + missed == 0) return;
  WriteLog("Realtime was interrupted; " + std::to_string(untranslated + missed) +
           " strokes follow now.");
  {
    const PassGuard pass(*this);
    pending_.PutBack(untranslated);
  }
  idle_ = false;
  recording_.EndSilence();
  const AirMark mark = missed_mark_ == AirMark::kUnknown ? document_.GetAirMark() : missed_mark_;
  const EarlierAirMark earlier(document_, mark);
  source_.SetCatchingUp(true);
  if (HasSentMissedText()) {
    const RealtimeOutputs* const outputs = host_.outputs();
    const auto translated = outputs ? outputs->CountTranslated(notes()->path()) : std::nullopt;
    repeated_notes_ = translated.value_or(std::numeric_limits<int>::max());
    stage_.BeginRepeating();
  }
  while (IsRunning() && source_.IsCatchingUp()) TranslateStroke();
  if (sends_behind_older_) FinishMissed();
  if (sends_behind_older_) HoldBack(false);
  EndRepeating();
  returned_.FillUpTo(pending_.size(), mark);
}

/// Receivers lack the text that follows, and first of all what outputs held back then.
void CTranThread::EndRepeating() {
  if (!std::exchange(repeated_notes_, std::nullopt)) return;
  stage_.EndRepeating(missed_mark_ == AirMark::kOnAir);
  if (phase_ == Phase::kRunning) stage_.GiveBackHeldWords();
}

/// A session that has written text before the crash has sent it, too, and outputs know what they
/// still held of it.
bool CTranThread::HasSentMissedText() const { return missed_mark_ != AirMark::kUnknown; }

/// Translates strokes that would otherwise wait for the writer to go on with them. They were never
/// typed into a window, whatever mode is on now.
void CTranThread::FinishMissed() {
  source_.SetCatchingUp(true);
  FlushPending();
  source_.SetCatchingUp(false);
}

}  // namespace quorvex
