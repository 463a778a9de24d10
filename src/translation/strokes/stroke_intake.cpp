// The next stroke: from the writer, from notes or from both after a crash, and on record before
// anything else happens to it.

#include <algorithm>
#include <chrono>
#include <utility>

#include "audio/transcript/timecodes.h"
#include "core/steno/spoken_signals.h"
#include "dictionary/entry_actions.h"
#include "document/editing/recent_strokes.h"
#include "document/job/day_on_air.h"
#include "document/model/stroke_identity.h"
#include "realtime/outputs.h"
#include "settings/user_set.h"
#include "translation/tran_thread.h"

namespace quorvex {

namespace {

/// What the machine keeps while nobody hears it may go on with an outline. Whoever reads along
/// doesn't wait for that forever.
constexpr std::chrono::steady_clock::duration kLongestUnheard = std::chrono::seconds(10);

}  // namespace

bool CTranThread::TakeStroke() {
  std::optional<TimedStroke> stroke = ReadStroke();
  if (writer() != nullptr && !source_.IsCatchingUp()) WriteExternalText();
  if (!stroke) return false;
  host_.KeepAwake();
  idle_ = false;
  runs_spoken_command_ &= host_.IsPlayingKeys();
  const bool may_look_back = look_back_ || IsForSpelling(stroke_mode_);
  if (may_look_back && pending_.empty() && EndsOutline(FindTakenNote() - 1)) written_.EndOutline();
  RejoinEarlyWords();

  // Words of the text layout may take several strokes, which belong together.
  std::string event;
  for (; stroke; stroke = ContinuesWord(*stroke) ? ReadStroke() : std::nullopt) {
    event += RecordStroke(*stroke);
  }
  pending_.EndWord();
  recording_.EndSilence();
  if (IsWrittenNow()) document_.Get<RecentStrokes>().Add();
  if (HappensNow()) SendStroke(event);
  last_stroke_ = GetUnixTime();
  if (pending_[pending_.size() - 1].stroke.layout == kTextLayout) {
    FollowSpokenWord(static_cast<int>(event.size() / sizeof(TimedStroke)));
  }
  return true;
}

int CTranThread::CountWaitingWords() const {
  int words = 0;
  for (int at = 0; at < pending_.size(); at += pending_.GetWordLength(at)) ++words;
  return words;
}

/// Remembers a dictated word, which may be taken back before the next pause.
void CTranThread::FollowSpokenWord(int strokes) {
  const StenoStroke last = pending_[pending_.size() - 1].stroke;
  if (strokes == 1 && IsSpokenSignal(last, kSpokenPause)) return phrase_.OnPause();
  if (strokes == 1 && IsSpokenSignal(last, kSpokenWithdrawal)) return WithdrawSpokenWord();
  phrase_.Add();
}

/// Undoes what is no text, and leaves the rest to the signal itself.
void CTranThread::WithdrawSpokenWord() {
  const SpokenPhrase::Word word = phrase_.Withdraw();
  if (!word.is_void && word.replaced.empty()) return;
  pending_.Discard(pending_.size() - 1, 1, PendingStrokes::kCancelled);
  if (word.is_void) {
    // Whoever translates the notes passes over its strokes, too.
    if (IsWrittenNow()) source_.MarkInNotes({source_.FindLastNote()}, kWroteNoText);
    return;
  }
  const int waiting = pending_.size();
  if (!pending_.BringBack(word.replaced)) return phrase_.MakeVoid(word.others, 0);
  returned_.FillUpTo(waiting, document_.GetAirMark());
  returned_.FillUpTo(pending_.size(), word.air_mark);
  look_back_ = true;
}

/// Stations that translate the strokes themselves get those that are on the record.
void CTranThread::SendStroke(std::string_view event) {
  RealtimeOutputs* const outputs = host_.outputs();
  if (outputs == nullptr || !uses_outputs_) return;
  const std::size_t strokes = event.size() / sizeof(TimedStroke);
  const StenoStroke& last = pending_[pending_.size() - 1].stroke;
  const std::string keys = pending_.BuildStrokeKey(pending_.size() - strokes, strokes);
  const bool takes_back =
      last.layout == kTextLayout
          ? keys == EncodeStenoText(kTextLayout, kSpokenWithdrawal)
          : keys == user_.settings.translation.delete_stroke ||
                IsDeleteCommand(search_.FindWithoutWaiting(keys, last.layout).text);
  outputs->BroadcastStroke(event, IsSendingOutput() && !MayBeOthers(), takes_back);
}

/// The number in the notes of the stroke that was read last.
int CTranThread::FindTakenNote() const {
  return mode() == TranslationMode::kRealtime ? source_.FindLastNote() : source_.next_note() - 1;
}

/// Whether nothing goes on over that note. An outline that is mended by a delete stroke does so
/// over a pause, but not where somebody has changed its words.
bool CTranThread::EndsOutline(int delete_stroke) const {
  const std::optional<TimedStroke> noted = quorvex::ReadNote(*notes(), delete_stroke);
  return noted && (noted->stroke.flags & kPauseFollows);
}

std::optional<TimedStroke> CTranThread::ReadStroke() {
  if (mode() == TranslationMode::kRealtime && !source_.IsCatchingUp()) {
    std::optional<TimedStroke> stroke = ReadLiveStroke();
    for (; stroke && (stroke->stroke.flags & kWroteNoText); stroke = ReadLiveStroke()) {
      pending_.RecordCommand(*stroke);
    }
    return stroke;
  }
  if (source_.IsAtEnd()) {
    // After a crash the writer's strokes follow, and may go on with what waits.
    flush_due_ = end_of_input_ = !source_.IsCatchingUp();
    source_.SetCatchingUp(false);
    if (end_of_input_ && source_.CountUnread() == 0) RedactedStrokes::ForgetWritten(document_);
    return {};
  }
  if (!source_.TakeTurn()) return {};
  if (progress_ != nullptr && !progress_->Advance(source_.next_note())) {
    failed_ = true;
    return {};
  }
  return ReadNote();
}

std::optional<TimedStroke> CTranThread::ReadLiveStroke() {
  std::optional<TimedStroke> stroke = source_.TakeEarlyStroke();
  if (!stroke && writer() != nullptr) {
    WatchWriter();
    if (SpeechInput* const speech = host_.speech()) speech->FixZeroTimecodes(at_);
    stroke = source_.FetchStroke(sends_behind_older_.has_value());
  }
  if (!stroke) return {};
  // Whoever has chosen a mode meanwhile has seen where the text ends. The notes keep that instead.
  if (is_mode_chosen_ && IsBehindGap(*stroke)) stroke->stroke.flags &= ~kChosenMode;
  const bool stands_apart = source_.StandsApart(*stroke, source_.FindLastNote());
  const bool ends_typing = EndsTyping(stroke->stroke);
  flush_due_ = !pending_.empty() && (stands_apart || ends_typing || FollowsCutOutline(*stroke));
  if (flush_due_) {
    source_.PutBack(*stroke);
    return {};
  }
  if (stands_apart) BeginAnew(*stroke);
  if (ends_typing) {
    stroke_mode_ = StrokeMode::kNormal;
    is_mode_chosen_ = !IsBehindGap(*stroke);
  }
  return stroke;
}

/// Whether an outline that a crash has cut is over: what the machine has kept goes on with it, and
/// is dated so, but what is written now doesn't reach over a longer pause than it would live.
bool CTranThread::FollowsCutOutline(const TimedStroke& next) const {
  if (!interrupted_ || pending_.empty()) return false;
  const TimedStroke& last = pending_[pending_.size() - 1];
  const std::int64_t pause =
      WithinDay(std::int64_t{TimeBytesToMs(next.time)} - TimeBytesToMs(last.time));
  std::chrono::steady_clock::duration longest =
      std::chrono::milliseconds(user_.settings.translation.realtime_delay);
  if (writer() != nullptr && writer()->next_stroke()) longest += kLongestUnheard;
  return std::chrono::milliseconds(pause) > longest;
}

/// The next stroke of the notes that stands for text. None while what stands before a pause or a
/// break is still to be finished.
std::optional<TimedStroke> CTranThread::ReadNote() {
  while (const std::optional<TimedStroke> stroke = source_.GetNextNote()) {
    if (IsOtherAge() || !PassBreak(*stroke)) break;
    if (repeated_notes_ && source_.next_note() >= *repeated_notes_) EndRepeating();
    source_.PassNote();
    const bool writes_text = !(stroke->stroke.flags & kWroteNoText);
    if (!writes_text) pending_.RecordCommand(*stroke);
    // A delete stroke that comes next takes back this command, and no word.
    if (!writes_text && source_.IsCatchingUp()) {
      written_.AddCommand({.was_typed = true}, {stroke_mode_, stroke_mode_});
    }
    const bool pause_follows =
        (stroke->stroke.flags & kPauseFollows) &&
        !request_.within_entries.contains(IdentifyStroke(ParagraphUnit(*stroke)));
    flush_due_ = pause_follows && (writes_text || !pending_.empty());
    if (writes_text) return stroke;
    if (flush_due_) break;
  }
  return {};
}

/// Ends what is still open before `next`: entries where it begins another sitting or stands apart,
/// or where somebody had chosen a mode or switched output before it. A sitting begins without a
/// mode, and what stands apart joins nothing. False while strokes have to be translated first.
bool CTranThread::PassBreak(const TimedStroke& next) {
  // No outline reaches over a paragraph that somebody had begun there by hand.
  const auto& earlier = request_.earlier_paragraphs;
  if (earlier && !pending_.empty() &&
      earlier->WasCutBetween(ParagraphUnit(pending_[pending_.size() - 1]), ParagraphUnit(next))) {
    flush_due_ = true;
    return false;
  }
  const bool has_mode = !IsBehindGap(next) && !IsKeptForJob(next);
  const int chosen_mode = has_mode ? next.stroke.flags & kChosenMode : 0;
  const bool begins_sitting = next.stroke.flags & kBeginsSitting;
  const bool stands_apart = source_.StandsApart(next, source_.next_note());
  // An outline that no pause has ended went on over that moment.
  const bool is_switched = pending_.empty() && source_.IsSwitchedBefore(source_.next_note());
  if (!begins_sitting && !stands_apart && chosen_mode == 0 && !is_switched) return true;
  flush_due_ = !pending_.empty();
  if (flush_due_) return false;
  if (stands_apart) BeginAnew(next);
  if (is_switched) written_ = {};  // as in realtime, no longer entry reaches over that moment
  // Nor does a number go on behind a sitting that has ended off the record.
  if (begins_sitting && is_switched && stage_.state().held.IsNumber()) stage_.Flush();
  // Behind a gap, the notes have no room for the mode.
  if (begins_sitting || (IsBehindGap(next) && EndsTyping(next.stroke))) {
    stroke_mode_ = StrokeMode::kNormal;
  }
  if (chosen_mode != 0) {
    stroke_mode_ = static_cast<StrokeMode>(chosen_mode - 1);
    is_mode_chosen_ = false;
  }
  return true;
}

/// Lets `next` join nothing that was written before it, nor stand in its paragraph, since it may be
/// somebody else's.
void CTranThread::BeginAnew(const TimedStroke& next) {
  stage_.Flush();
  CountRestOfStrokes();
  stage_.GoOnApart({next.time, next.milliseconds});
  written_ = {};
  early_words_ = {};
}

/// Returns the event by which the outputs learn of the stroke.
std::string CTranThread::RecordStroke(const TimedStroke& stroke) {
  if (HappensNow()) interrupted_ = false;
  const bool is_source = mode() != TranslationMode::kRealtime;
  returned_.LimitTo(pending_.size());
  // The job that these notes replace has told all of them.
  const bool is_told = is_source && request_.earlier_text_on_air;
  // Whoever reads along with a replay gets its words now, or none while output is off.
  const AirMark told =
      is_told && !IsLive() ? source_.FindAirMark(FindTakenNote()) : AirMark::kUnknown;
  const auto again = marks_of_notes_.find(source_.FindLastNote());
  const bool comes_again = again != marks_of_notes_.end();
  const bool is_known = comes_again || told != AirMark::kUnknown;
  const AirMark mark = comes_again ? again->second : is_known ? told : document_.GetAirMark();
  if (is_known) returned_.FillUpTo(pending_.size() + 1, mark);
  if (!is_told || request_.changes_of_air_mark.empty()) {
    const bool has_output = host_.outputs() && !host_.outputs()->empty();
    const bool is_unheard = IsWrittenNow() && !has_output;
    KeepAirMark(document_, ParagraphUnit(stroke), is_unheard ? AirMark::kUnknown : mark);
  }
  pending_.RecordPendingStroke(stroke, is_source ? -1 : source_.FindLastNote());
  if (!is_source && std::exchange(is_mode_chosen_, false)) {
    source_.MarkInNotes({source_.FindLastNote()},
                        static_cast<std::uint8_t>(static_cast<int>(stroke_mode_) + 1));
  }

  std::string event(reinterpret_cast<const char*>(&stroke), sizeof stroke);
  event.front() = '~';
  return event;
}

/// How long strokes wait for others.
std::chrono::steady_clock::duration CTranThread::GetLongestWait() const {
  std::chrono::steady_clock::duration longest_wait =
      std::chrono::milliseconds(user_.settings.translation.realtime_delay);
  if (writer() != nullptr) longest_wait += std::min(writer()->GetUnheardTime(), kLongestUnheard);
  return longest_wait;
}

void CTranThread::CheckTimeOut() {
  if (!IsWrittenNow()) return;
  if (pending_.empty()) return recording_.PauseInSilence();
  if (recording_.GetSilence() > GetLongestWait()) flush_due_ = true;
}

/// Whether the next stroke is of an outline that a crash has cut. Who has its beginning gets the
/// word.
bool CTranThread::FinishesOutline() const {
  constexpr std::size_t kLongestOutline = 20;
  if (sends_behind_older_ || !source_.IsCatchingUp() || pending_.empty()) return false;
  std::string keys = pending_.BuildStrokeKey(0, pending_.size());
  for (int note = source_.next_note(); StrokeCount(keys) < kLongestOutline; ++note) {
    const std::optional<TimedStroke> next = quorvex::ReadNote(*notes(), note);
    if (!next || !IsKeptForJob(*next)) break;
    keys += KeyBytes(next->stroke.keys);
  }
  return search_.FindLongest(keys, pending_[0].stroke.layout, false).strokes > pending_.size();
}

/// What may belong to another job gets into the text, but nobody is sent it unasked. Nor is anybody
/// sent what was read in since a crash, what was off the record on the day that is replayed, or
/// what may have been off the record while nobody heard the machine.
void CTranThread::HoldBackOlder() {
  // What came before is written first.
  if (IsRunning() && !in_pass_ && !flush_due_ && IsOtherAge()) HoldBack(source_.IsNextHeldBack());
}

void CTranThread::HoldBack(bool is_older) {
  const bool is_read_in = is_older && source_.IsCatchingUp();
  if (is_read_in || mark_of_read_in_) {
    SettleText();
    source_.MarkInNotes({source_.next_note() - 1}, kPauseFollows);
  }
  const bool repeats = repeated_notes_ && source_.next_note() < *repeated_notes_;
  const bool sends = IsOutputWanted() && !repeats;
  sends_behind_older_ = is_older ? std::optional(sends) : std::nullopt;
  if (is_read_in && repeated_notes_ && !repeats) EndRepeating();
  if (is_read_in) mark_of_read_in_.emplace(document_, AirMark::kOffAir);
  // She may begin her first outline before the machine has answered.
  const bool is_live = mode() == TranslationMode::kRealtime && !is_older && !mark_of_read_in_;
  if (std::exchange(is_kept_over_switching_, false)) EndKeptOverSwitching();
  is_kept_over_switching_ = is_older && source_.IsNextKeptOverSwitching();
  if (is_kept_over_switching_) {
    BeginKeptOverSwitching(sends);
  } else if (sends && IsSendingOutput() == is_older) {
    SwitchSending(!is_older, is_live);
  }
  if (is_older || !mark_of_read_in_) return;
  mark_of_read_in_.reset();
}

/// Nobody knows which of the next strokes were written while output was off, for all or for a
/// single receiver. Whoever was off at any moment gets none of them.
void CTranThread::BeginKeptOverSwitching(bool sends) {
  const int first = notes()->GetStrokeCount();
  if (source_.IsNextKeptOver(switched_at_)) {
    first_unsent_ = first;
    if (sends) SwitchSending(false);
    return;
  }
  for (int i = 0; sends && i < host_.outputs()->size(); ++i) {
    COutReal& output = (*host_.outputs())[i];
    if (!output.enabled() || !source_.IsNextKeptOver(output.live_switch().switched_at())) continue;
    first_unsent_ = first;
    held_back_from_.insert(&output);
    SwitchOneOutput(output, false);
  }
}

void CTranThread::EndKeptOverSwitching() {
  if (first_unsent_) unsent_ += notes()->GetStrokeCount() - *std::exchange(first_unsent_, {});
  const std::set<const COutReal*> held_back_from = std::exchange(held_back_from_, {});
  for (int i = 0; !held_back_from.empty() && i < host_.outputs()->size(); ++i) {
    COutReal& output = (*host_.outputs())[i];
    if (held_back_from.contains(&output)) SwitchOneOutput(output, true);
  }
}

}  // namespace quorvex
