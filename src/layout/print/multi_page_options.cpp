#include "layout/print/multi_page_options.h"

#include <algorithm>
#include <array>

namespace quorvex {
namespace {

using S = PrintSettings;
constexpr int kAny = std::numeric_limits<int>::max();

constexpr MultiPageOption kOptions[] = {
    {"Index columns", &S::multi_ix_col, 2, 7},
    {"Index threshold", &S::multi_ix_limit, 0},
    {"Maximum text width", &S::mp_width_limit, kLeastTextWidth},
    {"Row 1 offset", &S::mp_row1_offset},
    {"Row 2 offset", &S::mp_row2_offset},
    {"Column 1 offset", &S::mp_col1_offset},
    {"Column 2 offset", &S::mp_col2_offset},
    {"Top margin", &S::mp_top_margin},
    {"Left margin", &S::mp_left_margin},
    {"Right margin", &S::mp_right_margin},
    {"Page length", &S::mp_page_length},
    {"Footer offset", &S::mp_footer_offset},
    {"Header margin", &S::mp_header_margin},
    {"Footer margin", &S::mp_footer_margin},
    {"Line height", &S::mp_line_height, 1, kAny, true},
    {"Character spacing", &S::mp_char_spacing, 1, kAny, true},
    {"Line number margin", &S::mp_line_number_margin},
    {"Page number row", &S::mp_page_number_row},
    {"Page number column", &S::mp_page_number_col},
    {"Timecode margin", &S::mp_timecode_margin},
    {"Paragraph number margin", &S::mp_pgh_number_margin},
    {"Text box left", &S::mp_box_x},
    {"Text box top", &S::mp_box_y},
    {"Text box width", &S::mp_box_width},
    {"Text box height", &S::mp_box_height},
};

// The presets: a row for each value, a column for each style --------------------------------------

template <class Value>
using ByStyle = std::array<Value, kPresetCount>;

constexpr int kKept = std::numeric_limits<int>::min();
constexpr std::pair<std::int32_t S::*, ByStyle<int>> kPresetNumbers[] = {
    {&S::multi_sep_hf, {1, 1, 0, 1, 1}},
    {&S::multi_border,
     {kBoxedBorders, kBoxedBorders, kOriginalBorders, kBoxedBorders, kBoxedBorders}},
    {&S::multi_ix_col, {5, 5, 5, 5, 5}},
    {&S::multi_ix_limit, {1, 1, 1, 1, 1}},
    {&S::mp_width_limit, {11400, 11400, 11500, 10000, 10000}},
    {&S::mp_row1_offset, {260, 150, 100, 260, 260}},
    {&S::mp_row2_offset, {100, 100, 150, 100, 100}},
    {&S::mp_col1_offset, {0, 0, 0, 225, 0}},
    {&S::mp_col2_offset, {100, 100, 100, 325, 100}},
    {&S::mp_top_margin, {300, 0, 0, 300, 300}},
    {&S::mp_left_margin, {1440, 1440, 1440, 1440, 1440}},
    {&S::mp_right_margin, {720, kKept, kKept, 720, 720}},
    {&S::mp_page_length, {15840, 15840, 15840, 15840, 15840}},
    {&S::mp_footer_offset, {720, kKept, kKept, 720, 720}},
    {&S::mp_header_margin, {720, 720, 720, 720, 720}},
    {&S::mp_line_height, {275, 285, 275, 275, 275}},
    {&S::mp_char_spacing, {160, 160, 160, -1, 160}},
    {&S::mp_line_number_margin, {-1, -1, -1, -1, -1}},
    {&S::mp_page_number_row, {480, 300, 150, 480, 480}},
    {&S::mp_page_number_col, {9700, 10700, 10700, 8800, 10000}},
    {&S::mp_timecode_margin, {-1, -1, -1, 200, 10250}},
    {&S::mp_pgh_number_margin, {-1, -1, -1, -1, -1}},
    {&S::mp_box_x, {-1, -1, 1900, -1, -1}},
    {&S::mp_box_y, {-1, -1, 620, -1, -1}},
    {&S::mp_box_width, {-1, -1, 9800, -1, -1}},
    {&S::mp_box_height, {-1, -1, 13900, -1, -1}},
};

constexpr const char* kNone = "/0/0/0";
constexpr const char* kArial = "Arial/-24/400/0";
constexpr const char* kBold = "Arial/-24/700/0";
constexpr const char* kSmall = "Arial/-13/400/0";
constexpr const char* kTahoma = "Tahoma/-24/400/0";
constexpr std::pair<FontElement, ByStyle<const char*>> kPresetFonts[] = {
    {kDefaultElement, {kArial, "Times New Roman/-27/400/0", "Arial/-27/400/0", kArial, kArial}},
    {kHeaderElement, {kBold, kTahoma, kTahoma, kBold, kBold}},
    {kFooterElement, {kBold, kTahoma, kTahoma, kBold, kBold}},
    {kSingleSpacedElement,
     {"Courier New/-21/400/0", "Lucida Console/-21/400/0", "Lucida Console/-21/400/0",
      "Lucida Console/-22/400/0", "Lucida Console/-22/400/0"}},
    {kFixedElement, {kNone, kNone, kNone, "Lucida Console/-24/400/0", "Lucida Console/-24/400/0"}},
    {kAnswerLabelElement, {kBold, kNone, kNone, kBold, kBold}},
    {kAnswerElement, {kBold, kNone, kNone, kBold, kBold}},
    {kIndexElement, {kSmall, "Tahoma/-13/400/0", "Times New Roman/-13/400/0", kSmall, kSmall}},
};

constexpr const char16_t* kPartiesText =
    u"H:|\r\nH:|\r\nH:{PLAINTIFF} v.||{WITNESSNAME}\r\nH:{DEFENDANT}|%T1|{DATE}\r\n"
    u"F:|%F1|(%N) Pages %G - %E\r\nF:|%F2 %F3\r\n"
    u"HI:|\r\nHI:|\r\nHI:{PLAINTIFF} v.||{WITNESSNAME}\r\nHI:{DEFENDANT}||{DATE}\r\n"
    u"FI:|%F1|(%N) %F - %L\r\nFI:|%F2 %F3";
constexpr const char16_t* kOneLineText =
    u"H:|\r\nH:{CASENUM}|{WITNESSNAME}|{DATE}\r\nF:|%F1|(%N) Pages %G - %E\r\n"
    u"HI:|\r\nHI:{CASENUM}|{WITNESSNAME}|{DATE}\r\nFI:|%F1|(%N) %F - %L";
constexpr const char16_t* kIndexText = u"HI:|\r\nHI:|{WITNESSNAME}|Index: %F..%L\r\nFI:|%F1|{DATE}";
constexpr ByStyle<const char16_t*> kPresetTexts = {kPartiesText, kOneLineText, kIndexText,
                                                   kPartiesText, kPartiesText};
constexpr ByStyle<const char*> kPresetPageFormats = {"Page {####}", "{< ####}", "", "Page {####}",
                                                     "Page {####}"};

void MoveBoxLines(PageLayout& layout, const PrintSettings& settings) {
  constexpr int kLastLeft = 6000;
  constexpr int kLastHigh = 9000;
  constexpr int kDown = 2;
  for (BoxLine& line : layout.box_lines) {
    line.x = settings.mp_box_x + (line.x > kLastLeft ? settings.mp_box_width : 0);
    line.y = settings.mp_box_y + (line.y > kLastHigh ? settings.mp_box_height : 0);
    line.length = line.orientation == kDown ? settings.mp_box_height : settings.mp_box_width;
  }
}

}  // namespace

bool IsMultiPage(const PrintSettings& settings) {
  return settings.multi_print == kPrintMultiPage ||
         settings.multi_print == kPrintMultiPageWithIndex;
}

bool HasWordIndex(const PrintSettings& settings) {
  return settings.multi_print == kPrintFullSizedWithIndex ||
         settings.multi_print == kPrintMultiPageWithIndex ||
         settings.multi_print == kPrintIndexOnly;
}

void MultiPageOption::Set(PrintSettings& settings, int entered) const {
  const bool unset = may_be_unset && entered == kAsTranscript;
  settings.*value = unset ? entered : std::clamp(entered, least, most);
}

std::span<const MultiPageOption> GetMultiPageOptions() { return kOptions; }

void ApplyPreset(PrintSettings& settings, int preset) {
  settings.print_device.clear();
  settings.print_timecodes = settings.draft_mode = 0;
  settings.multi_font = {};
  settings.multi_marg = kFullMargin;
  settings.multi_set.clear();
  if (preset < 0 || preset >= kPresetCount) return;

  const auto style = static_cast<std::size_t>(preset);
  for (const auto& [value, numbers] : kPresetNumbers) {
    if (numbers[style] != kKept) settings.*value = numbers[style];
  }
  for (const auto& [element, fonts] : kPresetFonts) {
    settings.multi_font[element] = FontFromText(fonts[style]);
  }
  settings.multi_hdr_ftr = kPresetTexts[style];
  settings.mp_page_format = kPresetPageFormats[style];
}

void MakeRoomForTimes(PrintSettings& settings, bool on_right) {
  constexpr std::size_t kTimesLeft = 3;
  constexpr std::size_t kTimesRight = 4;
  constexpr std::int32_t S::*kMeasures[] = {&S::mp_width_limit,     &S::mp_col1_offset,
                                            &S::mp_col2_offset,     &S::mp_char_spacing,
                                            &S::mp_page_number_col, &S::mp_timecode_margin};
  if (settings.mp_timecode_margin != kAsTranscript) return;
  for (const auto& [value, numbers] : kPresetNumbers) {
    if (std::ranges::count(kMeasures, value) > 0) {
      settings.*value = numbers[on_right ? kTimesRight : kTimesLeft];
    }
  }
}

PageLayout MakeReducedLayout(PageLayout layout, const PrintSettings& settings) {
  const auto take = [](auto& measure, int value) {
    if (value != kAsTranscript) measure = static_cast<std::decay_t<decltype(measure)>>(value);
  };
  take(layout.top_margin, settings.mp_top_margin);
  take(layout.left_offset, settings.mp_left_margin);
  take(layout.page_length, settings.mp_page_length);
  take(layout.header_margin, settings.mp_header_margin);
  take(layout.footer_margin, settings.mp_footer_margin);
  take(layout.line_height, settings.mp_line_height);
  take(layout.twips_per_unit, settings.mp_char_spacing);
  take(layout.line_number_margin, settings.mp_line_number_margin);
  take(layout.page_number_row, settings.mp_page_number_row);
  take(layout.page_number_column, settings.mp_page_number_col);
  take(layout.time_margin, settings.mp_timecode_margin);
  take(layout.question_number_margin, settings.mp_pgh_number_margin);
  if (!settings.mp_page_format.empty()) {
    std::string& format = layout.page_number_format;
    format.erase(0, format.find('|'));  // what is left is for the numbers of paragraphs
    format.insert(0, settings.mp_page_format, 0, settings.mp_page_format.find('|'));
  }
  const int box[] = {settings.mp_box_x, settings.mp_box_y, settings.mp_box_width,
                     settings.mp_box_height};
  if (std::ranges::count(box, kAsTranscript) == 0) MoveBoxLines(layout, settings);
  return layout;
}

}  // namespace quorvex
