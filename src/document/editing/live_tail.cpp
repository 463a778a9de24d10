#include "document/editing/live_tail.h"

#include <algorithm>

#include "core/text/chars.h"
#include "document/model/coded_text.h"
#include "document/model/stroke_units.h"
#include "document/sharing/text_change.h"

namespace quorvex {

namespace {

template <typename Sequence>
std::ptrdiff_t CountSameAtStart(const Sequence& a, const Sequence& b) {
  return std::ranges::mismatch(a, b).in1 - a.begin();
}

/// Changes the end of `other` as `then` was changed to `now` behind the first `same` elements.
/// False when `other` ends differently.
template <typename Sequence>
bool ChangeEndAlike(Sequence& other, const Sequence& then, const Sequence& now,
                    std::ptrdiff_t same) {
  const std::ptrdiff_t lost = std::ssize(then) - same;
  if (lost > std::ssize(other) ||
      !std::equal(then.begin() + same, then.end(), other.end() - lost)) {
    return false;
  }
  other.erase(other.end() - lost, other.end());
  other.insert(other.end(), now.begin() + same, now.end());
  return true;
}

CodedText TextOf(const ParagraphContent& paragraph) {
  CodedText text;
  text.Replace(0, 0, paragraph.text);
  return text;
}

RunAttributes RunAtEnd(const ParagraphContent& paragraph) {
  const CodedText text = TextOf(paragraph);
  return text.RunAt(text.size(), paragraph.attributes.font);
}

/// Whether live text goes on alike behind two texts: with a blank or a capital, or without.
bool EndAlike(const ParagraphContent& one, const ParagraphContent& other) {
  const auto get_end = [](const ParagraphContent& paragraph) {
    const auto last = std::ranges::find_if(paragraph.text.rbegin(), paragraph.text.rend(), IsText);
    return last == paragraph.text.rend() ? u'\0' : IsWordChar(*last) ? u'a' : *last;
  };
  return get_end(one) == get_end(other);
}

/// The font and kind of the first letter from an index on.
RunAttributes RunBehind(const ParagraphContent& paragraph, int index) {
  const CodedText text = TextOf(paragraph);
  return text.RunAt(text.SkipCodes(index), paragraph.attributes.font);
}

/// How many strokes at the end have no text yet.
int CountWaitingStrokes(const ParagraphContent& paragraph) {
  StrokeUnits units;
  units.Replace(0, 0, paragraph.units.data(), static_cast<int>(paragraph.units.size()));
  const CodedText text = TextOf(paragraph);
  return units.counted() - text.StrokesAt(text.size(), paragraph.attributes.strokes).end();
}

/// How much of the text at the start is still that of the same strokes. Words that were written in
/// the place of others may have the same letters, or none after somebody has deleted them.
std::ptrdiff_t CountSameText(const ParagraphContent& then, const ParagraphContent& now) {
  const std::ptrdiff_t same = CountSameAtStart(then.text, now.text);
  const std::ptrdiff_t same_units = CountSameAtStart(then.units, now.units);
  if (same_units == std::ssize(then.units)) return same;
  const auto strokes = std::ranges::count_if(then.units.begin(), then.units.begin() + same_units,
                                             &ParagraphUnit::IsCounted);
  const CodedText text = TextOf(then);
  int at = 0;
  while (at != -1 && text.StrokesAt(at, then.attributes.strokes).end() <= strokes) {
    at = text.FindCode(at + 1, kStrokesCode);
  }
  return at == -1 ? same : std::min<std::ptrdiff_t>(same, at);
}

}  // namespace

std::optional<ParagraphContent> WithSameLiveTail(ParagraphContent other,
                                                 const ParagraphContent& then,
                                                 const ParagraphContent& now) {
  if (now.attributes != then.attributes || !EndAlike(other, then)) return {};
  const int all = static_cast<int>(other.text.size());
  if (now.text.starts_with(then.text) && now.text != then.text) {
    // The new words rely on the font and kind of the text behind which they were written, so codes
    // for these are added if necessary.
    const RunAttributes wanted = RunAtEnd(then);
    const RunAttributes given = RunAtEnd(other);
    if (wanted.type != given.type) other.text += EncodeCode(kTypeCode, wanted.type);
    if (wanted.font != given.font) other.text += EncodeCode(kFontCode, wanted.font);
  }
  const std::ptrdiff_t same_text = CountSameText(then, now);
  if (!ChangeEndAlike(other.text, then.text, now.text, same_text) ||
      !ChangeEndAlike(other.units, then.units, now.units,
                      CountSameAtStart(then.units, now.units)) ||
      CountWaitingStrokes(other) != CountWaitingStrokes(now)) {
    return {};
  }
  int same = static_cast<int>(same_text);
  const int new_text = static_cast<int>(now.text.size()) - same;
  // What is redacted must stay so, although the code for it stands elsewhere.
  if (new_text > 0 &&
      RunBehind(other, static_cast<int>(other.text.size()) - new_text) != RunBehind(now, same)) {
    return {};
  }
  // Text that was deleted and written again may have the same letters but another air mark. Then it
  // counts as new. What the reporter has sent by hand meanwhile is old text.
  for (int i = 0; i < same; ++i) {
    const AirMark mark = now.air.At(i);
    if (mark != then.air.At(i) && mark != AirMark::kOnAirBefore) same = i;
  }
  const int tail = static_cast<int>(now.text.size()) - same;
  const int end = std::max(static_cast<int>(other.text.size()) - tail, 0);
  other.air.Cut(std::min(all, end));
  other.air.Take(now.air, same, tail, end);
  return other;
}

std::optional<ParagraphContent> WithSameStart(ParagraphContent other, const ParagraphContent& then,
                                              const ParagraphContent& now) {
  if (now.attributes != then.attributes || now.units != then.units) return {};
  const int same = FindDifference(then.text, other.text).index;
  TextReplacement change = FindDifference(then.text, now.text);
  int end = change.index + change.erased;
  if (end > same) {
    // The mark and the blank at the end of `then` alone may have gone with the last word.
    const std::u16string_view beyond = std::u16string_view(then.text).substr(same, end - same);
    if (change.index > same || HasWord(WordsOfText(beyond).letters)) return {};
    const auto is_of_word = [](char16_t c) { return IsText(c) && IsWordChar(c); };
    const auto last = std::ranges::find_if(change.text.rbegin(), change.text.rend(), is_of_word);
    change.text.erase(std::remove(last.base(), change.text.end(), u' '), change.text.end());
    end = same;
  }
  const int new_end = change.index + static_cast<int>(change.text.size());
  AirMarks air = now.air;
  air.Cut(new_end);
  air.Take(other.air, end, static_cast<int>(other.text.size()) - end, new_end);
  other.air = std::move(air);
  other.text.replace(change.index, end - change.index, change.text);
  return other;
}

}  // namespace quorvex
