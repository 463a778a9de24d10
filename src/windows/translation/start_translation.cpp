#include "windows/translation/start_translation.h"

#include <QScreen>
#include <utility>

#include "audio/speech/sp_engine.h"
#include "command_ids.h"
#include "core/files/file_lock.h"
#include "core/files/file_prompts.h"
#include "core/files/files.h"
#include "core/files/paths.h"
#include "core/prompts.h"
#include "core/resources.h"
#include "document/files/backup_copies.h"
#include "document/files/job_files.h"
#include "document/files/logged_work.h"
#include "document/files/saving.h"
#include "document/job/day_on_air.h"
#include "document/job/edit_time.h"
#include "document/job/live_job.h"
#include "jobs/start/early_start.h"
#include "jobs/start/files_of_job.h"
#include "jobs/start/inheritance.h"
#include "realtime/output_choices.h"
#include "realtime/outputs.h"
#include "settings/files/unsaved_settings.h"
#include "settings/user_set.h"
#include "string_ids/core.h"
#include "string_ids/document.h"
#include "string_ids/translation.h"
#include "translation/session/closing_block.h"
#include "translation/session/live_mark.h"
#include "translation/session/notes_of_source.h"
#include "translation/session/output_of_last_job.h"
#include "translation/tran_thread.h"
#include "windows/frame/command_router.h"
#include "windows/frame/main_frame.h"
#include "windows/frame/notices.h"
#include "windows/frame/program_host.h"
#include "windows/kit/alert_dialog.h"
#include "windows/translation/last_input.h"
#include "windows/translation/translate_dialog.h"
#include "writers/realtime_command.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;

enum class Existing { kAppend, kRetranslate, kCancel };

/// With one button: asks whether the interrupted job goes on. Otherwise a new one is chosen.
Existing AskAboutInterrupted(TranslationChoice& choice, EarlyStart& early) {
  const int answer =
      ShowAlert(str::kJobWasInterrupted, Buttons::kOwnLabels, PathText(choice.text.stem()));
  if (answer != 0 && answer != 1) return Existing::kCancel;
  if (answer == 1) {
    const TranslationChoice interrupted = std::exchange(choice, OneButtonChoice(GetUserSet()));
    early.LeaveInterrupted(interrupted.notes);
  }
  early.Record();
  return Existing::kAppend;
}

/// Asks what to do with a transcript that exists already.
Existing AskAboutExisting(TranslationChoice& choice, EarlyStart& early, Inheritance& left) {
  if (choice.is_interrupted) return AskAboutInterrupted(choice, early);
  std::error_code error;
  if (choice.one_button || !fs::exists(choice.text, error)) {
    early.Record();
    return Existing::kAppend;
  }
  for (;;) {
    const int answer = ShowAlert(str::kJobExists, Buttons::kOwnLabels);
    if (answer != 0 && answer != 1) return Existing::kCancel;
    early.Record();
    if (answer == 0) return Existing::kAppend;
    if (left.ReadReplaced(choice)) return Existing::kRetranslate;
    if (choice.mode != TranslationMode::kRealtime) return Existing::kCancel;
    left = Inheritance();  // whoever is writing already still wants realtime
  }
}

/// Opens a new transcript at the path of one that exists. That one stands until the new one has all
/// its text, and is among the backup copies then.
ChildFrame* OpenAnew(CMainFrame& frame, const fs::path& path) {
  if (!frame.windows().CloseFile(path)) return nullptr;
  if (FileLock::TryLock(path).IsBusy()) {
    ShowAlert(str::kOpenInAnotherCopy, Buttons::kOk, PathText(path));
    return nullptr;
  }
  const Result kept = KeepPresentVersion(GetUserSet().ResolveFolder("BACKUP"), path);
  ShowExceptionMessage("", kept);
  if (!kept) return nullptr;
  fs::path& begun_anew = DocumentRegistry::Get().begun_anew;
  begun_anew = WholePath(path);
  ChildFrame* const window = frame.windows().Open(path, DocumentKind::kTranscript);
  begun_anew.clear();
  return window;
}

