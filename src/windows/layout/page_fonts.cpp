#include "windows/layout/page_fonts.h"

#include <QFont>
#include <QFontInfo>
#include <QFontMetricsF>
#include <QGlyphRun>
#include <QPainter>
#include <QRawFont>
#include <algorithm>
#include <cmath>
#include <unordered_map>

#include "core/text/code_page.h"

namespace quorvex {
namespace {

QFont MakeFont(const PageFont& page_font) {
  FontEntry entry = page_font.entry;
  if (entry.height == 0) entry = FontFromText("Courier New/-16/400");
  QFont font(QString::fromStdString(NarrowToUtf8(entry.face)));
  // If a font with fixed width is missing, the one that replaces it must have fixed width too, or
  // columns wouldn't line up.
  for (const char* fixed_pitch : {"Courier", "Lucida Console"}) {
    if (entry.face.find(fixed_pitch) != entry.face.npos) font.setStyleHint(QFont::TypeWriter);
  }
  font.setHintingPreference(QFont::PreferNoHinting);
  font.setWeight(
      static_cast<QFont::Weight>(std::clamp(entry.weight == 0 ? 400 : entry.weight, 1, 1000)));
  font.setItalic(entry.italic != 0);
  const int height = std::abs(entry.height) * 1440 / 100 * page_font.percent / 100;
  font.setPixelSize(std::max(height, 1));
  if (entry.height > 0) {  // the height of the line, not of the letters
    const double line = QFontMetricsF(font).height();
    font.setPixelSize(std::max(static_cast<int>(height * height / line), 1));
  }
  if (page_font.width > 0) {
    const double own = QFontMetricsF(font).averageCharWidth();
    font.setStretch(
        std::clamp(static_cast<int>(100 * page_font.width * 1440 / 100 / own), 20, 400));
  }
  return font;
}

}  // namespace

class PageFonts::Face {
 public:
  explicit Face(const PageFont& page_font)
      : page_font(page_font), font_(MakeFont(page_font)), raw_(QRawFont::fromFont(font_)) {}

  const PageFont page_font;

  int GetPitch() const {
    const int width = GetGlyph(u'M').width;
    return GetGlyph(u'i').width == width ? width : 0;
  }
  int GetAscent() const { return static_cast<int>(std::lround(raw_.ascent())); }
  int GetLineHeight() const {
    return static_cast<int>(std::lround(raw_.ascent() + raw_.descent()));
  }

  struct Glyph {
    quint32 index = 0;
    int width = 0;
  };

  /// The glyph for a character. If the font lacks it, the index is 0 and the letter is drawn with
  /// another font.
  Glyph GetGlyph(char16_t character) const {
    const auto [known, is_new] = glyphs_.try_emplace(character);
    if (!is_new) return known->second;
    Glyph& glyph = known->second;
    if (QChar::isLowSurrogate(character)) return glyph;  // the first half of the pair has the width
    const QString text(QChar{character});
    if (const auto indexes = raw_.glyphIndexesForString(text); !indexes.isEmpty()) {
      glyph.index = indexes.front();
    }
    if (glyph.index != 0) {
      glyph.width = static_cast<int>(std::lround(
          raw_.advancesForGlyphIndexes({glyph.index}, QRawFont::SeparateAdvances).front().x()));
    } else {
      glyph.width = static_cast<int>(std::lround(QFontMetricsF(font_).horizontalAdvance(text)));
    }
    return glyph;
  }

