#include "windows/dictionary/dix_child_frame.h"

#include <QMenu>

#include "command_ids.h"
#include "settings/user_set.h"
#include "string_ids/editor.h"
#include "windows/frame/command_router.h"
#include "windows/frame/main_frame.h"
#include "windows/frame/window_place.h"

namespace quorvex {
namespace {

constexpr int kDictionaryMenu = 170;

}  // namespace

CDixChildFrame::CDixChildFrame(DocumentLease document)
    : ChildFrame(std::move(document)), view_(new CDixView(*dictionary())) {
  setWidget(view_);
  connect(view_, &CDixView::SelectionChanged, this, &CDixChildFrame::OnUpdatePositionPane);
  OnUpdatePositionPane();
  CMainFrame* frame = GetMainFrame();
  if (frame == nullptr) return;
  connect(frame, &CMainFrame::SettingsChanged, view_, &CDixView::ApplySettings);
  connect(view_, &CDixView::PropertiesWanted, frame,
          [frame] { frame->router().Post(cmd::kReturn); });
  connect(view_, &CDixView::MenuWanted, frame, [this, frame](const QPoint& place) {
    frame->router().MakeContextMenu(kDictionaryMenu, this)->popup(place);
  });
}

/// If the window was never closed, the view still uses the document. It is deleted here, while the
/// document is there; Qt would delete it only later.
CDixChildFrame::~CDixChildFrame() { delete view_; }

void CDixChildFrame::SelectEntry(const DixEntry& entry, std::string_view text) {
  view_->SelectEntry(entry);
  // Several entries may have the same text. So the text is searched for only if the entry with
  // these strokes has another one.
  const std::optional<DixEntry> shown = list().CurrentEntry();
  if (shown && shown->text != text && !text.empty()) view_->SelectEntryByText(text);
}

void CDixChildFrame::OnUpdatePositionPane() {
  const int count = list().GetRowCount();
  SetStatusPane(StatusPane::kPlace, QString::number(std::min(list().CurrentRow() + 1, count)) +
                                        ResourceText(str::kStatusOf) + QString::number(count));
}

void CDixChildFrame::showEvent(QShowEvent* event) {
  ChildFrame::showEvent(event);
  if (!std::exchange(was_shown_, true)) TakePlace(*this, GetUserSet().settings.display.dix_window);
}

bool CDixChildFrame::MayClose() {
  view_->KeepColumns();
  KeepPlace(*this, GetUserSet().settings.display.dix_window);
  return true;
}

void CDixChildFrame::ReleaseDocument() {
  view_->disconnect(this);
  delete std::exchange(view_, nullptr);
}

}  // namespace quorvex