void PlaceForTranslation(ChildFrame& frame, TranslationMode mode) {
  const UserSettings& settings = GetUserSet().settings;
  const WindowPlacement& place = settings.display.realtime_window;
  if (place.length != 0 && !frame.isMaximized()) {
    frame.setGeometry(
        QRect(QPoint(place.left, place.top), QPoint(place.right - 1, place.bottom - 1)));
  }
  frame.KeepPlaceOfTranslations();
  const bool live = mode == TranslationMode::kRealtime || mode == TranslationMode::kVirtualRealtime;
  if (live && settings.translation.split_percent != 0) {
    frame.SplitForRealtime(settings.translation.split_percent);
  }
}

/// Renames the job: adds the first number to its name that isn't in use.
void GiveNewName(TranslationChoice& choice) {
  CUserSet& user = GetUserSet();
  const std::string name = PathText(choice.text.stem());
  for (int number = 2; PathExists(choice.text) || PathExists(choice.notes); ++number) {
    const std::string numbered = name + "-" + std::to_string(number);
    choice.text = user.ResolveFolder("JOB", numbered + ".qvx");
    choice.notes = GetNotesOfJob(choice.text);
  }
  choice.dictionaries = DefaultJobDictionaries(user, choice.text);
}

/// A dictated transcript can't be continued, neither by voice nor with strokes. Users who have
/// started realtime with one button are speaking already, so they get a new job beside the old one;
/// others are told.
ChildFrame* OpenBesideDictation(CMainFrame& frame, TranslationChoice& choice) {
  if (!choice.one_button) {
    ShowAlert(str::kDictationTakesNoText);
    return nullptr;
  }
  GiveNewName(choice);
  ChildFrame* const window = frame.windows().Open(choice.text, DocumentKind::kTranscript);
  if (window != nullptr) {
    Notices(frame).Show(
        str::kDictationBeginsAnew,
        ReadAlert(LoadResString(str::kDictationBeginsAnew), PathText(choice.text.stem())));
  }
  return window;
}

/// Whoever reads along now must not get what was said off the record on the day that is replayed.
/// The notes don't tell what that was, and the transcript only if somebody has read along with it.
/// Nor does that tell which of the outputs was off if it was switched alone.
void AskAboutOffTheRecord(CMainFrame& frame, TranslationChoice& choice, Inheritance& left) {
  const RealtimeOutputs* const outputs = frame.host().outputs();
  const bool sends = choice.mode == TranslationMode::kVirtualRealtime && choice.enable_output &&
                     outputs && !outputs->empty();
  if (!sends) return;
  const auto& changes = left.changes_of_air_mark();
  if (changes.empty()) {
    choice.enable_output = ShowAlert(str::kReplaySendsAll, Buttons::kYesNoSafe) == Answer::kYes;
    return;
  }
  const auto is_wanted = [](const char* question) {
    return Prompts::Get().ShowText(question, Buttons::kYesNoSafe) == Answer::kYes;
  };
  const bool was_one_off =
      std::ranges::any_of(changes, [](const auto& change) { return change.second.switchings > 0; });
  if (was_one_off &&
      !is_wanted("One of your outputs was off for a while when these steno notes were written.\n"
                 "Now all outputs would get what went to the others then. Send it?")) {
    choice.enable_output = false;
  } else if (left.HasUnheard() &&
             is_wanted("No output was on when some of these steno notes were written, so nothing "
                       "tells what was off the record there.\nSend them to your outputs, too?")) {
    left.SendUnheard();
  }
}

/// Nothing else on the screen tells whoever went to lunch off the record.
void TellThatOutputIsOn(CMainFrame& frame, const CEngDoc& document) {
  const CTranThread* const session = GetTranslationSession(document);
  if (session == nullptr || !session->IsOutputWanted()) return;
  Notices(frame).Show(str::kOutputIsOnAgain, ReadAlert(LoadResString(str::kOutputIsOnAgain)));
}

