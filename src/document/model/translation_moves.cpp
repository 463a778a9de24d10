#include "document/model/translation_moves.h"

#include <algorithm>

#include "document/eng_doc.h"

namespace quorvex {

namespace {

/// If the program has added punctuation at the end of the previous paragraph, the translation ended
/// in front of that, so the position moves there.
bool MoveBeforeClosingMark(CDocHandle& at) {
  CDocHandle mark(at);
  if (!mark.StepParagraph(false)) return false;
  const CodedText& text = mark.GetParagraph().text();
  const auto is_auto = [&](int index) {
    return index != -1 && mark.GetParagraph().GetRunAttributesAt(index).type == kAutoText;
  };
  int index = text.PreviousText(text.size());
  if (!is_auto(index)) return false;
  while (is_auto(text.PreviousText(index))) index = text.PreviousText(index);
  mark.SetCharIndex(index);
  at = mark;
  return true;
}

bool MoveToNextTranslation(CDocHandle& at, bool cross_typed) {
  const StrokeRange start = at.GetStrokeRange();
  bool crossed = false;
  for (;;) {
    const CDocHandle before(at);
    StrokeRange strokes;
    if (at.IsAtParagraphEnd()) {
      if (!at.StepParagraph(true)) return true;
      at.SetBeforeParagraphStart();
      strokes = at.GetStrokeRange();
      crossed = true;
      if (strokes.count != 0) break;
    } else {
      StepCode(at, strokes, true);
    }
    if (!cross_typed && IsTypedText(at.GetTextType())) {
      at = before;
      return false;
    }
    // Text in front of a paragraph's first strokes code belongs to the translation that began the
    // paragraph.
    if (strokes == StrokeRange{} && at.GetStrokeCount() != 0) continue;
    if (crossed || strokes != start) break;
  }
  const bool starts_paragraph =
      at.IsBeforeParagraphStart() || (at.IsAtParagraphTextStart() && at.GetParagraphStrokes() == 0);
  return !(crossed && starts_paragraph && MoveBeforeClosingMark(at));
}

bool MoveToStartOfTranslation(CDocHandle& at, bool cross_typed) {
  StrokeRange translation;
  for (bool first_step = true;; first_step = false) {
    const CDocHandle before(at);
    StrokeRange strokes;
    if (!at.IsBeforeParagraphStart()) {
      StepCode(at, strokes, false);
    } else if (at.IsFirstParagraph()) {
      return true;
    } else if (at.GetParagraphStrokes() == 0) {
      at.SetCharIndex(0);
      return true;
    } else if (!first_step) {
      return true;  // the translation began with making this paragraph
    } else {
      at.StepParagraph(false);
      at.MoveToParagraphEnd();
      strokes = at.GetStrokeRange();
    }
    if (!cross_typed && IsTypedText(at.GetTextType())) {
      at = before;
      return false;
    }
    if (first_step) {
      translation = strokes;
    }
    if (strokes.first != translation.first || strokes.count == 0) {
      at = before;
      return true;
    }
  }
}

}  // namespace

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

bool MoveToTranslationEdge(CDocHandle& at, bool forward, bool cross_typed) {
  return forward ? MoveToNextTranslation(at, cross_typed)
                 : MoveToStartOfTranslation(at, cross_typed);
}

std::string ReadKeys(const CParagraph& paragraph, const StrokeRange& strokes) {
  std::string keys;
  const int end = std::min(strokes.end(), paragraph.CountEntries());
  for (int i = strokes.first; i < end; ++i) AppendKeys(keys, paragraph.GetStrokeUnit(i).keys);
  return keys;
}

TextSteno GetSteno(const CDocHandle& at) {
  constexpr int kLongest = 100;  // more can only be damage: then some are shown
  constexpr int kShown = 20;
  StrokeRange strokes = at.GetStrokeRange();
  if (strokes.count > kLongest) strokes.count = kShown;
  TextSteno result{.keys = ReadKeys(at.GetParagraph(), strokes)};
  if (!result.keys.empty()) result.layout = at.GetStrokeUnit(strokes.first).layout;
  return result;
}

}  // namespace quorvex
