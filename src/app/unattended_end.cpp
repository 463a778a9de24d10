#include "app/unattended_end.h"

#include <QApplication>
#include <QDialog>
#include <QThread>
#include <chrono>
#include <cstdlib>

#include "core/log.h"
#include "document/document_registry.h"
#include "document/files/saving.h"
#include "windows/frame/command_router.h"
#include "windows/frame/failures.h"
#include "windows/frame/main_frame.h"
#include "windows/frame/pump.h"
#include "windows/kit/wizard.h"

namespace quorvex {
namespace {

constexpr std::chrono::milliseconds kUnwindInterval{20};

UnattendedEnd* watching = nullptr;

}  // namespace

UnattendedEnd::UnattendedEnd(Prompts& silent) : silent_(silent) {
  connect(&signals_, &EndSignals::Received, this, &UnattendedEnd::Begin);
  connect(&timer_, &QTimer::timeout, this, &UnattendedEnd::Unwind);
  // The transcripts are only saved here: another program may still call the logout off, and then
  // the job goes on.
  connect(qApp, &QGuiApplication::commitDataRequest, this, &UnattendedEnd::SaveUnasked);
}

UnattendedEnd::~UnattendedEnd() { watching = nullptr; }

/// When the X server has gone, Qt calls `exit` in the midst of the event loop.
void UnattendedEnd::WatchForLostScreen() {
  watching = this;
  std::atexit([] {
    if (watching == nullptr) return;
    WriteLog("The screen is gone");
    watching->SaveUnasked();
    watching->CopyReadOnlyChanges();
    // `exit` would go on to destroy the documents while other threads still use them.
    std::_Exit(EXIT_FAILURE);
  });
}

void UnattendedEnd::SaveUnasked() {
  const Prompts::Replacement unasked(silent_);
  const std::vector<TranscriptLease> documents = DocumentRegistry::Get().transcripts.all();
  for (const TranscriptLease& document : documents) {
    RunOrTell("Saving a transcript", [&] { document->Get<Saving>().Finish(false); });
  }
}

/// Changes to a transcript that can't be saved under its own name go into a copy. Normally that
/// happens when it is closed, but without a screen nothing is closed.
void UnattendedEnd::CopyReadOnlyChanges() {
  const Prompts::Replacement unasked(silent_);
  const std::vector<TranscriptLease> documents = DocumentRegistry::Get().transcripts.all();
  for (const TranscriptLease& document : documents) {
    if (!document->IsSavingDisabled()) continue;
    RunOrTell("Saving a transcript", [&] { document->Get<Saving>().OfferCopyOfChanges(); });
  }
}

void UnattendedEnd::Begin() {
  WriteLog("The system ends the program");
  use_silent_.emplace(silent_);
  SaveUnasked();
  timer_.start(kUnwindInterval);
}

void UnattendedEnd::Unwind() {
  if (QWidget* popup = QApplication::activePopupWidget()) popup->close();
  if (auto* dialog = qobject_cast<QDialog*>(QApplication::activeModalWidget())) {
    dialog->reject();
    // A wizard may ask whether to stop when it is closed, and nobody is there to say Yes.
    if (dynamic_cast<CWizDlg*>(dialog)) dialog->done(QDialog::Rejected);
    return;
  }
  CMainFrame* frame = GetMainFrame();
  const bool is_main_loop = QThread::currentThread()->loopLevel() == 1;
  if (!frame || !is_main_loop || IsInTurn() || frame->router().IsRunning()) return;
  frame->SavePlace();
  QCoreApplication::exit();
}

}  // namespace quorvex
