#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "layout/text_measurer.h"
#include "settings/values/color_scheme.h"
#include "settings/values/font_entry.h"

class QPainter;

namespace quorvex {

/// The fonts of a transcript, for measuring its pages and for drawing them: one font engine at one
/// size, so that text keeps its place on every device.
class PageFonts final : public TextMeasurer {
 public:
  /// Chooses the font of a text unit. Reduced printouts have a font of their own for each kind of
  /// text.
  using Choice = std::function<PageFont(const CTextUnit&)>;

  explicit PageFonts(Choice choice);
  /// Measures and draws with the document's fonts as they are printed.
  explicit PageFonts(std::vector<FontEntry> document_fonts);
  /// As above for a window, whose scheme may show the text in another typeface.
  PageFonts(std::vector<FontEntry> document_fonts, const ColorScheme& scheme);
  ~PageFonts() override;

  int GetPitch(const CTextUnit& unit) const override;
  int GetAscent(const CTextUnit& unit) const override;
  int GetLineHeight(const CTextUnit& unit) const override;
  std::vector<int> Measure(const CTextUnit& unit) const override;

  /// Draws a text unit at its place, in the colour of the painter's pen. The painter's unit is a
  /// twip.
  void Draw(QPainter& painter, const CTextUnit& unit) const;

 private:
  class Face;

  const Face& GetFace(const CTextUnit& unit) const;

  Choice choice_;
  mutable std::vector<std::unique_ptr<Face>> faces_;
};

}  // namespace quorvex
