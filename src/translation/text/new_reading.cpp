#include "translation/text/new_reading.h"

#include <algorithm>
#include <iterator>
#include <vector>

#include "core/text/chars.h"
#include "document/model/text_codes.h"

namespace quorvex {

namespace {

/// Where the text of each translation begins, by the strokes before it; -1: by one that began
/// before. `begun`: see `CountBegun`.
std::map<int, int> FindTranslations(const CodedText& text, int from, int to, int before = -1,
                                    int begun = 0) {
  std::map<int, int> starts;
  int strokes = begun;
  for (int i = from; i < to;) {
    if (text.IsTextAt(i)) {
      if (text.At(i) != u' ') starts.emplace(before, i);
      ++i;
      continue;
    }
    const TextCode code = ReadCode(text.units(), i);
    if (code.code == kStrokesCode) {
      before = strokes;
      strokes += std::max(code.value, 1);
    }
    i += code.length;
  }
  return starts;
}

/// How many strokes of the old text have begun the paragraph since, and stand in front of the new
/// one. Less than 0 when these had begun it, and stand in the new text.
int CountBegun(const CParagraph& paragraph, int from, int to, int end) {
  if (paragraph.text().PreviousText(from) != -1) return 0;
  const auto count_up_to = [&](int index) { return paragraph.GetStrokeNumberAt(index - 1).end(); };
  const int old_strokes = count_up_to(to) - count_up_to(from);
  const int new_strokes = count_up_to(end) - count_up_to(to);
  return std::min(old_strokes - new_strokes, paragraph.GetStrokes());
}

std::map<int, int> FindOldTranslations(const CParagraph& paragraph, int from, int to, int end) {
  const int begun = std::max(-CountBegun(paragraph, from, to, end), 0);
  return FindTranslations(paragraph.text(), from, to, begun > 0 ? 0 : -1, begun);
}

std::map<int, int> FindNewTranslations(const CParagraph& paragraph, int from, int to, int end,
                                       const std::map<int, int>& old_starts) {
  const int begun = std::max(CountBegun(paragraph, from, to, end), 0);
  const int before = begun > 0 && !old_starts.contains(-1) ? 0 : -1;
  return FindTranslations(paragraph.text(), to, end, before, begun);
}

/// The first letter of each word.
std::vector<int> FindWords(const CodedText& text, int from, int to) {
  std::vector<int> starts;
  bool goes_on = false;
  for (int i = text.SkipCodes(from); i < to; i = text.NextText(i)) {
    const bool is_letter = IsWordChar(text.At(i));
    if (is_letter && !goes_on) starts.push_back(i);
    goes_on = is_letter;
  }
  return starts;
}

}  // namespace

NewReading::NewReading(const CParagraph& paragraph, int from, int to, int end)
    : paragraph_(paragraph),
      from_(from),
      to_(to),
      end_(end),
      old_starts_(FindOldTranslations(paragraph, from, to, end)),
      new_starts_(FindNewTranslations(paragraph, from, to, end, old_starts_)) {}

bool NewReading::Holds(const CDocHandle& place) const {
  return place.paragraph() == &paragraph_ && place.index() >= from_ && place.index() < to_;
}

bool NewReading::HasTranslations() const {
  return std::ranges::any_of(
      old_starts_, [this](const auto& start) { return new_starts_.contains(start.first); });
}

std::optional<int> NewReading::FindStart(int index) const {
  const auto old = std::ranges::find(old_starts_, paragraph_.text().SkipCodes(index),
                                     &std::pair<const int, int>::second);
  const auto now = old == old_starts_.end() ? new_starts_.end() : new_starts_.find(old->first);
  return now == new_starts_.end() ? std::nullopt : std::optional(now->second);
}

std::optional<int> NewReading::FindLast(int index) const {
  const CodedText& text = paragraph_.text();
  const auto next_old =
      std::ranges::find_if(old_starts_, [&](const auto& start) { return start.second > index; });
  auto next = new_starts_.end();
  // A stroke at the end of the old text, which had all of its own behind that, may begin here now.
  const auto count_up_to = [&](int index) { return paragraph_.GetStrokeNumberAt(index).end(); };
  const int last_old = text.PreviousText(to_);
  if (count_up_to(to_ - 1) > count_up_to(last_old)) {
    next = new_starts_.lower_bound(count_up_to(last_old) - count_up_to(from_ - 1));
  }
  if (next_old != old_starts_.end()) {
    // Strokes without a text may have got one with those behind them, which hasn't gone out.
    next = next_old == old_starts_.begin() ? new_starts_.begin()
                                           : new_starts_.upper_bound(std::prev(next_old)->first);
  }
  int last = (next == new_starts_.end() ? end_ : next->second) - 1;
  if (next_old != old_starts_.begin()) {
    // Its last words may still be held back. The new ones in their place haven't gone out either.
    const auto [strokes, old_start] = *std::prev(next_old);
    const int old_end = next_old == old_starts_.end() ? to_ : next_old->second;
    const auto new_start = new_starts_.find(strokes);
    const std::vector<int> old_words = FindWords(text, old_start, old_end);
    const auto sent = std::ranges::upper_bound(old_words, index) - old_words.begin();
    if (sent < std::ssize(old_words) && new_start != new_starts_.end()) {
      const std::vector<int> words = FindWords(text, new_start->second, last + 1);
      if (sent < std::ssize(words)) last = words[static_cast<std::size_t>(sent)] - 1;
    }
  }
  while (last >= to_ && (!text.IsTextAt(last) || text.At(last) == u' ')) --last;
  return last < to_ ? std::nullopt : std::optional(last);
}

}  // namespace quorvex
