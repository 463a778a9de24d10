#include "document/sharing/redacted_words.h"

#include <algorithm>

#include "core/text/chars.h"

namespace quorvex {

namespace {

/// Without blanks around it.
TextStretch Trim(std::u16string_view letters, TextStretch stretch) {
  while (stretch.start < stretch.end && letters[stretch.start] == u' ') ++stretch.start;
  while (stretch.start < stretch.end && letters[stretch.end - 1] == u' ') --stretch.end;
  return stretch;
}

/// The nearest word beside the one that has this letter; none at the end of the text.
std::u16string_view GetNeighbour(const WordsOfText& text, int letter, int step) {
  int word = text.FindWord(letter) + step;
  while (word >= 0 && word < text.count() && !HasWord(text[word])) word += step;
  return word >= 0 && word < text.count() ? text[word] : std::u16string_view();
}

}  // namespace

std::optional<RedactedWords> RedactedWords::In(const TextChange& change) {
  // Whoever leaves a paragraph in the same moment may have given it a capital.
  const WordsOfText before(ToLowerW(change.GetTextBefore()));
  const std::u16string after = ToLowerW(change.GetTextAfter());
  if (before.letters != WordsOfText(after).letters) return {};
  const std::vector<bool> was = ListRedacted(before.text);
  const std::vector<bool> is = ListRedacted(after);
  TextStretch letters{0, before.CountLetters()};
  const auto is_new = [&](int letter) { return is[letter] && !was[letter]; };
  while (letters.start < letters.end && !is_new(letters.start)) ++letters.start;
  while (letters.start < letters.end && !is_new(letters.end - 1)) --letters.end;
  letters = Trim(before.letters, letters);
  if (letters.start == letters.end) return {};
  return RedactedWords(change, letters);
}

RedactedWords::RedactedWords(const TextChange& change, TextStretch letters)
    : change_(change), base_(ToLowerW(change.GetTextBefore())), letters_(letters) {}

RedactedWords::Place RedactedWords::FindPlace(std::u16string_view own, int typing,
                                              SameEnds same_ends) const {
  const TextStretch window =
      FindWindow(own, change_).value_or(TextStretch{0, static_cast<int>(own.size())});
  const WordsOfText here(ToLowerW(own.substr(window.start, window.end - window.start)),
                         typing - window.start);
  const std::vector<int> matches = MatchWords(base_, here);
  const int last = base_.FindWord(letters_.end - 1);
  Place place;
  TextStretch found{here.CountLetters(), 0};
  const auto add = [&found](TextStretch letters) {
    found = {std::min(found.start, letters.start), std::max(found.end, letters.end)};
  };
  for (int word = base_.FindWord(letters_.start); word <= last;) {
    const int first_letter = base_.GetFirstLetter(word);
    if (IsSame(matches, word)) {
      const int moved = here.GetFirstLetter(matches[word]) - first_letter;
      const int end = base_.GetFirstLetter(++word);
      add({std::max(first_letter, letters_.start) + moved, std::min(end, letters_.end) + moved});
      continue;
    }
    int end = word;
    while (end <= last && !IsSame(matches, end)) ++end;
    place.is_whole &= !HasWord(base_.Get(word, end));
    if (const auto text = FindPlaceOf(word, end, here, matches, same_ends)) {
      add(*text);
    } else if (HasWord(base_.Get(word, end))) {
      place.missing.push_back(base_.TrimToWords({first_letter, base_.GetFirstLetter(end)}));
    }
    word = end;
  }
  if (found.start >= found.end) return place;
  const TextStretch text = here.GetStretchOf(found);
  place.text = {window.start + text.start, window.start + text.end};
  return place;
}

/// The letters that stand here where the author had these words. Empty if there are none.
std::optional<TextStretch> RedactedWords::FindPlaceOf(int word, int end, const WordsOfText& own,
                                                      const std::vector<int>& matches,
                                                      SameEnds same_ends) const {
  int before = word - 1;
  while (before >= 0 && !IsSame(matches, before)) --before;
  while (end < base_.count() && !IsSame(matches, end)) ++end;
  const bool is_all_changed = before < 0 && end == base_.count();
  const bool is_all_redacted = letters_.start == 0 && letters_.end == base_.CountLetters();
  if (is_all_changed && !is_all_redacted) return {};  // this is another text
  if (before < 0 && !same_ends.start) return {};
  if (end == base_.count() && !same_ends.end) return {};
  const int start_here = before < 0 ? 0 : own.GetFirstLetter(matches[before] + 1);
  const int end_here = end == base_.count() ? own.CountLetters() : own.GetFirstLetter(matches[end]);
  const TextStretch text = Trim(own.letters, {start_here, end_here});
  return HasWord(own.Get(text)) ? std::optional(text) : std::nullopt;
}

std::vector<RedactedWords::Moved> RedactedWords::FindMoved(const WordsOfText& own,
                                                           TextStretch missing,
                                                           bool is_home) const {
  const std::u16string_view before = GetNeighbour(base_, missing.start, -1);
  const std::u16string_view behind = GetNeighbour(base_, missing.end - 1, 1);
  std::vector<Moved> moved;
  for (const TextStretch& each :
       FindNewWords(own, base_.Get(missing), is_home ? base_ : WordsOfText({}))) {
    const bool has_before = before == GetNeighbour(own, each.start, -1);
    const bool has_behind = behind == GetNeighbour(own, each.end - 1, 1);
    moved.push_back({own.GetStretchOf(each),
                     (before.empty() || has_before) && (behind.empty() || has_behind),
                     (!before.empty() && has_before) || (!behind.empty() && has_behind)});
  }
  return moved;
}

RedactedWords::Part RedactedWords::FindMovedPart(const WordsOfText& own, TextStretch missing,
                                                 int step, bool is_home) const {
  const std::vector<bool> is_old = FindOldWords(own, is_home ? base_ : WordsOfText({}));
  const int first = base_.FindWord(missing.start);
  const int last = base_.FindWord(missing.end - 1);
  Part longest;
  for (int start = 0; start < own.count(); ++start) {
    int words = 0;
    int end = start;
    int word = step > 0 ? first : last;
    for (int i = start; i >= 0 && i < own.count() && word >= first && word <= last; i += step) {
      if (is_old[i] || own[i] != base_[word]) break;
      if (HasWord(own[i])) {
        ++words;
        end = i;
      }
      word += step;
    }
    if (words == 0 || words < longest.words) continue;
    if (words > longest.words) longest = {words, {}};
    const auto [from, to] = std::minmax(start, end);
    longest.places.push_back({own.GetStretch(from).start, own.GetStretch(to).end});
  }
  return longest;
}

int RedactedWords::CountWords(TextStretch letters) const {
  return static_cast<int>(ListWords(letters).size());
}

std::vector<TextStretch> RedactedWords::ListWords(TextStretch letters) const {
  std::vector<TextStretch> words;
  for (int word = base_.FindWord(letters.start); word <= base_.FindWord(letters.end - 1); ++word) {
    if (!HasWord(base_[word])) continue;
    words.push_back({base_.GetFirstLetter(word), base_.GetFirstLetter(word + 1)});
  }
  return words;
}

int RedactedWords::CountCommonWords(const WordsOfText& own) const {
  const std::vector<int> matches = MatchWords(base_, own);
  int count = 0;
  for (int word = 0; word < base_.count(); ++word) count += IsSame(matches, word);
  return count;
}

bool RedactedWords::AreMost(int common_words) const {
  int count = 0;
  for (int word = 0; word < base_.count(); ++word) count += HasWord(base_[word]);
  return common_words * 2 > count;
}

}  // namespace quorvex
