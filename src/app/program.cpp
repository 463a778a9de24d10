#include "app/program.h"

#include <QApplication>
#include <QDateTime>
#include <QMessageBox>
#include <QTimer>
#include <algorithm>

#include "app/crash_report.h"
#include "app/parts.h"
#include "app/unattended_end.h"
#include "audio/mm_thread.h"
#include "command_ids.h"
#include "core/files/files.h"
#include "core/files/paths.h"
#include "core/log.h"
#include "core/post.h"
#include "core/text/strings.h"
#include "document/files/change_log.h"
#include "document/files/close_transcript.h"
#include "document/files/saving.h"
#include "string_ids/audio.h"
#include "string_ids/document.h"
#include "string_ids/settings.h"
#include "translation/session/session_start.h"
#include "translation/session/stroke_trouble.h"
#include "translation/tran_thread.h"
#include "windows/frame/command_router.h"
#include "windows/frame/help_pages.h"
#include "windows/frame/installation_memory.h"
#include "windows/frame/main_frame.h"
#include "windows/frame/pump.h"
#include "windows/frame/services/multimedia.h"
#include "windows/kit/new_user_wizard.h"
#include "windows/kit/qt_text.h"
#include "windows/kit/style.h"
#include "windows/realtime/output_stages.h"

namespace quorvex {
namespace {

/// Ends all translations that are running. False when the user refuses; no window has closed then.
bool EndTranslations() {
  // The end of a translation shows a report, and while that is open documents may be opened or
  // closed. So the list is a copy that holds on to each of them.
  const std::vector<TranscriptLease> documents = DocumentRegistry::Get().transcripts.all();
  for (const TranscriptLease& document : documents) {
    if (document->translation() == nullptr) continue;
    if (!document->translation()->HasStopped() &&
        ShowAlert(str::kStopTranslation, Buttons::kYesNoSafe) != Answer::kYes) {
      return false;
    }
    DetachRealtime(*document);
  }
  return true;
}

/// Asks whether recorded sound may be lost that is still in memory because the disk is full. True
/// when there is none.
bool GivesUpUnwrittenSound() {
  CMMThread* const audio = GetMultimediaThread();
  const std::string reason = audio ? audio->FindUnwrittenSound().get() : "";
  return reason.empty() ||
         ShowAlert(str::kGiveUpSound, Buttons::kYesNoSafe, reason) == Answer::kYes;
}

}  // namespace

CQvxApp::CQvxApp(SystemPlaces places, ShellCommand command)
    : command_(std::move(command)),
      program_(places.program),
      user_(places),
      use_user_(user_),
      use_prompts_(prompts_),
      socket_(GetCopySocket(places.profile)),
      held_words_(socket_.native() + "-held-words"),
      left_held_words_(places.profile.empty() ? "" : places.profile.native() + "-held-words") {
  user_.session.program_version = QUORVEX_VERSION;
}

CQvxApp::~CQvxApp() = default;

int CQvxApp::Run() {
  if (IsLeftToOtherCopy()) return 0;
  UnattendedEnd unattended_end(logged_prompts_);
  Stages stages(GetStages(), [](const Stage&, const std::string& reason) {
    Prompts::Get().ShowText(reason, Buttons::kOk);
  });
  if (!stages.Start()) return 0;
  unattended_end.WatchForLostScreen();
  return QApplication::exec();
}

std::vector<Stage> CQvxApp::GetStages() {
  const auto watch_for_crashes = [this] {
    // If the users' folder has gone, a report written there would make it anew before the user has
    // been told. Reports go into the documents folder then.
    WatchForCrashes(
        user_.FindMissingFolder() ? user_.documents_folder() : user_.ResolveFolder("MAIN"),
        user_.session.program_version, program_ / "quorvex");
  };
  return {
      {"Open log", [this] { return StartLog(); }, Doing(CloseLog)},
      {"Watch for crashes", Doing(watch_for_crashes), Doing(StopWatchingForCrashes)},
      {"Connect engine", [this] { return ConnectEngine(); }, [this] { return DisconnectEngine(); },
       true},
      {"Prepare main frame window", [this] { return MakeWindow(); },
       [this] { return CloseWindow(); }, true, "Main window closing"},
      {"Load user", [this] { return LoadUser(); }, [this] { return SaveUser(); }, true,
       "save user settings"},
      {"Start pump", Doing([this] { frame_->pump().Start(); }),
       Doing([this] { frame_->pump().Stop(); })},
      {.name = "Start the parts",
       .start = {},
       .undo = {},
       .followers = [this] { return frame_->stages(); }},
      {"Enable open command", Doing([this] { listener_.Listen(socket_); }),
       Doing([this] { listener_.Close(); })},
      {"Set up display", Doing([this] { OpenFiles(); }), Doing([this] { CloseDocuments(); }), false,
       "close windows"},
      {"End setup", {}, {}},
  };
}

// --- The stages

Result CQvxApp::StartLog() {
  if (Result result = MakeDirectory(user_.documents_folder()); !result) return result;
  OpenLog(user_.documents_folder() / "QuorvexCAT.log");
  WriteLog(std::string(53, '-'));
  WriteLog("START QUORVEX");
  WriteLog(QDateTime::currentDateTime().toString(Qt::TextDate).toStdString());
  WriteLog("Version: " + user_.session.program_version);
  WriteLog("Parse command line");
  return Result::Ok();
}

Result CQvxApp::ConnectEngine() {
  host_ = std::make_unique<ProgramHost>(user_);
  if (CopyFileWhole(left_held_words_, held_words_)) DeleteFileForced(left_held_words_);
  host_->outputs()->KeepHeldWordsIn(held_words_);
  if (const std::filesystem::path folder = user_.profile.Folder(); !folder.empty()) {
    host_->outputs()->host().lines_on_air.Open(folder / "lines-on-air");
  }
  ConnectUserDialogs(user_);
  user_.hooks.loaded = [this] { OnUserLoaded(); };
  // The key router looks keys up at each press and needs no table, but the tips of buttons name the
  // keys and have to be renewed.
  user_.hooks.build_accelerator_tables = [this] {
    if (frame_) frame_->router().RefreshActions();
  };
  user_.hooks.saving = [this] {
    if (frame_) emit frame_->SavingUser();
  };
  ConnectPrompts();
  DocumentHooks& documents = DocumentRegistry::Get().hooks;
  documents.close_windows = [this](const std::filesystem::path& file) {
    if (frame_) frame_->windows().CloseFile(file);
  };
  documents.translation_ended = [] { SendTextToMainFrame({}); };
  return Result::Ok();
}

void CQvxApp::ConnectPrompts() {
  prompts_.hooks.open_help = [this](int alert) {
    const std::filesystem::path page = FindHelpPage(alert);
    if (!page.empty()) {
      OpenInBrowser(page);
    } else if (frame_) {
      frame_->router().Run(cmd::kHelpTopics);  // the command tells the user that there is no help
    }
  };
  prompts_.hooks.main_window = [this]() -> QWidget* { return frame_.get(); };
  prompts_.hooks.caret = [this] {
    const ChildFrame* window = frame_ ? frame_->windows().active() : nullptr;
    return window ? window->GetCaretLine() : QRect();
  };
}

Result CQvxApp::DisconnectEngine() {
  user_.hooks = {};
  prompts_.hooks = {};
  DocumentRegistry::Get().hooks = {};
  // Runs what devices and files have still posted, now that the hooks are gone and it reaches
  // nobody.
  Post::Get().Run();
  host_.reset();
  std::error_code error;
  const auto size = std::filesystem::file_size(held_words_, error);
  if (!error && size > 0 && !left_held_words_.empty()) {
    std::filesystem::copy_file(held_words_, left_held_words_,
                               std::filesystem::copy_options::overwrite_existing, error);
  }
  return Result::Ok();
}

Result CQvxApp::MakeWindow() {
  frame_ = std::make_unique<CMainFrame>(*host_);
  WriteLog("Prepare document types");
  AddParts(*frame_);
  connect(frame_.get(), &CMainFrame::CloseRequested, this, &CQvxApp::Leave);
  WriteLog("Enable drag/drop");
  connect(frame_.get(), &CMainFrame::FilesDropped, this,
          [this](const std::vector<std::filesystem::path>& files) { Receive({files}); });
  connect(&listener_, &CopyListener::CommandReceived, this, &CQvxApp::Receive);
  WriteLog("Load profile settings");
  frame_->RestorePlace();
  WriteLog("Show main window");
  frame_->show();
  return Result::Ok();
}

/// Saves and closes, without asking, whatever is still open. When the user leaves, all documents
/// have been closed before; only when the system ends the program are some left.
void CQvxApp::CloseDocuments() {
  if (CEngDoc* document = frame_->FindTranslatingDocument()) {
    if (CTranThread* session = GetTranslationSession(*document)) session->AwaitReturn();
    DetachRealtime(*document);
  }
  if (frame_->windows().CloseAll()) return;
  // If a window refuses to close, every transcript is still saved, each by itself.
  const std::vector<TranscriptLease> documents = DocumentRegistry::Get().transcripts.all();
  for (const TranscriptLease& document : documents) document->Get<Saving>().Finish(false);
}

Result CQvxApp::CloseWindow() {
  CloseDocuments();
  frame_.reset();
  return Result::Ok();
}

/// Loads the user who was last at work, or whom the user chooses; at the first start, makes a new
/// one.
Result CQvxApp::LoadUser() {
  while (const auto folder = user_.FindMissingFolder()) {
    constexpr int kTryAgain = 0;
    constexpr int kNewUser = 1;
    const int answer = ShowAlert(str::kUserFolderMissing, Buttons::kOwnLabels, PathText(*folder));
    if (answer == kNewUser) break;
    if (answer != kTryAgain) return Result::Failure({});
  }
  std::error_code error;
  const std::string& file = user_.installation.user_file;
  const bool is_known =
      !file.empty() && std::filesystem::exists(user_.ResolveFolder("USER", file), error);
  // Who opens a file wants to see that file, not a list of users.
  const bool at_once = user_.installation.auto_start || !command_.files.empty();
  const int options = CUserSet::kAskPassword | (at_once ? 0 : CUserSet::kOfferUsers);
  const bool is_loaded = is_known ? user_.OpenUser(options) : user_.CreateOrPickUser();
  if (!is_loaded) return Result::Failure({});
  WriteLog("User loaded.");
  return Result::Ok();
}

/// Tries until the user gives up: a full disk can be given room, and the settings would be lost.
Result CQvxApp::SaveUser() {
  if (!user_.UserLoaded()) return Result::Ok();
  Result saved = user_.Save();
  while (!saved) {
    WriteLog("The user settings could not be saved. " + saved.reason());
    if (Prompts::Get().ShowText(saved.reason(), Buttons::kRetryCancel) != Answer::kRetry) break;
    saved = user_.Save();
  }
  return Result::Ok();
}

void CQvxApp::OnUserLoaded() {
  while (const auto folder = user_.FindAbsentFolder()) {
    constexpr int kTryAgain = 0;
    const std::string place = PathText(user_.ResolveFolder(*folder));
    const int answer = ShowAlert(str::kFolderAbsent, Buttons::kOwnLabels, place);
    if (answer != kTryAgain) user_.GoOnWithout(*folder);
  }
  RememberLogFolder();
  if (!frame_) return;
  emit frame_->UserLoaded();
  frame_->ApplySettings();
}

/// Users may have folders of their own for change logs.
void CQvxApp::RememberLogFolder() {
  constexpr std::size_t kMostFolders = 8;
  constexpr std::string_view kKey = "Log folders";
  const std::string kept = user_.profile.ReadText("Quorvex", kKey);
  std::vector<std::string> names = SplitString(kept, '\t');
  const std::string own = PathText(user_.ResolveFolder("LOG"));
  std::erase_if(names, [&own](const std::string& name) { return name.empty() || name == own; });
  if (names.size() >= kMostFolders) names.pop_back();
  std::vector<std::filesystem::path> others;
  for (const std::string& name : names) others.push_back(StoredPath(name));
  ChangeLog::SetOtherFolders(std::move(others));
  names.insert(names.begin(), own);
  if (const std::string all = JoinStrings(names, '\t'); all != kept) {
    RememberForInstallation("Quorvex", kKey, all);
  }
}

void CQvxApp::OpenFiles() {
  const std::string number = command_.print ? "2" : "1";
  for (const std::filesystem::path& file : command_.files) {
    WriteLog("Shell command: " + number + ", " + file.string());
    if (command_.print) {
      // Its dialog must not hold up the start.
      QTimer::singleShot(0, this, [this, file] { Receive({.files = {file}, .print = true}); });
    } else if (!frame_->windows().OpenDocumentFile(file)) {
      WriteLog("Process shell failed.");
    }
  }
}

// --- Other copies

bool CQvxApp::IsLeftToOtherCopy() {
  if (!HasRunningCopy(socket_)) return false;
  if (command_.files.empty()) {
    const auto answer = QMessageBox::question(
        nullptr, "Total Quorvex", "Are you sure you wish to run multiple copies of Quorvex?");
    if (answer == QMessageBox::Yes) return false;
    (void)ReachRunningCopy(socket_, command_);  // one that is busy comes to the front later
    return true;
  }
  return ReachRunningCopy(socket_, command_);
}

void CQvxApp::Receive(const ShellCommand& command) {
  // Who wants the program now doesn't want to leave it. Whoever leaves after that means it.
  if (std::exchange(is_leaving_, false)) {
    ComeBackSoon(command);
  } else {
    ComeBack(command);
  }
}

void CQvxApp::ComeBackSoon(const ShellCommand& command) {
  constexpr int kSoon = 200;  // milliseconds
  QTimer::singleShot(kSoon, this, [this, command] { ComeBack(command); });
}

void CQvxApp::ComeBack(const ShellCommand& command) {
  // A file may be opened when whatever is asked now has been answered.
  if (is_leaving_ || QApplication::activeModalWidget() != nullptr || IsInTurn()) {
    ComeBackSoon(command);
    return;
  }
  if (!frame_) return;
  frame_->setWindowState(frame_->windowState() & ~Qt::WindowMinimized);
  frame_->raise();
  frame_->activateWindow();
  for (const std::filesystem::path& file : command.files) {
    if (!frame_) return;  // the system may have ended the program under a dialog
    const bool is_open = frame_->windows().OpenDocumentFile(file) != nullptr;
    if (is_open && command.print) frame_->router().Run(cmd::kPrint);
  }
}

// --- The end

bool CQvxApp::PrepareToEnd() {
  WriteLog("User closed main window");
  return CloseLeftNotes() && EndTranslations() && !HasUnwrittenStrokes() &&
         GivesUpUnwrittenSound() && frame_->windows().CloseAll();
}

void CQvxApp::Leave() {
  RunBetweenTurns([this] {
    is_leaving_ = true;
    const bool may_leave =
        PrepareToEnd() && AwaitReaders(*host_->outputs(), [this] { return !is_leaving_; });
    if (!std::exchange(is_leaving_, false) || !may_leave) return;
    frame_->SavePlace();
    frame_->hide();
    QApplication::exit();  // quit() would ask the main window to close once more
  });
}

}  // namespace quorvex
