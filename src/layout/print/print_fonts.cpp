#include "layout/print/print_fonts.h"

#include <algorithm>

#include "layout/print/sheet.h"
#include "settings/user_set.h"

namespace quorvex {
namespace {

constexpr int kNormalWeight = 400;

int WeightOf(const FontEntry& font) { return font.weight == 0 ? kNormalWeight : font.weight; }

/// A further paragraph of a question is printed as the question is.
int GetBaseWithContinuations(int base, int format) {
  if (base != kPghNormal) return base;
  if (format == kQuestionContinuation) return kPghQuestion;
  if (format == kAnswerContinuation) return kPghAnswer;
  return format == kSpeakerContinuation ? kPghSpeaker : base;
}

}  // namespace

PrintFonts::PrintFonts(const CEngDoc& document, PrintSettings settings)
    : settings_(std::move(settings)),
      fonts_(document.header().fonts),
      users_font_(GetUsersFont(document.user())) {
  if (fonts_.empty()) fonts_.emplace_back();
  for (const PghFormatData& format : document.header().formats) bases_.push_back(format.base);
}

PageFont PrintFonts::operator()(const CTextUnit& unit) const {
  if (unit.kind == kSheetUnit) return GetSheetFont(unit.font);
  return IsMultiPage(settings_) ? GetReducedFont(unit) : PageFont{GetOwnFont(unit.font)};
}

const FontEntry& PrintFonts::GetOwnFont(int number) const {
  return number >= 0 && number < std::ssize(fonts_) ? fonts_[number] : fonts_.front();
}

FontElement PrintFonts::GetElement(const CTextUnit& unit) const {
  if (!unit.IsRunningText() && !unit.IsLabel()) return kDefaultElement;
  const bool is_known = unit.format >= 0 && unit.format < std::ssize(bases_);
  const int base =
      is_known ? GetBaseWithContinuations(bases_[unit.format], unit.format) : kPghNormal;
  if (base == kPghHeader) return kHeaderElement;
  if (base == kPghFooter) return kFooterElement;
  if (unit.spacing == 1) return kSingleSpacedElement;
  switch (base) {
    case kPghFixed:
    case kPghCaption:
      return kFixedElement;
    case kPghQuestion:
      return unit.label_font ? kQuestionLabelElement : kQuestionElement;
    case kPghAnswer:
      return unit.label_font ? kAnswerLabelElement : kAnswerElement;
    case kPghSpeaker:
      return unit.label_font ? kSpeakerLabelElement : kSpeakerElement;
    case kPghParenthetical:
      return kParentheticalElement;
    default:
      return unit.label_font ? kDefaultLabelElement : kDefaultElement;
  }
}

/// What is bold, slanted or underlined in the transcript stays so.
PageFont PrintFonts::GetReducedFont(const CTextUnit& unit) const {
  PageFont font{GetOwnFont(unit.font)};
  // Times keep their font: the columns that the presets leave for them are made for it.
  if (unit.kind == kTimeUnit) return font;
  FontElement element = GetElement(unit);
  if (settings_.multi_font[element].height == 0) element = kDefaultElement;
  const FontEntry& chosen = settings_.multi_font[element];
  if (chosen.height == 0) return font;
  font.entry.face = chosen.face;
  font.entry.height = chosen.height;
  font.entry.weight = WeightOf(chosen) + std::max(font.entry.weight - kNormalWeight, 0);
  font.width = settings_.multi_width[element];
  return font;
}

FontEntry PrintFonts::GetElementFont(FontElement element, const FontEntry& last_resort) const {
  for (const FontElement tried : {element, kDefaultElement}) {
    if (settings_.multi_font[tried].height != 0) return settings_.multi_font[tried];
  }
  return last_resort;
}

PageFont PrintFonts::GetSheetFont(int font) const {
  // The index isn't reduced, so its headings are, to match those of the sheets before it.
  constexpr int kHalf = 50;
  constexpr int kLetterPercent = 125;
  if (font >= kCoverFont) return GetCoverFont(users_font_, font);
  if (font == kSheetHeaderFont || font == kIndexHeaderFont) {
    return {GetElementFont(kHeaderElement, fonts_.front()), 0,
            font == kIndexHeaderFont ? kHalf : 100};
  }
  if (font == kSheetFooterFont || font == kIndexFooterFont) {
    return {GetElementFont(kFooterElement, fonts_.front()), 0,
            font == kIndexFooterFont ? kHalf : 100};
  }
  static const FontEntry kUsualIndexFont = FontFromText("Arial/-13/0");
  PageFont index{GetElementFont(kIndexElement, kUsualIndexFont)};
  if (font == kIndexReferenceFont) return index;
  index.entry.weight = WeightOf(index.entry) + kNormalWeight;
  if (font == kIndexLetterFont) index.percent = kLetterPercent;
  return index;
}

PageFont GetCoverFont(FontEntry face, int font) {
  constexpr int kHeight = 21;  // 300 twips a line, and 50 less with each step
  face.height = kHeight;
  return {std::move(face), 0, 100 - 100 * (font - kCoverFont) / kCoverFontSizes};
}

FontEntry GetUsersFont(const CUserSet& user) {
  const std::vector<FontEntry>& fonts = user.settings.document.doc_fonts;
  return fonts.empty() ? FontEntry() : fonts.front();
}

}  // namespace quorvex
