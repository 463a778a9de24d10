#include "translation/globals/kept_text.h"

#include <optional>

namespace quorvex {

namespace {

/// The translation that a stroke belongs to; nothing when it still waits for one.
std::optional<Translation> FindStroke(CEngDoc& document, int stroke) {
  CParagraph* paragraph = &document.GetFirstParagraph();
  while (stroke >= paragraph->CountEntries()) {
    stroke -= paragraph->CountEntries();
    paragraph = paragraph->Next();
    if (!paragraph) return {};
  }
  const Translation found = TranslationOfStroke(paragraph, stroke);
  if (found.strokes.first > stroke || found.strokes.end() <= stroke) return {};
  return found;
}

}  // namespace

int CountStrokesUpTo(const CParagraph* paragraph) {
  int strokes = 0;
  for (; paragraph; paragraph = paragraph->Previous()) strokes += paragraph->CountEntries();
  return strokes;
}

bool IsSameState(TranState a, const TranState& b) {
  a.last_text_time = b.last_text_time;
  return a == b;
}

Stretch FindText(CEngDoc& document, const TextBounds& bounds) {
  Stretch text{CDocHandle(document, document.GetFirstParagraph(), 0), CDocHandle(document)};
  text.end.MoveToDocumentEnd();
  const auto before = bounds.from < 0 ? std::nullopt : FindStroke(document, bounds.from);
  if (before && before->BeginsParagraph()) {
    text.start.MoveTo(*before->paragraph, 0);
  } else if (before) {
    const int code = before->start;
    const int length = ReadCode(before->paragraph->GetText(), code).length;
    text.start.MoveTo(*before->paragraph, code + length);
  }
  const auto next = FindStroke(document, bounds.to);
  if (next && !next->BeginsParagraph()) {
    text.end.MoveTo(*next->paragraph, next->start);
  } else if (next && next->paragraph->Previous()) {
    text.end.MoveTo(*next->paragraph->Previous(), next->paragraph->Previous()->GetTextLength());
  }
  return text;
}

std::vector<ParagraphText> ReadText(CEngDoc& document, const TextBounds& bounds) {
  const Stretch stretch = FindText(document, bounds);
  std::vector<ParagraphText> text;
  for (const CParagraph* each = stretch.start.paragraph(); each; each = each->Next()) {
    const int from = text.empty() ? stretch.start.index() : 0;
    const bool is_last = each == stretch.end.paragraph();
    const int to = is_last ? stretch.end.index() : each->GetTextLength();
    const bool begins_here = !text.empty() || bounds.has_attributes;
    text.push_back({begins_here ? each->attributes() : ParagraphAttributes(),
                    each->GetText().substr(from, std::max(to - from, 0))});
    if (is_last) break;
  }
  return text;
}

}  // namespace quorvex
