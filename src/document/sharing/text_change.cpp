#include "document/sharing/text_change.h"

#include <algorithm>
#include <vector>

#include "core/text/chars.h"
#include "document/model/paragraph.h"

namespace quorvex {

namespace {

/// Says where a window of a longer text begins or ends in a copy.
constexpr std::size_t kMark = 30;

/// The letters of a text with codes, in words and single other characters.
class WordsOfText {
 public:
  explicit WordsOfText(std::u16string_view text) : length_(static_cast<int>(text.size())) {
    for (int i = 0; i < length_; ++i) {
      if (!IsText(text[i])) continue;
      if (letters.empty() || !Continues(letters.back(), text[i])) starts_.push_back(CountLetters());
      letters += text[i];
      places_.push_back(i);
    }
    starts_.push_back(CountLetters());
  }

  /// Whether two characters that follow each other belong to one word.
  static bool Continues(char16_t first, char16_t second) {
    const auto is_in_word = [](char16_t c) { return IsWordChar(c) || (c & 0xF800) == 0xD800; };
    return is_in_word(first) && is_in_word(second);
  }

  int count() const { return static_cast<int>(starts_.size()) - 1; }
  std::u16string_view operator[](int word) const { return Get(word, word + 1); }
  std::u16string_view Get(int from, int to) const {
    return std::u16string_view(letters).substr(starts_[from], starts_[to] - starts_[from]);
  }
  int GetFirstLetter(int word) const { return starts_[word]; }
  /// The word that has this letter.
  int FindWord(int letter) const {
    return static_cast<int>(std::ranges::upper_bound(starts_, letter) - starts_.begin()) - 1;
  }

  int CountLetters() const { return static_cast<int>(letters.size()); }
  int CountLettersBefore(int index) const {
    return static_cast<int>(std::ranges::lower_bound(places_, index) - places_.begin());
  }
  /// Where the codes in front of a letter begin and end. Behind the last letter, those at the end.
  int GetCodesStart(int letter) const { return letter == 0 ? 0 : places_[letter - 1] + 1; }
  int GetCodesEnd(int letter) const { return letter == CountLetters() ? length_ : places_[letter]; }

  std::u16string letters;

 private:
  int length_;
  std::vector<int> places_;  ///< of the letters in the text
  std::vector<int> starts_;  ///< the first letter of each word, and the number of all letters
};

/// The words at the start and at the end that two texts have in common.
struct CommonEnds {
  CommonEnds(const WordsOfText& first, const WordsOfText& second) {
    const int most = std::min(first.count(), second.count());
    while (start < most && first[start] == second[start]) ++start;
    while (end < most - start &&
           first[first.count() - 1 - end] == second[second.count() - 1 - end]) {
      ++end;
    }
  }

