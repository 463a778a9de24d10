#include "translation/session/session_start.h"

#include <algorithm>
#include <functional>
#include <optional>
#include <utility>

#include "audio/files/recording_names.h"
#include "audio/transcript/timecodes.h"
#include "command_ids.h"
#include "core/files/file_lock.h"
#include "core/files/files.h"
#include "core/files/paths.h"
#include "core/files/scratch_folder.h"
#include "core/post.h"
#include "core/prompts.h"
#include "core/time/clock.h"
#include "document/editing/paragraph_style.h"
#include "document/editing/pending_changes.h"
#include "document/editing/split_join.h"
#include "document/files/close_transcript.h"
#include "document/files/job_files.h"
#include "document/files/reading_transcript.h"
#include "document/files/saving.h"
#include "document/files/transcript_data.h"
#include "document/job/day_on_air.h"
#include "document/job/job_dictionaries.h"
#include "document/model/formats.h"
#include "document/sharing/live_rewriting.h"
#include "document/sharing/switched_output.h"
#include "realtime/jobs_on_air.h"
#include "realtime/outputs.h"
#include "settings/user_set.h"
#include "string_ids/translation.h"
#include "translation/entries/entry_command.h"
#include "translation/globals/guests_global.h"
#include "translation/session/closing_block.h"
#include "translation/session/later_version.h"
#include "translation/session/live_mark.h"
#include "translation/session/live_state.h"
#include "translation/session/machine_bookmark.h"
#include "translation/session/returned_copy.h"
#include "translation/session/session_aids.h"
#include "translation/session/speaker_entries.h"
#include "translation/tran_thread.h"
#include "writers/notes/gaps.h"
#include "writers/notes/repeated_strokes.h"
#include "writers/notes/stroke_file.h"

namespace quorvex {

namespace {

namespace fs = std::filesystem;

/// Whether nobody has written for so long that a colleague may have taken over the captions.
bool HasBeenSilent(const CNoteDoc& notes) {
  constexpr std::chrono::seconds kClocksDiffer(1);
  const auto last = ReadNote(notes, notes.GetStrokeCount() - 1);
  if (!last) return false;
  const std::chrono::milliseconds silence(GetTimeOfDayMs() - TimeBytesToMs(last->time));
  return std::chrono::milliseconds(WithinDay((silence + kClocksDiffer).count())) >
         SwitchedOutput::kLongestSilence + kClocksDiffer;
}

/// Keeps a document's session alive.
struct RunningSession {
  explicit RunningSession(CEngDoc&) {}
  std::shared_ptr<CTranThread> session;
  bool asks_about_notes = false;  ///< one that is to begin, or whoever has opened the transcript
};

/// Whoever reads an interrupted transcript may do so beside a live session, whose recorder, outputs
/// and windows are nothing to him.
class ReaderHost : public SessionHost {
 public:
  explicit ReaderHost(SessionHost& host) : host_(host) {}
  CDixDoc* main_dictionary() override { return host_.main_dictionary(); }

