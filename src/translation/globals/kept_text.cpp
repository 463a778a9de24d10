#include "translation/globals/kept_text.h"

#include <algorithm>
#include <functional>
#include <optional>
#include <span>

#include "core/text/chars.h"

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

/// A letter, a code that changes no look, a paragraph's beginning, or the end.
struct Mark {
  std::u16string unit;  ///< empty for a paragraph and the end
  std::optional<ParagraphAttributes> paragraph = {};
  RunAttributes run;  ///< in force here

  bool IsInWord() const { return !unit.empty() && IsWordChar(unit[0]); }
  bool BeginsTranslation() const { return unit.empty() || unit[0] == kStrokesCode; }
  bool IsSame(const Mark& other) const {
    return unit == other.unit && paragraph == other.paragraph;
  }
  /// The same, or the letter in the other case: another word begins the sentence now.
  bool IsStill(const Mark& now) const {
    return IsSame(now) || (IsInWord() && now.IsInWord() && ToLowerW(unit) == ToLowerW(now.unit));
  }
  bool operator==(const Mark&) const = default;
};
using Marks = std::vector<Mark>;

Marks ReadMarks(const std::vector<ParagraphText>& text, RunAttributes run) {
  Marks marks;
  for (const ParagraphText& piece : text) {
    if (&piece != &text.front()) {
      marks.push_back({{}, piece.attributes, run});
      run = {};
    }
    for (std::size_t i = 0; i < piece.text.size();) {
      const bool is_text = IsText(piece.text[i]);
      const TextCode code = is_text ? TextCode{.length = 1} : ReadCode(piece.text, i);
      const auto length = static_cast<std::size_t>(code.length);
      if (!is_text && code.code == kTypeCode) {
        run.type = code.value;
      } else if (!is_text && code.code == kFontCode) {
        run.font = code.value;
      } else {
        marks.push_back({piece.text.substr(i, length), {}, run});
      }
      i += length;
    }
  }
  marks.push_back({{}, {}, run});
  return marks;
}

std::vector<ParagraphText> WriteMarks(const Marks& marks, RunAttributes run) {
  std::vector<ParagraphText> text(1);
  for (const Mark& mark : marks) {
    if (mark.run.type != run.type) text.back().text += EncodeCode(kTypeCode, mark.run.type);
    if (mark.run.font != run.font) text.back().text += EncodeCode(kFontCode, mark.run.font);
    run = mark.run;
    text.back().text += mark.unit;
    if (!mark.paragraph) continue;
    text.push_back({*mark.paragraph, {}});
    run = {};
  }
  return text;
}

/// For each mark of one text its place in the other, or -1: as many as can be in the same order,
/// the last ones first, since a translation begins with its code.
std::vector<int> Align(const Marks& from, const Marks& to,
                       bool (Mark::*is_same)(const Mark&) const) {
  const int rows = static_cast<int>(from.size());
  const int columns = static_cast<int>(to.size());
  std::vector<std::vector<int>> same(rows + 1, std::vector<int>(columns + 1));
  for (int i = 0; i < rows; ++i) {
    for (int j = 0; j < columns; ++j) {
      same[i + 1][j + 1] =
          (from[i].*is_same)(to[j]) ? same[i][j] + 1 : std::max(same[i][j + 1], same[i + 1][j]);
    }
  }
  std::vector<int> places(rows, -1);
  for (int i = rows, j = columns; i > 0 && j > 0;) {
    if ((from[i - 1].*is_same)(to[j - 1])) {
      places[--i] = --j;
    } else {
      same[i - 1][j] >= same[i][j - 1] ? --i : --j;
    }
  }
  return places;
}

/// Which words of a text have other letters now; a word is known by the mark that it begins with.
std::vector<bool> FindChangedWords(const Marks& text, const Marks& changed,
                                   const std::vector<int>& places) {
  std::vector<bool> words(text.size());
  std::size_t word = 0;
  int next = 0;
  for (std::size_t i = 0; i < text.size(); ++i) {
    for (int j = next; places[i] >= 0 && j < places[i]; ++j) {
      if (changed[j].BeginsTranslation()) break;
      if (changed[j].IsInWord()) words[word] = true;
    }
    if (text[i].BeginsTranslation()) word = i;
    if (places[i] < 0 && text[i].IsInWord()) words[word] = true;
    if (places[i] >= 0) next = places[i] + 1;
  }
  return words;
}

