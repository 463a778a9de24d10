#include "windows/frame/child_frame.h"

#include <QCloseEvent>
#include <QMenu>
#include <QPointer>
#include <type_traits>
#include <utility>

#include "document/files/job_files.h"
#include "windows/frame/bar_layout.h"
#include "windows/frame/pump.h"
#include "windows/frame/window_hold.h"
#include "windows/kit/qt_text.h"
#include "windows/kit/style.h"

namespace quorvex {
namespace {

template <typename Document>
Document* Get(const DocumentLease& document) {
  const auto* lease = std::get_if<std::shared_ptr<Document>>(&document);
  return lease ? lease->get() : nullptr;
}

const char* IconName(DocumentKind kind) {
  switch (kind) {
    case DocumentKind::kNotes:
      return "open-notes";
    case DocumentKind::kTranscript:
      return "open-text";
    case DocumentKind::kDictionary:
      return "open-dictionary";
  }
  return "";
}

/// Cases often give their texts one name, and so do people who send theirs.
QString NameWithCase(const std::filesystem::path& file, DocumentKind kind) {
  const std::filesystem::path text = kind == DocumentKind::kNotes ? GetTranscriptOf(file) : file;
  const std::filesystem::path folder = text.parent_path();
  const bool is_from_elsewhere = kind == DocumentKind::kTranscript && !IsJob(text);
  return PathToQt((is_from_elsewhere ? folder.filename() : GetCaseOf(folder)) / file.stem());
}

}  // namespace

ChildFrame::ChildFrame(DocumentLease document) : document_(std::move(document)) {
  setAttribute(Qt::WA_DeleteOnClose);
  setWindowIcon(StyleIcon(IconName(kind())));
  setWindowTitle(NameWithCase(path(), kind()));
  // Qt gives the items of this menu shortcuts, which would take keys that are commands in our key
  // tables.
  for (QAction* const action : systemMenu()->actions()) action->setShortcuts({});
}

ChildFrame::~ChildFrame() = default;

CEngDoc* ChildFrame::transcript() const { return Get<CEngDoc>(document_); }
CDixDoc* ChildFrame::dictionary() const { return Get<CDixDoc>(document_); }
CNoteDoc* ChildFrame::notes() const { return Get<CNoteDoc>(document_); }

std::filesystem::path ChildFrame::path() const {
  if (const CEngDoc* document = transcript()) return document->GetPath();
  if (const CDixDoc* document = dictionary()) return document->GetPathName();
  if (const CNoteDoc* document = notes()) return document->path();
  return {};
}

void ChildFrame::SetStatusPane(StatusPane pane, const QString& text) {
  QString& shown = status_[static_cast<std::size_t>(pane)];
  if (shown == text) return;
  shown = text;
  emit StatusChanged();
}

void ChildFrame::AddBar(const WindowBar& bar) {
  QWidget* made = bar.make(*this);
  if (bars_ == nullptr) {
    QWidget* view = widget();
    setWidget(nullptr);
    setWidget(bars_ = new BarLayout(view));
    view->show();
  }
  bars_->Add(bar, made);
}

void ChildFrame::ShowBarsAsSet(bool full_screen) {
  if (bars_) bars_->ShowAsSet(full_screen);
  ShowScrollBars(!full_screen);
}

QRect ChildFrame::GetCaretLine() const {
  const QWidget* view = focusWidget();
  if (view == nullptr || !view->testAttribute(Qt::WA_InputMethodEnabled)) return {};
  const QRect caret = view->inputMethodQuery(Qt::ImCursorRectangle).toRect();
  if (!caret.intersects(view->rect())) return {};
  return {view->mapToGlobal(QPoint(0, caret.top())), QSize(view->width(), caret.height())};
}

bool ChildFrame::CloseWindow() { return close(); }

void ChildFrame::closeEvent(QCloseEvent* event) {
  if (IsInTurn()) {
    event->ignore();
    RunBetweenTurns([frame = QPointer(this)] {
      if (frame) frame->close();
    });
    return;
  }
  if (WindowHold::PutOffClosing(*this) || !MayClose() || !GiveBack()) {
    event->ignore();
    return;
  }
  QMdiSubWindow::closeEvent(event);
}

bool ChildFrame::GiveBack() {
  DocumentRegistry& open = DocumentRegistry::Get();
  const auto close = [this](auto& documents, auto& lease) {
    std::remove_reference_t<decltype(lease)> last;
    if (!documents.Close(lease, &last)) return false;
    LetGo();
    return true;
  };
  if (auto* lease = std::get_if<TranscriptLease>(&document_))
    return close(open.transcripts, *lease);
  if (auto* lease = std::get_if<NotesLease>(&document_)) return close(open.notes, *lease);
  // A dictionary always closes: changes that can't be saved stay in its journal. Saving may show
  // progress or a question, during which commands can still use this window, so the view is deleted
  // only after that.
  DictionaryLease& lease = std::get<DictionaryLease>(document_);
  const bool is_last = lease.use_count() == 1;
  if (is_last) lease->OnCloseDocument();
  LetGo();
  if (is_last) lease.reset();
  open.dictionaries.Close(lease);
  return true;
}

void ChildFrame::LetGo() {
  emit Closing();
  if (bars_) bars_->DeleteBars();
  ReleaseDocument();
}

}  // namespace quorvex
