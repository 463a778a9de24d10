#include "windows/notes/tape_painter.h"

#include <QPainter>

#include <qdrawutil.h>

#include "core/time/time_text.h"
#include "layout/lines/unit_colors.h"
#include "settings/user_set.h"
#include "windows/kit/qt_color.h"
#include "windows/kit/qt_text.h"
#include "windows/layout/page_colors.h"
#include "writers/notes/tape_text.h"

namespace quorvex {
namespace {

constexpr int kSeparatorWidth = 4;

/// Colours that show how far a key was pressed down: red if it was too little to count, grey if it
/// was enough.
constexpr Color kShadowColors[] = {
    Rgb(255, 176, 176), Rgb(255, 160, 160), Rgb(255, 144, 144), Rgb(255, 128, 128),
    Rgb(255, 112, 112), Rgb(255, 96, 96),   Rgb(255, 80, 80),   Rgb(255, 64, 64),
    Rgb(160, 160, 160), Rgb(144, 144, 144), Rgb(128, 128, 128), Rgb(112, 112, 112),
    Rgb(88, 88, 88),    Rgb(64, 64, 64),    Rgb(32, 32, 32),    Rgb(0, 0, 0)};
constexpr int kFirstGrey = 8;

/// On a dark background, such as that of marked strokes, the greys are inverted, so that the key
/// that was pressed furthest is the lightest.
QColor ShadowColor(int value, const QColor& ground) {
  const Color color = kShadowColors[value];
  return ToQColor(value >= kFirstGrey && IsDark(ground) ? Rgb(255, 255, 255) - color : color);
}

class TapePainter {
 public:
  TapePainter(QPainter& painter, const QRect& area, const NoteTape& tape,
              StrokeDictionary& dictionary, const QPalette& palette)
      : painter_(painter),
        area_(area),
        tape_(tape),
        dictionary_(dictionary),
        palette_(palette),
        colors_(GetPageColors(GetUserSet().settings.display.scheme, palette)),
        metrics_(painter.fontMetrics()),
        height_(std::max(metrics_.height(), 1)) {}

  void Paint() {
    painter_.fillRect(area_, Ground(kColorNotes));
    std::vector<std::uint8_t> values;
    key_row_size_ = tape_.notes().GetPntKeyRow(0, values).size();
    int index = tape_.top_stroke;
    for (const TimedStroke& stroke :
         tape_.notes().ReadStrokes(index, area_.height() / height_ + 1)) {
      const int width = PaintSteno(index, stroke);
      qDrawShadePanel(&painter_, width, y_, kSeparatorWidth, height_, palette_, false, 1,
                      &palette_.button());
      PaintReading(index, stroke.stroke, width + kSeparatorWidth);
      ++index;
      y_ += height_;
    }
  }

 private:
  QColor Ink(ColorNumber number) const { return ToQColor(GetTextColor(colors_, number)); }
  QColor Ground(ColorNumber number) const { return ToQColor(GetBackColor(colors_, number)); }

  void Write(qreal x, const QString& text, const QColor& color) {
    painter_.setPen(color);
    painter_.drawText(QPointF(x, y_ + metrics_.ascent()), text);
  }

  /// Draws the keys of a stroke and returns their width.
  int PaintSteno(int index, const TimedStroke& stroke) {
    std::vector<std::uint8_t> values;
    const std::string key_row = tape_.notes().GetPntKeyRow(index, values);
    std::string line = key_row.empty() ? ToTapeLine(stroke.stroke) : std::string();
    if (line.size() < key_row_size_) line.resize(key_row_size_, ' ');
    line +=
        ' ' + FormatClockTime(stroke.time, GetUserSet().settings.document.page_layout.time_size);
    line += ' ' + FormatTimecode(ShownElapsed(stroke.milliseconds)) + ' ';

    QColor ink = Ink(kColorNotes);
    QColor ground = Ground(kColorNotes);
    if (tape_.IsMarked(index)) std::swap(ink, ground);
    const int width = metrics_.horizontalAdvance(ToQt(line));
    painter_.fillRect(0, y_, width, height_, ground);
    Write(0, ToQt(line), ink);
    const qreal key_width = QFontMetricsF(painter_.font()).horizontalAdvance(' ');
    for (std::size_t key = 0; key < key_row.size(); ++key) {
      if (values[key] == 0) continue;
      Write(key_width * static_cast<qreal>(key), QChar(key_row[key]),
            ShadowColor(values[key], ground));
    }
    return width;
  }

  void PaintReading(int index, const StenoStroke& stroke, int x) {
    bool from_job = false;
    std::string text;
    if (tape_.show_translations) {
      text = tape_.notes().TranslationAt(index, covered_, from_job, dictionary_);
    }
    if (covered_ == 0) text = StrokeToStenoText(stroke, StenoForm::kPhonetic);
    const ColorNumber kind = covered_ == 0 ? kColorUntranslated
                             : from_job    ? kColorTyped
                                           : kColorText;
    painter_.fillRect(x, y_, std::max(area_.right() + 1 - x, 0), height_, Ground(kind));
    Write(x + kSeparatorWidth, ToQt(text), Ink(kind));
  }

  QPainter& painter_;
  const QRect area_;
  const NoteTape& tape_;
  StrokeDictionary& dictionary_;
  const QPalette& palette_;
  const ColorScheme colors_;
  const QFontMetrics metrics_;
  const int height_;
  std::size_t key_row_size_ = 0;  ///< 0 if the writer has stored no shadows
  int y_ = 0;
  int covered_ = 0;
};

}  // namespace

void PaintTape(QPainter& painter, const QRect& area, const NoteTape& tape,
               StrokeDictionary& dictionary, const QPalette& palette) {
  TapePainter(painter, area, tape, dictionary, palette).Paint();
}

}  // namespace quorvex
