#include "layout/print/cover_page.h"

#include <algorithm>

#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "layout/print/sheet_headings.h"
#include "settings/user_set.h"

namespace quorvex {
namespace {

constexpr int kOuterMargin = 720;
constexpr int kOuterRule = 40;
constexpr int kInnerMargin = 792;
constexpr int kInnerRule = 20;
constexpr int kTextMargin = 1512;
constexpr Color kDarkRed = Rgb(160, 0, 0);
constexpr std::u16string_view kInstructions =
    u"INSTRUCTIONS: To open the files\nUse the bookmarks on the left,\nor use the paperclip icon\n"
    u"to open the attachments pane.\nAdobe reader 9+ recommended";

struct CoverLine {
  std::u16string text;
  Color color = 0;
};

void AddLines(std::vector<CoverLine>& lines, std::u16string_view text, Color color) {
  for (std::u16string& line : SplitString(text, u'\n')) {
    std::erase(line, u'\r');
    lines.push_back({std::move(line), color});
  }
}

int FindFittingFont(const SheetWriter& writer, const std::vector<CoverLine>& lines,
                    const PageRect& area) {
  int font = kCoverFont;
  const auto is_too_wide = [&](const CoverLine& line) {
    return writer.Width(line.text, font) > area.width;
  };
  while (font + 1 < kCoverFont + kCoverFontSizes &&
         (std::ssize(lines) * writer.LineHeight(font) > area.height ||
          std::ranges::any_of(lines, is_too_wide))) {
    ++font;
  }
  return font;
}

}  // namespace

std::u16string GetCoverTemplate(const CUserSet& user) {
  return StdStringToWString(JoinStrings(user.List(SettingsList::kCoverPage), '\n'));
}

std::u16string GetCoverText(const CEngDoc& document) {
  return FillJobFields(GetCoverTemplate(document.user()), GetJobValues(document));
}

Sheet MakeCoverPage(std::u16string_view text, CoverKind kind, const PageLayout& layout,
                    const TextMeasurer& measurer) {
  Sheet sheet;
  sheet.width = layout.page_width;
  sheet.height = kind == CoverKind::kBundle ? layout.page_width : layout.page_length;
  const auto within = [&](int margin) {
    return PageRect{layout.left_offset + margin, margin,
                    sheet.width - layout.left_offset - 2 * margin, sheet.height - 2 * margin};
  };
  SheetWriter writer(sheet, measurer);
  writer.AddFrame(within(kOuterMargin), kOuterRule);
  writer.AddFrame(within(kInnerMargin), kInnerRule);

  std::vector<CoverLine> lines;
  AddLines(lines, text, 0);
  if (kind == CoverKind::kBundle) {
    lines.resize(lines.size() + 2);
    AddLines(lines, kInstructions, kDarkRed);
  }
  const PageRect area = within(kTextMargin);
  const int font = FindFittingFont(writer, lines, area);
  const int height = writer.LineHeight(font);
  int top = area.top + (area.height - static_cast<int>(lines.size()) * height) / 2;
  for (const CoverLine& line : lines) {
    const int left = area.left + (area.width - writer.Width(line.text, font)) / 2;
    writer.AddText(line.text, font, left, top, line.color);
    top += height;
  }
  return sheet;
}

}  // namespace quorvex
