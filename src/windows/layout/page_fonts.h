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
  /// Which font a unit has. Reduced printouts have fonts of their own for each kind of text.
  using Choice = std::function<PageFont(const CTextUnit&)>;

  explicit PageFonts(Choice choice);
  /// The document's fonts, as they are printed.
  explicit PageFonts(std::vector<FontEntry> document_fonts);
  /// The same for a window, which may show them with another face.
  PageFonts(std::vector<FontEntry> document_fonts, const ColorScheme& scheme);
  ~PageFonts() override;

  bool IsFixedPitch(const CTextUnit& unit) const override;
  int GetAscent(const CTextUnit& unit) const override;
  int GetLineHeight(const CTextUnit& unit) const override;
  std::vector<int> Measure(const CTextUnit& unit) const override;

  /// Draws the text at its place, in the colour of the painter's pen. The painter counts in twips.
  void Draw(QPainter& painter, const CTextUnit& unit) const;

 private:
  class Face;

  const Face& GetFace(const CTextUnit& unit) const;

  Choice choice_;
  mutable std::vector<std::unique_ptr<Face>> faces_;
};

}  // namespace quorvex
