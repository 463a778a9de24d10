#include "interchange/transcripts/exported_text.h"

#include <algorithm>
#include <utility>

#include "command_ids.h"
#include "core/prompts.h"
#include "core/text/chars.h"
#include "core/time/clock.h"
#include "document/model/redaction.h"
#include "document/notes/redacted_strokes.h"
#include "document/pages/pagination.h"
#include "string_ids/core.h"

namespace quorvex {

ExportRange::ExportRange(CEngDoc& document) : start(document), end(document) {
  start.SetBeforeParagraphStart();
  end.MoveToDocumentEnd();
}

bool ExportedPart::IsFirst() const { return paragraph().text().PreviousText(at.index()) < 0; }

CDocHandle ExportedPart::GetLastCharacter() const {
  CDocHandle last(at);
  last.SkipToTextChar();
  last.SetCharIndex(std::max(paragraph().text().PreviousText(end), last.index()));
  return last;
}

std::vector<VisibleRun> ExportedPart::GetVisibleRuns() const {
  const std::u16string& text = paragraph().GetText();
  const bool hides = HidesRedacted(at.GetDocument());
  const char16_t mark = GetRedactionMark(at.GetDocument().header().layout);
  const int paragraph_font =
      paragraph().GetFont() != 0 ? paragraph().GetFont() : at.GetFormatDefinition().font;
  const int begin = at.index();
  const HiddenText hidden = hides ? HiddenText(paragraph(), begin, end) : HiddenText();
  RunAttributes now = paragraph().GetRunAttributesAt(begin);
  VisibleRun next;
  const auto take_strokes = [&](const StrokeRange& strokes, int index) {
    const CDocHandle place(at.GetDocument(), at.GetParagraph(), index);
    const bool is_hidden = hides && (HidesStrokes(paragraph(), index) ||
                                     RedactedStrokes::AreOfDeleted(place, strokes));
    next.strokes = is_hidden ? StrokeRange() : strokes;
  };
  const auto begin_run = [&](int index) {
    next.index = index;
    next.concealed = hidden.Holds(index);
    next.type = next.concealed ? kRedactedText : now.type;
    next.font = next.concealed || now.font == 0 ? paragraph_font : now.font;
  };
  begin_run(begin);
  if (begin == 0) take_strokes({0, paragraph().GetStrokes()}, 0);

  std::vector<VisibleRun> runs;
  const auto finish_run = [&] {
    const bool is_empty_blank = next.type == kFieldText && next.text.starts_with(u'{');
    if (is_empty_blank) next.text.assign(next.text.size(), u' ');
    runs.push_back(std::exchange(next, {}));
  };
  for (int i = begin; i < end;) {
    if (IsText(text[i])) {
      if (!next.text.empty() && next.concealed != hidden.Holds(i)) finish_run();
      if (next.text.empty()) begin_run(i);
      const bool is_seen = text[i] != kLiteralOn && text[i] != kLiteralOff;
      next.text += next.concealed && is_seen ? mark : text[i];
      ++i;
      continue;
    }
    const TextCode code = ReadCode(text, i);
    if (code.code == kFontCode) now.font = code.value;
    if (code.code == kTypeCode) now.type = code.value;
    const bool begins_translation = code.code == kStrokesCode;
    if (!hidden.Holds(i)) {
      if (!next.text.empty() || (begins_translation && next.strokes.count > 0)) finish_run();
      if (begins_translation) {
        begin_run(i);
        take_strokes(paragraph().GetStrokeNumberAt(i), i + code.length);
      }
    }
    i += code.length;
  }
  // Codes at the end of a block belong to what follows it.
  const bool ends_paragraph = end >= paragraph().GetTextLength();
  if (!next.text.empty() || (ends_paragraph && next.strokes.count > 0)) finish_run();
  for (VisibleRun& run : runs) {
    // The first ones may have named who speaks.
    const bool begins_paragraph = run.strokes.first == 0 && paragraph().GetStrokes() > 0;
    const bool has_word = run.text.find_first_not_of(u' ') != run.text.npos;
    if (leaves_out_deleted && !has_word && !begins_paragraph) run.strokes = {};
  }
  return runs;
}

std::vector<VisibleRun> ExportedPart::GetRunsWithOwnStrokes() const {
  const CodedText& text = paragraph().text();
  const auto blank_before = [&](int index) {
    const int before = text.PreviousText(index);
    return before >= 0 && text.At(before) == u' ' ? before : -1;
  };
  ExportedPart part(*this);
  const int begin = at.index();
  if (end < text.size()) {
    while (blank_before(part.end) >= begin) part.end = blank_before(part.end);
  }
  int first = begin;
  while (blank_before(first) >= 0) first = blank_before(first);
  if (first < begin) part.at.SetCharIndex(text.BackOverCodes(first));

  std::vector<VisibleRun> runs = part.GetVisibleRuns();
  for (VisibleRun& run : runs) {
    if (run.index < begin) run.text.erase(0, static_cast<std::size_t>(begin - run.index));
  }
  return runs;
}

std::vector<ExportedPart> ExportedPart::SplitIntoLines() const {
  std::vector<ExportedPart> lines{*this};
  for (const DisplayLines::Line& line : at.GetDocument().pagination().GetLines(paragraph())) {
    if (line.start <= at.index() || line.start >= end) continue;
    lines.back().end = line.start;
    lines.push_back(*this);
    lines.back().at.SetCharIndex(line.start);
  }
  return lines;
}

bool ForEachParagraph(const ExportRange& range,
                      const std::function<void(const ExportedPart&)>& visit) {
  const auto progress = StartProgress(cmd::kExportFile, str::kExporting);
  progress->SetRange(0, range.document().GetParagraphCount());
  // A position and no pointer: live text goes on while the progress is shown.
  CDocHandle at(range.start);
  at.SetCharIndex(at.GetParagraph().text().BackOverCodes(std::max(at.index(), 0)));
  for (int done = 0; progress->Advance(done); ++done) {
    CParagraph& paragraph = at.GetParagraph();
    const bool is_last = !paragraph.IsBefore(range.end.GetParagraph());
    const int end = is_last ? std::max(range.end.index(), 0) : paragraph.GetTextLength();
    // A block that ends in front of a paragraph's text doesn't hold that paragraph.
    const bool only_touched = is_last && done > 0 && !range.end.IsAtDocumentEnd() &&
                              paragraph.text().PreviousText(end) < 0;
    if (!only_touched) visit({at, end, range.leaves_out_deleted});
    if (is_last) return true;
    at.MoveTo(*paragraph.Next(), 0);
  }
  return false;
}

std::u16string PlainCharacters::operator()(std::u16string_view text) {
  std::u16string plain;
  for (const char16_t c : text) {
    if (c == kLiteralOn || c == kLiteralOff) {
      literal_ = c == kLiteralOn;
    } else if (c == kLockSpace) {
      plain += u' ';
    } else if (IsTab(c)) {
      plain += tab_;
    } else if (c >= u' ') {
      plain += all_caps_ && !literal_ ? ToUpperChar(c) : c;
    }
  }
  return plain;
}

std::int32_t GetShownMilliseconds(const CDocHandle& at) {
  CDocHandle on_text(at);
  on_text.SkipToTextChar();
  const ParagraphTime time = on_text.GetTime();
  return at.GetDocument().header().layout.time_style != 0 ? ShownElapsed(time.elapsed)
                                                          : TimeBytesToMs(time.time);
}

}  // namespace quorvex
