#include "document/notes/entry_words.h"

#include "core/text/chars.h"

namespace quorvex {
namespace {

struct TextStart {
  const CParagraph* paragraph = nullptr;
  int index = 0;
};

/// Where the text begins that goes on at the start of a paragraph without strokes for it.
TextStart FindStartAbove(const CParagraph& paragraph) {
  const StrokesOfParagraph last = FindLastStrokesAbove(paragraph);
  if (!last.paragraph) return {};
  const CodedText& text = last.paragraph->text();
  int start = text.size();
  for (int i = text.PreviousText(start); i != -1; i = text.PreviousText(i)) {
    if (last.paragraph->GetStrokeNumberAt(i) != last.strokes) break;
    start = i;
  }
  return {last.paragraph, start};
}

/// The words from a place on up to those of other strokes.
std::vector<WrittenWord> ListWords(const TextStart& start) {
  std::vector<WrittenWord> words;
  for (const CParagraph* at = start.paragraph; at; at = at->Next()) {
    const bool is_first = at == start.paragraph;
    if (!is_first && at->GetStrokes() > 0) break;
    if (at->IsPrintCommand()) continue;
    if (!words.empty() && FindBeginning(*at).paragraph) words.push_back({at});
    int i = is_first ? start.index : at->text().SkipCodes(0);
    const StrokeRange strokes = is_first ? at->GetStrokeNumberAt(i) : StrokeRange{};
    bool goes_on = false;
    for (; i < at->GetTextLength(); i = at->text().NextText(i)) {
      if (at->GetStrokeNumberAt(i) != strokes) return words;
      const bool is_word = IsWrittenWord(*at, i);
      if (is_word && !goes_on) words.push_back({at, i});
      if (is_word) words.back().text += ToLowerChar(at->GetCharAt(i));
      goes_on = is_word;
    }
    if (at->GetStrokeNumberAt(i) != strokes) break;
  }
  return words;
}

}  // namespace

std::vector<EntryWords> ListEntryWords(const CParagraph& paragraph) {
  std::vector<EntryWords> entries;
  const auto add = [&](const TextStart& start) {
    const StrokeRange strokes = start.paragraph->GetStrokeNumberAt(start.index);
    entries.push_back({{start.paragraph, strokes}, ListWords(start)});
  };
  const TextStart above = paragraph.GetStrokes() == 0 ? FindStartAbove(paragraph) : TextStart{};
  if (above.paragraph) add(above);
  const CodedText& text = paragraph.text();
  StrokeRange last;
  for (int i = text.SkipCodes(0); i < text.size(); i = text.NextText(i)) {
    const StrokeRange strokes = paragraph.GetStrokeNumberAt(i);
    if (strokes.count > 0 && strokes != last) add({&paragraph, i});
    last = strokes;
  }
  return entries;
}

}  // namespace quorvex