int CountStrokes(const Marks& marks) {
  int strokes = 0;
  for (const Mark& mark : marks) {
    if (mark.paragraph) strokes += mark.paragraph->strokes;
    if (!mark.unit.empty() && mark.unit[0] == kStrokesCode) {
      strokes += std::max(ReadCode(mark.unit, 0).value, 1);
    }
  }
  return strokes;
}

void Capitalize(std::span<Mark> text) {
  const auto first = std::ranges::find_if(text, &Mark::IsInWord);
  if (first != text.end()) first->unit = ToUpperW(first->unit);
}

/// Typed letters look like what stands before them, also when that looks otherwise again.
Mark Typed(Mark mark, const Mark& before_then, const Mark& before) {
  if (mark.run.font == before_then.run.font) mark.run.font = before.run.font;
  const bool was_hidden = mark.run.type == kRedactedText && before.run.type != kRedactedText;
  if (was_hidden) mark.run.type = kTypedText;
  return mark;
}

}  // namespace

std::optional<std::vector<ParagraphText>> RestoreAround(const KeptText& kept,
                                                        const std::vector<ParagraphText>& now,
                                                        RunAttributes start) {
  constexpr std::size_t kLongest = 2000;
  const Marks left = ReadMarks(kept.after, start);
  const Marks old = ReadMarks(kept.before, start);
  const Marks edited = ReadMarks(now, start);
  if (std::max({left.size(), old.size(), edited.size()}) > kLongest) return {};
  const std::vector<int> in_old = Align(left, old, &Mark::IsSame);
  const std::vector<int> in_edited = Align(left, edited, &Mark::IsStill);
  const std::vector<bool> replaced = FindChangedWords(left, old, in_old);
  const std::vector<bool> corrected = FindChangedWords(left, edited, in_edited);
  for (std::size_t i = 0; i < left.size(); ++i) {
    if (replaced[i] && corrected[i]) return {};
  }

  Marks result;
  int from = 0;
  int from_old = 0;
  int from_edited = 0;
  for (int i = 0; i < static_cast<int>(left.size()); ++i) {
    if (in_old[i] < 0 || in_edited[i] < 0) continue;
    const std::span was(left.begin() + from, left.begin() + i);
    const std::span before(old.begin() + from_old, old.begin() + in_old[i]);
    const std::span is(edited.begin() + from_edited, edited.begin() + in_edited[i]);
    const auto is_as_left = [](const Mark& then, const Mark& now) {
      return then.run == now.run && then.IsStill(now);
    };
    if (std::ranges::equal(was, is, is_as_left)) {
      const std::size_t start_of_word = result.size();
      result.insert(result.end(), before.begin(), before.end());
      const auto changed = std::ranges::mismatch(was, is).in2;
      const bool is_capital = changed != is.end() && ToUpperW(changed->unit) == changed->unit;
      if (is_capital) Capitalize(std::span(result).subspan(start_of_word));
    } else if (std::ranges::equal(was, before, std::mem_fn(&Mark::IsSame))) {
      const Mark none{.run = start};
      const Mark& then = from > 0 ? left[from - 1] : none;
      const Mark restored = result.empty() ? none : result.back();
      for (const Mark& mark : is) result.push_back(Typed(mark, then, restored));
    } else {
      return {};
    }
    Mark mark = edited[in_edited[i]];
    if (mark.run == left[i].run) mark.run = old[in_old[i]].run;
    result.push_back(std::move(mark));
    from = i + 1;
    from_old = in_old[i] + 1;
    from_edited = in_edited[i] + 1;
  }
  // All of them end with the mark for the end, so nothing is left over behind the last step.
  const auto begun_with = [](const std::vector<ParagraphText>& text) {
    return text.front().attributes.strokes;
  };
  if (CountStrokes(result) + begun_with(kept.before) != CountStrokes(edited) + begun_with(now)) {
    return {};
  }
  std::vector<ParagraphText> text = WriteMarks(result, start);
  const ParagraphAttributes& first = now.front().attributes;
  const bool is_as_left = first == kept.after.front().attributes;
  if (!is_as_left && kept.after.front().attributes != kept.before.front().attributes) return {};
  text.front().attributes = is_as_left ? kept.before.front().attributes : first;
  return text;
}

KeptText::ForNextSession KeptText::ForNextSession::Read(const CEngDoc& document) {
  return {document.GetInfoString(DocInfoKey::kLiveState),
          document.GetInfoString(DocInfoKey::kClosingBlock)};
}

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
