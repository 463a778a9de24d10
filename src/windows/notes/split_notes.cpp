#include "windows/notes/split_notes.h"

#include <QEvent>

#include "windows/kit/split_grip.h"

namespace quorvex {
namespace {

constexpr int kLeastSize = 10;
constexpr int kBorderWidth = 6;

int SizeAlong(const QWidget& widget, Qt::Orientation way) {
  return way == Qt::Vertical ? widget.height() : widget.width();
}

}  // namespace

SplitNotes::SplitNotes(CNoteDoc& notes) : QSplitter(Qt::Vertical) {
  for (QSplitter*& row : rows_) addWidget(row = new QSplitter(Qt::Horizontal));
  for (std::size_t i = 0; i < views_.size(); ++i) {
    CNoteView* view = views_[i] = new CNoteView(notes);
    view->setMinimumSize(kLeastSize, kLeastSize);
    rows_[i / 2]->addWidget(view);
    connect(view, &CNoteView::GotKeyboard, this, [this, view] { Activate(*view); });
  }
  for (const Qt::Orientation way : {Qt::Vertical, Qt::Horizontal}) {
    for (QSplitter* splitter : Splitters(way)) {
      splitter->setHandleWidth(kBorderWidth);
      splitter->widget(1)->hide();
      splitter->handle(1)->installEventFilter(this);
      splitter->handle(1)->setToolTip(tr("Double-click to see one place again"));
    }
    AddGrip(way);
  }
  for (QSplitter* row : rows_) {
    connect(row, &QSplitter::splitterMoved, this,
            [this, row] { rows_[row == rows_[0] ? 1 : 0]->setSizes(row->sizes()); });
  }
  Activate(*views_[0]);
}

void SplitNotes::AddGrip(Qt::Orientation way) {
  auto* grip = new SplitGrip(views_[0], way);
  views_[0]->addScrollBarWidget(grip, way == Qt::Vertical ? Qt::AlignTop : Qt::AlignLeft);
  connect(grip, &SplitGrip::Dragged, this, [this, way](int on_screen) {
    const QPoint place = mapFromGlobal(QPoint(on_screen, on_screen));
    const int size = way == Qt::Vertical ? place.y() : place.x();
    if (size >= 3 * kLeastSize) Split(way, std::min(size, SizeAlong(*this, way) - 3 * kLeastSize));
  });
  connect(grip, &SplitGrip::DoubleClicked, this,
          [this, way] { Split(way, SizeAlong(*this, way) / 2); });
}

void SplitNotes::Activate(CNoteView& view) {
  active_ = &view;
  setFocusProxy(active_);
  emit ActiveChanged();
}

CNoteView& SplitNotes::ViewAt(Qt::Orientation way, int half, int across) const {
  return *views_[way == Qt::Vertical ? 2 * half + across : 2 * across + half];
}

QList<QSplitter*> SplitNotes::Splitters(Qt::Orientation way) {
  if (way == Qt::Vertical) return {this};
  return {rows_[0], rows_[1]};
}

void SplitNotes::Split(Qt::Orientation way, int first_size) {
  const bool is_new = Splitters(way).front()->widget(1)->isHidden();
  for (const int across : {0, 1}) {
    if (is_new) ViewAt(way, 1, across).tape() = ViewAt(way, 0, across).tape();
  }
  for (QSplitter* splitter : Splitters(way)) {
    splitter->widget(1)->show();
    splitter->setSizes({first_size, SizeAlong(*this, way) - kBorderWidth - first_size});
  }
  if (is_new && way == Qt::Vertical) rows_[1]->setSizes(rows_[0]->sizes());
  for (CNoteView* view : views_) view->Refresh();
}

/// The first row or column always stays, since its views have the grips. If the other one is to be
/// kept, the first takes over its places in the notes.
void SplitNotes::Unsplit(Qt::Orientation way, int kept) {
  for (const int across : {0, 1}) {
    CNoteView& first = ViewAt(way, 0, across);
    first.tape() = ViewAt(way, kept, across).tape();
    if (active_ == &ViewAt(way, 1, across)) Activate(first);
  }
  active_->setFocus();
  for (QSplitter* splitter : Splitters(way)) {
    splitter->widget(1)->hide();
    splitter->setSizes({SizeAlong(*this, way), 0});
  }
  for (CNoteView* view : views_) view->Refresh();
}

bool SplitNotes::eventFilter(QObject* watched, QEvent* event) {
  const bool is_double_click = event->type() == QEvent::MouseButtonDblClick;
  auto* border = qobject_cast<QSplitterHandle*>(watched);
  if (border && (is_double_click || event->type() == QEvent::MouseButtonRelease)) {
    // Removing a split changes the border, which is still handling this event. So it happens later.
    QMetaObject::invokeMethod(
        this, [=, this] { OnBorderEvent(*border->splitter(), is_double_click); },
        Qt::QueuedConnection);
  }
  return is_double_click;
}

void SplitNotes::OnBorderEvent(QSplitter& splitter, bool is_double_click) {
  if (splitter.widget(1)->isHidden()) return;
  const Qt::Orientation way = splitter.orientation();
  const QList<int> sizes = splitter.sizes();
  if (sizes.contains(0)) {
    Unsplit(way, sizes[0] == 0 ? 1 : 0);
  } else if (is_double_click) {
    Unsplit(way, active_ == &ViewAt(way, 1, 0) || active_ == &ViewAt(way, 1, 1) ? 1 : 0);
  }
}

}  // namespace quorvex