  int start = 0;
  int end = 0;
};

/// For each word of `base` the same one in `own`, or -1 if that doesn't have it any more.
std::vector<int> MatchWords(const WordsOfText& base, const WordsOfText& own) {
  constexpr std::int64_t kMostPairs = 100'000;
  const CommonEnds frame(base, own);
  std::vector<int> matches(base.count(), -1);
  for (int i = 0; i < frame.start; ++i) matches[i] = i;
  for (int i = 1; i <= frame.end; ++i) matches[base.count() - i] = own.count() - i;

  const int rows = base.count() - frame.start - frame.end;
  const int columns = own.count() - frame.start - frame.end;
  if (std::int64_t{rows} * columns > kMostPairs) return matches;
  // The longest common subsequence of what is left.
  std::vector<int> longest((rows + 1) * (columns + 1));
  const auto at = [&](int row, int column) -> int& {
    return longest[row * (columns + 1) + column];
  };
  const auto is_same = [&](int row, int column) {
    return base[frame.start + row] == own[frame.start + column];
  };
  for (int row = rows - 1; row >= 0; --row) {
    for (int column = columns - 1; column >= 0; --column) {
      at(row, column) = is_same(row, column) ? at(row + 1, column + 1) + 1
                                             : std::max(at(row + 1, column), at(row, column + 1));
    }
  }
  for (int row = 0, column = 0; row < rows && column < columns;) {
    if (is_same(row, column)) {
      matches[frame.start + row++] = frame.start + column++;
    } else {
      at(row + 1, column) >= at(row, column + 1) ? ++row : ++column;
    }
  }
  return matches;
}

/// The stretch of a copy that belongs to the text around a change.
struct OwnStretch {
  int start = 0;
  int end = 0;
};

std::optional<OwnStretch> FindWindow(std::u16string_view own, const TextChange& change) {
  OwnStretch window{0, static_cast<int>(own.size())};
  const auto find = [own](std::u16string_view mark, std::size_t near) {
    const std::size_t behind = own.find(mark, near);
    const std::size_t before = own.rfind(mark, near);
    if (behind == own.npos || before == own.npos) return std::min(behind, before);
    return behind - near < near - before ? behind : before;
  };
  const std::u16string base = change.GetTextBefore();
  const std::size_t start = std::max<std::ptrdiff_t>(change.index - std::ssize(change.before), 0);
  if (start > 0) {
    const std::size_t found = find(std::u16string_view(base).substr(0, kMark), start);
    if (found == own.npos) return {};
    window.start = static_cast<int>(found);
  }
  if (change.behind.size() == TextChange::kMostAround) {
    const std::size_t found =
        find(std::u16string_view(base).substr(base.size() - kMark), start + base.size() - kMark);
    if (found == own.npos) return {};
    window.end = static_cast<int>(found + kMark);
  }
  if (window.start > window.end) return {};
  return window;
}

bool HasWord(std::u16string_view letters) {
  return std::ranges::any_of(letters, [](char16_t c) { return IsWordChar(c); });
}

/// Whether `text` begins or ends with `part`, and no word goes on beyond it.
bool BeginsOrEndsWith(std::u16string_view text, std::u16string_view part) {
  if (text.size() <= part.size()) return text == part;
  const auto ends_word = [text](std::size_t index) {
    return !WordsOfText::Continues(text[index - 1], text[index]);
  };
  return (text.starts_with(part) && ends_word(part.size())) ||
         (text.ends_with(part) && ends_word(text.size() - part.size()));
}

/// Whether two texts that were added at one place may be two forms of the same words.
bool AreAlike(std::u16string_view own, std::u16string_view theirs) {
  const auto list_words = [](std::u16string_view letters) {
    std::vector<std::u16string> words;
    const WordsOfText all(letters);
    for (int i = 0; i < all.count(); ++i) {
      if (HasWord(all[i])) words.push_back(ToLowerW(all[i]));
    }
    return words;
  };
  const std::vector<std::u16string> own_words = list_words(own);
  const std::vector<std::u16string> their_words = list_words(theirs);
  if (own_words.empty() || their_words.empty()) return false;
  // The author may still be typing the word.
  if (own_words.front().starts_with(their_words.front())) return true;
  const auto common = std::ranges::count_if(their_words, [&](const std::u16string& word) {
    return std::ranges::find(own_words, word) != own_words.end();
  });
  return common * 2 > std::min(std::ssize(own_words), std::ssize(their_words));
}

}  // namespace

TextChange DescribeChange(const CParagraph& paragraph) {
  const CParagraph::ChangedSpan span = paragraph.GetChangedSpan();
  const std::u16string& sent = paragraph.GetSentText();
  const std::size_t start = span.index;
  const std::size_t before = std::min(start, TextChange::kMostAround);
  return {span.index, sent.substr(start - before, before), span.sent, span.now,
          sent.substr(start + span.sent.size(), TextChange::kMostAround)};
}

std::optional<TextChange> JoinChanges(const TextChange& first, const TextChange& second) {
  const std::size_t start = first.index - first.before.size();
  if (start != second.index - second.before.size()) return {};
  if (first.GetTextAfter() != second.GetTextBefore()) return {};
  const TextReplacement one = FindDifference(first.GetTextBefore(), first.GetTextAfter());
  const TextReplacement other = FindDifference(second.GetTextBefore(), second.GetTextAfter());
  const bool touch =
      other.index <= one.index + std::ssize(one.text) && one.index <= other.index + other.erased;
  if (!touch) return {};

  // What both had around them stays around them.
  const std::size_t before = std::min(first.before.size(), second.before.size());
  const std::size_t behind = std::min(first.behind.size(), second.behind.size());
  const std::u16string was = first.GetTextBefore();
  const std::u16string now = second.GetTextAfter();
  TextChange both{static_cast<int>(start + before), was.substr(0, before),
                  was.substr(before, was.size() - before - behind),
                  now.substr(before, now.size() - before - behind),
                  was.substr(was.size() - behind)};
  both.goes_on = first.goes_on;
  return both;
}

int FindTypingPlace(const TextReplacement& change) {
  const std::size_t last =
      HasWord(change.text) ? change.text.find_last_not_of(u' ') + 1 : change.text.size();
  return change.index + static_cast<int>(last);
}

TextReplacement FindDifference(std::u16string_view old_text, std::u16string_view new_text) {
  // Parts of two codes could make a third.
  const auto is_in_code = [](std::u16string_view text, std::size_t index) {
    return index < text.size() && IsCodeDigit(text[index]);
  };
  std::size_t same = std::ranges::mismatch(old_text, new_text).in1 - old_text.begin();
  while (same > 0 && (is_in_code(old_text, same) || is_in_code(new_text, same))) --same;
  old_text.remove_prefix(same);
  new_text.remove_prefix(same);
  const std::size_t most = std::min(old_text.size(), new_text.size());
  std::size_t behind = 0;
  while (behind < most && old_text.rbegin()[behind] == new_text.rbegin()[behind]) ++behind;
  while (behind > 0 && is_in_code(old_text, old_text.size() - behind)) --behind;
  old_text.remove_suffix(behind);
  new_text.remove_suffix(behind);
  return {static_cast<int>(same), static_cast<int>(old_text.size()), std::u16string(new_text)};
}

std::optional<TextReplacement> MergeTextChange(std::u16string_view own_text,
                                               const TextChange& change, bool goes_on) {
  const std::optional<OwnStretch> window = FindWindow(own_text, change);
  if (!window) return {};
  own_text = own_text.substr(window->start, window->end - window->start);
  const std::u16string base_text = change.GetTextBefore();
  const std::u16string new_text = change.GetTextAfter();
  const WordsOfText base(base_text), theirs(new_text), own(own_text);
  TextReplacement difference = FindDifference(base_text, new_text);
  const int end = difference.index + difference.erased;
  const int first_letter = base.CountLettersBefore(difference.index);
  const int end_letter = base.CountLettersBefore(end);

  // The words that the author has changed, or that have other codes now.
  const CommonEnds frame(base, theirs);
  int from = frame.start;
  int to = base.count() - frame.end;
  if (first_letter < end_letter) {
    from = std::min(from, base.FindWord(first_letter));
    to = std::max(to, base.FindWord(end_letter - 1) + 1);
  }
  // WordsOfText beside them that this copy has changed are one change with them.
  const std::pair changed(from, to);
  std::vector<int> matches = MatchWords(base, own);
  while (from > 0 && matches[from - 1] == -1) --from;
  while (to < base.count() && matches[to] == -1) ++to;
  const int own_from = from == 0 ? 0 : matches[from - 1] + 1;
  const int own_to = to == base.count() ? own.count() : matches[to];

  const bool is_live_end = goes_on && to == base.count();
  const std::u16string_view was = base.Get(from, to);
  const std::u16string_view is = own.Get(own_from, own_to);
  const std::u16string_view wanted = theirs.Get(from, theirs.count() - (base.count() - to));
  if (is == was) {
    for (int word = from; word < to; ++word) matches[word] = own_from + word - from;
  } else if (is == wanted || (!was.empty() && HasWord(wanted) && BeginsOrEndsWith(is, wanted))) {
    return TextReplacement{};
  } else if (changed != std::pair(from, to)) {
    // A typed blank goes when the paragraph ends behind it. The word beside it brings it back.
    const bool lacks_blank = was == u" " && is.empty() && first_letter == end_letter;
    if (!lacks_blank || difference.erased != 0 || !HasWord(difference.text)) return {};
    difference.text.insert(from < changed.first ? 0 : difference.text.size(), 1, u' ');
    difference.index = window->start + own.GetCodesStart(own.GetFirstLetter(own_from));
    return difference;
  } else if (was.empty()) {
    const bool is_mark = !HasWord(wanted) && wanted.find(u' ') == wanted.npos;
    if ((is_mark || !is_live_end) && BeginsOrEndsWith(is, wanted)) return TextReplacement{};
    // The author is about to type a word, which will come together with this blank.
    if (!is_live_end && wanted.find_first_not_of(u' ') == wanted.npos) return TextReplacement{};
    if (!is_live_end && (!HasWord(wanted) || AreAlike(is, wanted))) return {};
    const std::size_t last = difference.text.rfind(wanted.back());
    if (!is_live_end && WordsOfText::Continues(wanted.back(), is.front()) &&
        last != difference.text.npos) {
      difference.text.insert(last + 1, 1, u' ');
    }
  } else {
    // This copy may have added words beside those that the author has changed.
    for (int word = from; word < to; ++word) {
      if (matches[word] == -1 || matches[word] != matches[from] + word - from) return {};
    }
    const std::u16string_view before = own.Get(own_from, matches[from]);
    const std::u16string_view behind = own.Get(matches[to - 1] + 1, own_to);
    const bool repeats = AreAlike(before, wanted) || (!is_live_end && AreAlike(behind, wanted));
    if (was != wanted && repeats) return {};
  }

  // What was added to a word stays with it, and new words stay behind the one before them.
  const bool begins_word = from < to && first_letter == base.GetFirstLetter(from);
  const auto find_index = [&](int letter, int index, bool in_front) {
    int here = 0;
    if (in_front || letter > 0) {
      const int known = in_front ? letter : letter - 1;
      const int word = base.FindWord(known);
      if (matches[word] == -1) return -1;
      here = own.GetFirstLetter(matches[word]) + letter - base.GetFirstLetter(word);
    }
    const int start = own.GetCodesStart(here);
    const int end = own.GetCodesEnd(here);
    int found = in_front ? std::max(end - (base.GetCodesEnd(letter) - index), start)
                         : std::min(start + (index - base.GetCodesStart(letter)), end);
    while (found > start && found < end && IsCodeDigit(own_text[found])) --found;
    return found;
  };
  const bool is_insertion = first_letter == end_letter;
  const int start_here = find_index(first_letter, difference.index, begins_word);
  const int end_here = find_index(end_letter, end, begins_word && is_insertion);
  if (start_here < 0 || end_here < start_here) return {};
  const std::u16string_view erased = own_text.substr(start_here, end_here - start_here);
  if (erased != std::u16string_view(base_text).substr(difference.index, difference.erased)) {
    return {};
  }
  difference.index = window->start + start_here;
  return difference;
}

}  // namespace quorvex
