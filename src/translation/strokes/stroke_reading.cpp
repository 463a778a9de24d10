#include "translation/strokes/stroke_reading.h"

#include <algorithm>
#include <utility>

#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "translation/strokes/commit.h"
#include "translation/strokes/spoken_word.h"

namespace quorvex {

namespace {

int CountStrokes(const std::vector<TranslatedEntry>& entries) {
  int strokes = 0;
  for (const TranslatedEntry& entry : entries) strokes += entry.strokes;
  return strokes;
}

void Write(ScratchTranscript& scratch, const std::vector<TranslatedEntry>& entries) {
  for (const TranslatedEntry& entry : entries) {
    scratch.AddStrokes(std::vector<ParagraphUnit>(static_cast<std::size_t>(entry.strokes)));
    scratch.Write({.entry = entry});
  }
}

/// The letters between two cells. Those of one kind only if it is given.
std::string ReadLetters(const Excerpt& cells, int first, int last, int type = -1) {
  std::u16string letters;
  for (int i = first; i < last; ++i) {
    const bool counts = type == -1 || cells[i].run.type == type;
    if (cells[i].kind == Cell::kLetter && counts) letters += cells[i].letter;
  }
  return TrimBlanks(WStringToStdString(letters));
}

}  // namespace

TranslatedEntry ReadWithoutWaiting(CEngDoc& document, const DictionarySearch& search,
                                   const std::string& keys, LayoutId layout, int word_length) {
  DictionaryMatch match;
  if (!KeysAt(keys, 0).IsCommand()) match = search.FindWithoutWaiting(keys, layout);
  if (match.text.empty() && layout == kTextLayout) {
    match.strokes = word_length;
    match.text = WriteSpokenWord(keys.substr(0, word_length * kKeyBytes));
  }
  int type = kPlainText;
  if (match.text.empty()) {
    DixEntry unknown;
    unknown.key = keys.substr(0, kKeyBytes);
    unknown.SetLayout(layout);
    UntranslatedText written = WriteUntranslated(unknown, document, search.main());
    match = {.text = std::move(written.text), .strokes = 1};
    type = written.type;
  }
  return {.text = std::move(match.text),
          .conflict_data = std::move(match.conflict_data),
          .strokes = match.strokes,
          .text_type = type};
}

std::vector<TranslatedEntry> ReadWithoutWaiting(CEngDoc& document, const DictionarySearch& search,
                                                const std::vector<ParagraphUnit>& strokes) {
  std::string keys;
  for (const ParagraphUnit& stroke : strokes) AppendKeys(keys, stroke.keys);
  std::vector<TranslatedEntry> entries;
  for (std::size_t from = 0; from < strokes.size();) {
    TranslatedEntry& entry = entries.emplace_back(
        ReadWithoutWaiting(document, search, keys.substr(from * kKeyBytes), strokes[from].layout));
    from += static_cast<std::size_t>(entry.strokes);
    entry.time = {strokes[from - 1].time, strokes[from - 1].milliseconds};
    entry.is_late = true;
  }
  return entries;
}

Continuation ReadContinuation(CEngDoc& document, const Translation& begin, WritingModes modes,
                              const std::vector<TranslatedEntry>& old,
                              const std::vector<TranslatedEntry>& next) {
  ScratchTranscript scratch(document, begin.paragraph, begin.start, modes);
  Write(scratch, old);
  Write(scratch, next);
  scratch.Flush();
  const Excerpt cells = scratch.Read();
  const auto begins_paragraph = [](const Cell& cell) { return cell.kind == Cell::kParagraph; };
  if (std::any_of(cells.begin() + 1, cells.end(), begins_paragraph)) return {};
  const auto read_alone = [&] {
    ScratchTranscript alone(document, begin.paragraph, begin.start, modes);
    Write(alone, old);
    alone.Flush();
    const Excerpt written = alone.Read();
    return ReadLetters(written, 0, static_cast<int>(written.size()));
  };
  const int first = FindStroke(cells, CountStrokes(old));
  if (first == -1) {
    // Numbers are written together, also where they stay two: "five five".
    const std::string both = ReadLetters(cells, 0, static_cast<int>(cells.size()));
    return {.is_same_word = !both.starts_with(read_alone() + ' ')};
  }
  const auto is_blank = [](const Cell& cell) { return cell.letter == u' '; };
  if (!is_blank(cells[first - 1])) {
    // A comma and a dash aren't part of a word.
    const auto end = std::find_if(cells.begin() + first, cells.end(), is_blank);
    const auto is_of_word = [](const Cell& cell) { return IsWordCharNotHyphen(cell.letter); };
    const bool joins_next = !scratch.state().previous.space_after;
    return {.is_same_word = joins_next || std::any_of(cells.begin() + first, end, is_of_word)};
  }
  const TranslatedEntry& last = old.back();
  if (last.text.starts_with('\\')) {
    const int conflict = std::max(FindStroke(cells, CountStrokes(old) - last.strokes), 0);
    return {.choice = ReadLetters(cells, conflict, first, kAutoSelected)};
  }
  // "Five" becomes "5" before "percent", but "March 5" only gets a comma before its year.
  const std::string alone = read_alone();
  const std::string written = ReadLetters(cells, 0, first);
  return {.is_same_word = written != alone && written != alone + ','};
}

}  // namespace quorvex
