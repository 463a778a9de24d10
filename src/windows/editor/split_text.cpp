#include "windows/editor/split_text.h"

#include <QEvent>
#include <algorithm>

#include "windows/kit/split_grip.h"

namespace quorvex {
namespace {

constexpr int kLeastHeight = 10;

}  // namespace

SplitText::SplitText(CEngDoc& document) : QSplitter(Qt::Vertical), document_(document) {
  setHandleWidth(6);
  active_ = AddView();
  setFocusProxy(active_);
}

CEngView* SplitText::AddView() {
  auto* view = new CEngView(document_);
  view->setMinimumHeight(kLeastHeight);
  views_.push_back(view);
  addWidget(view);
  connect(view, &CEngView::GotKeyboard, this, [this, view] {
    active_ = view;
    setFocusProxy(view);
    emit PlaceChanged();
  });
  connect(view, &CEngView::PlaceChanged, this, [this, view] {
    if (view == active_) emit PlaceChanged();
  });
  connect(view, &CEngView::MenuWanted, this, [this, view](const QPoint& place, int box_line) {
    emit MenuWanted(view, place, box_line);
  });
  if (views_.size() == 1) {
    auto* grip = new SplitGrip(view);
    view->addScrollBarWidget(grip, Qt::AlignTop);
    connect(grip, &SplitGrip::Dragged, this, &SplitText::DragBorder);
    connect(grip, &SplitGrip::DoubleClicked, this, [this] { Split(50); });
  }
  return view;
}

void SplitText::Split(int lower_percent) {
  if (views_.size() == 1) {
    CEngView* lower = AddView();
    lower->SetScheme(views_.front()->screen().scheme());
    // When the user drops the border at an edge of the window, the event filter closes that view.
    QWidget* border = handle(1);
    border->installEventFilter(this);
    border->setToolTip(tr("Double-click to see one place again"));
  }
  const int lower = std::clamp(lower_percent, 1, 99) * height() / 100;
  setSizes({height() - lower, lower});
}

/// Moves the border to the mouse, splitting the text if it has only one view yet.
void SplitText::DragBorder(int screen_y) {
  const int y = std::clamp(mapFromGlobal(QPoint(0, screen_y)).y(), 0, height());
  if (views_.size() == 1 && y < 3 * kLeastHeight) return;
  if (views_.size() == 1) Split(50);
  setSizes({y, height() - y});
}

bool SplitText::eventFilter(QObject* watched, QEvent* event) {
  if (event->type() == QEvent::MouseButtonDblClick) {
    QMetaObject::invokeMethod(this, &SplitText::Unsplit, Qt::QueuedConnection);
    return true;
  }
  if (event->type() == QEvent::MouseButtonRelease) {
    // Closing a view deletes the border, which is still handling this event. So it happens later.
    QMetaObject::invokeMethod(
        this,
        [this] {
          const QList<int> heights = sizes();
          if (heights.size() < 2) return;
          if (heights[0] == 0) CloseView(0);
          if (heights[1] == 0) CloseView(1);
        },
        Qt::QueuedConnection);
  }
  return QSplitter::eventFilter(watched, event);
}

void SplitText::Unsplit() {
  if (views_.size() == 2) CloseView(views_[0] == active_ ? 1 : 0);
}

/// Closes the view with this number. The upper view object always stays, since the border's grip
/// belongs to it. To close it means that it takes over the lower view's place.
void SplitText::CloseView(std::size_t number) {
  if (views_.size() < 2) return;
  CEngView* const closing = views_[1];
  CEngView* const staying = views_[0];
  if (number == 0) {
    staying->edit().cursor = closing->edit().cursor;
    staying->screen().ScrollTo(closing->screen().top());
  }
  views_.pop_back();
  active_ = staying;
  setFocusProxy(staying);
  closing->ReleaseDocument();
  closing->deleteLater();
  closing->hide();
  setSizes({height(), 0});
  staying->setFocus();
  staying->viewport()->update();
}

void SplitText::ReleaseDocument() {
  for (CEngView* view : views_) view->ReleaseDocument();
}

}  // namespace quorvex
