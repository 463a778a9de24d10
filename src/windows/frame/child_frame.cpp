#include "windows/frame/child_frame.h"

#include <QCloseEvent>
#include <QPointer>
#include <type_traits>
#include <utility>

#include "windows/frame/pump.h"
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

}  // namespace

ChildFrame::ChildFrame(DocumentLease document) : document_(std::move(document)) {
  setAttribute(Qt::WA_DeleteOnClose);
  setWindowIcon(StyleIcon(IconName(kind())));
  setWindowTitle(PathToQt(path().stem()));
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

bool ChildFrame::CloseWindow() { return close(); }

void ChildFrame::closeEvent(QCloseEvent* event) {
  if (IsInTurn()) {
    event->ignore();
    RunBetweenTurns([frame = QPointer(this)] {
      if (frame) frame->close();
    });
    return;
  }
  if (!MayClose() || !GiveBack()) {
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
    ReleaseDocument();
    return true;
  };
  if (auto* lease = std::get_if<TranscriptLease>(&document_))
    return close(open.transcripts, *lease);
  if (auto* lease = std::get_if<NotesLease>(&document_)) return close(open.notes, *lease);
  // A dictionary closes in any case: what can't be saved waits in its journal.
  ReleaseDocument();
  open.dictionaries.Close(std::get<DictionaryLease>(document_));
  return true;
}

}  // namespace quorvex
