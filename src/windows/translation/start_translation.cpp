#include "windows/translation/start_translation.h"

#include <QScreen>

#include "audio/speech/sp_engine.h"
#include "command_ids.h"
#include "core/files/files.h"
#include "core/files/paths.h"
#include "core/prompts.h"
#include "core/resources.h"
#include "document/files/job_files.h"
#include "document/job/day_on_air.h"
#include "document/job/edit_time.h"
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
#include "windows/translation/inheritance.h"
#include "windows/translation/last_input.h"
#include "windows/translation/replaced_transcript.h"
#include "windows/translation/translate_dialog.h"
#include "writers/realtime_command.h"
#include "writers/writer.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;

enum class Existing { kAppend, kRetranslate, kCancel };

/// Writer and recording from the command for realtime on: the hearing may go on while the user is
/// asked what to do with a transcript that exists.
class EarlyStart {
 public:
  EarlyStart(const TranslationChoice& choice, SessionHost& host) : choice_(choice), host_(host) {
    const auto transcript = IsNeeded() ? ReadQuietly(choice.text) : nullptr;
    if (!transcript) return;
    writer_ = OpenWriterFor(*transcript, {.mode = choice.mode, .notes = choice.notes}, host);
  }
  ~EarlyStart() {
    if (recorder_) recorder_->StopRecording();
    RetireWriter(std::move(writer_));
  }
  EarlyStart(const EarlyStart&) = delete;
  EarlyStart& operator=(const EarlyStart&) = delete;

  /// To be called as soon as the user hasn't cancelled.
  void Record() {
    const SessionRecorder* const recorder = host_.recorder();
    if (!IsNeeded() || !recorder || recorder->IsRecording()) return;
    recorder_ = RecordJob(choice_.text, host_);
  }
  /// The session goes on from here. None when it has to open the writer itself.
  std::unique_ptr<CWriter> HandOver() {
    recorder_ = nullptr;
    return std::move(writer_);
  }

 private:
  bool IsNeeded() const {
    return choice_.mode == TranslationMode::kRealtime && !choice_.one_button &&
           PathExists(choice_.text);
  }

  const TranslationChoice& choice_;
  SessionHost& host_;
  std::unique_ptr<CWriter> writer_;
  SessionRecorder* recorder_ = nullptr;  ///< while nobody else would end it
};

/// Asks what to do with a transcript that exists already.
Existing AskAboutExisting(const TranslationChoice& choice, EarlyStart& early, Inheritance& left) {
  std::error_code error;
  if (choice.one_button || !fs::exists(choice.text, error)) return Existing::kAppend;
  const int answer = ShowAlert(str::kJobExists, Buttons::kOwnLabels);
  if (answer != 0 && answer != 1) return Existing::kCancel;
  early.Record();
  if (answer == 0) return Existing::kAppend;
  return left.ReadReplaced(choice) ? Existing::kRetranslate : Existing::kCancel;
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

/// Nothing else on the screen tells whoever went to lunch off the record.
void TellThatOutputIsOn(CMainFrame& frame, const CEngDoc& document) {
  const CTranThread* const session = GetTranslationSession(document);
  if (session == nullptr || !session->IsOutputWanted()) return;
  Notices(frame).Show(str::kOutputIsOnAgain, ReadAlert(LoadResString(str::kOutputIsOnAgain)));
}

void ShowStatistics(CommandRouter& router) {
  if (!GetUserSet().settings.translation.show_stats) return;
  const CommandState state = router.GetState(cmd::kRealtimeStatus);
  if (state.enabled && !state.is_on.value_or(true)) router.Run(cmd::kRealtimeStatus);
}

/// Starts the translation. If the quick way was chosen, the whole notes file is translated when
/// this returns.
bool Translate(CMainFrame& frame, ChildFrame& window, TranslationChoice choice,
               const Inheritance& left, EarlyStart& early) {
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
  request.earlier_text_on_air = left.text_on_air();
  request.replaced_session = left.interrupted_session();
  request.earlier_paragraphs = left.paragraphs();
  request.left_out = left.left_out();
  const bool was_off_the_record = HasEndedOffAir(document);
  if (!BeginTranslation(document, request, frame.host(), early.HandOver())) return false;
  if (was_off_the_record) TellThatOutputIsOn(frame, document);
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
    choice.dictionaries = ChooseJobDictionaries(user, text, choice.notes);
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

  const auto* const input = FindService<LastInput>();
  const RealtimeCommand command(input ? input->Ago() : std::chrono::milliseconds());
  EarlyStart early(*choice, frame.host());
  Inheritance left;
  const Existing existing = AskAboutExisting(*choice, early, left);
  ReplacedTranscript replaced;
  if (existing == Existing::kRetranslate) {
    if (!frame.windows().CloseFile(choice->text) || !replaced.PutAside(choice->text)) return;
  }
  if (existing != Existing::kCancel) left.ReadJob(*choice);
  const bool is_new = !PathExists(choice->text);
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
  left.PassOn(*window->transcript(), is_new, *choice);
  if (replaced.IsAside() && choice->mode == TranslationMode::kRealtime) {
    // The job's notes are known to be its own, so they are translated before realtime goes on.
    window->transcript()->SetInfoInt(DocInfoKey::kNotesInText, 0);
  }
  if (Translate(frame, *window, *choice, left, early) || !replaced.IsAside()) return;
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
