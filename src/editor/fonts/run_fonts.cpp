#include "editor/fonts/run_fonts.h"

#include <algorithm>
#include <cmath>

#include "core/text/strings.h"
#include "document/editing/paragraph_style.h"
#include "document/editing/text_edit.h"
#include "editor/blocks/marked_stretches.h"

namespace quorvex {
namespace {

constexpr int kNormalWeight = 400;
constexpr int kPercent = 100;
constexpr double kPointsAPixel = 72.0 / 96;

const FontEntry& FontOrOwn(const CDocHandle& at, int number) {
  return at.GetDocument().GetFont(number != 0 ? number : at.GetFormatDefinition().font);
}

/// Sets the font of a paragraph whose beginning belongs to the block. Its label gets the font too.
void SetParagraphFonts(Stretch& stretch, int font) {
  const int behind = stretch.end.GetRunAttributes().font;
  RemoveRunCodes({stretch.end.GetDocument(), stretch.end.GetParagraph()}, stretch.end, kFontCode);
  SetLabelFont(stretch.start, font);
  SetFont(stretch.start, font);
  if (!stretch.end.IsAtParagraphEnd()) InsertFontCode(stretch.end, behind);
}

}  // namespace

const FontEntry& GetFontAt(const CDocHandle& at) {
  return FontOrOwn(at, at.GetRunAttributes().font);
}

const FontEntry& GetRunFont(const EditSession& edit) {
  const CDocHandle& at = edit.cursor;
  if (!edit.block.IsEmpty()) return GetFontAt(edit.block.start());
  if (!at.IsBeforeParagraphStart()) return FontOrOwn(at, at.GetParagraphFont());
  const int own = at.GetParagraphLabelFont();
  return FontOrOwn(at, own != 0 ? own : at.GetFormatDefinition().label_font);
}

int AddDocumentFont(const CDocHandle& at, const FontEntry& font) {
  CEngDoc& document = at.GetDocument();
  const std::vector<FontEntry>& fonts = document.header().fonts;
  // In text, 0 means the format's own font. If that isn't the first font of the list, the first one
  // needs a second entry with another number.
  const PghFormatData& format = at.GetFormatDefinition();
  const bool skips_first = !fonts.empty() && (format.font != 0 || format.label_font != 0);
  const int number =
      static_cast<int>(std::find(fonts.begin() + skips_first, fonts.end(), font) - fonts.begin());
  if (number == std::ssize(fonts)) {
    document.EditHeaderKeepingLayout().fonts.push_back(font);
    document.SyncSession();
    document.UpdateAllViews(UpdateHint::kFonts);
  }
  return number;
}

void ChangeRunFont(EditSession& edit, const FontEntry& font) {
  edit.Change([&] {
    if (edit.block.IsEmpty()) {
      const auto set = edit.cursor.IsBeforeParagraphStart() ? SetLabelFont : SetFont;
      return set(edit.cursor, AddDocumentFont(edit.cursor, font));
    }
    ForEachStretch(edit.block, [&](Stretch& stretch) {
      const int number = AddDocumentFont(stretch.start, font);
      if (stretch.start.paragraph() == edit.block.start().paragraph()) {
        SetRunCode(stretch, kFontCode, number);
      } else if (!stretch.start.IsPrintCommand()) {
        SetParagraphFonts(stretch, number);
      }
    });
  });
}

FontEntry WithAttributes(FontEntry font, const TextAttributes& attributes,
                         const DocumentSettings& measures) {
  font.italic = attributes.italics;
  font.underline = attributes.underscore;
  font.weight = attributes.bold ? measures.bold_weight : kNormalWeight;
  font.vertical = 0;
  if (attributes.superscript) {
    font.vertical = measures.superscript_rise;
    font.height = font.height * measures.superscript_size / kPercent;
  } else if (attributes.subscript) {
    font.vertical = measures.subscript_rise;
    font.height = font.height * measures.subscript_size / kPercent;
  }
  return font;
}

std::string DescribeFont(int number, const FontEntry& font) {
  std::string text = IntToString(number) + ": " + font.face + '/' +
                     IntToString(std::lround(-font.height * kPointsAPixel)) + '/' +
                     IntToString(font.weight) + '/' + IntToString(font.vertical);
  if (font.italic) text += "/italic";
  if (font.underline) text += "/underline";
  if (font.strike_out) text += "/strikeout";
  return text;
}

}  // namespace quorvex
