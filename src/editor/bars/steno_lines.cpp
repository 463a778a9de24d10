#include "editor/bars/steno_lines.h"

#include <algorithm>

#include "core/steno/steno.h"
#include "core/text/strings.h"
#include "core/time/time_text.h"
#include "dictionary/dix_doc.h"
#include "document/job/job_dictionaries.h"
#include "document/model/translation_moves.h"
#include "editor/blocks/marking.h"
#include "editor/job/dictionary_list.h"

namespace quorvex {
namespace {

constexpr int kMostParagraphsBack = 10;
constexpr int kLinesBelowEnd = 5;
constexpr int kTimeWidth = 12;
constexpr int kWidestSteno = 80;
enum Timecodes { kNoTime, kElapsedTime, kClockTime };

/// The place in front of a stroke of a paragraph.
struct StrokePlace {
  const CParagraph* paragraph;
  int stroke;

  bool IsBefore(const StrokePlace& other) const {
    return paragraph == other.paragraph ? stroke < other.stroke
                                        : paragraph->IsBefore(*other.paragraph);
  }
};

/// The first marked stroke, and the place behind the last.
std::pair<StrokePlace, StrokePlace> FindMarkedStrokes(const EditSession& edit) {
  const bool has_block = !edit.block.IsEmpty();
  const CDocHandle& first = has_block ? edit.block.start() : edit.cursor;
  CDocHandle last(has_block ? edit.block.end() : edit.cursor);
  if (has_block) last.MoveChars(-1);
  return {{first.paragraph(), first.GetStrokeRange().first},
          {last.paragraph(), last.GetStrokeRange().end()}};
}

void AddUnits(std::vector<StrokeLine>& lines, const CParagraph& paragraph, int from, int to) {
  const std::vector<ParagraphUnit>& units = paragraph.units().all();
  auto counted = static_cast<int>(
      std::count_if(units.begin(), units.begin() + from, std::mem_fn(&ParagraphUnit::IsCounted)));
  for (int i = from; i < to; ++i) {
    counted += units[i].IsCounted();
    lines.push_back({units[i], paragraph.GetId(), std::max(counted - 1, 0)});
  }
}

std::vector<StrokeLine> GatherBefore(const CParagraph* paragraph, int unit, int count) {
  std::vector<StrokeLine> lines;
  for (int back = 0; back <= kMostParagraphsBack && std::ssize(lines) < count; ++back) {
    std::vector<StrokeLine> earlier;
    const int wanted = count - static_cast<int>(lines.size());
    AddUnits(earlier, *paragraph, std::max(unit - wanted, 0), unit);
    lines.insert(lines.begin(), earlier.begin(), earlier.end());
    paragraph = paragraph->Previous();
    if (!paragraph) break;
    unit = paragraph->GetUnitCount();
  }
  return lines;
}

void AddEntryText(std::vector<std::string>& texts, const DixEntry& entry) {
  if (!entry.IsConflict()) return texts.push_back(entry.text);
  int number = 0;
  for (const std::string& choice : SplitString(entry.text, '\\')) {
    if (!choice.empty()) texts.push_back(IntToString(++number) + '-' + choice);
  }
}

std::vector<std::string> DescribeEntry(CDixDoc& dictionary, const DixEntry& strokes) {
  std::vector<std::string> texts;
  DixEntry entry = strokes;
  if (!dictionary.Lookup(entry) || entry.text.empty()) return texts;
  AddEntryText(texts, entry);
  if (DixEntry target = strokes;
      entry.IsRedirect() && dictionary.Lookup(target, CDixDoc::kCopyText)) {
    AddEntryText(texts, target);
  }
  if (!entry.Comment().empty()) texts.push_back(entry.GetComment());
  return texts;
}

int StenoWidth(const ColorScheme& scheme) { return std::clamp(scheme.steno_wid, 1, kWidestSteno); }

}  // namespace

std::vector<StrokeLine> GatherStrokeLines(const EditSession& edit, int count) {
  if (edit.cursor.GetParagraph().GetUnitCount() == 0 || count <= 0) return {};
  const auto [first, end] = FindMarkedStrokes(edit);
  const CParagraph* paragraph = first.paragraph;
  int unit = paragraph->FindEntryStart(first.stroke);

  int above = count / 2;
  const int to_the_end = paragraph->GetUnitCount() - unit + kLinesBelowEnd;
  if (!paragraph->Next() && to_the_end < above) above = count - to_the_end;
  std::vector<StrokeLine> lines = GatherBefore(paragraph, unit, above);

  for (; paragraph && std::ssize(lines) < count; paragraph = paragraph->Next(), unit = 0) {
    const std::size_t added = lines.size();
    const int room = count - static_cast<int>(added);
    AddUnits(lines, *paragraph, unit, std::min(paragraph->GetUnitCount(), unit + room));
    for (std::size_t i = added; i < lines.size(); ++i) {
      lines[i].marked =
          lines[i].unit.IsCounted() && StrokePlace{paragraph, lines[i].stroke}.IsBefore(end);
    }
  }
  return lines;
}

DixEntry GetMarkedStrokes(const std::vector<StrokeLine>& lines) {
  DixEntry entry;
  for (const StrokeLine& line : lines) {
    if (line.marked) entry.AppendStroke(line.unit.ToStroke().stroke);
  }
  return entry;
}

std::vector<EntryLine> GatherEntryLines(CEngDoc& document, CDixDoc* main, const DixEntry& strokes) {
  std::vector<EntryLine> lines;
  if (strokes.key.empty()) return lines;
  const auto add = [&](CDixDoc* dictionary, int place, const std::string& prefix) {
    if (!dictionary) return;
    for (const std::string& text : DescribeEntry(*dictionary, strokes)) {
      lines.push_back({prefix + text, place});
    }
  };
  add(main, EntryLine::kMain, "M:");
  for (int place = 0; place < kDictionaryPlaces; ++place) {
    add(OpenJobDictionary(document, place, 0), place, place == 0 ? "" : IntToString(place) + ':');
  }
  return lines;
}

std::string FormatStrokeLine(const ParagraphUnit& unit, const ColorScheme& scheme) {
  constexpr int kWithFrames = 4;
  const auto width = static_cast<std::size_t>(StenoWidth(scheme));
  std::string text = StrokeToStenoText(
      {0, unit.layout, unit.keys}, scheme.nb_phonetics ? StenoForm::kCompact : StenoForm::kTape);
  // If the bar is too narrow, blank columns of the paper steno are removed from the right on.
  while (text.size() > width && text.rfind(' ') != text.npos) text.erase(text.rfind(' '), 1);
  text.resize(std::max(text.size(), width), ' ');
  if (scheme.nb_timecodes == kElapsedTime)
    text += ' ' + FormatTimecode(ShownElapsed(unit.milliseconds));
  if (scheme.nb_timecodes == kClockTime) text += ' ' + FormatClockTime(unit.time, kWithFrames);
  return text;
}

int GetStrokeLineWidth(const ColorScheme& scheme) {
  return StenoWidth(scheme) + (scheme.nb_timecodes == kNoTime ? 0 : kTimeWidth);
}

void GoToStrokeLine(EditSession& edit, const StrokeLine& line) {
  CDocHandle at(edit.document());
  if (!at.SetParagraphId(line.paragraph)) return;
  // The bar shows single strokes. If this one is in the middle of a translation, that is found by
  // its first stroke.
  int stroke = line.stroke;
  for (MoveToStroke(at, stroke); stroke > 0; MoveToStroke(at, --stroke)) {
    const int first = at.GetStrokeRange().first;
    if (first == stroke || (first < stroke && !at.IsAtParagraphEnd())) break;
  }
  ClickAt(edit, at, false);
}

}  // namespace quorvex
