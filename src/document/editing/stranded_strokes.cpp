#include "document/editing/stranded_strokes.h"

#include <algorithm>

#include "document/model/text_codes.h"

namespace quorvex {
namespace {

struct Translation {
  int code = -1;  ///< where its strokes code stands; -1: its paragraph begins with it
  int first_stroke = 0;
  int strokes = 0;
  bool has_text = false;
};

std::vector<Translation> ReadTranslations(const CParagraph& paragraph) {
  const CodedText& text = paragraph.text();
  std::vector<Translation> translations{{.strokes = paragraph.GetStrokes()}};
  for (int i = 0; i < text.size(); ++i) {
    if (text.IsTextAt(i)) translations.back().has_text = true;
    if (!text.IsCodeStartAt(i) || text.At(i) != kStrokesCode) continue;
    const Translation& last = translations.back();
    translations.push_back({.code = i,
                            .first_stroke = last.first_stroke + last.strokes,
                            .strokes = ReadCode(text.units(), static_cast<std::size_t>(i)).value});
  }
  return translations;
}

void RemoveTranslation(CParagraph& paragraph, const Translation& translation) {
  const auto& units = paragraph.units().all();
  const int end = paragraph.FindEntryStart(translation.first_stroke + translation.strokes);
  const std::vector<ParagraphUnit> rest(units.begin() + end, units.end());
  paragraph.RemoveUnitsFrom(translation.first_stroke);
  for (const ParagraphUnit& unit : rest) paragraph.AppendUnit(unit);
  if (translation.code == -1) {
    paragraph.SetStrokes(0);
  } else {
    const auto at = static_cast<std::size_t>(translation.code);
    paragraph.EraseText(translation.code, ReadCode(paragraph.GetText(), at).length);
  }
}

}  // namespace

void RemoveStrandedStrokes(CEngDoc& document, const std::vector<const CParagraph*>& pasted) {
  const auto is_pasted = [&](const ParagraphUnit& unit) {
    return std::ranges::any_of(pasted, [&](const CParagraph* paragraph) {
      const auto& units = paragraph->units().all();
      return std::ranges::find(units, unit) != units.end();
    });
  };
  for (CParagraph* at = &document.GetFirstParagraph(); at; at = at->Next()) {
    if (std::ranges::find(pasted, at) != pasted.end()) continue;
    std::vector<Translation> translations = ReadTranslations(*at);
    std::ranges::reverse(translations);
    for (const Translation& each : translations) {
      if (each.has_text || each.strokes == 0) continue;
      const auto& units = at->units().all();
      const auto first = units.begin() + at->FindEntryStart(each.first_stroke);
      const auto end = units.begin() + at->FindEntryStart(each.first_stroke + each.strokes);
      if (std::all_of(first, end, is_pasted)) RemoveTranslation(*at, each);
    }
  }
}

}  // namespace quorvex