/// Whoever has started the program anew may not think of it that nobody reads along.
void TellThatOutputIsOff(CMainFrame& frame, const CEngDoc& document) {
  const CTranThread* const session = GetTranslationSession(document);
  if (session == nullptr || session->IsOutputWanted() || frame.host().outputs()->empty()) return;
  Notices(frame).Show(str::kOutputIsStillOff, ReadAlert(LoadResString(str::kOutputIsStillOff)));
}

/// Whoever was to miss a talk in the morning would get nothing of the next hearing either.
void TellWhichOutputsAreOff(CMainFrame& frame, const CEngDoc& document) {
  const CTranThread* const session = GetTranslationSession(document);
  if (session == nullptr || !session->IsOutputWanted()) return;
  const RealtimeOutputs& outputs = *frame.host().outputs();
  std::string off;
  for (int i = 0; i < outputs.size(); ++i) {
    if (!outputs[i].enabled()) off += '\n' + DescribeOutput(outputs[i].settings());
  }
  if (off.empty()) return;
  Notices(frame).Show(str::kOutputsAreOff, ReadAlert(LoadResString(str::kOutputsAreOff), off));
}

/// Their outlines would go out as steno. The user is told once of each, since the job may have to
/// do without it.
void TellWhichDictionariesAreMissing(CMainFrame& frame, const CEngDoc& document) {
  constexpr char kMissing[] = "Missing dictionaries";
  Profile& profile = GetUserSet().profile;
  std::string missing;
  for (int i = 0; const JobDictionaryRef& listed : document.header().dictionaries) {
    const int is_missing{IsMissing(listed, i++, document.GetPath())};
    if (listed.name.empty() || !listed.use) continue;
    if (is_missing == profile.ReadInt(kMissing, listed.name)) continue;
    std::ignore = profile.WriteInt(kMissing, listed.name, is_missing);
    if (is_missing) missing += '\n' + listed.name;
  }
  if (missing.empty()) return;
  Notices(frame).Show(str::kDictionariesAreMissing,
                      ReadAlert(LoadResString(str::kDictionariesAreMissing), missing));
}

/// Whoever has translated a colleague's notes with her main dictionary has it from then on, and
/// sees it nowhere when realtime begins with one button.
void TellWhichMainIsNew(CMainFrame& frame, bool one_button) {
  constexpr char kLastMain[] = "Last main dictionary";
  CUserSet& user = GetUserSet();
  const std::string now = StripFileExtension(user.settings.general.main_dictionary);
  const std::string name = PathText(user.user_file().stem());
  const std::string before = user.profile.ReadText(kLastMain, name);
  if (now == before) return;
  std::ignore = user.profile.WriteText(kLastMain, name, now);
  if (before.empty() || !one_button) return;
  Notices(frame).Show(str::kMainIsNew, ReadAlert(LoadResString(str::kMainIsNew), now));
}

/// With one button, a job is named after the time. Whoever begins the next case within that minute
/// has the last one in the same transcript.
void TellThatJobGoesOn(CMainFrame& frame, const fs::path& job) {
  Notices(frame).Show(str::kJobGoesOn,
                      ReadAlert(LoadResString(str::kJobGoesOn), PathText(job.stem())));
}

/// Where a disk that is away was mounted, there may be a folder that takes a new job.
void TellThatJobIsMissing(CMainFrame& frame, const fs::path& job) {
  Notices(frame).Show(str::kJobIsMissing,
                      ReadAlert(LoadResString(str::kJobIsMissing), PathText(job.stem())));
}

/// An earlier job had this name, and only its text was deleted or taken elsewhere; or this one
/// began as a copy of another.
void BeginFilesAnew(CMainFrame& frame, TranslationChoice& choice) {
  const SessionRecorder* const recorder = frame.host().recorder();
  const fs::path aside = BeginFiles(choice, recorder && recorder->IsRecording());
  if (aside.empty()) return;
  Notices(frame).Show(str::kFilesPutAside,
                      ReadAlert(LoadResString(str::kFilesPutAside), PathText(aside)));
}

