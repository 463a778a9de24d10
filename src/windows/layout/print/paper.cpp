#include "windows/layout/print/paper.h"

#include <QPagedPaintDevice>

#include "core/prompts.h"
#include "string_ids/layout.h"

namespace quorvex {

QPainter& Paper::NewPage(const QSize& page) {
  const double scale = SetUpPage(page);
  const bool begun = page_count_++ == 0 ? painter_.begin(&device()) : device().newPage();
  failed_ |= !begun;
  painter_.setTransform(QTransform::fromScale(scale, scale));
  painter_.setPen(Qt::black);
  return painter_;
}

bool Paper::EndPages() { return painter_.isActive() && painter_.end() && !failed_; }

bool FinishAndTell(Paper& paper) {
  const Result result = paper.Finish();
  if (!result) ShowAlert(str::kPrintError, Buttons::kOk, result.reason());
  return static_cast<bool>(result);
}

}  // namespace quorvex
