#include "document/model/translation_moves.h"

#include <algorithm>

#include "document/eng_doc.h"

namespace quorvex {

void StepCode(CDocHandle& at, StrokeRange& strokes, bool forward) {
  const CodedText& text = at.GetParagraph().text();
  int index = at.GetCharIndex();
  if (forward) {
    if (text.IsCodeStartAt(index)) {
      index += ReadCode(text.units(), index).length;
    } else if (index < text.size()) {
      ++index;
    }
  } else if (index >= 0) {
    --index;
    while (text.IsCodeDigitAt(index)) --index;
  }
  at.SetCharIndex(index);
  strokes = at.GetStrokeRange();
}

void MoveToStroke(CDocHandle& at, int stroke) {
  at.SetBeforeParagraphStart();
  StrokeRange strokes = at.GetStrokeRange();
  if (strokes.count == 0) {
    at.SetCharIndex(0);
    strokes = at.GetStrokeRange();
  }
  while (strokes.first < stroke && !at.IsAtParagraphEnd()) StepCode(at, strokes, true);
}

TextSteno GetSteno(const CDocHandle& at) {
  constexpr int kLongest = 100;  // more can only come from damaged text: show a part of it
  constexpr int kShown = 20;
  const StrokeRange strokes = at.GetStrokeRange();
  const int count = strokes.count > kLongest ? kShown : strokes.count;
  const int end = std::min(strokes.first + count, at.GetStrokeCount());
  TextSteno result;
  for (int stroke = strokes.first; stroke < end; ++stroke) {
    const ParagraphUnit unit = at.GetStrokeUnit(stroke);
    AppendKeys(result.keys, unit.keys);
    result.layout = unit.layout;
  }
  return result;
}

}  // namespace quorvex
