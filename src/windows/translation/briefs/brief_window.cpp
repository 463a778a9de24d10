#include "windows/translation/briefs/brief_window.h"

#include <QMenu>
#include <QMouseEvent>

#include "core/text/strings.h"
#include "settings/user_set.h"
#include "translation/briefs/auto_briefs.h"
#include "translation/session/session_aids.h"
#include "windows/frame/command_router.h"
#include "windows/frame/main_frame.h"
#include "windows/kit/font_picker.h"

namespace quorvex {

namespace {

constexpr int kBriefsMenu = 542;

}  // namespace

CPopBriefWnd::CPopBriefWnd(CMainFrame& frame) : CPopWnd(&frame), frame_(frame) {
  setAccessibleName(tr("Briefs"));
  setWindowTitle(accessibleName());
}

AutoBriefs* CPopBriefWnd::FindBriefs() const {
  if (!GetUserSet().settings.translation.auto_brief) return nullptr;
  const CEngDoc* const document = frame_.FindTranslatingDocument();
  return document ? GetAutoBriefs(*document) : nullptr;
}

std::optional<QPoint> CPopBriefWnd::FindOrigin() const {
  const ChildFrame* const window = frame_.windows().active();
  const CEngDoc* const document = window ? window->transcript() : nullptr;
  if (!document || !GetAutoBriefs(*document) || !frame_.isActiveWindow()) return {};
  return window->widget()->mapToGlobal(QPoint(0, 0));
}

void CPopBriefWnd::Refresh() {
  if (IsDragged()) return;
  const TranslationSettings& settings = GetUserSet().settings.translation;
  const AutoBriefs* const briefs = FindBriefs();
  const Content content{briefs, briefs ? briefs->lists().revision() : 0, settings.phonetic_briefs,
                        settings.brief_window_font, settings.brief_width};
  const bool has_changed = content != content_;
  if (has_changed) {
    content_ = content;
    shown_ = briefs ? briefs->lists().Format(content.phonetic) : BriefLists::Shown();
    setFont(ToQFont(content.font));
    SetMaximumTextWidth(content.width);
    emit BriefsChanged();
  }

  std::optional<QPoint> place = settings.pop_up_briefs && briefs ? FindOrigin() : std::nullopt;
  if (place) *place += QPoint(settings.brief_x, settings.brief_y);
  if (!has_changed && place == place_) return;
  place_ = place;
  std::string lines = place ? shown_.text : std::string();
  ReplaceAll(lines, "&", "&&");
  ShowText(lines, place.value_or(QPoint()));
}

void CPopBriefWnd::mousePressEvent(QMouseEvent* event) {
  if (event->button() == Qt::LeftButton) grab_point_ = event->pos();
}

void CPopBriefWnd::mouseMoveEvent(QMouseEvent* event) {
  if (grab_point_) move(event->globalPosition().toPoint() - *grab_point_);
}

void CPopBriefWnd::mouseReleaseEvent(QMouseEvent* event) {
  if (event->button() != Qt::LeftButton || !std::exchange(grab_point_, {})) return;
  const std::optional<QPoint> origin = FindOrigin();
  if (!origin) return;
  const QPoint place = pos() + QPoint(kMargin, kMargin) - *origin;
  TranslationSettings& settings = GetUserSet().settings.translation;
  settings.brief_x = place.x();
  settings.brief_y = place.y();
}

void CPopBriefWnd::contextMenuEvent(QContextMenuEvent* event) {
  // The strokes are stored and not the line's number, since the lines move on while the menu is
  // open.
  const auto line = static_cast<std::size_t>(LineAt(event->pos().y()));
  chosen_key_ = line < shown_.keys.size() ? shown_.keys[line] : std::string();
  QMenu* const menu = frame_.router().MakeContextMenu(kBriefsMenu, &frame_);
  menu->popup(event->globalPos());
}

}  // namespace quorvex
