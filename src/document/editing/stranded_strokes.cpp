#include "document/editing/stranded_strokes.h"

#include <algorithm>
#include <functional>
#include <utility>

#include "core/text/chars.h"
#include "document/model/text_codes.h"

namespace quorvex {
namespace {

struct Translation {
  int code = -1;  ///< index of its strokes code; -1 when the paragraph begins with it
  int first_stroke = 0;
  int strokes = 0;
  bool has_text = false;
};
using Translations = std::vector<Translation>;

Translations ReadTranslations(const CParagraph& paragraph) {
  const CodedText& text = paragraph.text();
  Translations translations{{.strokes = paragraph.GetStrokes()}};
  for (int i = 0; i < text.size(); ++i) {
    if (text.IsTextAt(i) && !IsSpaceOrLockspace(text.At(i))) translations.back().has_text = true;
    if (!text.IsCodeStartAt(i) || text.At(i) != kStrokesCode) continue;
    const Translation& last = translations.back();
    const int strokes = ReadCode(text.units(), static_cast<std::size_t>(i)).value;
    translations.push_back({.code = i,
                            .first_stroke = last.first_stroke + last.strokes,
                            .strokes = std::max(strokes, 1)});
  }
  return translations;
}

void SetStrokeCount(CParagraph& paragraph, const Translation& translation, int strokes) {
  if (translation.code == -1) {
    paragraph.SetStrokes(strokes);
    return;
  }
  const auto at = static_cast<std::size_t>(translation.code);
  paragraph.EraseText(translation.code, ReadCode(paragraph.GetText(), at).length);
  if (strokes == 0) return;
  paragraph.InsertText(EncodeCode(kStrokesCode, strokes > 1 ? strokes : 0), translation.code);
}

/// Whether the stroke has a time. Without one, as in some files, it can't be told from others with
/// the same keys.
bool HasTime(const ParagraphUnit& unit) {
  return ShownElapsed(unit.milliseconds) != 0 || unit.time != StrokeTime{};
}

class PastedStrokes {
 public:
  PastedStrokes(const CEngDoc& block, const StrokeCopier& copier) {
    for (const CParagraph* paragraph = &block.GetFirstParagraph(); paragraph;
         paragraph = paragraph->Next()) {
      for (const Translation& translation : ReadTranslations(*paragraph)) {
        const int first = paragraph->FindEntryStart(translation.first_stroke);
        const int end = paragraph->FindEntryStart(translation.first_stroke + translation.strokes);
        for (int i = first; i < end; ++i) {
          const ParagraphUnit unit = copier.Copy(paragraph->GetUnit(i));
          if (HasTime(unit)) strokes_.push_back({unit, translation.has_text});
        }
      }
    }
    std::ranges::stable_sort(strokes_, {}, &Stroke::GetTime);
  }

  /// Removes strokes from a paragraph that have also been pasted. Only those that a cut has left
  /// there go: they are among translations without text. Commands write no text either, but where
  /// they were only copied, their text still follows them, and they stay.
  void RemoveFrom(CParagraph& paragraph) const {
    const Translations translations = ReadTranslations(paragraph);
    for (auto end = translations.end(); end != translations.begin();) {
      auto first = end;
      while (first != translations.begin() && !std::prev(first)->has_text) --first;
      if (first == end) {
        --end;
        continue;
      }
      if (HoldsCutText(paragraph, *first, *std::prev(end))) {
        while (end != first) RemoveFrom(paragraph, *--end);
      }
      end = first;
    }
  }

 private:
  static std::pair<std::int32_t, StrokeTime> TimeOf(const ParagraphUnit& unit) {
    return {unit.milliseconds, unit.time};
  }

  struct Stroke {
    std::pair<std::int32_t, StrokeTime> GetTime() const { return TimeOf(unit); }

    ParagraphUnit unit;
    bool has_text;
  };

  const Stroke* Find(const ParagraphUnit& unit) const {
    const auto range = std::ranges::equal_range(strokes_, TimeOf(unit), {}, &Stroke::GetTime);
    const auto found = std::ranges::find(range, unit, &Stroke::unit);
    return found == range.end() ? nullptr : &*found;
  }

  bool HoldsCutText(const CParagraph& paragraph, const Translation& first,
                    const Translation& last) const {
    const int end = paragraph.FindEntryStart(last.first_stroke + last.strokes);
    for (int i = paragraph.FindEntryStart(first.first_stroke); i < end; ++i) {
      const Stroke* const pasted = Find(paragraph.GetUnit(i));
      if (pasted && pasted->has_text) return true;
    }
    return false;
  }

  void RemoveFrom(CParagraph& paragraph, const Translation& translation) const {
    const int first = paragraph.FindEntryStart(translation.first_stroke);
    const int end = paragraph.FindEntryStart(translation.first_stroke + translation.strokes);
    std::vector<ParagraphUnit> units = paragraph.units().all();
    const auto rest = std::remove_if(units.begin() + first, units.begin() + end,
                                     [this](const ParagraphUnit& unit) { return Find(unit); });
    const auto left =
        std::count_if(units.begin() + first, rest, std::mem_fn(&ParagraphUnit::IsCounted));
    units.erase(rest, units.begin() + end);
    if (units.size() == paragraph.units().all().size()) return;
    paragraph.RemoveUnitsFrom(0);
    for (const ParagraphUnit& unit : units) paragraph.AppendUnit(unit);
    SetStrokeCount(paragraph, translation, static_cast<int>(left));
  }

  std::vector<Stroke> strokes_;
};

}  // namespace

void RemoveStrandedStrokes(CEngDoc& document, const CEngDoc& block, const StrokeCopier& copier) {
  const PastedStrokes strokes(block, copier);
  for (CParagraph* at = &document.GetFirstParagraph(); at; at = at->Next()) strokes.RemoveFrom(*at);
}

}  // namespace quorvex
