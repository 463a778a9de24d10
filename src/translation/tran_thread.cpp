#include "translation/tran_thread.h"

#include <algorithm>
#include <chrono>
#include <functional>
#include <utility>

#include "core/steno/spoken_signals.h"
#include "core/text/chars.h"
#include "dictionary/dix_doc.h"
#include "dictionary/entry_actions.h"
#include "document/document_registry.h"
#include "document/editing/kept_places.h"
#include "document/editing/letter_case.h"
#include "document/editing/recent_strokes.h"
#include "document/editing/text_edit.h"
#include "document/editing/typing_gap.h"
#include "document/files/saving.h"
#include "document/job/edit_time.h"
#include "document/job/job_dictionaries.h"
#include "document/model/stroke_identity.h"
#include "realtime/outputs.h"
#include "settings/user_set.h"
#include "translation/entries/entry_beginning.h"
#include "translation/globals/entry_destination.h"
#include "translation/globals/global_task.h"
#include "translation/globals/scratch_transcript.h"
#include "translation/strokes/stroke_reading.h"
#include "translation/text/state_of_text.h"

namespace quorvex {

namespace {

/// Strokes that are looked at together. No entry is longer.
constexpr int kWindow = 20;

/// Whether an entry may still change: a mark with the word before it, a phrase as a whole.
bool IsPhraseOrMark(const std::string& text) {
  if (text.find("{FLUSH}") != std::string::npos) return false;
  if (text.find(' ') != std::string::npos) return true;
  for (std::size_t at = 0; (at = text.find('{', at)) != std::string::npos; ++at) {
    if (at + 1 < text.size() &&
        std::string_view(".,;:?<").find(text[at + 1]) != std::string::npos) {
      return true;
    }
  }
  return false;
}

/// Whether the text before the position ends in a mark that parts what was said.
bool EndsInMark(const CDocHandle& end) {
  const std::u16string text = end.GetParagraphText();
  const std::size_t last = text.find_last_not_of(u' ');
  return last != text.npos && IsOneOf(text[last], u".,:;?!");
}

/// Where the text begins with which the paragraph ends.
CDocHandle StartOf(const std::u16string& text, const CDocHandle& end) {
  CDocHandle start(end);
  start.SetIndex(end.GetParagraphLength() - static_cast<int>(text.size()));
  return start;
}

/// Whether a word has the capital that its place gives it, and nobody has changed that.
bool FitsIntoSentence(CDocHandle word) {
  word.SkipToTextChar();
  while (word.GetChar() == u' ' && word.MoveChars(1)) {
  }
  return IsUpperLetter(word.GetChar()) == IsSentenceStart(word);
}

/// After a crash, realtime goes on in another job's notes if the user had chosen these.
TranslationRequest GoOnInNotes(const CEngDoc& document, TranslationRequest request) {
  const bool goes_on = request.mode == TranslationMode::kRealtime && !request.is_for_copy;
  const std::filesystem::path others = FindOthersNotes(document);
  if (goes_on && !others.empty()) request.notes = others;
  return request;
}

}  // namespace

CTranThread::CTranThread(CEngDoc& document, const TranslationRequest& request, SessionHost& host)
    : document_(document),
      user_(document.user()),
      request_(GoOnInNotes(document, request)),
      host_(host),
      at_(document, document.GetLastParagraph(), document.GetLastParagraph().GetTextLength()),
      stage_(at_, host),
      dictionaries_(document),
      search_(document, [&host] { return host.main_dictionary(); }),
      recording_(user_, host),
      source_(document, request_, host, recording_),
      pending_(document),
      division_(document, host) {
  if (mode() != TranslationMode::kRealtime) {
    stage_.SetEarlierParagraphs(request.earlier_paragraphs);
    stage_.SetEarlierTexts(request.earlier_texts);
  }
  source_.on_repeated = std::bind_front(&CTranInfo::RedactLike, &stage_);
  LearnModeEndings();
}

CTranThread::~CTranThread() = default;

bool CTranThread::TranslateStroke() {
  if (phase_ == Phase::kStarting) source_.NoteEarlyStrokes();
  // What is run afterwards may end this session.
  const auto self = shared_from_this();
  runs_replayed_command_ = false;
  BeginNextDay();
  HoldBackOlder();
  if (!IsRunning() || in_pass_) return !pending_.empty();
  bool has_sent_open_words = false;
  // Strokes change lines as viewers show them, so what somebody has just moved there goes first.
  if (MaySendCorrections()) ResendWrittenLine(stage_.GetUnsentStart(), false);
  {
    const PassGuard pass(*this);
    // Somebody may have typed before the session, or at another computer.
    const CParagraph& last = document_.GetLastParagraph();
    if (IsWrittenNow() && (last.Previous() || last.GetTextLength() > 0)) GiveTimeToEnd();
    FollowCorrectedSpeakers();
    // Notes have their next stroke ready, so a pass goes on until it has written something.
    do {
      RunPass();
    } while (!HappensNow() && idle_ && !flush_due_ && !failed_ && !IsOtherAge());
    TellOutputsWhatFollows();
    stage_.RepeatParagraphs();
    has_sent_open_words = stage_.SendOpenWordsInTime();
    stage_.ReleaseText(document_.cursor());
    KeepState();
    if (IsLive()) Broadcast(OutputEvent::kPass, {});
  }
  if (has_sent_open_words) KeepStateNow();  // or they would go out again after a crash
  if (std::exchange(keeps_places_, false)) KeepPlaces();
  SendCorrections(false);
  SendMovedLines(false);
  const bool waiting = !pending_.empty();
  stage_.after_pass().Run();
  return waiting;
}

void CTranThread::FlushPending() {
  if (in_pass_ || pending_.empty()) return;
  const auto self = shared_from_this();
  flush_due_ = true;
  while (TranslateStroke() && flush_due_) {
  }
}

void CTranThread::JoinWaitingStrokes() {
  look_back_ = true;
  idle_ = false;
}

void CTranThread::TranslateHeldAnew() {
  {
    const PassGuard pass(*this);
    TakeBackHeldWords(stage_.GetHeldStrokes());
    idle_ = false;
  }
  // Where nothing can be taken back, the global finds them in the text. A speaker may have waited:
  // nobody has put him there by hand.
  const auto flush = [this] {
    stage_.Flush();
    return true;
  };
  if (stage_.GetHeldStrokes() > 0) Rewrite(flush, true);
}

void CTranThread::RunPass() {
  if (pending_.empty()) flush_due_ = false;
  if (HappensNow()) recording_.WatchPause();
  // What came before is settled first, or strokes in a burst would mean something else.
  const bool has_settled = pending_.empty() || idle_;
  const bool has_come = !flush_due_ && has_settled && TakeStroke();
  if (!has_come && (flush_due_ || has_settled)) CheckTimeOut();
  if (idle_ && !flush_due_) return;
  // Words that are held back go out at the end of the pass.
  if (user_.settings.translation.word_buffer == 0) TellOutputsWhatFollows();
  if (pending_.empty() || CancelStrokes()) return;
  if (look_back_ && LookBack()) return;
  if (RunSpokenSignal() || SwitchStrokeMode() || RunMacroStroke()) return;
  if (has_come && IsWrittenNow() && !source_.WasKept(FindTakenNote())) stage_.TakeUpCaptions();
  const StrokeMode mode = GetModeInForce();
  const bool by_stroke = mode != StrokeMode::kNormal && mode != StrokeMode::kCorrection;
  by_stroke ? TranslateInMode() : Translate();
}

/// After a crash it is known by this which strokes have no text at the receivers.
void CTranThread::TellOutputsWhatFollows() {
  RealtimeOutputs* const outputs = host_.outputs();
  const bool is_realtime = mode() == TranslationMode::kRealtime && phase_ == Phase::kRunning;
  if (!is_realtime || !outputs || repeated_notes_) return;
  outputs->SetTranslated(notes()->path(), source_.FindLastNote() + 1);
}

void CTranThread::Broadcast(OutputEvent event, const EventText& text) {
  RealtimeOutputs* const outputs = host_.outputs();
  if (outputs != nullptr && uses_outputs_) outputs->BroadcastToOutputs(text, event);
}

// What strokes do that have no text -------------------------------------------------------------

bool CTranThread::CancelStrokes() {
  const auto cancelled =
      pending_[pending_.size() - 1].stroke.layout == kTextLayout
          ? pending_.FindCancelled(EncodeStenoText(kTextLayout, kSpokenWithdrawal),
                                   PendingStrokes::DoubleDelete::kNoEntry)
          : pending_.FindCancelled(user_.settings.translation.delete_stroke,
                                   search_.double_delete());
  if (cancelled.count == 0) return false;
  // A delete stroke isn't cancelled by the next one: it does its own work first.
  const StenoStroke& before = pending_[cancelled.first].stroke;
  if (cancelled.count == 2 &&
      IsDeleteCommand(search_.FindWithoutWaiting(KeyBytes(before.keys), before.layout).text)) {
    return false;
  }
  pending_.Discard(cancelled.first, cancelled.count, PendingStrokes::kCancelled);
  returned_.LimitTo(cancelled.first);
  if (ended_mode_) stroke_mode_ = *std::exchange(ended_mode_, {});  // what is left ends it anew
  look_back_ = true;
  if (IsLive()) document_.UpdateAllViews(UpdateHint::kLayout);
  return true;
}

/// Runs what dictation sends without any entry: a word taken back, a pause that no entry knows.
bool CTranThread::RunSpokenSignal() {
  const StenoStroke first = pending_[0].stroke;
  if (IsSpokenSignal(first, kSpokenWithdrawal)) {
    CommitMatch({.text = "{DELETE}", .strokes = 1});
    return true;
  }
  if (!IsSpokenSignal(first, kSpokenPause) ||
      !search_.FindWithoutWaiting(KeyBytes(first.keys), kTextLayout).text.empty()) {
    return false;
  }
  pending_.Discard(0, 1, PendingStrokes::kCommand);
  DixEntry flush;
  flush.text = "{FLUSH}";
  Commit(std::move(flush));
  return true;
}

void CTranThread::SetStrokeMode(StrokeMode mode) {
  if (mode == stroke_mode_) return;
  const auto self = shared_from_this();
  FlushPending();
  stroke_mode_ = mode;
  is_mode_chosen_ = true;
  is_mode_for_dialog_ = false;
  KeepStateNow();
}

/// The mode by which strokes are read now. Modes that type keys only hold live: strokes that were
/// typed bear a mark in the notes, and all others are text.
StrokeMode CTranThread::GetModeInForce() const {
  return HappensNow() || !IsForTyping(stroke_mode_) ? stroke_mode_ : StrokeMode::kNormal;
}

bool CTranThread::SwitchStrokeMode() {
  const std::string stroke = pending_.BuildStrokeKey(0, 1);
  if (KeysAt(stroke, 0).IsEmpty()) return false;
  const StrokeMode before = stroke_mode_;
  stroke_mode_ = GetModeBehind(stroke, before, user_.settings.translation);
  if (stroke_mode_ == before) {
    if (!IsForSpelling(before)) return false;
    const bool ends =
        mode_endings_.contains(stroke) || BeginsParagraph(stroke, pending_[0].stroke.layout);
    if (!ends) return LookBackAtSpelled();
    ended_mode_ = std::exchange(stroke_mode_, StrokeMode::kNormal);
    return false;
  }
  is_mode_for_dialog_ = !host_.TypesIntoTranscript();
  pending_.Discard(0, 1, PendingStrokes::kCommand);
  written_.AddCommand({}, {before, stroke_mode_});
  return true;
}

/// Whether these strokes by themselves are a question, an answer or whoever speaks next.
bool CTranThread::BeginsParagraph(const std::string& keys, LayoutId layout) const {
  const DictionaryMatch match = search_.FindLongest(keys, layout, false);
  return match.strokes == static_cast<int>(StrokeCount(keys)) &&
         ReadBeginning(document_, match.text).is_paragraph;
}

/// Whether the stroke is testimony though strokes are being typed: whoever has defined a word may
/// forget to end that. Nobody types a speaker's stroke into a transcript, nor goes on typing there
/// once the dialog is closed for which she has begun to. Notes are marked where strokes were typed.
bool CTranThread::EndsTyping(const StenoStroke& stroke) const {
  const bool is_now = IsWrittenNow();
  const bool is_typed = is_now ? !host_.TypesIntoTranscript() : (stroke.flags & kWroteNoText) != 0;
  if (!IsForTyping(stroke_mode_) || is_typed) return false;
  const std::string keys = KeyBytes(stroke.keys);
  const bool is_command =
      GetModeBehind(keys, stroke_mode_, user_.settings.translation) != stroke_mode_ ||
      IsMacroCommand(search_.FindInMain(keys, stroke.layout).text) ||
      (stroke_mode_ == StrokeMode::kKeys &&
       IsMacroCommand(
           TranslateInStrokeMode(stroke_mode_, stroke, user_, dictionaries_.key_mode())));
  return !is_command && (!is_now || is_mode_for_dialog_ || BeginsParagraph(keys, stroke.layout));
}

/// The same for an outline of several strokes, of which the first could still be a word.
void CTranThread::EndTypingBefore(const DictionaryMatch& match) {
  const bool ends = GetModeInForce() == StrokeMode::kCorrection && IsWrittenNow() &&
                    host_.TypesIntoTranscript() &&
                    ReadBeginning(document_, match.text).is_paragraph;
  if (!ends) return;
  stroke_mode_ = StrokeMode::kNormal;
  constexpr std::uint8_t kNormalIsChosen = static_cast<int>(StrokeMode::kNormal) + 1;
  const int note = pending_.GetFirstNote();
  const std::optional<TimedStroke> noted = quorvex::ReadNote(*notes(), note);
  if (noted && !IsBehindGap(*noted)) source_.MarkInNotes({note}, kNormalIsChosen);
}

/// Runs the command of the first pending stroke, if it has one, at once and in every mode.
bool CTranThread::RunMacroStroke() {
  const std::string stroke = pending_.BuildStrokeKey(0, 1);
  const LayoutId layout = pending_[0].stroke.layout;
  DictionaryMatch match = search_.FindInMain(stroke, layout);
  if (match.longer || !IsMacroCommand(match.text)) return false;
  if (GetModeInForce() == StrokeMode::kKeys && dictionaries_.key_mode() != nullptr) {
    DixEntry command;
    command.key = stroke;
    command.SetLayout(layout);
    dictionaries_.key_mode()->Lookup(command, CDixDoc::kCopyText);
    if (!command.text.empty()) match.text = command.text;
  }
  CommitMatch(std::move(match));
  return true;
}

// Strokes and their text ------------------------------------------------------------------------

void CTranThread::TranslateInMode() {
  CommitMatch({.text = TranslateInStrokeMode(GetModeInForce(), pending_[0].stroke, user_,
                                             dictionaries_.key_mode()),
               .strokes = 1});
}

void CTranThread::Translate() {
  const bool window_is_full = pending_.size() >= kWindow;
  const std::string keys = pending_.BuildStrokeKey(0, std::min(pending_.size(), kWindow));
  const LayoutId layout = pending_[0].stroke.layout;
  if (WriteKeptEntry(keys)) return;

  // The notes keep that a pause has ended the outline here, so that they give the same text later.
  if (flush_due_ && IsWrittenNow() && !early_words_) {
    source_.MarkInNotes({source_.FindLastNote()}, kPauseFollows);
  }
  DictionaryMatch match;
  if (!flush_due_) match = search_.FindLongest(keys, layout, false);
  bool wait = !flush_due_ && !window_is_full && MayBecomeMore(match);
  const bool is_cut_short = flush_due_ || (match.longer && !wait);
  if (is_cut_short) {
    const bool is_command = pending_[0].stroke.keys.IsCommand();
    match = is_command ? DictionaryMatch() : search_.FindWithoutWaiting(keys, layout);
  }
  // Where a text is written once more, it's known what was guessed.
  const bool is_doubted = ardelis_ != nullptr && user_.settings.translation.use_ardelis &&
                          !HasVoiceData(document_) && request_.written.empty();
  if (!wait && is_doubted) {
    wait = !ardelis_->Consider(pending_, flush_due_, match) && !flush_due_;
  }
  if (wait) {
    idle_ = true;
    if (HappensNow()) document_.UpdateAllViews(UpdateHint::kLayout);
    return;
  }
  EndTypingBefore(match);
  if (FinishWordBeforeOthersText(match)) return;
  // An entry only counts as used when it is written, and once: looking it up again counts it.
  if (request_.is_for_copy) return CommitMatch(std::move(match));
  if (is_cut_short) {
    search_.CountUse(pending_.BuildStrokeKey(0, match.strokes), layout);
  } else {
    search_.FindLongest(keys, layout, true);
  }
  KeepBrief(match);
  CommitMatch(std::move(match));
}

/// Writes what these strokes are to write whatever the dictionaries have. False when that is up to
/// them. A longer outline waits for its other strokes.
bool CTranThread::WriteKeptEntry(const std::string& keys) {
  DixEntry entry;
  if (const BeginningEntry* const kept = stage_.FindKeptEntry(keys)) {
    entry.key = kept->keys;
    entry.text = kept->text;
  } else if (!request_.written.empty()) {
    const auto written = request_.written.find(IdentifyStroke(ParagraphUnit(pending_[0])));
    if (written != request_.written.end()) entry = written->second;
  }
  if (entry.key.empty()) return false;
  if (keys.starts_with(entry.key)) {
    CommitMatch({.text = entry.text,
                 .conflict_data = entry.GetAIData(),
                 .strokes = static_cast<int>(StrokeCount(entry.key))});
    return true;
  }
  const bool may_wait = !flush_due_ && pending_.size() < kWindow && entry.key.starts_with(keys);
  idle_ = idle_ || may_wait;
  return may_wait;
}

/// The user may change the outputs while people speak.
bool CTranThread::SendsCaptions() const {
  COutReal* const first = HasOutputs() ? host_.outputs()->first() : nullptr;
  return first && first->ShowsCaptions();
}

/// Whether the next stroke can change what the match says. Captions can't be corrected, so phrases
/// and marks wait longer there.
bool CTranThread::MayBecomeMore(const DictionaryMatch& match) const {
  if (match.longer) return true;
  const bool is_all = std::max(match.strokes, 1) == pending_.size();
  if (!is_all) return false;
  if (SendsCaptions() && IsPhraseOrMark(match.text)) return true;
  return pending_.size() == 1 && GetModeInForce() == StrokeMode::kNormal && !ActsAtOnce(match.text);
}

/// Stores in the job's dictionary an automatic brief that has been used.
void CTranThread::KeepBrief(const DictionaryMatch& match) {
  if (!user_.settings.translation.auto_brief) return;
  CDixDoc* const briefs = FindJobDictionary(document_, u"AutoBrief", kOnlyInUse);
  DixEntry brief;
  brief.key = pending_.BuildStrokeKey(0, match.strokes);
  brief.SetLayout(pending_[0].stroke.layout);
  if (briefs == nullptr || !briefs->Lookup(brief) || brief.text != match.text) return;
  // The job may have no dictionary yet, and making one may need a word with the user.
  stage_.after_pass().Add([&document = document_, brief] {
    PrepareDestination(kGlobalJob, &document);
    CDixDoc* const job = OpenJobDictionary(document, 0, kOnlyInUse);
    if (DixEntry known = brief; job && !job->Lookup(known)) job->StoreEntry(brief);
  });
}

PendingText CTranThread::GetPendingText() {
  if (!IsRunning() || (pending_.empty() && !stage_.IsHolding())) return {};
  ScratchTranscript scratch(stage_);
  for (int from = 0; from < pending_.size();) {
    const StenoStroke& first = pending_[from].stroke;
    const int count = std::min(pending_.size() - from, kWindow);
    TranslatedEntry entry =
        ReadWithoutWaiting(document_, search_, pending_.BuildStrokeKey(from, count), first.layout,
                           pending_.GetWordLength(from));
    entry.time = time_;
    scratch.Write({.entry = entry});
    from += entry.strokes;
  }
  return scratch.FinishPendingText();
}

// Text from elsewhere ---------------------------------------------------------------------------

/// The writer itself may send finished text.
void CTranThread::WriteExternalText() {
  const std::string received = writer()->TakeReceivedText();
  if (received.empty()) return;
  if (writer()->previews_text() && stage_.IsSendingOutput()) {
    Broadcast(OutputEvent::kRawBytes, received);
  }
  external_text_.ProcessExternalText(
      received, [this](const std::string& text, bool ends_paragraph) {
        InsertExternalText(at_, text, ends_paragraph);
        for (const auto& document : DocumentRegistry::Get().transcripts.all()) {
          if (document.get() == &document_ || document->GetPath().stem() != "extpreview") continue;
          CDocHandle end(*document);
          end.MoveToDocumentEnd();
          InsertExternalText(end, text, ends_paragraph);
        }
      });
}

void CTranThread::SettleText() {
  if (!IsRunning()) return;
  FlushPending();
  const PassGuard pass(*this);
  if (IsRunning() && stage_.IsHolding()) stage_.Flush();
}

/// Typed text has the time of what stands before it, which is none before the first stroke. Viewers
/// would never find its lines again, nor live words behind it.
void CTranThread::GiveTimeToEnd() {
  CParagraph& last = document_.GetLastParagraph();
  if (last.GetTimeStamp() != ParagraphTime()) return;
  const PassGuard pass(*this);
  last.SetTimeStamp({GetLocalTimeBytes(), 0});
}

void CTranThread::WriteWaitingWords() {
  if (in_pass_ || !IsRunning() || !HappensNow()) return;
  GiveTimeToEnd();
  const auto now = Clock::Get().Steady();
  if (early_words_) early_words_->time = now;
  if (pending_.empty() && !stage_.IsHolding()) return;
  const auto self = shared_from_this();
  early_words_.emplace().time = now;
  if (!pending_.empty()) early_words_->open_outline = source_.FindLastNote();
  stage_.BeginOpenWords();
  FlushPending();
  if (IsRunning()) early_words_->held = FindHeldWords().value_or(FlushedWords());
  SettleText();
  stage_.EndOpenWords();
  if (!IsRunning()) return;
  const PassGuard pass(*this);
  NoteEarlyText();
  kept_revision_ = 0;
  KeepState();
  document_.EditHeaderKeepingLayout();  // or the change log may have the words alone
}

void CTranThread::WriteWaitingEnding() {
  const PendingText waiting = GetPendingText();
  const bool joins_word = !waiting.words.empty() && IsWordChar(waiting.words.front()) &&
                          IsWordChar(at_.GetPreviousChar());
  const bool is_all = waiting.words.find(u' ') == waiting.words.npos && waiting.formats.size() == 1;
  if (joins_word && is_all) WriteWaitingWords();
}

void CTranThread::NoteEarlyText() {
  early_words_->paragraph = at_.GetParagraphId();
  early_words_->paragraph_before = at_.GetParagraph().GetPreviousId();
  early_words_->text = ReadLiveEnd(at_);
  early_words_->words = ReadLastWords();
  early_words_->attributes = at_.GetParagraph().attributes();
}

/// Whether nobody has changed the early words or written behind them. They may stand in another
/// paragraph now, and begin a sentence there. Without any, it has to be the same place.
bool CTranThread::HasEarlyText() const {
  if (!early_words_ || !at_.IsLastParagraph()) return false;
  const std::u16string text = ReadLiveEnd(at_);
  const CParagraph& paragraph = at_.GetParagraph();
  const bool stands_there = paragraph.GetId() == early_words_->paragraph &&
                            paragraph.GetPreviousId() == early_words_->paragraph_before;
  if (text == early_words_->text) return text.starts_with(kStrokesCode) || stands_there;
  return ToLowerW(text) == ToLowerW(early_words_->text) && FitsIntoSentence(StartOf(text, at_));
}

/// Words that wait for the next one, or have been written before that. A colleague may have typed
/// behind these.
std::optional<FlushedWords> CTranThread::FindHeldWords() const {
  if (HasEarlyText()) return early_words_->held;
  if (stage_.IsHolding()) {
    return FlushedWords{stage_.GetHeldStrokes(), stage_.state().held.IsNumber()};
  }
  const bool goes_on = early_words_ && IsFollowedByOthersText() && !EndsInMark(at_) &&
                       !document_.Get<RecentStrokes>().MayPrecede(early_words_->time);
  return goes_on ? std::optional(early_words_->held) : std::nullopt;
}

void CTranThread::Rewrite(const std::function<bool()>& change, bool changes_last_words) {
  FollowCorrectedSpeakers();
  const bool has_early_text = !changes_last_words && HasEarlyText();
  const bool had_history = !stage_.history().empty();
  if (change()) {
    speakers_ = ReadLastSpeakers(document_);
  } else {
    FollowCorrectedSpeakers();
  }
  if (!has_early_text || !early_words_) return;
  NoteEarlyText();
  early_words_->is_history_lost |= had_history && stage_.history().empty();
}

/// To be called for the next stroke, which may join the early words as if nobody had touched a key,
/// unless somebody has changed these themselves. What was held back waits again if nothing has been
/// typed behind it.
void CTranThread::RejoinEarlyWords() {
  const bool is_untouched = HasEarlyText();
  const std::optional<EarlyWords> early = std::exchange(early_words_, {});
  if (!early) return;
  keeps_places_ = true;
  document_.Get<KeptPlaces>().Keep();
  // Afterwards they may wait again, as a prefix does for its word.
  const bool has_same_words = ReadLastWords() == early->words;
  // Whoever begins a sitting has paused, however soon she writes.
  const bool has_paused = pending_.recorded() == 0 || recording_.GetSilence() > GetLongestWait();
  // A mark that somebody types in a pause ends what was said before that, too.
  // What stands in front of them doesn't matter.
  const bool goes_on = !is_untouched && (!has_same_words || IsFollowedByOthersText());
  typed_herself_ = goes_on && (document_.Get<RecentStrokes>().MayBeOfReporter(early->time) ||
                               (has_paused && EndsInMark(at_)));
  if (is_untouched) {
    const AirMark last = early->air_mark.value_or(stage_.GetLastAirMark());
    const AirMark now = document_.GetAirMark();
    const bool was_sent_before =
        now == AirMark::kOnAir && (last == AirMark::kOnAirBefore || early->air_mark);
    // Strokes that wrote a paragraph would do so as it was.
    const bool looks_same = LooksLike(at_.GetParagraph().attributes(), early->attributes);
    // Whoever is typing in front of an article has his cursor there, so that stays as it is.
    const bool may_move = early->is_history_lost || early->held.is_number ||
                          !IsTyped(LetterBefore(StartOf(early->text, at_)).GetTextType());
    const bool is_held = !early->is_history_lost && stage_.TakeBackFlush();
    if (was_sent_before) stage_.NoteHeldAsSent();
    if (!is_held && may_move) {
      TakeBackHeldWords(early->held.strokes, early->is_history_lost && looks_same);
    }
  } else if (early->held.strokes > 0) {
    held_before_others_ = early->held.strokes;
  }
  if (!early->open_outline) return;
  if (!has_paused && has_same_words && !typed_herself_) {
    look_back_ = true;
  } else if (IsWrittenNow()) {
    source_.MarkInNotes({*early->open_outline}, kPauseFollows);
  }
}

/// Where the stage can't hold its words again, since others before them have changed, their strokes
/// wait themselves. A number would lack the point that it ended with. A paragraph that these have
/// begun stays unless they are to begin it anew.
void CTranThread::TakeBackHeldWords(int held, bool with_paragraph) {
  while (held > 0) {
    const std::optional<Translation> last = TranslationAt(at_);
    const bool is_word = last && !last->BeginsParagraph() && last->IsVisible();
    if (!is_word && !with_paragraph) return;
    const AirMark mark = stage_.GetLastAirMark();
    const std::optional<int> freed = stage_.TakeBackEntry();
    if (!freed) return;
    for (int entries = written_.CountEntries(*freed); entries > 0; --entries) {
      stroke_mode_ = written_.RemoveLast(stroke_mode_);
    }
    returned_.PutBack(pending_.PutBack(*freed), mark);
    held -= *freed;
  }
}

/// Whoever is about to change the early words sees them all the time.
void CTranThread::KeepPlaces() {
  KeptPlaces& places = document_.Get<KeptPlaces>();
  if (!places.AreLost()) return;
  WriteWaitingWords();
  places.Restore();
}

void CTranThread::MakeWayForScript() {
  const auto self = shared_from_this();
  HappensNow() ? WriteWaitingWords() : SettleText();
  if (!IsRunning()) return;
  SendAllText();
}

void CTranThread::SendAllText() {
  const PassGuard pass(*this);
  stage_.ReleaseAllText();
  stage_.SendToOutputs(OutputEvent::kFlush);
}

CDocHandle CTranThread::WriteScriptLine(const ScriptLine& line) {
  const PassGuard pass(*this);
  division_.StayBefore(at_);
  const CDocHandle start = stage_.WriteScriptLine(line, recording_.GetPresentTime());
  // The next stroke may still join words that had to be written for it.
  if (!early_words_) written_ = {};
  stage_.after_pass().Add([this] { CheckAutoSave(document_, true); });
  document_.UpdateAllViews(UpdateHint::kFollow, &at_);
  return start;
}

void CTranThread::GoOnBehindRepeatedLine(const ScriptLine& line) {
  if (!stage_.IsSendingOutput()) return;
  stage_.GoOnBehindRepeatedLine(line);
  KeepStateNow();
}

void CTranThread::BeginParagraph(int format) {
  const auto self = shared_from_this();
  FlushPending();
  if (!IsRunning()) return;
  {
    const PassGuard pass(*this);
    stage_.BeginParagraph(format, recording_.GetPresentTime());
    written_ = {};
  }
  document_.UpdateAllViews(UpdateHint::kFollow, &at_);
}

void CTranThread::WriteDivision() {
  const CDocHandle* const sent = stage_.GetSentPosition();
  division_.Check(sent != nullptr ? *sent : at_);
}

// Another station -------------------------------------------------------------------------------

void CTranThread::DefineSessionEntry(const HostEntry& entry) {
  if (dictionaries_.session() == nullptr) return;
  DixEntry defined;
  defined.key = entry.keys;
  defined.text = entry.text;
  defined.SetLayout(user_.settings.translation.writer_language);
  dictionaries_.session()->StoreEntry(defined, CDixDoc::kNewEntry);
  // The other station has corrected its own copy of the text. Its places mean nothing here, so the
  // correction is made as a global.
  if (!defined.text.empty() && !defined.IsRedirect())
    RunGlobalTask(document_, StenoGlobal(defined));
}

HostAudio* CTranThread::AudioFile() {
  if (user_.settings.translation.record_audio) return nullptr;
  if (!host_audio_) host_audio_.emplace(document_.GetPath());
  return &*host_audio_;
}

}  // namespace quorvex