void ShowStatistics(CommandRouter& router) {
  if (!GetUserSet().settings.translation.show_stats) return;
  const CommandState state = router.GetState(cmd::kRealtimeStatus);
  if (state.enabled && !state.is_on.value_or(true)) router.Run(cmd::kRealtimeStatus);
}

/// Starts the translation. If the quick way was chosen, the whole notes file is translated when
/// this returns.
void Translate(CMainFrame& frame, ChildFrame& window, TranslationChoice choice,
               const Inheritance& left, EarlyStart& early) {
  CEngDoc& document = *window.transcript();
  if (document.translation() != nullptr) {
    ShowAlert(str::kBeingTranslated);
    return;
  }
  const std::vector<JobDictionaryRef> own = ReadJobDictionaries(choice.text);
  if (choice.has_own_dictionaries) {
    // What the job is to do without stays in its list, or it would come back when the job goes on.
    ListOthers(choice.dictionaries, own, false);
    ListOthers(choice.dictionaries, DefaultJobDictionaries(GetUserSet(), choice.text), false);
  } else {
    choice.dictionaries = MergeJobDictionaries(choice.dictionaries, own);
  }
  window.FollowTranslation();
  TranslationRequest request;
  request.mode = choice.mode;
  request.notes = choice.notes;
  request.dictionaries = choice.dictionaries;
  request.one_button = choice.one_button;
  request.initial_block_again = choice.initial_block_again;
  request.enable_output = choice.enable_output;
  request.earlier_text_on_air = left.text_on_air();
  request.changes_of_air_mark = left.changes_of_air_mark();
  request.replaced_session = left.interrupted_session();
  request.earlier_paragraphs = left.paragraphs();
  request.earlier_texts = left.texts();
  request.left_out = left.left_out();
  request.within_entries = left.within_entries();
  const bool is_realtime = choice.mode == TranslationMode::kRealtime;
  const bool was_off_the_record =
      (is_realtime &&
       FollowOutputOfLastJob(document, *frame.host().outputs(), choice.one_button)) ||
      HasEndedOffAir(document);
  const bool was_interrupted = WasInterrupted(document);
  const bool goes_on_unasked = choice.is_named_by_time && HasText(document) && !was_interrupted;
  if (is_realtime) KeepLiveJob(document.GetPath());
  if (!BeginTranslation(document, request, frame.host(), early.HandOver())) return;
  CTranThread* const session = GetTranslationSession(document);
  if (session && choice.sends_output && *choice.sends_output != session->IsOutputWanted()) {
    session->SetSendingOutput(*choice.sends_output);
  }
  if (was_off_the_record) TellThatOutputIsOn(frame, document);
  const bool stays_off = was_interrupted || was_off_the_record;
  if (stays_off && choice.enable_output) TellThatOutputIsOff(frame, document);
  if (goes_on_unasked) TellThatJobGoesOn(frame, choice.text);
  if (is_realtime) TellWhichMainIsNew(frame, choice.one_button);
  TellWhichOutputsAreOff(frame, document);
  TellWhichDictionariesAreMissing(frame, document);
  ShowStatistics(frame.router());
  if (choice.share) frame.router().Post(cmd::kShareDocument);
}

std::optional<TranslationChoice> Choose(CMainFrame& frame, const fs::path& text, int flags,
                                        const fs::path& notes) {
  CUserSet& user = GetUserSet();
  TranslationSettings& settings = user.settings.translation;
  if (flags & kOneButton) {
    settings.real_time = true;
    const TranslationChoice choice = OneButtonChoice(user);
    // That job goes on by itself.
    return choice.text == FindLiveJob() ? choice : ChooseInterrupted(user).value_or(choice);
  }
  TranslationChoice choice;
  const bool quickly = settings.quick_tran || (flags & kQuickly);
  if (quickly) choice.mode = TranslationMode::kQuickTran;
  if (!text.empty()) {
    choice.text = text;
    choice.are_notes_open = !notes.empty();
    choice.notes = choice.are_notes_open ? notes : GetNotesOfJob(text);
  }
  if (flags & kQuickly) {
    choice.dictionaries = ChooseJobDictionaries(user, text, choice.notes);
    return choice;
  }
  CTranDlg dialog(choice, &frame);
  if (flags & kOfferQuickly) dialog.OfferQuickTran();
  if (!RunDialog(dialog)) return std::nullopt;
  BringFilesToChosen(dialog.choice.text);
  if (dialog.choice.mode == TranslationMode::kRealtime) BeginFilesAnew(frame, dialog.choice);
  return dialog.choice;
}

}  // namespace

