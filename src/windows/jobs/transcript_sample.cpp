#include "windows/jobs/transcript_sample.h"

#include <QEvent>
#include <QLabel>
#include <QVBoxLayout>

#include "settings/values/display_choices.h"
#include "windows/frame/main_frame.h"
#include "windows/kit/qt_text.h"

namespace quorvex {

TranscriptSample::TranscriptSample(CEngDoc& document, int title, Place place)
    : QFrame(GetMainFrame()->centralWidget()), view_(new CEngView(document, this)), place_(place) {
  setFrameShape(QFrame::StyledPanel);
  setAutoFillBackground(true);
  auto* caption = new QLabel(ResourceText(title), this);
  caption->setAlignment(Qt::AlignCenter);
  auto* column = new QVBoxLayout(this);
  column->setContentsMargins({});
  column->addWidget(caption);
  column->addWidget(view_);
  view_->setFocusPolicy(Qt::NoFocus);
  // If the first paragraph is a command, the view would show commands; but this is to look like the
  // printout.
  view_->screen().ShowCommands(false);
  SetZoom(0);
  parentWidget()->installEventFilter(this);
  view_->viewport()->installEventFilter(this);
  TakePlace();
  show();
}

void TranscriptSample::SetZoom(int zoom) {
  constexpr int kPageWidth = 2;
  ColorScheme scheme = view_->screen().scheme();
  MatchPrintout(scheme);
  scheme.smooth_scroll = false;
  SetZoomPercent(scheme, zoom);
  if (zoom == 0) scheme.zoom_type = kPageWidth;
  view_->SetScheme(scheme);
}

void TranscriptSample::ScrollTo(const CDocHandle& at) {
  // The cursor is set directly, since the commands of the editor might also set a capital or offer
  // suggestions.
  view_->edit().cursor = at;
  view_->screen().ScrollTo(at);
  at.GetDocument().UpdateAllViews(UpdateHint::kLayout);
}

void TranscriptSample::TakePlace() {
  QRect area = parentWidget()->rect();
  if (place_ == Place::kRightHalf) area.setLeft(area.center().x());
  setGeometry(area);
}

bool TranscriptSample::eventFilter(QObject* watched, QEvent* event) {
  if (event->type() != QEvent::Resize) return false;
  if (watched == parentWidget()) {
    TakePlace();
  } else {
    // Queued, because the view gets this event only after this filter.
    QMetaObject::invokeMethod(this, &TranscriptSample::Resized, Qt::QueuedConnection);
  }
  return false;
}

}  // namespace quorvex
