#include "windows/frame/document_tabs.h"

#include <QContextMenuEvent>
#include <QMenu>
#include <algorithm>

#include "settings/user_set.h"
#include "windows/frame/document_windows.h"
#include "windows/kit/qt_text.h"

namespace quorvex {

DocumentTabs::DocumentTabs(DocumentWindows& windows, QWidget* parent)
    : QTabBar(parent), windows_(windows) {
  setShape(QTabBar::RoundedSouth);
  setDocumentMode(true);
  setExpanding(false);
  setFocusPolicy(Qt::NoFocus);
  connect(&windows_, &DocumentWindows::Changed, this, &DocumentTabs::Refresh);
  connect(this, &QTabBar::currentChanged, this, [this](int index) {
    if (!refreshing_ && index >= 0) {
      windows_.Activate(*tabs_[static_cast<std::size_t>(index)].frame);
    }
  });
  Refresh();
}

void DocumentTabs::Refresh() {
  if (refreshing_) return;
  refreshing_ = true;
  const std::vector<ChildFrame*> frames = windows_.all();
  for (std::size_t i = tabs_.size(); i-- > 0;) {
    const Tab& tab = tabs_[i];
    const bool stands = std::find(frames.begin(), frames.end(), tab.frame) != frames.end() &&
                        !tab.frame->isHidden() && tab.frame->path() == tab.path;
    if (stands) continue;
    tabs_.erase(tabs_.begin() + static_cast<std::ptrdiff_t>(i));
    removeTab(static_cast<int>(i));
  }
  for (ChildFrame* frame : frames) {
    const bool has_tab =
        std::any_of(tabs_.begin(), tabs_.end(), [&](const Tab& tab) { return tab.frame == frame; });
    if (has_tab || frame->isHidden()) continue;
    tabs_.push_back({frame, frame->kind(), frame->path(), FreeName(*frame)});
    const int tab = addTab(frame->windowIcon(), QString(tabs_.back().name).replace('&', "&&"));
    setTabToolTip(tab, PathToQt(frame->path()));
  }
  const ChildFrame* active = windows_.active();
  for (std::size_t i = 0; i < tabs_.size(); ++i) {
    if (tabs_[i].frame == active) setCurrentIndex(static_cast<int>(i));
  }
  refreshing_ = false;
  setVisible(tabs_.size() > 1 && GetUserSet().settings.display.doc_tab);
}

/// Documents of the same kind and name are told apart by their folders, and several windows of one
/// by numbers: Smith, Smith:2, Doe/Smith.
QString DocumentTabs::FreeName(const ChildFrame& frame) const {
  QString name = PathToQt(frame.path().stem());
  const bool is_anothers = std::ranges::any_of(tabs_, [&](const Tab& tab) {
    return tab.kind == frame.kind() && tab.name == name && tab.path != frame.path();
  });
  if (is_anothers) name = PathToQt(frame.path().parent_path().filename() / frame.path().stem());
  QString candidate = name;
  const auto is_taken = [&] {
    return std::any_of(tabs_.begin(), tabs_.end(), [&](const Tab& tab) {
      return tab.kind == frame.kind() && tab.name == candidate;
    });
  };
  for (int number = 2; is_taken(); ++number) candidate = name + ":" + QString::number(number);
  return candidate;
}

void DocumentTabs::contextMenuEvent(QContextMenuEvent* event) {
  const int index = tabAt(event->pos());
  if (index < 0) return;
  ChildFrame& frame = *tabs_[static_cast<std::size_t>(index)].frame;
  windows_.Activate(frame);
  if (QMenu* menu = frame.systemMenu()) menu->popup(event->globalPos());
}

}  // namespace quorvex
