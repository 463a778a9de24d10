#include "windows/session/program_sessions.h"

#include <QApplication>

#include "audio/transcript/shared_audio.h"
#include "command_ids.h"
#include "core/files/paths.h"
#include "core/log.h"
#include "core/post.h"
#include "document/document_registry.h"
#include "document/files/change_log.h"
#include "document/job/job_dictionaries.h"
#include "session/shared/session_names.h"
#include "session/shared/shared_session.h"
#include "session/transcript/shared_transcript.h"
#include "settings/user_set.h"
#include "string_ids/session.h"
#include "string_ids/settings.h"
#include "translation/globals/entry_destination.h"
#include "translation/tran_thread.h"
#include "windows/frame/failures.h"
#include "windows/frame/main_frame.h"
#include "windows/frame/pump.h"
#include "windows/frame/services/info_display.h"
#include "windows/kit/alert_text.h"
#include "windows/kit/qt_color.h"
#include "windows/session/connection_dialog.h"
#include "windows/session/session_dialog.h"

namespace quorvex {
namespace {

constexpr int kUsersShownMs = 200;
constexpr std::size_t kLongestLine = 2200;

/// Text from other users: cut to a reasonable length, with letters outside the code page kept.
std::string ToMessage(std::u16string_view text) {
  return NameFromQt(ToQt(text.substr(0, kLongestLine)));
}

/// The transcript that the user shares as the host, kept with the computer for a crash.
constexpr std::string_view kSharedJobs = "Shared jobs";

std::string GetUserName() { return GetUserSet().user_file().stem().native(); }

void KeepSharedJob(const std::filesystem::path& transcript) {
  const Result kept =
      GetUserSet().profile.WriteText(kSharedJobs, GetUserName(), transcript.native());
  if (!kept) WriteLog("After a crash, nobody is told that this job was shared. " + kept.reason());
}

bool HasText(const CEngDoc& document) {
  for (const CParagraph* each = &document.GetFirstParagraph(); each; each = each->Next()) {
    if (!each->GetPlainText().empty()) return true;
  }
  return false;
}

void CarryAudio(CEngDoc& document) {
  SharedAudio& audio = document.Get<SharedAudio>();
  if (document.IsSessionGuest()) audio.ForgetBlocks();
  audio.send_play = [&document](int block) {
    if (auto* session = FindOpenSession(document)) session->transcript()->SendPlay(block);
  };
  audio.send_audio = [&document](std::string_view bytes, int block) {
    if (auto* session = FindOpenSession(document))
      session->transcript()->SendAudio({}, bytes, block);
  };
}

}  // namespace

ProgramSessions::ProgramSessions(CMainFrame& frame)
    : frame_(frame),
      notices_(frame),
      service_(std::make_shared<SessionService>(GetUserSet(), static_cast<SharingHost&>(*this))) {
  users_due_.setSingleShot(true);
  connect(&users_due_, &QTimer::timeout, this, [this] { ShowUsers(); });
  connect(&frame.windows(), &DocumentWindows::Opened, this,
          [this](ChildFrame& window) { TellWhoWaits(window.transcript()); });
  connect(&frame, &CMainFrame::ServerMessage, this,
          [this](const std::string& text, const std::string& from, const QColor& color) {
            window().AddStatusLine(NameToQt(text), NameToQt(from), color);
          });
}

ProgramSessions::~ProgramSessions() { service_->Stop(); }

CConnectionDlg& ProgramSessions::window() const {
  return static_cast<CConnectionDlg&>(*frame_.GetUtilityWindow(cmd::kConnections, true));
}

void ProgramSessions::Start() {
  CUserSet& user = GetUserSet();
  std::filesystem::path offers = "." + user.user_file().stem().native() + ".offers";
  service_->entry_offers.KeepIn(user.user_file().parent_path() / offers);
  if (!service_->entry_offers.empty()) Later([this] { OnEntryOffered(); });
  if (const std::filesystem::path folder = user.profile.Folder(); !folder.empty()) {
    service_->stream_ends.KeepIn(folder / "session-streams");
  }
  if (user.installation.server.empty()) return;
  service_->own_id = GetInstallationId(user);
  service_->connection().Start(
      {.server = user.installation.server,
       .certificate = user.ResolveFolder("PROG", user.installation.certificate),
       .lan_certificate = user.ResolveFolder("PROG", "LANcert.pem"),
       .user_id = service_->own_id},
      [] { Post::Get().Send([] {}); });  // wakes the pump when something has come
}

void ProgramSessions::Stop() {
  service_->Stop();
  users_due_.stop();
}

bool ProgramSessions::EditSession(SharedSession& session) {
  QWidget* const above = QApplication::activeModalWidget();
  CSessionDlg dialog(session, above ? above : &frame_);
  asking_.push_back(&dialog);
  const bool accepted = RunDialog(dialog);
  std::erase(asking_, &dialog);
  return accepted;
}

void ProgramSessions::Later(std::function<void()> task) {
  const auto run = [this, task] {
    QMetaObject::invokeMethod(
        this, [task] { RunOrTellLater("Sharing", task); }, Qt::QueuedConnection);
  };
  RunBetweenTurns([alive = QPointer(this), run] {
    if (alive) run();
  });
}

// What the user sees ------------------------------------------------------------------------------

QString ProgramSessions::DescribeTrouble() const {
  QStringList troubles;
  for (const auto& [name, session] : service_->sessions()) {
    const bool is_outputs = session->IsHost() && !session->GetDocument();  // outputs report it
    const bool is_heard =
        session->IsOnline() &&
        !(session->transcript() && session->transcript()->sender().outbox().IsOverdue());
    if (is_heard || !session->IsConfirmed() || is_outputs) continue;
    troubles << tr("Session %1: %2")
                    .arg(ToQt(name), service_->IsConnected() ? tr("waiting for the host")
                                                             : tr("no connection to the server"));
  }
  return troubles.join("; ");
}

void ProgramSessions::ShowServerMessage(const std::u16string& text, const std::u16string& from,
                                        Color color) {
  frame_.ShowServerMessage(ToMessage(text), ToMessage(from), ToQColor(color));
}

void ProgramSessions::ShowNotice(int id, const std::u16string& extra) {
  // Both messages have the same kind, so "caught up" replaces "lagging".
  const int kind = id == str::kHostCaughtUp ? str::kHostIsLagging : id;
  const bool is_an_answer = id == 0 || id == str::kIncorrectPassword;
  notices_.Show(kind, ReadAlert(id == 0 ? "%s|00|" : LoadResString(id), ToMessage(extra)),
                is_an_answer);
}

void ProgramSessions::OnSessionAdded(SharedSession& session) {
  if (session.GetDocument()) CarryAudio(*session.GetDocument());
  window().SetSession(session.GetName());
  OnUsersChanged();
}

void ProgramSessions::OnSessionConfirmed(SharedSession& session) {
  ShowWindow();
  if (!session.IsHost() || !session.GetDocument()) return;
  hosted_ = session.GetName();
  KeepSharedJob(session.GetDocument()->GetPath());
}

/// After a crash the others wait for their host, and nothing else on her screen says so.
void ProgramSessions::TellWhoWaits(const CEngDoc* document) {
  const std::string job = GetUserSet().profile.ReadText(kSharedJobs, GetUserName());
  if (!document || !hosted_.empty() || job.empty() || document->GetPath() != job) return;
  KeepSharedJob({});
  notices_.Show(str::kWasShared,
                ReadAlert(LoadResString(str::kWasShared), PathText(document->GetPath().stem())));
}

/// Shows the window without taking the keyboard from the transcript.
void ProgramSessions::ShowWindow() {
  window().setAttribute(Qt::WA_ShowWithoutActivating);
  window().show();
}

void ProgramSessions::OnSessionClosed(SharedSession& session) {
  if (!hosted_.empty() && session.GetName() == hosted_) {
    hosted_.clear();
    KeepSharedJob({});
  }
  const SharedSession* const shown = window().session();
  window().SetSession(shown ? shown->GetName() : u"");
  OnUsersChanged();
  // Paints the transcript without the cursors of the others. A document that is being destroyed has
  // no views any more, so this does nothing then.
  if (session.GetDocument()) session.GetDocument()->UpdateAllViews(UpdateHint::kLayout);
}

void ProgramSessions::OnUsersChanged() {
  if (!users_due_.isActive()) users_due_.start(kUsersShownMs);
}

void ProgramSessions::ShowUsers() {
  window().RefreshUsers();
  QString lines;
  for (const auto& [name, session] : service_->sessions()) {
    lines += ToQt(name + u'\n' + session->GetUsersText());
  }
  if (auto* const bar = FindService<InfoDisplay>()) bar->ShowSessions(lines.trimmed());
}

void ProgramSessions::OnNameChecked(const std::u16string& name, bool is_free) {
  for (CSessionDlg* const dialog : asking_) dialog->OnCheckReply(is_free, name);
}

void ProgramSessions::CloseTranscriptSoon(CEngDoc& document) {
  if (document.translation()) return;
  const bool was_never_used = made_for_joining_.erase(document.GetPath()) > 0 && !HasText(document);
  Later([this, was_never_used, path = document.GetPath()] {
    if (frame_.windows().CloseFile(path) && was_never_used) RemoveUnusedCopy(path);
  });
}

void ProgramSessions::NoteAsMadeForJoining(const std::filesystem::path& transcript) {
  made_for_joining_.insert(transcript);
}

void ProgramSessions::RemoveUnusedCopy(const std::filesystem::path& path) {
  if (DocumentRegistry::Get().transcripts.FindOpen(path)) return;
  std::error_code ignored;
  std::filesystem::remove(path, ignored);
  std::filesystem::remove(ChangeLog::PathFor(path), ignored);
}

// Dictionaries and audio --------------------------------------------------------------------------

CDixDoc* ProgramSessions::GetMainDictionary() { return quorvex::GetMainDictionary(); }

CDixDoc* ProgramSessions::GetJobDictionary(CEngDoc& document) {
  PrepareDestination(kGlobalJob, &document);
  return OpenJobDictionary(document, 0, kOnlyInUse);
}

void ProgramSessions::OnEntryOffered() {
  window().ShowOffer();
  if (!service_->entry_offers.empty()) ShowWindow();
}

CDixDoc* ProgramSessions::GetTranslationDictionary(CEngDoc& document) {
  const CTranThread* const translation = GetTranslationSession(document);
  return translation ? translation->session_dictionary() : nullptr;
}

std::string ProgramSessions::ReadAudioBlock(CEngDoc& document, int block) {
  return document.Get<SharedAudio>().ReadAudioBlock(block);
}

void ProgramSessions::StoreAudioBlock(CEngDoc& document, std::string_view bytes, int block) {
  document.Get<SharedAudio>().WriteAudioBlock(bytes, block);
}

}  // namespace quorvex