  void Draw(QPainter& painter, const CTextUnit& unit) const {
    QList<quint32> indexes;
    QList<QPointF> places;
    const double baseline = unit.y;
    for (std::size_t i = 0; i < unit.text.size(); ++i) {
      const char16_t character = unit.text[i];
      const QPointF place(unit.PlaceOf(i), baseline);
      if (const Glyph glyph = GetGlyph(character); glyph.index != 0) {
        indexes.push_back(glyph.index);
        places.push_back(place);
      } else if (!QChar::isSurrogate(character)) {
        painter.setFont(font_);
        painter.drawText(place, QString(QChar{character}));
      } else if (QChar::isHighSurrogate(character) && i + 1 < unit.text.size()) {
        painter.setFont(font_);
        painter.drawText(place, QString::fromUtf16(&unit.text[i], 2));
      }
    }
    QGlyphRun run;
    run.setRawFont(raw_);
    run.setGlyphIndexes(indexes);
    run.setPositions(places);
    painter.drawGlyphRun({0, 0}, run);
    if (page_font.entry.underline != 0) DrawLine(painter, unit, raw_.underlinePosition());
    if (page_font.entry.strike_out != 0) DrawLine(painter, unit, -raw_.xHeight() / 2);
  }

 private:
  void DrawLine(QPainter& painter, const CTextUnit& unit, double below) const {
    painter.fillRect(QRectF(unit.x, unit.y + below, unit.PlaceOf(unit.text.size()) - unit.x,
                            raw_.lineThickness()),
                     painter.pen().color());
  }

  QFont font_;
  QRawFont raw_;
  mutable std::unordered_map<char16_t, Glyph> glyphs_;
};

PageFonts::PageFonts(Choice choice) : choice_(std::move(choice)) {}

PageFonts::PageFonts(std::vector<FontEntry> document_fonts)
    : PageFonts(std::move(document_fonts), ColorScheme()) {}

PageFonts::PageFonts(std::vector<FontEntry> document_fonts, const ColorScheme& scheme) {
  if (document_fonts.empty()) document_fonts.emplace_back();
  for (FontEntry& font : document_fonts) {
    if (scheme.dsp_font.height == 0) continue;
    font.face = scheme.dsp_font.face;
    constexpr int kNormal = 400;
    const int display_weight = scheme.dsp_font.weight > 0 ? scheme.dsp_font.weight : kNormal;
    font.weight = font.weight > kNormal ? font.weight + display_weight - kNormal : display_weight;
  }
  choice_ = [fonts = std::move(document_fonts), width = scheme.font_width](const CTextUnit& unit) {
    const auto number = static_cast<std::size_t>(unit.font);
    return PageFont{fonts[number < fonts.size() ? number : 0], width};
  };
}

PageFonts::~PageFonts() = default;

const PageFonts::Face& PageFonts::GetFace(const CTextUnit& unit) const {
  const PageFont font = choice_(unit);
  for (const auto& face : faces_) {
    if (face->page_font == font) return *face;
  }
  return *faces_.emplace_back(std::make_unique<Face>(font));
}

int PageFonts::GetPitch(const CTextUnit& unit) const { return GetFace(unit).GetPitch(); }

int PageFonts::GetAscent(const CTextUnit& unit) const { return GetFace(unit).GetAscent(); }

int PageFonts::GetLineHeight(const CTextUnit& unit) const { return GetFace(unit).GetLineHeight(); }

std::vector<int> PageFonts::Measure(const CTextUnit& unit) const {
  const Face& face = GetFace(unit);
  std::vector<int> ends;
  ends.reserve(unit.text.size());
  int end = 0;
  for (const char16_t character : unit.text) ends.push_back(end += face.GetGlyph(character).width);
  return ends;
}

void PageFonts::Draw(QPainter& painter, const CTextUnit& unit) const {
  const Face& face = GetFace(unit);
  if (unit.squeeze == 100) {
    face.Draw(painter, unit);
    return;
  }
  // A squeezed unit is drawn with its normal measures and narrowed by the painter. `unit.x` is
  // already where it begins on the page, so that point must stay in its place.
  const double scale = unit.squeeze / 100.0;
  CTextUnit wide = unit;
  wide.advance = static_cast<int>(std::lround(unit.advance / scale));
  for (int& end : wide.ends) end = static_cast<int>(std::lround(end / scale));
  painter.save();
  painter.translate(unit.x * (1 - scale), 0);
  painter.scale(scale, 1);
  face.Draw(painter, wide);
  painter.restore();
}

}  // namespace quorvex