 private:
  SessionHost& host_;
};

std::unique_ptr<CWriter> OpenWriterBehind(CNoteDoc& notes, const CEngDoc& document,
                                          const TranslationRequest& request, SessionHost& host) {
  // The machine would send them again, or nobody has them any more.
  for (const TimedStroke& stroke : FindLostNotes(document, notes)) notes.AppendStroke(stroke);
  const bool is_interrupted = request.replaced_session || WasInterrupted(document);
  const bool is_place_known =
      request.make_writer ||
      MachineBookmark::TakeOver(GetUserSet(), FindLivePlace(document), notes);
  if (!request.make_writer) MachineBookmark::HandOver(GetUserSet(), is_interrupted, notes);
  auto writer = OpenWriter(request, host, request.one_button);
  if (writer && !is_place_known) writer->MarkGap();
  return writer;
}

fs::path FindLastNotes(const CEngDoc& document, const fs::path& notes) {
  const fs::path moved = FindMovedNotes(document);
  return moved.empty() ? notes : moved;
}

/// Whether strokes of an interrupted session may still lack their text. A transcript that another
/// program is writing lacks none: it gets its last words there.
bool MayLackLastWords(const CEngDoc& document, const fs::path& notes) {
  return WasInterrupted(document) && document.translation() == nullptr &&
         !document.IsSessionGuest() && PathExists(FindLastNotes(document, notes)) &&
         !(document.IsSavingDisabled() && FileLock::TryLock(document.GetPath()).IsBusy());
}

/// What the job's notes have got since they were translated.
struct AddedNotes {
  TimedStroke first;
  int count = 0;
  int from_before = 0;  ///< that were written before others, behind whose words theirs will stand
};

/// Files of other systems may have the name of the notes.
std::optional<AddedNotes> FindAddedNotes(const CEngDoc& document) {
  const fs::path path = GetNotesOfJob(document.GetPath());
  std::string file;
  if (!ReadWholeFile(path, file) || !StrokeFile::IsNotes(file)) return {};
  OpenDocuments<CNoteDoc>& open = DocumentRegistry::Get().notes;
  auto notes = open.Open(path);
  if (!notes) return {};
  const std::optional<int> first = FindFirstAdded(document, *notes);
  TimedStroke stroke;
  const bool have_grown = first && notes->ReadStroke(*first, stroke);
  const int count = have_grown ? notes->GetStrokeCount() - *first : 0;
  int from_before = 0;
  if (count > 0 && *first > 0) {
    const std::vector<int> places =
        PutIntoGaps(notes->ReadStrokes(0, notes->GetStrokeCount())).places;
    for (int i = *first; i < std::ssize(places); ++i) from_before += places[i] < i;
  }
  open.Close(notes);
  return have_grown ? std::optional(AddedNotes{stroke, count, from_before}) : std::nullopt;
}

/// Adds what was read from a machine into notes of another name to the job's own, as if it had been
/// read into these. False if these are other notes, or the job has none that all have their text.
bool AddReadNotes(const CEngDoc& document, const fs::path& path) {
  const fs::path own = GetNotesOfJob(document.GetPath());
  const bool may_be_read = PathExists(path) && !PathExists(GetTranscriptOf(path));
  const bool takes_them = HasText(document) && !document.IsSavingDisabled() && PathExists(own) &&
                          !document.GetInfoString(DocInfoKey::kNotesInText).empty();
  if (!may_be_read || !takes_them || FindAddedNotes(document)) return false;
  OpenDocuments<CNoteDoc>& open = DocumentRegistry::Get().notes;
  std::vector<TimedStroke> strokes;
  if (auto others = open.Open(path)) {
    strokes = others->ReadStrokes(0, others->GetStrokeCount());
    open.Close(others);
  }
  const auto is_read_in = [](const TimedStroke& stroke) { return stroke.stroke.flags & kReadIn; };
  if (strokes.empty() || !std::ranges::all_of(strokes, is_read_in)) return false;
  auto notes = open.Open(own);
  if (!notes) return false;
  for (TimedStroke& stroke : strokes) stroke.stroke.flags = kReadIn;
  strokes.front().stroke.flags |= kBeginsSitting;
  AddStoredStrokes(*notes, std::move(strokes), true);
  open.Close(notes);
  return true;
}

/// Whether that is a whole sitting which the transcript never had.
bool AreSitting(const CEngDoc& document, const AddedNotes& added) {
  return (added.first.stroke.flags & (kReadIn | kBeginsSitting)) == kBeginsSitting &&
         document.GetInfoInt(DocInfoKey::kNotesInText) != 0;
}

/// Whether these strokes are for this transcript. A sitting that it never had was written into
/// another one with the same notes, or into a later version of this one, which has been reverted
/// since, or replaced by what has come back from a scopist. Rather too many words than lost ones.
bool AreWanted(CEngDoc& document, const AddedNotes& added) {
  if (!AreSitting(document, added)) return true;
  document.Get<RunningSession>().asks_about_notes = true;
  const int answer =
      ShowAlert(str::kNotesMayBeAnothers, Buttons::kYesNo, std::to_string(added.count));
  document.Get<RunningSession>().asks_about_notes = false;
  return answer != Answer::kNo;
}

/// Strokes that the job's notes have got since it ended, as from the machine's memory, come into
/// the text before live ones. Nobody is sent them.
void TranslateAddedNotes(CEngDoc& document, const AddedNotes& added,
                         const TranslationRequest& request, SessionHost& host) {
  const fs::path notes = GetNotesOfJob(document.GetPath());
  BeginTranslation(document,
                   {.mode = TranslationMode::kQuickTran,
                    .notes = notes,
                    .dictionaries = request.dictionaries,
                    .earlier_paragraphs = request.earlier_paragraphs,
                    .earlier_texts = request.earlier_texts,
                    .left_out = request.left_out,
                    .within_entries = request.within_entries,
                    .earlier_text_on_air = request.earlier_text_on_air,
                    .changes_of_air_mark = request.changes_of_air_mark,
                    .is_unasked = true},
                   host);
  if (added.from_before > 0) TellOfWordsBehind(added.from_before);
}

/// The same for strokes about which the user was asked.
void TranslateWantedNotes(CEngDoc& document, const AddedNotes& added,
                          const TranslationRequest& request, SessionHost& host) {
  bool& asks = document.Get<RunningSession>().asks_about_notes;
  asks = true;
  const bool is_taken = AreSitting(document, added) && TakeLaterSittings(document);
  asks = false;
  if (!is_taken) TranslateAddedNotes(document, added, request, host);
}

/// To be called when text was taken back behind it that viewers may still show: a closing block, or
/// words of before a crash.
void CorrectEndOnAir(CEngDoc& document) {
  const CParagraph* last = &document.GetLastParagraph();
  while (last && !last->air().IsKnown()) last = last->Previous();
  document.AddCorrection(last ? *last : document.GetLastParagraph());
}

/// A Return at the end of a finished transcript leaves an empty line. While people speak it
/// doesn't: behind a heading or "(Pause.)" their words begin a paragraph by themselves, and behind
/// testimony it is one of theirs. False when there is no such line.
bool TakeInEmptyLine(CEngDoc& document, bool is_live) {
  CParagraph& last = document.GetLastParagraph();
  CDocHandle at(document, last);
  const int next = FindContinuationFormat(at);
  const bool is_empty = last.Previous() != nullptr && !last.IsPrintCommand() &&
                        last.GetTextLength() == 0 && last.CountEntries() == 0 &&
                        last.GetLabel() == 0 && at.GetFormatDefinition().base == kPghFixed;
  if (!is_empty) return false;
  CDocHandle above(document, *last.Previous());
  above.MoveToParagraphEnd();
  if (TakesTestimony(above)) {
    if (!IsForTestimony(document, next)) return false;
    CloseSentence(above, u'.');
    ApplyFormat(at, next);
    if (is_live) last.SetTimeStamp({GetLocalTimeBytes(), last.GetTimeStamp().elapsed});
  } else {
    JoinWithPreviousParagraph(at);
  }
  return true;
}

/// To be called when live text begins to go out, or goes on: viewers know it by the day.
void NoteDayOnAir(CEngDoc& document, RealtimeOutputs& outputs) {
  if (!HasBegunDayOnAir(document)) BeginDayOnAir(document);
  NoteJobOnAir(document);
  outputs.host().lines_on_air.BeginDay();
}

/// New transcripts know the speakers of the user's list; one that has speakers keeps them.
void UseSpeakers(CEngDoc& document) {
  const std::vector<SpeakerEntry>& speakers = document.user().settings.edit.speakers;
  if (document.header().speakers.empty() && !speakers.empty()) {
    document.EditHeaderKeepingLayout().speakers = speakers;
  }
}

}  // namespace

CTranThread* GetTranslationSession(const CEngDoc& document) {
  const RunningSession* const running = document.Find<RunningSession>();
  return running != nullptr ? running->session.get() : nullptr;
}

void ForgetTranslationSession(CEngDoc& document) {
  document.SetTranslation(nullptr);
  document.Get<RunningSession>().session = nullptr;
}

SessionRecorder* RecordJob(const fs::path& transcript, std::int64_t recorded_ms,
                           SessionHost& host) {
  SessionRecorder* const recorder = host.recorder();
  if (!recorder || !GetUserSet().settings.translation.record_audio) return nullptr;
  const fs::path name = fs::path(transcript).replace_extension("wav");
  const bool is_running = recorder->IsRecording() && !recorder->IsPaused() &&
                          recorder->GetRecordingName() == GetRecordingPath(name);
  if (!is_running) recorder->StartRecording(name, recorded_ms);
  return recorder;
}

std::unique_ptr<CWriter> OpenWriterFor(const CEngDoc& document, const TranslationRequest& request,
                                       SessionHost& host) {
  OpenDocuments<CNoteDoc>& open = DocumentRegistry::Get().notes;
  auto notes = OpenLiveNotes(document, FindLastNotes(document, request.notes));
  if (!notes) return nullptr;
  auto writer = OpenWriterBehind(*notes, document, request, host);
  if (writer) {
    writer->HoldQuestions(true);
    writer->KeepFor(notes->path());
    // Notes with strokes that can't be written stay open for the session.
    const auto unwritten = notes->waiting() > 0 ? notes : nullptr;
    writer->SetOnStroke([opened = writer.get(), unwritten] {
      MachineBookmark::KeepAwaited(GetUserSet(), *opened);
    });
    if (unwritten) return writer;
  }
  open.Close(notes);
  return writer;
}

void DismissWriter(std::unique_ptr<CWriter> writer, const fs::path& transcript) {
  if (!writer) return;
  MachineBookmark::LeaveAwaited(GetUserSet(), *writer);
  const int strokes = writer->LeaveKept();
  RetireWriter(std::move(writer));
  if (strokes == 0) return;
  Post::Get().Send([strokes, transcript] {
    if (const auto open = DocumentRegistry::Get().transcripts.FindOpen(transcript)) {
      AddLastWords(*open);
    }
    ShowAlert(str::kStrokesWait, Buttons::kOk, std::to_string(strokes));
  });
}

bool BeginTranslation(CEngDoc& document, const TranslationRequest& request, SessionHost& host,
                      std::unique_ptr<CWriter> writer) {
  // A guest of a shared session can't write live text: the host's paragraphs would replace it.
  if (document.translation() != nullptr || document.IsSessionGuest()) return false;
  // Nobody may see a message who is writing already, and the text would wait for the answer.
  std::optional<LaterMessages> later;
  if (request.mode == TranslationMode::kRealtime) later.emplace();
  // Other notes follow behind the last words of a session that a crash has ended, and behind what
  // was read into the job's own.
  const fs::path own = GetNotesOfJob(document.GetPath());
  if (request.mode == TranslationMode::kRealtime) {
    const auto added = WasInterrupted(document) ? std::nullopt : FindAddedNotes(document);
    if (added) {
      // A whole day takes seconds. Few machines keep what is written meanwhile, and nobody says it
      // again.
      if (!writer) writer = OpenWriterFor(document, request, host);
      RecordJob(document.GetPath(), CountRecordedMs(document), host);
      ReaderHost reader(host);
      if (AreWanted(document, *added)) TranslateWantedNotes(document, *added, request, reader);
    }
  } else {
    TranslateInterrupted(document, own, host);
    if (!IsSameFile(own, request.notes)) {
      TranslateReadIn(document, host);
      const bool is_replayed = request.mode == TranslationMode::kVirtualRealtime;
      if (!is_replayed && AddReadNotes(document, request.notes)) {
        const auto added = FindAddedNotes(document);
        if (!added) return true;
        TranslationRequest own_request = request;
        own_request.notes = own;
        const bool has_begun = BeginTranslation(document, own_request, host);
        if (has_begun && added->from_before > 0) TellOfWordsBehind(added->from_before);
        return has_begun;
      }
    }
  }
  const auto session = std::make_shared<CTranThread>(document, request, host);
  document.Get<RunningSession>().session = session;
  document.SetTranslation(session.get());
  document.Get<LiveRewriter>().write = std::bind_front(WriteForGuest, std::ref(document));

  if (!session->StartSession(std::move(writer))) {
    session->TranslateNotes();
    return false;
  }
  if (session->IsAtEnd()) {  // there was nothing to add
    DetachRealtime(document);
    return true;
  }
  host.OnSessionStarted(*session);
  if (request.mode == TranslationMode::kQuickTran) {
    while (!session->IsAtEnd() && !session->HasStopped()) session->TranslateStroke();
    DetachRealtime(document);
  }
  return true;
}

bool WriteLastWords(CEngDoc& document, const fs::path& notes, SessionHost& host, bool is_for_copy) {
  ReaderHost reader(host);
  TranslationRequest request{.mode = TranslationMode::kRealtime,
                             .notes = notes,
                             .enable_output = false,
                             .is_for_copy = is_for_copy};
  std::optional<ScratchFolder> scratch;
  if (is_for_copy) {
    // The notes are copied, since they can't be opened in a folder where nothing can be written.
    request.notes = scratch.emplace().path() / notes.filename();
    if (!CopyFileWhole(FindLastNotes(document, notes), request.notes)) return false;
  }
  return std::make_shared<CTranThread>(document, request, reader)->TranslateForReader();
}

void TranslateInterrupted(CEngDoc& document, const fs::path& notes, SessionHost& host) {
  if (!MayLackLastWords(document, notes)) return;
  const fs::path folder = WholePath(document.GetPath()).parent_path();
  if (!document.IsSavingDisabled() && !IsReadOnly(folder)) {
    WriteLastWords(document, notes, host, false);
    return;
  }
  // This counts as no change, so nobody is asked to save it: the notes still have these words.
  const QuietChange quiet(document);
  WriteLastWords(document, notes, host, true);
  document.TakeChanges();
}

void TranslateReadIn(CEngDoc& document, SessionHost& host, bool may_ask) {
  if (document.translation() || document.IsSessionGuest() || document.IsSavingDisabled()) return;
  if (document.Get<RunningSession>().asks_about_notes) return;
  const auto added = FindAddedNotes(document);
  if (WasInterrupted(document)) return;
  if (!added) {
    if (!may_ask) return;
    document.Get<RunningSession>().asks_about_notes = true;
    OfferLaterVersion(document);
    document.Get<RunningSession>().asks_about_notes = false;
    return;
  }
  // Other strokes without text are those of a translation that the user has stopped.
  const bool begins_reading =
      (added->first.stroke.flags & kReadIn) &&
      (BeginsReadIn(added->first) || document.GetInfoInt(DocInfoKey::kNotesInText) == 0);
  ReaderHost reader(host);
  const bool is_asked = may_ask && AreSitting(document, *added);
  if (begins_reading || (is_asked && AreWanted(document, *added))) {
    TranslateWantedNotes(document, *added, {}, reader);
  } else if (is_asked) {
    LeaveOutNotes(document);
    ForgetReplacedVersions(document);
  }
}

std::shared_ptr<CEngDoc> CopyWithLastWords(const CEngDoc& document, const fs::path& notes,
                                           SessionHost& host) {
  if (!MayLackLastWords(document, notes)) return nullptr;
  const auto copy = std::make_shared<CEngDoc>(document.user());
  copy->SetPath(document.GetPath());
  LoadSnapshot(*copy, TakeSnapshot(document));
  if (!WriteLastWords(*copy, notes, host, true)) return nullptr;
  copy->DisableSaving();
  copy->TakeChanges();
  return copy;
}

void PumpTranslation(CEngDoc& document, bool may_rest) {
  constexpr int kPasses = 5;
  constexpr std::chrono::milliseconds kLongest{10};
  const auto begin = Clock::Get().Steady();
  for (int i = 0; i < kPasses && Clock::Get().Steady() - begin <= kLongest; ++i) {
    // A pass may run a command that ends the session.
    CTranThread* const session = GetTranslationSession(document);
    if (session == nullptr || session->IsBusy()) return;
    if (may_rest && session->IsPlayingKeys()) return;
    session->TranslateStroke();
  }
  CTranThread* const session = GetTranslationSession(document);
  if (session == nullptr || session->IsBusy()) return;
  session->WriteDivision();
  if (session->IsAtEnd()) DetachRealtime(document);
}

// The session's side ----------------------------------------------------------------------------

bool CTranThread::StartSession(std::unique_ptr<CWriter> writer) {
  document_.SetInfoString(DocInfoKey::kState, u"");
  if (!source_.OpenNotes()) {
    failed_ = true;
    return false;
  }
  if (request_.replaced_session) {
    source_.AwaitReturn();
    KeepLiveSwitches(document_, *request_.replaced_session);
  }
  // A transcript that lacks nothing stays as it is. If it was interrupted, realtime goes on as if
  // nobody had looked for its last words.
  end_of_input_ = source_.HasNothingToAdd();
  if (end_of_input_) return true;
  // A transcript that is replaced stands until the new one has all that was written before.
  if (IsLive()) document_.Get<Saving>().TakePlace();
  if (mode() == TranslationMode::kRealtime) {
    if (!writer) writer = OpenWriterBehind(*notes(), document_, request_, host_);
    UseWriter(std::move(writer));
    output_was_off_ = GoesOnOffAir(document_);
  }
  bool begins_day = false;
  if (IsLive()) {
    GoOnOnAir(document_);
    begins_day = !HasBegunDayOnAir(document_);
  } else {
    document_.SetAirMark(std::min(document_.GetAirMark(), AirMark::kOffAir));
  }
  const bool goes_on = HasText(document_);
  if (goes_on) MakeRoomAtEnd();
  stage_.SetLive(IsLive());
  recording_.Begin(mode() == TranslationMode::kRealtime ? FindNextStamp(document_) : 0);
  FindWhereToGoOn();
  // Whatever is opened now may ask the user, while the reporter is writing already.
  phase_ = Phase::kStarting;
  if (IsLive()) {
    if (interrupted_ && host_.outputs()) SwitchOffAgain(*host_.outputs(), document_);
    // A colleague may have the screen that some would clear for a job that is on the air.
    if (output_was_off_) document_.Get<SwitchedOutput>().off_since = Clock::Get().Steady();
    StartOutputs();
    if (output_was_off_) {
      stage_.SetSendingOutput(false);
      NoteOnAir(false);
    }
    // As when output is switched on in a session, no longer entry reaches over that moment.
    const bool was_off = !interrupted_ && GetLastAirMark(document_) == AirMark::kOffAir;
    if (was_off && stage_.IsSendingOutput()) {
      written_ = {};
      early_words_ = {};
    }
    if (user_.settings.translation.division_interval != 0) {
      division_.Start(at_, interrupted_ && !BeginsSitting(document_, source_.CountNotes()));
    }
    DeleteFileForced(GetUserSet().ResolveFolder("JOB", "extpreview.qvx"));
  }
  if (mode() == TranslationMode::kRealtime) {
    StartRecording();
    BeginDictation();
  }
  OpenDictionaries();
  if (mode() == TranslationMode::kQuickTran) {
    progress_ = StartProgress(cmd::kTranslateNotes, str::kTranslating, !request_.is_unasked);
    progress_->SetRange(0, notes()->GetStrokeCount());
  }
  StartAids(*this, search_);

  phase_ = Phase::kRunning;
  // An interrupted session may have died before it wrote its title page.
  const bool is_begun = interrupted_ && (goes_on || at_.GetStrokeCount() > 0);
  if (!is_begun && (!goes_on || request_.initial_block_again)) WriteInitialBlock();
  if (interrupted_) {
    CatchUp();
    if (begins_day && WasOnAirToday(document_)) BeginDayOnAir(document_);
    CorrectEndOnAir(document_);
    if (HasSentMissedText()) stage_.GiveBackHeldWords();
    if (IsForTyping(stroke_mode_) || is_mode_chosen_) FinishMissed();
    // Who starts the program anew doesn't expect that strokes are still typed into other windows.
    if (IsForTyping(stroke_mode_)) LeaveStrokeMode();
  }
  KeepStateNow();
  return true;
}

void CTranThread::OpenDictionaries() {
  DocumentRegistry::Get().TakeInOthersDefinitions(&document_);
  dictionaries_.BeginBriefs();
  const auto& listed = document_.header().dictionaries;
  UseJobDictionaries(document_, request_.dictionaries.empty() ? listed : request_.dictionaries);
  dictionaries_.OpenSessionDictionary(interrupted_);
  UseSpeakers(document_);
  LoadSpeakerEntries(document_, host_.main_dictionary(), [&] {
    const Prompts::Replacement at_once(Prompts::Get().AtOnce());
    host_.EditSpeakers(document_);
  });
  dictionaries_.OpenOthers(IsLive());
}

void CTranThread::WriteInitialBlock() {
  const std::string& block = user_.settings.translation.init_block;
  const bool is_wanted = user_.session.initial_block || request_.initial_block_again;
  if (!is_wanted || block.empty()) return;
  if (IsLive()) GiveTimeToEnd();
  WriteText("{<" + NameInCommand(block) + "}");
}

/// Whether the last entries of the session before have begun the last paragraph. It may be as empty
/// as a line that somebody has left there.
bool CTranThread::EndsInBegunParagraph() {
  const std::optional<LiveState> state = FindLiveState(document_);
  EntryHistory last(at_);
  if (state) last.Recall(state->last);
  return last.HasBegunParagraph();
}

/// Testimony goes on in front of the closing block, which a later end writes again.
void CTranThread::MakeRoomAtEnd() {
  const std::string& block = user_.settings.translation.final_block;
  const fs::path file =
      StoredPath(SetFileExtension(block, "qvx"), GetUserSet().ResolveFolder("INCLUDE"));
  const bool has_block = !block.empty() && PathExists(file);
  const PassGuard pass(*this);
  const bool is_taken_out = has_block && TakeOutClosingBlock(document_);
  at_.MoveToDocumentEnd();
  const bool is_taken_in = !EndsInBegunParagraph() && TakeInEmptyLine(document_, IsLive());
  if (!is_taken_in && !is_taken_out) return;
  CorrectEndOnAir(document_);
  at_.MoveToDocumentEnd();
  at_.GetParagraph().EndAirLines();  // the mark that stood there before is none of this session
  // Viewers order what comes behind the first words by the time of these.
  if (IsLive() && !HasText(document_)) at_.GetParagraph().SetTimeStamp({GetLocalTimeBytes(), 0});
  stage_.GoOnWithText();
}

/// For outputs that send more than text.
void CTranThread::NoteOnAir(bool is_on) {
  if (RealtimeOutputs* const outputs = host_.outputs()) outputs->host().is_on_air = is_on;
}

void CTranThread::StartOutputs() {
  NoteOnAir(uses_outputs_);
  RealtimeOutputs* const outputs = host_.outputs();
  if (outputs == nullptr || outputs->empty() || !uses_outputs_) {
    return document_.SetAirMark(AirMark::kOffAir);
  }
  NoteDayOnAir(document_, *outputs);
  moved_lines_.OnCorrected();  // somebody may have worked in the transcript meanwhile
  outputs->LeaveHeldWords();
  auto& taken_over_until = document_.Get<SwitchedOutput>().taken_over_until;
  taken_over_until.reset();
  if (interrupted_) {
    taken_over_until = Clock::Get().Steady();
    if (!HasBeenSilent(*notes())) *taken_over_until += SwitchedOutput::kLongestSilence;
  }
  outputs->BroadcastToOutputs(PathText(GetPathOnAir(document_)), OutputEvent::kOpen, &at_);
  outputs->BroadcastToOutputs("", OutputEvent::kDocument, &at_);
  RecallMissedText(*outputs, document_);
  stage_.BeginBehindBreak();
  stage_.SetSendingOutput(true);
  // When notes are played again, somebody may have changed who speaks there.
  const bool is_repeated = request_.earlier_paragraphs && mode() != TranslationMode::kRealtime;
  if (user_.settings.translation.word_buffer > 0 || is_repeated) stage_.HoldTextBack();
  // After a crash the text that receivers lack comes first.
  if (!interrupted_ || phase_ == Phase::kRunning) stage_.GiveBackHeldWords();
}

/// Realtime that was left running overnight goes on as behind a stop and a start. What people write
/// past four belongs together, so the day ends where nobody has written for a while.
void CTranThread::BeginNextDay() {
  constexpr std::time_t kLongPause = 30 * 60;
  const bool is_at_rest = !in_pass_ && IsRunning() && HappensNow() && pending_.empty();
  if (!is_at_rest || GetUnixTime() - last_stroke_ < kLongPause) return;
  if (!HasDayOnAirEnded(document_)) return;
  WriteWaitingWords();
  const AirMark last = stage_.GetLastAirMark();
  if (early_words_ && last == AirMark::kOnAir) early_words_->air_mark = last;
  const bool sends = IsSendingOutput();
  if (HasOutputs()) SendRest();
  GoOnOnAir(document_);
  if (HasOutputs()) {
    NoteDayOnAir(document_, *host_.outputs());
    // Terminals and captions know nothing of days, and an encoder may be a colleague's by now.
    host_.outputs()->BroadcastToOutputs("", OutputEvent::kDocument, &at_, Receivers::kCorrected);
    stage_.BeginBehindBreak();
    stage_.KeepUnsentText();
    stage_.SetSendingOutput(sends);
  }
  KeepStateNow();
}

void CTranThread::NoteSwitching() {
  source_.NoteSwitching();
  switched_at_ = Clock::Get().Steady();
}

void CTranThread::SetSendingOutput(bool on) {
  if (on != IsOutputWanted()) TakeInSpokenWords();
  if (on != IsOutputWanted()) NoteSwitching();
  NoteOnAir(on);
  if (!sends_behind_older_) return SwitchSending(on);
  sends_behind_older_ = on;
  if (!on && IsSendingOutput()) return SwitchSending(false);  // strokes are held back from some
  KeepStateNow();
}

void CTranThread::SwitchSending(bool on, bool text_goes_on) {
  const auto self = shared_from_this();
  if (text_goes_on) {
    returned_.FillUpTo(pending_.size(), document_.GetAirMark());
  } else {
    if (IsRunning()) FlushPending();
    // Nobody is to read a name without words, but a question that follows brings his by-line.
    CTranEntry* const waiting = stage_.EditState().LastWaiting();
    const bool is_named = waiting && waiting->IsParagraph();
    if (!on && is_named) waiting->air_mark = AirMark::kOffAir;
    if (HappensNow()) {
      WriteWaitingWords();
    } else if (!is_named) {
      SettleText();
    }
    written_ = {};  // no longer entry reaches over the moment of switching
    if (early_words_ && early_words_->open_outline) {
      source_.MarkInNotes({*std::exchange(early_words_->open_outline, {})}, kPauseFollows);
    }
  }
  if (!on) stage_.LeaveOutOldCaptions();
  on && !std::exchange(uses_outputs_, true) ? StartOutputs() : stage_.SetSendingOutput(on);
  stage_.ReleaseText(document_.cursor());  // or it would go out again after a crash
  KeepStateNow();
}

/// The text is the same whoever reads along: an outline goes on, for those who have its beginning.
void CTranThread::SwitchOutput(COutReal& output, bool on) {
  source_.NoteSwitching();
  held_back_from_.erase(&output);
  SwitchOneOutput(output, on);
}

void CTranThread::SwitchOneOutput(COutReal& output, bool on) {
  const auto self = shared_from_this();
  WriteWaitingWords();
  stage_.SwitchOutput(output, on);
  if (on) moved_lines_.OnCorrected();  // while it was off, it wasn't told
  KeepStateNow();
}

void CTranThread::OnRecordingBegun() {
  FollowRecording();
  const SessionRecorder* const recorder = host_.recorder();
  // Later recordings of a job begin behind whatever was written by then.
  const bool is_first = document_.header().layout.time_start == 0;
  if (!is_first || recorder == nullptr) return;
  const std::int32_t begin = recorder->GetRecordedMilliseconds();
  source_.LeaveWithoutSound(begin);
  const PassGuard pass(*this);
  for (CParagraph* at = &document_.GetFirstParagraph(); at; at = at->Next()) {
    for (int i = 0; i < at->GetUnitCount(); ++i) {
      ParagraphUnit stroke = at->GetUnit(i);
      if (stroke.milliseconds >= begin) stroke.milliseconds = kNoSound;
      at->SetUnit(i, stroke);
    }
    const ParagraphTime time = at->GetTimeStamp();
    const bool is_said = time.time != StrokeTime{};
    if (is_said && time.elapsed >= begin) at->SetTimeStamp({time.time, kNoSound});
  }
}

void CTranThread::StartRecording() {
  SessionRecorder* const recorder =
      RecordJob(document_.GetPath(), CountRecordedMs(document_), host_);
  if (recorder == nullptr) return;
  UseOwnRecording(document_);
  OnRecordingBegun();
  if (recording_was_paused_) recorder->PauseRecording(true);
  const StrokeTime now = GetLocalTimeBytes();
  const PassGuard pass(*this);
  SetRecordingStart(document_, recording_.start_time());
  // Viewers take it as the time of their last line, and would no longer find that.
  if (HasText(document_)) return;
  stage_.SendToOutputs(OutputEvent::kTimecode, TimecodeText(now), &at_);
}

/// Learns which strokes end spelling by themselves: punctuation and others that spell no letter.
void CTranThread::LearnModeEndings() {
  for (const char* const steno : {"-FPLT", "-RBGS", "STKPWHR", "-FRPBLGTS"}) {
    mode_endings_.insert(EncodeStenoText(kStandardLayout, steno));
  }
  for (const StenoKeys& keys : user_.excluded_strokes()) mode_endings_.insert(KeyBytes(keys));
}

/// An entry of the program's own, which isn't counted among the translated ones.
void CTranThread::WriteText(std::string text) {
  DixEntry entry;
  entry.text = std::move(text);
  entry.SetLayout(user_.settings.translation.writer_language);
  const int translated = document_.GetInfoInt(DocInfoKey::kEntries);
  CommitEntry(entry);
  document_.SetInfoInt(DocInfoKey::kEntries, translated);
}

}  // namespace quorvex