void StartTranslation(CMainFrame& frame, const fs::path& text, int flags, const fs::path& notes) {
  ChildFrame* running = nullptr;
  if (const CEngDoc* document = frame.FindTranslatingDocument(&running)) {
    if (running) frame.windows().Activate(*running);
    CTranThread* const session = GetTranslationSession(*document);
    if (session != nullptr && session->LacksWriter()) session->ReopenWriter();
    return;
  }
  std::optional<TranslationChoice> choice = Choose(frame, text, flags, notes);
  if (!choice) return;
  if (choice->notes == GetNotesOfJob(choice->text)) {
    TakeNotesOfSource(choice->text);
    if (choice->mode != TranslationMode::kRealtime) TakeNotesOfOtherDays(choice->text);
  }
  GetUserSet().settings.translation.quick_tran = choice->mode == TranslationMode::kQuickTran;
  // Stored at once, since a crash may come before the next regular time.
  KeepUnsavedSettings(GetUserSet());

  const auto* const input = FindService<LastInput>();
  const RealtimeCommand command(input ? input->Ago() : std::chrono::milliseconds());
  EarlyStart early(*choice, frame.host());
  Inheritance left;
  const Existing existing = AskAboutExisting(*choice, early, left);
  const bool replaces = existing == Existing::kRetranslate;
  const bool is_there = PathExists(choice->text) || WasTakenAway(choice->text);
  const bool is_new = replaces || !is_there;
  const bool is_missing = (flags & kOneButton) && choice->text == FindLiveJob() && !is_there;
  if (existing != Existing::kCancel) {
    left.ReadJob(*choice, is_new);
    AskAboutOffTheRecord(frame, *choice, left);
  }
  ChildFrame* window = replaces ? OpenAnew(frame, choice->text)
                                : frame.windows().Open(choice->text, DocumentKind::kTranscript);
  if (window == nullptr) return;
  if (window->transcript()->IsSessionGuest()) {
    ShowAlert(str::kIsSharedCopy);
    return;
  }
  if (existing == Existing::kAppend && HasVoiceData(*window->transcript())) {
    window = OpenBesideDictation(frame, *choice);
    if (window == nullptr) return;
  }
  PlaceForTranslation(*window, choice->mode);
  if (existing == Existing::kCancel) return;
  if (is_missing) TellThatJobIsMissing(frame, choice->text);
  left.PassOn(*window->transcript(), is_new, *choice);
  if (replaces && choice->mode == TranslationMode::kRealtime) {
    // The job's notes are known to be its own, so they are translated before realtime goes on.
    window->transcript()->SetInfoInt(DocInfoKey::kNotesInText, 0);
  }
  Translate(frame, *window, *choice, left, early);
  CEngDoc& document = *window->transcript();
  // The earlier transcript stands, since nothing has come of the new one.
  if (document.translation() || !document.Get<Saving>().AwaitsPlace()) return;
  if (frame.windows().CloseFile(choice->text)) frame.windows().Open(choice->text);
}

void ForceTranslation(CMainFrame& frame) {
  DixEntry entry;
  if (!AskForText(str::kEnterText, entry.text)) return;
  entry.SetLayout(GetUserSet().settings.translation.writer_language);
  // The translation may have ended while the user was answering.
  const CEngDoc* document = frame.FindTranslatingDocument();
  CTranThread* const session = document ? GetTranslationSession(*document) : nullptr;
  if (!session) return;
  CSpEngine* const speech = GetSpeechEngine();
  if (!speech || !speech->InsertForcedEntry(entry.text)) session->CommitEntry(entry);
}

}  // namespace quorvex
