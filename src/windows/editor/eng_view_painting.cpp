#include <QPaintEvent>
#include <QPainter>
#include <algorithm>

#include "layout/pages/page_places.h"
#include "layout/pages/screen_zoom.h"
#include "session/shared/shared_session.h"
#include "windows/editor/eng_view.h"
#include "windows/layout/page_colors.h"

namespace quorvex {
namespace {

/// The pages with only those lines that touch the strip, so that a changed letter costs a line and
/// not a page.
std::vector<Page> TakeStrip(const std::vector<Page>& pages, int top, int bottom) {
  std::vector<Page> strip;
  for (const Page& page : pages) {
    if (page.top + page.height < top || page.top > bottom) continue;
    Page part;
    part.top = page.top;
    part.width = page.width;
    part.height = page.height;
    part.rules = page.rules;
    part.pictures = page.pictures;
    part.page_number = page.page_number;
    for (const PageLine& line : page.lines) {
      const int margin = line.height;
      if (page.top + line.top - margin > bottom || page.top + line.bottom() + margin < top)
        continue;
      part.lines.push_back(line);
    }
    strip.push_back(std::move(part));
  }
  return strip;
}

}  // namespace

void CEngView::paintEvent(QPaintEvent* event) {
  if (!edit_) return;
  QPainter painter(viewport());
  if (slide_.isActive()) {
    const int offset = GetScrollOffset(slide_frame_, slide_distance_);
    painter.drawPixmap(0, offset - slide_distance_, slide_picture_);
    painter.translate(0, offset);
    PaintPages(painter, viewport()->rect());
    return;
  }
  PaintPages(painter, event->rect());
}

void CEngView::PaintPages(QPainter& painter, const QRect& area) {
  const ColorScheme colors = GetPageColors(screen_->scheme(), palette());
  const std::vector<Page>& pages = screen_->pages();
  const QColor paper = ToQColor(colors.back_color[kColorPage]);
  const QColor desk = IsDark(paper) ? paper.darker(150) : paper.darker(112);
  const QRect page(static_cast<int>(screen_->GetOrigin().x()), 0, screen_->GetPageWidth(),
                   viewport()->height());
  painter.fillRect(area, desk);
  painter.fillRect(area & page, paper);
  for (const PageRect& gap : screen_->gaps()) painter.fillRect(screen_->ToPixels(gap), desk);

  const int top = screen_->ToTwips(area.topLeft()).y();
  const int bottom = screen_->ToTwips(area.bottomLeft()).y();
  const std::vector<Page> strip = TakeStrip(pages, top, bottom);
  ScreenMarks marks;
  if (edit_->settings().show_spell_errors) {
    marks.misspelled = speller_.Find(strip, job_words_.Find(*edit_));
  }
  marks.users = users_;
  if (held_line_) marks.selected_box_line = held_line_->line;
  painter.save();
  painter.setRenderHint(QPainter::Antialiasing);
  painter.translate(screen_->GetOrigin());
  painter.scale(screen_->scale(), screen_->scale());
  PagePainter(screen_->fonts(), &pictures_).PaintScreen(painter, strip, colors, marks);
  painter.restore();
  PaintMarks(painter, colors);
}

std::vector<ScreenMarks::User> CEngView::FindOtherUsers() {
  std::vector<ScreenMarks::User> marks;
  const SharedSession* const session = FindOpenSession(edit_->document());
  if (!session) return marks;
  const CaretSize size = GetCaretSize(screen_->scheme(), false);
  for (const SharedSession::User& user : session->GetUsers()) {
    if (!user.cursor) continue;
    if (const std::optional<Caret> caret = CaretAt(screen_->pages(), PlaceOf(*user.cursor), size)) {
      const Color color = edit_->user().settings.display.user_color[user.color_slot];
      marks.push_back({caret->area, user.name, color});
    }
  }
  return marks;
}

void CEngView::PaintMarks(QPainter& painter, const ColorScheme& colors) {
  // The block is tinted rather than filled: the colours of its text, which tell what kind of text
  // it is, have to stay visible.
  const bool dark = IsDark(ToQColor(colors.back_color[kColorPage]));
  QColor tint = palette().color(QPalette::Highlight);
  tint.setHslF(std::max(tint.hslHueF(), 0.F), tint.hslSaturationF(), dark ? 0.30F : 0.82F);
  painter.save();
  painter.setCompositionMode(dark ? QPainter::CompositionMode_Screen
                                  : QPainter::CompositionMode_Multiply);
  for (const QRect& area : marked_) painter.fillRect(area, tint);
  painter.restore();

  if (!caret_on_ || !hasFocus() || caret_.isEmpty()) return;
  const bool hides = edit_->user().settings.translation.follow_hide && follows_ &&
                     edit_->document().IsRealtimeAttached();
  if (hides) return;
  constexpr int kThin = 4;
  if (caret_.width() <= kThin) {
    painter.fillRect(caret_, ToQColor(colors.color[kColorText]));
    return;
  }
  painter.save();  // keeps the letter under a wide caret readable
  painter.setCompositionMode(QPainter::CompositionMode_Difference);
  painter.fillRect(caret_, Qt::white);
  painter.restore();
}

}  // namespace quorvex
