#include "windows/frame/document_windows.h"

#include <QGuiApplication>
#include <QMdiArea>
#include <algorithm>
#include <utility>

#include "core/files/paths.h"
#include "core/prompts.h"
#include "core/text/chars.h"
#include "core/text/strings.h"
#include "document/files/logged_work.h"
#include "document/files/older_transcript.h"
#include "settings/files/unsaved_settings.h"
#include "settings/user_set.h"
#include "string_ids/frame.h"
#include "windows/frame/installation_memory.h"
#include "windows/kit/qt_text.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;

// The key of the profile that stores the recent files, separated by tabs.
constexpr std::string_view kSection = "Quorvex";
constexpr std::string_view kRecentFiles = "RecentFiles";
constexpr int kMostRecentFiles = 16;

/// Remembers the job to offer at the next start. Transcripts that exist only for a moment, such as
/// previews, are left out.
void RememberJob(const fs::path& path) {
  const std::string text = PathText(path);
  if (text.find("Index Preview") != std::string::npos ||
      text.find("CLIPBRD") != std::string::npos) {
    return;
  }
  GetUserSet().settings.general.last_job = text;
}

}  // namespace

DocumentKind KindOfFile(const fs::path& path) {
  const std::string extension = ToUpperCase(GetFileExtension(PathText(path)));
  if (extension == "NOT") return DocumentKind::kNotes;
  if (extension == "DIX") return DocumentKind::kDictionary;
  return DocumentKind::kTranscript;
}

DocumentWindows::DocumentWindows(QMdiArea& area, QObject* parent) : QObject(parent), area_(area) {
  connect(&area_, &QMdiArea::subWindowActivated, this, &DocumentWindows::Changed);
  const std::string files = GetUserSet().profile.ReadText(kSection, kRecentFiles);
  for (const std::string& file : SplitString(files, '\t')) {
    if (!file.empty()) recent_files_.append(PathToQt(StoredPath(file)));
  }
  connect(qApp, &QGuiApplication::applicationStateChanged, this, [](Qt::ApplicationState state) {
    if (state != Qt::ApplicationActive) DocumentRegistry::Get().dictionaries.SaveForOthers();
  });
  DocumentHooks& hooks = DocumentRegistry::Get().hooks;
  hooks.transcript_renamed = [this](const fs::path& from, const fs::path& to) {
    if (recent_files_.removeAll(PathToQt(from)) > 0) Remember(to);
  };
  hooks.user_is_elsewhere = [] {
    return QGuiApplication::applicationState() != Qt::ApplicationActive;
  };
}

DocumentWindows::~DocumentWindows() {
  DocumentHooks& hooks = DocumentRegistry::Get().hooks;
  hooks.transcript_renamed = nullptr;
  hooks.user_is_elsewhere = nullptr;
}

ChildFrame* DocumentWindows::OpenDocumentFile(const fs::path& path) {
  std::error_code error;
  // A new job may be open before its file exists, so open documents aren't reported as missing.
  if (!fs::exists(path, error) && path != CDixDoc::kBuiltInPath && FindByPath(path).empty() &&
      !WasTakenAway(path)) {
    ShowAlert(str::kDocumentIsMissing, Buttons::kOk, PathText(path));
    return nullptr;
  }
  return Open(path);
}

ChildFrame* DocumentWindows::Open(const fs::path& path) { return Open(path, KindOfFile(path)); }

