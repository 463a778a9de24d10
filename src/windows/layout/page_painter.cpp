#include "windows/layout/page_painter.h"

#include <QFontMetricsF>
#include <QPainter>
#include <algorithm>
#include <cmath>

#include "document/model/text_codes.h"
#include "layout/lines/unit_colors.h"
#include "windows/layout/page_colors.h"

namespace quorvex {
namespace {

QRectF ToQRect(const PageRect& area) {
  return {static_cast<double>(area.left), static_cast<double>(area.top),
          static_cast<double>(area.width), static_cast<double>(area.height)};
}

/// Draws a line on whole dots of the device, at least one dot wide, so that thin lines are neither
/// blurred nor lost.
void FillRule(QPainter& painter, const PageRect& area, const QColor& color) {
  const QRectF dots = painter.combinedTransform().mapRect(ToQRect(area));
  painter.save();
  painter.resetTransform();
  // On a scaled screen the painter's unit is still a point that consists of several dots.
  const double point_per_dot = 1 / painter.device()->devicePixelRatio();
  painter.scale(point_per_dot, point_per_dot);
  painter.fillRect(
      QRectF(std::round(dots.left()), std::round(dots.top()),
             std::max(std::round(dots.width()), 1.0), std::max(std::round(dots.height()), 1.0)),
      color);
  painter.restore();
}

/// The area behind the letters of a unit, including what hangs below the line.
PageRect BackgroundOf(const PageLine& line, const CTextUnit& unit) {
  const int height = line.height - line.space_above;
  return {unit.x, line.area_bottom() - height, unit.width, height};
}

/// Whether a black bar is drawn for this unit. Redacted text isn't on the page; the bar shows that
/// something was there.
bool IsBar(const CTextUnit& unit) {
  return unit.kind == kRedactedText && unit.concealed &&
         unit.text.find_first_not_of(u' ') == unit.text.npos;
}

/// Draws the cursor of another user in the session, with a name tag above it.
void PaintUser(QPainter& painter, const ScreenMarks::User& user) {
  constexpr int kThin = 20;  // twips; a caret can be as wide as a whole label and would hide it
  PageRect mark = user.caret;
  mark.width = std::min(mark.width, kThin);
  FillRule(painter, mark, Qt::black);
  QFont font(QStringLiteral("Arial"));
  font.setPixelSize(200);
  const QString name =
      user.name.empty() ? QStringLiteral("(anonymous)") : QString::fromStdU16String(user.name);
  const QFontMetricsF metrics(font);
  const QRectF tag(user.caret.left, user.caret.top - metrics.height(),
                   metrics.horizontalAdvance(name), metrics.height());
  painter.save();
  painter.setPen(QPen(Qt::black, 0));
  painter.setBrush(QColor(0xE0, 0xE0, 0xE0));
  painter.drawRect(tag);
  painter.setFont(font);
  painter.setPen(ToQColor(user.color));
  painter.drawText(tag, Qt::AlignCenter, name);
  painter.restore();
}

}  // namespace

const QImage& PagePictures::Get(const std::string& name) {
  const auto [known, is_new] = pictures_.try_emplace(name);
  if (is_new) known->second.load(QString::fromStdString(find_file_(name).string()));
  return known->second;
}

std::vector<std::string> PagePictures::ListMissing() const {
  std::vector<std::string> missing;
  for (const auto& [name, image] : pictures_) {
    if (image.isNull()) missing.push_back(name);
  }
  return missing;
}

void PagePainter::PaintPictures(QPainter& painter, const Page& page) const {
  if (!pictures_) return;
  painter.setRenderHint(QPainter::SmoothPixmapTransform);
  for (const PagePicture& picture : page.pictures) {
    const QImage& image = pictures_->Get(picture.file);
    if (image.isNull()) continue;
    const int height = image.height() * picture.width / image.width() + picture.extra_height;
    if (height <= 0) continue;
    painter.drawImage(QRectF(picture.x, picture.y, picture.width, height), image);
  }
}

void PagePainter::PaintPaper(QPainter& painter, const Page& page) const {
  PaintPictures(painter, page);
  for (const PageRule& rule : page.rules) FillRule(painter, rule.area, Qt::black);
  const auto paint = [&](const CTextUnit& unit) {
    painter.setPen(ToQColor(unit.color));
    fonts_.Draw(painter, unit);
  };
  for (const PageLine& line : page.lines) {
    for (const CTextUnit& unit : line.units) {
      if (IsBar(unit)) {
        painter.fillRect(ToQRect(BackgroundOf(line, unit)), Qt::black);
        continue;
      }
      if (unit.form_field) {
        painter.fillRect(ToQRect(BackgroundOf(line, unit)),
                         ToQColor(kDefaultBackColors[kColorFormField]));
      }
      paint(unit);
    }
  }
  if (page.page_number) paint(*page.page_number);
}

void PagePainter::PaintScreenLine(QPainter& painter, const PageLine& line,
                                  const ColorScheme& scheme) const {
  const bool command = line.kind == LineKind::kPrintCommand;
  for (const CTextUnit& unit : line.units) {
    ColorNumber number = GetColorNumber(unit.kind);
    if (unit.kind == kFieldText && !unit.form_field) {
      number = scheme.match_text ? kColorText : kColorTyped;
    }
    ColorNumber background = number;
    if (unit.pending || (command && !unit.form_field)) background = kColorPrintCommand;
    if (command && !unit.form_field) number = kColorPrintCommand;
    const Color back_color = GetBackColor(scheme, background);
    if (back_color != scheme.back_color[kColorText]) {
      painter.fillRect(ToQRect(BackgroundOf(line, unit)), ToQColor(back_color));
    }
    const bool has_own = unit.color != 0 && !(command && unit.IsLabel());
    painter.setPen(ToQColor(has_own ? unit.color : GetTextColor(scheme, number)));
    fonts_.Draw(painter, unit);
  }
}

void PagePainter::PaintScreen(QPainter& painter, std::span<const Page> pages,
                              const ColorScheme& scheme, const ScreenMarks& marks) const {
  constexpr Color kSelected = Rgb(0x30, 0x30, 0xFF);
  for (const Page& page : pages) {
    painter.save();
    painter.translate(0, page.top);
    PaintPictures(painter, page);
    for (const PageRule& rule : page.rules) {
      const bool selected = rule.box_line >= 0 && rule.box_line == marks.selected_box_line;
      const Color color = selected             ? kSelected
                          : rule.box_line >= 0 ? GetTextColor(scheme, kColorPage)
                                               : Rgb(0, 0, 0);
      FillRule(painter, rule.area, ToQColor(color));
    }
    for (const PageLine& line : page.lines) PaintScreenLine(painter, line, scheme);
    if (page.page_number) {
      painter.setPen(ToQColor(GetTextColor(scheme, kColorPageNumber)));
      fonts_.Draw(painter, *page.page_number);
    }
    painter.restore();
  }

  const bool is_dark = IsDark(ToQColor(scheme.back_color[kColorPage]));
  const QColor misspelled = is_dark ? QColor(255, 112, 112) : QColor(232, 64, 64);
  for (const PageRect& word : marks.misspelled) {
    painter.fillRect(ToQRect(word), misspelled);
  }
  for (const ScreenMarks::User& user : marks.users) PaintUser(painter, user);

  painter.save();
  painter.setCompositionMode(QPainter::CompositionMode_Difference);
  for (const PageRect& area : marks.block) painter.fillRect(ToQRect(area), Qt::white);
  if (marks.caret) FillRule(painter, *marks.caret, Qt::white);
  painter.restore();
}

}  // namespace quorvex
