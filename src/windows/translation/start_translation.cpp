#include "windows/translation/start_translation.h"

#include <QScreen>

#include "audio/speech/sp_engine.h"
#include "command_ids.h"
#include "core/files/files.h"
#include "core/files/paths.h"
#include "core/prompts.h"
#include "core/resources.h"
#include "document/files/job_files.h"
#include "document/files/reading_transcript.h"
#include "document/files/saving.h"
#include "document/job/edit_time.h"
#include "document/model/speakers.h"
#include "document/notes/notes_blocks.h"
#include "document/notes/redacted_strokes.h"
#include "settings/files/unsaved_settings.h"
#include "settings/user_set.h"
#include "string_ids/core.h"
#include "string_ids/document.h"
#include "string_ids/translation.h"
#include "translation/blocks/quiet_reading.h"
#include "translation/tran_thread.h"
#include "windows/frame/command_router.h"
#include "windows/frame/main_frame.h"
#include "windows/frame/notices.h"
#include "windows/frame/program_host.h"
#include "windows/kit/alert_dialog.h"
#include "windows/translation/last_input.h"
#include "windows/translation/replaced_transcript.h"
#include "windows/translation/translate_dialog.h"
#include "writers/realtime_command.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;

enum class Existing { kAppend, kRetranslate, kCancel };

/// What a new translation takes over from the transcript that it replaces.
struct Inheritance {
  std::optional<RedactedStrokes> redacted;
  std::optional<LiveSwitches> interrupted_session;
  std::optional<TranscriptHeader> header;
};

/// Whether the notes tell a new translation which words to redact. What a machine sends again has
/// other times, and not every machine says which strokes these are.
bool TellRedacted(const TranslationChoice& choice, const RedactedStrokes& redacted) {
  if (choice.mode == TranslationMode::kRealtime) return false;
  if (!PathExists(choice.notes)) return true;  // nothing comes of the translation
  auto notes = DocumentRegistry::Get().notes.Open(choice.notes);
  const bool are_found = notes && redacted.AreIn(*notes);
  DocumentRegistry::Get().notes.Close(notes);
  return are_found;
}

/// Reads what the transcript leaves to the new translation that is to replace it. False when the
/// user keeps the transcript, since not all that is redacted in it will be known again.
bool ReadInheritance(const TranslationChoice& choice, Inheritance& left) {
  auto transcript = OpenForReading(choice.text);
  if (!transcript) return true;
  left.interrupted_session = FindLiveSwitches(*transcript);
  left.header = transcript->header();
  left.redacted.emplace(*transcript).Follow(*transcript);
  CloseAfterReading(transcript);
  return left.redacted->IsEmpty() || TellRedacted(choice, *left.redacted) ||
         ShowAlert(str::kRetranslationOpensRedacted, Buttons::kYesNoSafe) == Answer::kYes;
}

/// Asks what to do with a transcript that exists already.
Existing AskAboutExisting(const TranslationChoice& choice, Inheritance& left) {
  std::error_code error;
  if (choice.one_button || !fs::exists(choice.text, error)) return Existing::kAppend;
  switch (ShowAlert(str::kJobExists, Buttons::kOwnLabels)) {
    case 0:
      return Existing::kAppend;
    case 1:
      return ReadInheritance(choice, left) ? Existing::kRetranslate : Existing::kCancel;
    default:
      return Existing::kCancel;
  }
}

/// Lets a translation of notes redact what was redacted in the transcript that it replaces or, if
/// there is none, in that of the notes' own job.
void PassRedactionOn(std::optional<RedactedStrokes>& redacted, CEngDoc& document,
                     const TranslationChoice& choice) {
  if (!redacted && choice.mode != TranslationMode::kRealtime) {
    const auto job = ReadQuietly(GetTranscriptOf(choice.notes));
    if (job) redacted.emplace(*job).Follow(*job);
  }
  if (!redacted) return;
  redacted->AddInserted(choice.notes);
  redacted->KeepIn(document);
  // A crash may come before the next regular time.
  if (!redacted->IsEmpty()) document.Get<Saving>().Finish(false);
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

void ShowStatistics(CommandRouter& router) {
  if (!GetUserSet().settings.translation.show_stats) return;
  const CommandState state = router.GetState(cmd::kRealtimeStatus);
  if (state.enabled && !state.is_on.value_or(true)) router.Run(cmd::kRealtimeStatus);
}

/// Starts the translation. If the quick way was chosen, the whole notes file is translated when
/// this returns.
bool Translate(CMainFrame& frame, ChildFrame& window, TranslationChoice choice,
               const std::optional<LiveSwitches>& replaced_session) {
  CEngDoc& document = *window.transcript();
  if (document.translation() != nullptr) {
    ShowAlert(str::kBeingTranslated);
    return true;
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
  request.replaced_session = replaced_session;
  if (!BeginTranslation(document, request, frame.host())) return false;
  ShowStatistics(frame.router());
  if (choice.share) frame.router().Post(cmd::kShareDocument);
  return true;
}

std::optional<TranslationChoice> Choose(CMainFrame& frame, const fs::path& text, int flags,
                                        const fs::path& notes) {
  CUserSet& user = GetUserSet();
  TranslationSettings& settings = user.settings.translation;
  if (flags & kOneButton) {
    settings.real_time = true;
    return OneButtonChoice(user);
  }
  TranslationChoice choice;
  const bool quickly = settings.quick_tran || (flags & kQuickly);
  if (quickly) choice.mode = TranslationMode::kQuickTran;
  if (!text.empty()) {
    choice.text = text;
    choice.notes = !notes.empty() ? notes : GetNotesOfJob(text);
  }
  if (flags & kQuickly) {
    choice.dictionaries = ChooseJobDictionaries(user, text);
    return choice;
  }
  CTranDlg dialog(choice, &frame);
  if (flags & kOfferQuickly) dialog.OfferQuickTran();
  if (!RunDialog(dialog)) return std::nullopt;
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
  GetUserSet().settings.translation.quick_tran = choice->mode == TranslationMode::kQuickTran;
  // Stored at once, since a crash may come before the next regular time.
  KeepUnsavedSettings(GetUserSet());

  Inheritance left;
  const Existing existing = AskAboutExisting(*choice, left);
  const auto* const input = FindService<LastInput>();
  const RealtimeCommand command(input ? input->Ago() : std::chrono::milliseconds());
  ReplacedTranscript replaced;
  if (existing == Existing::kRetranslate) {
    if (!frame.windows().CloseFile(choice->text) || !replaced.PutAside(choice->text)) return;
  }
  ChildFrame* window = frame.windows().Open(choice->text, DocumentKind::kTranscript);
  if (window == nullptr) {
    replaced.BringBack();
    return;
  }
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
  if (left.header) TakeSpeakers(*window->transcript(), *left.header);
  PassRedactionOn(left.redacted, *window->transcript(), *choice);
  if (Translate(frame, *window, *choice, left.interrupted_session) || !replaced.IsAside()) return;
  if (frame.windows().CloseFile(choice->text)) {
    replaced.BringBack();
    frame.windows().Open(choice->text);
  }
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
