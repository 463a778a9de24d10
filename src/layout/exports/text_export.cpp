#include "layout/exports/text_export.h"

#include <algorithm>

#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "layout/exports/text_page.h"
#include "layout/lay_out_page.h"
#include "layout/lines/line_parts.h"
#include "layout/pages/running_paragraphs.h"

namespace quorvex {
namespace {

/// Hours, minutes and half seconds in 16 bits, the lower byte first.
std::u16string PackedTime(const StrokeTime& time) {
  const int packed = (time.hour & 31) << 11 | (time.minute & 63) << 5 | (time.second / 2 & 31);
  return StdStringToWString(ByteToHex(static_cast<std::uint8_t>(packed & 0xFF)) +
                            ByteToHex(static_cast<std::uint8_t>(packed >> 8)));
}

/// Leaves on the page only what an index is made of: what was said, and who spoke. Every line keeps
/// its row.
Page KeepSpokenText(Page page) {
  page.page_number.reset();
  for (PageLine& line : page.lines) {
    std::erase_if(line.units, [&line](const CTextUnit& unit) {
      return line.kind != LineKind::kText || !(unit.IsRunningText() || unit.IsLabel()) ||
             unit.kind == kQuestionLabelUnit || unit.kind == kAnswerLabelUnit;
    });
  }
  return page;
}

void AppendPage(TextExportResult& result, const CImageFile& image, const CImageFile& spoken,
                const AsciiOptions& style) {
  std::u16string& text = result.text;
  std::vector<std::u16string>& spoken_rows = result.spoken.emplace_back();
  bool begun = false;
  for (std::size_t i = 0; i < image.rows().size(); ++i) {
    const std::u16string& row = image.rows()[i];
    const bool may_skip = style.no_blank_lines != 0 || (style.allow_headers == 0 && !begun);
    if (row.empty() && may_skip) continue;
    begun = true;
    spoken_rows.push_back(i < spoken.rows().size() ? spoken.rows()[i] : u"");
    text.append(row, 0, row.find_last_not_of(u" \t") + 1);
    text += u"\r\n";
  }
  if (style.use_formfeeds != 0 || style.html_index != 0) text += u'\f';
}

bool IsChosen(const TextExport& options, const PagePosition& page, const PageName& name) {
  return PageInRange(options.pages, name.InRange()) && PageInRange(options.volumes, page.volume) &&
         (!options.excerpt_only || page.in_excerpt);
}

}  // namespace

TextExportResult ExportText(CEngDoc& document, const TextExport& options) {
  const LayoutOptions layout = PlainTextOptions(document, options.style);
  const FixedPitchMeasurer measurer(layout.layout.twips_per_unit);
  const LayoutContext context(document, layout, measurer);
  const auto time_mark = [&](const PageLine& line) {
    CParagraph& paragraph = *document.GetParagraphById(line.start.paragraph);
    const int first = paragraph.text().SkipCodes(line.start.index);
    return PackedTime(GetShownTime(context, paragraph, first).time);
  };

  TextExportResult result;
  CDocHandle at(document);
  MoveTo(at, FindFirstPage(document, layout));
  auto& running = document.Get<RunningParagraphs>();
  const int own_height = at.GetFormatDefinition().line_height;
  for (bool more = true; more;) {
    CParagraph& first = at.GetParagraph();
    const Page page = LayOutPage(at, layout, measurer);
    const PageName name = running.NamePage(first, page.position.page);
    const int row_height = std::max(own_height != 0 ? own_height : page.line_height, 20);
    if (IsChosen(options, page.position, name)) {
      result.pages.push_back(page.position);
      result.page_names.push_back(StdStringToWString(name.Whole()));
      const CImageFile image =
          options.time_marks
              ? MakeTextImage(page, layout.layout.twips_per_unit, row_height, time_mark)
              : MakeTextImage(page, layout.layout.twips_per_unit, row_height);
      const CImageFile spoken =
          options.style.html_index == 0
              ? CImageFile()
              : MakeTextImage(KeepSpokenText(page), layout.layout.twips_per_unit, row_height);
      AppendPage(result, image, spoken, options.style);
    } else {
      result.is_whole = false;
    }
    more = !page.document_end && MoveTo(at, page.next);
  }
  return result;
}

}  // namespace quorvex
