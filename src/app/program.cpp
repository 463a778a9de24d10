#include "app/program.h"

#include <QApplication>
#include <QDateTime>
#include <QElapsedTimer>
#include <QMessageBox>
#include <QThread>
#include <QTimer>
#include <algorithm>

#include "app/crash_report.h"
#include "app/parts.h"
#include "command_ids.h"
#include "core/files/files.h"
#include "core/log.h"
#include "core/post.h"
#include "document/files/close_transcript.h"
#include "spelling/speller.h"
#include "string_ids/document.h"
#include "windows/frame/command_router.h"
#include "windows/frame/dictionary_setup.h"
#include "windows/frame/help_pages.h"
#include "windows/frame/main_dictionary.h"
#include "windows/frame/main_frame.h"
#include "windows/frame/pump.h"
#include "windows/kit/new_user_wizard.h"
#include "windows/kit/qt_text.h"
#include "windows/kit/style.h"
#include "writers/writer_options.h"

namespace quorvex {
namespace {

std::filesystem::path SocketPath() { return GetTempEnvironmentFolder() / "program"; }

Result Done(const std::function<void()>& action) {
  action();
  return Result::Ok();
}

/// Translations are asked about before any window closes: a refusal leaves everything as it was.
bool EndTranslations() {
  // Ending one shows a report, under which documents may come and go.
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

}  // namespace

CQvxApp::CQvxApp(SystemPlaces places, std::vector<std::filesystem::path> files)
    : files_(std::move(files)),
      program_(places.program),
      user_(std::move(places)),
      use_user_(user_),
      use_prompts_(prompts_) {
  user_.session.program_version = QUORVEX_VERSION;
}

CQvxApp::~CQvxApp() = default;

int CQvxApp::Run() {
  if (IsLeftToOtherCopy()) return 0;
  Stages stages(GetStages(), [](const Stage&, const std::string& reason) {
    Prompts::Get().ShowText(reason, Buttons::kOk);
  });
  if (!stages.Start()) return 0;
  return QApplication::exec();
}

std::vector<Stage> CQvxApp::GetStages() {
  const auto nothing = [] { return Result::Ok(); };
  return {
      {"Open log", [this] { return StartLog(); }, [] { return Done(CloseLog); }},
      {"Watch for crashes",
       [this] {
         WatchForCrashes(user_.ResolveFolder("MAIN"), user_.session.program_version,
                         program_ / "quorvex");
         return Result::Ok();
       },
       [] { return Done(StopWatchingForCrashes); }},
      {"Connect engine", [this] { return ConnectEngine(); }, [this] { return DisconnectEngine(); },
       true},
      {"Prepare main frame window", [this] { return MakeWindow(); },
       [this] { return CloseWindow(); }, true},
      {"Load user", [this] { return LoadUser(); }, [this] { return SaveUser(); }, true},
      {"Start pump",
       [this] {
         pump_ = std::make_unique<Pump>(*host_->outputs(), [this](const CEngDoc& document) {
           const ChildFrame* active = frame_->windows().active();
           return active && active->transcript() == &document;
         });
         pump_->Start();
         return Result::Ok();
       },
       [this] { return Done([this] { pump_.reset(); }); }},
      {"Prepare realtime outputs", nothing, [this] { return EndOutputs(); }},
      {"Load main dictionary",
       [this] { return Done([this] { frame_->main_dictionary().Open(); }); },
       [this] { return Done([this] { frame_->main_dictionary().Close(); }); }},
      {"Load spelling dictionaries", [] { return Done([] { GetSpeller(); }); },
       [] { return Done(CloseSpeller); }},
      {"Listen to other copies",
       [this] { return Done([this] { listener_.Listen(SocketPath()); }); },
       [this] { return Done([this] { listener_.Close(); }); }},
      {"Open files", [this] { return Done([this] { OpenFiles(); }); }, {}},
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
  return Result::Ok();
}

Result CQvxApp::ConnectEngine() {
  host_ = std::make_unique<ProgramHost>(user_);
  ConnectUserDialogs(user_);
  user_.hooks.loaded = [this] { OnUserLoaded(); };
  user_.hooks.saving = [this] { OnUserSaving(); };
  user_.hooks.broadcast_to_outputs = [this](std::string_view text, int event, CDocHandle* at) {
    host_->outputs()->BroadcastToOutputs(text, static_cast<OutputEvent>(event), at);
    return 0;
  };
  user_.hooks.make_dictionary = [](const std::filesystem::path& dictionary,
                                   const std::filesystem::path&) {
    return MakeFirstDictionary(dictionary);
  };
  prompts_.hooks.open_help = [this](int alert) {
    const std::filesystem::path page = FindHelpPage(alert);
    if (!page.empty()) {
      OpenInBrowser(page);
    } else if (frame_) {
      frame_->router().Run(cmd::kHelpTopics);  // says that there is none
    }
  };
  prompts_.hooks.main_window = [this]() -> QWidget* { return frame_.get(); };
  DocumentHooks& documents = DocumentRegistry::Get().hooks;
  documents.close_windows = [this](const std::filesystem::path& file) {
    if (frame_) frame_->windows().CloseFile(file);
  };
  documents.translation_ended = [] { SendTextToMainFrame({}); };
  DocumentRegistry::Get().dictionaries.SetOptions(MakeDixOptions(user_));
  return Result::Ok();
}

Result CQvxApp::DisconnectEngine() {
  user_.hooks = {};
  prompts_.hooks = {};
  DocumentRegistry::Get().hooks = {};
  // What devices and files have still to say finds nobody any more.
  Post::Get().Run();
  host_.reset();
  return Result::Ok();
}

Result CQvxApp::MakeWindow() {
  frame_ = std::make_unique<CMainFrame>(*host_);
  AddParts(*frame_);
  connect(frame_.get(), &CMainFrame::CloseRequested, this, &CQvxApp::Leave);
  connect(frame_.get(), &CMainFrame::FilesDropped, this, &CQvxApp::ReceiveFiles);
  connect(&listener_, &CopyListener::FilesReceived, this, &CQvxApp::ReceiveFiles);
  frame_->RestorePlace();
  frame_->show();
  return Result::Ok();
}

/// Documents are closed by now, unless the system ends the program: then they are saved unasked.
Result CQvxApp::CloseWindow() {
  if (CEngDoc* document = frame_->FindTranslatingDocument()) DetachRealtime(*document);
  frame_->windows().CloseAll();
  frame_.reset();
  return Result::Ok();
}

/// The user who was last at work, or whom the user chooses; at the first start a new one.
Result CQvxApp::LoadUser() {
  std::error_code error;
  const std::string& file = user_.installation.user_file;
  const bool is_known =
      !file.empty() && std::filesystem::exists(user_.ResolveFolder("USER", file), error);
  // Who opens a file wants to see that file, not a list of users.
  const bool at_once = user_.installation.auto_start || !files_.empty();
  const int options = CUserSet::kAskPassword | (at_once ? 0 : CUserSet::kOfferUsers);
  const bool is_loaded = is_known ? user_.OpenUser(options) : user_.CreateOrPickUser();
  return is_loaded ? Result::Ok() : Result::Failure({});
}

Result CQvxApp::SaveUser() { return user_.UserLoaded() ? user_.Save() : Result::Ok(); }

void CQvxApp::OnUserLoaded() {
  ApplyPortSettings(user_);
  host_->outputs()->Load(user_.settings.translation.outputs);
  DocumentRegistry::Get().dictionaries.SetOptions(MakeDixOptions(user_));
  if (frame_) frame_->ApplySettings();
}

/// Outputs are changed where they work, for example their captions' place.
void CQvxApp::OnUserSaving() {
  const RealtimeOutputs& outputs = *host_->outputs();
  std::vector<OutputSettings>& settings = user_.settings.translation.outputs;
  settings.clear();
  for (int i = 0; i < outputs.size(); ++i) settings.push_back(outputs[i].settings());
}

/// What was written to the outputs still goes out, but nobody waits long for a dead receiver.
Result CQvxApp::EndOutputs() {
  constexpr int kPatience = 1000;  // milliseconds
  RealtimeOutputs& outputs = *host_->outputs();
  outputs.Close();
  QElapsedTimer time;
  time.start();
  while (!outputs.IsClosed() && time.elapsed() < kPatience) {
    Post::Get().Run();  // links tell so that their bytes have gone
    outputs.Pump();
    QThread::msleep(5);
  }
  return Result::Ok();
}

void CQvxApp::OpenFiles() {
  for (const std::filesystem::path& file : files_) frame_->windows().Open(file);
}

// --- Other copies

bool CQvxApp::IsLeftToOtherCopy() {
  if (!HasRunningCopy(SocketPath())) return false;
  if (files_.empty()) {
    const auto answer = QMessageBox::question(
        nullptr, "Total Quorvex", "Are you sure you wish to run multiple copies of Quorvex?");
    if (answer == QMessageBox::Yes) return false;
  }
  return ReachRunningCopy(SocketPath(), files_);
}

void CQvxApp::ReceiveFiles(const std::vector<std::filesystem::path>& files) {
  // A file may be opened when whatever is asked now has been answered.
  if (QApplication::activeModalWidget() != nullptr || IsInTurn()) {
    constexpr int kSoon = 200;  // milliseconds
    QTimer::singleShot(kSoon, this, [this, files] { ReceiveFiles(files); });
    return;
  }
  if (!frame_) return;
  frame_->setWindowState(frame_->windowState() & ~Qt::WindowMinimized);
  frame_->raise();
  frame_->activateWindow();
  for (const std::filesystem::path& file : files) frame_->windows().Open(file);
}

// --- The end

bool CQvxApp::PrepareToEnd() {
  WriteLog("User closed main window");
  return EndTranslations() && frame_->windows().CloseAll();
}

void CQvxApp::Leave() {
  RunBetweenTurns([this] {
    if (!PrepareToEnd()) return;
    frame_->SavePlace();
    QApplication::quit();
  });
}

}  // namespace quorvex