ChildFrame* DocumentWindows::Open(const fs::path& path, DocumentKind kind) {
  const fs::path whole = path == CDixDoc::kBuiltInPath ? path : WholePath(path);
  if (kind == DocumentKind::kTranscript) RememberJob(whole);
  if (kind == DocumentKind::kDictionary) DocumentRegistry::Get().TakeInOthersDefinitions();
  for (ChildFrame* frame : FindByPath(whole)) {
    if (!frame->isVisible()) continue;
    Activate(*frame);
    return frame;
  }
  DocumentRegistry& open = DocumentRegistry::Get();
  DocumentLease document;
  bool is_open = false;
  const auto take = [&](auto lease) {
    is_open = lease != nullptr;
    document = std::move(lease);
  };
  if (kind == DocumentKind::kTranscript) take(open.transcripts.Open(whole));
  if (kind == DocumentKind::kNotes) take(open.notes.Open(whole));
  if (kind == DocumentKind::kDictionary) take(open.dictionaries.Open(whole));
  if (!is_open) return nullptr;
  ChildFrame* frame = Show(std::move(document));
  Remember(frame->path());
  if (CEngDoc* transcript = frame->transcript()) {
    RememberJob(frame->path());         // opening can lead to a copy in another folder
    KeepUnsavedSettings(GetUserSet());  // so that this job is offered after a crash
    OfferConversion(*transcript);
  }
  return frame;
}

ChildFrame* DocumentWindows::OpenAnother(const ChildFrame& frame) { return Show(frame.document()); }

ChildFrame* DocumentWindows::Show(DocumentLease document) {
  const ChildFrame* before = active();
  const bool fills_the_area = before == nullptr || before->isMaximized();
  ChildFrame* frame = factories_[document.index()](std::move(document));
  for (const WindowBar& bar : bars_[static_cast<std::size_t>(frame->kind())]) frame->AddBar(bar);
  area_.addSubWindow(frame);
  emit Opened(*frame);
  connect(frame, &ChildFrame::PathChanged, this, &DocumentWindows::Changed);
  // Queued, since tabs and menus can be updated only after the window has left the area.
  connect(frame, &QObject::destroyed, this, &DocumentWindows::Changed, Qt::QueuedConnection);
  if (fills_the_area) {
    frame->showMaximized();
  } else {
    frame->show();
  }
  Activate(*frame);
  emit Changed();
  return frame;
}

std::vector<ChildFrame*> DocumentWindows::all() const {
  std::vector<ChildFrame*> frames;
  for (QMdiSubWindow* window : area_.subWindowList(QMdiArea::ActivationHistoryOrder)) {
    if (auto* frame = qobject_cast<ChildFrame*>(window)) frames.push_back(frame);
  }
  std::reverse(frames.begin(), frames.end());
  return frames;
}

ChildFrame* DocumentWindows::active() const {
  return qobject_cast<ChildFrame*>(area_.currentSubWindow());
}

void DocumentWindows::Activate(ChildFrame& frame) {
  if (frame.isMinimized()) frame.showNormal();
  area_.setActiveSubWindow(&frame);
  if (frame.widget()) frame.widget()->setFocus();
}

std::vector<ChildFrame*> DocumentWindows::FindByPath(const fs::path& path) const {
  std::vector<ChildFrame*> frames = all();
  const fs::path whole = WholePath(path);
  std::erase_if(frames, [&](ChildFrame* frame) { return WholePath(frame->path()) != whole; });
  return frames;
}

bool DocumentWindows::CloseFile(const fs::path& path) {
  const std::vector<ChildFrame*> frames = FindByPath(path);
  return std::all_of(frames.begin(), frames.end(),
                     [](ChildFrame* frame) { return frame->CloseWindow(); });
}

bool DocumentWindows::CloseAll() {
  // The list is made anew each time: a window that closes may ask a question, and others may be
  // closed meanwhile.
  for (std::vector<ChildFrame*> frames = all(); !frames.empty(); frames = all()) {
    if (!frames.front()->CloseWindow()) return false;
  }
  return true;
}

void DocumentWindows::Remember(const fs::path& path) {
  const QString file = PathToQt(path);
  recent_files_.removeAll(file);
  recent_files_.prepend(file);
  if (recent_files_.size() > kMostRecentFiles) recent_files_.removeLast();
  std::string files;
  for (const QString& recent : recent_files_) files += PathText(PathFromQt(recent)) + '\t';
  RememberForInstallation(kSection, kRecentFiles, files);
}

}  // namespace quorvex
