#include "windows/frame/free_place.h"

#include <QStyle>
#include <algorithm>

#include "command_ids.h"
#include "windows/frame/child_frame.h"
#include "windows/frame/main_frame.h"
#include "windows/frame/services/info_display.h"

namespace quorvex {
namespace {

int GetTitleHeight(const QWidget& window) {
  return window.style()->pixelMetric(QStyle::PM_TitleBarHeight);
}

}  // namespace

FreePlace FindFreePlace(CMainFrame& frame, int width) {
  const ChildFrame* const window = frame.windows().active();
  const QRect beside = window ? window->GetFreeArea() : QRect();
  if (beside.width() > width) return {beside, Qt::AlignTop | Qt::AlignRight};
  const InfoDisplay* const bar = FindService<InfoDisplay>();
  if (QRect free = bar ? bar->GetPlace() : QRect(); !free.isEmpty()) {
    const QWidget* const status = frame.GetUtilityWindow(cmd::kRealtimeStatus);
    if (status && status->isVisible() && status->frameGeometry().intersects(free)) {
      // The height of the title bar is estimated: the window manager may not have reported it yet.
      free.setBottom(status->geometry().top() - GetTitleHeight(*status));
    }
    return {free, Qt::AlignBottom | Qt::AlignLeft};
  }
  const QWidget& documents = *frame.centralWidget();
  return {{documents.mapToGlobal(QPoint()), documents.size()}, Qt::AlignTop | Qt::AlignRight};
}

void MoveTo(const FreePlace& place, QWidget& window) {
  constexpr int kMargin = 4;
  const QRect inside = place.room.adjusted(kMargin, kMargin, -kMargin, -kMargin);
  const QSize size = window.size() + QSize(0, GetTitleHeight(window));
  const QRect area = QStyle::alignedRect(Qt::LeftToRight, place.corner, size, inside);
  // Until a window has its frame, `move` places its inside, so the height of the title bar is
  // added.
  const bool lacks_frame = window.testAttribute(Qt::WA_WState_Created) &&
                           window.geometry().topLeft() == window.frameGeometry().topLeft();
  window.move(area.left(),
              std::max(area.top(), inside.top()) + (lacks_frame ? GetTitleHeight(window) : 0));
}

}  // namespace quorvex
