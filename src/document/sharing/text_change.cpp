#include "document/sharing/text_change.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "core/text/chars.h"
#include "document/model/paragraph.h"

namespace quorvex {

namespace {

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

/// Whether two people may have spelled one word, such as a new name, in two ways.
bool AreSpellingsOfOne(std::u16string_view own, std::u16string_view theirs) {
  constexpr std::size_t kShortest = 4;
  constexpr std::size_t kLongest = 40;
  const auto get_word = [](std::u16string_view text) {
    const WordsOfText all(ToLowerW(text));
    return std::u16string(all.Get(all.TrimToWords({0, all.CountLetters()})));
  };
  const std::u16string one = get_word(own);
  const std::u16string other = get_word(theirs);
  const auto [shorter, longer] = std::minmax({one.size(), other.size()});
  if (shorter < kShortest || longer > kLongest) return false;
  // The longest common subsequence.
  std::vector<std::size_t> common(other.size() + 1);
  for (const char16_t letter : one) {
    std::size_t diagonal = 0;
    for (std::size_t i = 0; i < other.size(); ++i) {
      const std::size_t here =
          letter == other[i] ? diagonal + 1 : std::max(common[i], common[i + 1]);
      diagonal = std::exchange(common[i + 1], here);
    }
  }
  return common.back() * 2 > longer;
}

/// Whether two texts differ in their codes at most.
bool HasSameLetters(std::u16string_view one, std::u16string_view other) {
  return WordsOfText(one).letters == WordsOfText(other).letters;
}

/// Adds what turns one text into another at an index. Where letters have only got or lost capitals,
/// each is replaced by itself.
void AddDifference(int index, std::u16string_view old_text, std::u16string_view new_text,
                   std::vector<TextReplacement>& differences) {
  const auto add = [&](std::size_t from, std::size_t erased, std::size_t from_here,
                       std::size_t added) {
    const std::u16string_view text = new_text.substr(from_here, added);
    if (old_text.substr(from, erased) == text) return;
    differences.push_back(
        {index + static_cast<int>(from), static_cast<int>(erased), std::u16string(text)});
  };
  const TextReplacement other = FindDifference(ToLowerW(old_text), ToLowerW(new_text));
  const std::size_t start = other.index;
  const std::size_t behind = start + other.erased;
  const std::size_t behind_here = start + other.text.size();
  for (std::size_t i = 0; i < start; ++i) add(i, 1, i, 1);
  add(start, other.erased, start, other.text.size());
  for (std::size_t i = 0; behind + i < old_text.size(); ++i) add(behind + i, 1, behind_here + i, 1);
}

/// Makes somebody's change in a copy that others have changed, too.
class TextMerge {
 public:
  TextMerge(std::u16string_view own, const TextChange& change, bool goes_on)
      : base_(change.GetTextBefore()),
        theirs_(change.GetTextAfter()),
        own_(own),
        goes_on_(goes_on),
        difference_(FindDifference(base_.text, theirs_.text)),
        first_letter_(base_.CountLettersBefore(difference_.index)),
        end_letter_(base_.CountLettersBefore(difference_.index + difference_.erased)),
        matches_(MatchWords(base_, own_)) {
    FindChangedWords();
  }

  std::optional<TextReplacement> Make() const {
    switch (Judge()) {
      case Verdict::kFits:
        return Place();
      case Verdict::kFitsBeside:
        return PlaceBesideChanged();
      case Verdict::kLacksBlank:
        return PlaceWithBlank();
      case Verdict::kIsThere:
        return TextReplacement{};
      default:
        return {};
    }
  }

  /// Where a place in the author's old text is in this copy: behind the word before it or, if that
  /// was changed here, in front of the next one. -1 if both or the word around it were changed.
  int FindPlace(int index) const {
    const int letter = base_.CountLettersBefore(index);
    const int found = FindIndex(letter, index, false);
    return found == -1 && letter < base_.CountLetters() ? FindIndex(letter, index, true) : found;
  }

 private:
  enum class Verdict { kFits, kFitsBeside, kLacksBlank, kIsThere, kContradicts };

  /// Where a place is in this copy that lies behind so many letters of the old text, and behind the
  /// word before it or `in_front` of the next one. -1 if that was changed here.
  int FindIndex(int letter, int index, bool in_front) const {
    int here = 0;
    if (in_front || letter > 0) {
      const int known = in_front ? letter : letter - 1;
      const int word = base_.FindWord(known);
      if (matches_[word] == -1) return -1;
      here = own_.GetFirstLetter(matches_[word]) + letter - base_.GetFirstLetter(word);
    }
    const int start = own_.GetCodesStart(here);
    const int end = own_.GetCodesEnd(here);
    int found = in_front ? std::max(end - (base_.GetCodesEnd(letter) - index), start)
                         : std::min(start + (index - base_.GetCodesStart(letter)), end);
    while (found > start && found < end && IsCodeDigit(own_.text[found])) --found;
    return found;
  }

  /// Finds the words that the author has changed, or that have other codes now, and what this copy
  /// has in their place.
  void FindChangedWords() {
    if (base_.letters == theirs_.letters) {
      from_ = to_ = base_.FindWord(first_letter_);
    } else {
      const CommonEnds frame(base_, theirs_);
      from_ = frame.start;
      to_ = base_.count() - frame.end;
    }
    if (first_letter_ < end_letter_) {
      from_ = std::min(from_, base_.FindWord(first_letter_));
      to_ = std::max(to_, base_.FindWord(end_letter_ - 1) + 1);
    }
    // Words beside them that this copy has changed are one change with them.
    const std::pair theirs(from_, to_);
    added_ = GetWanted();
    while (from_ > 0 && matches_[from_ - 1] == -1) --from_;
    while (to_ < base_.count() && matches_[to_] == -1) ++to_;
    begins_earlier_ = from_ < theirs.first;
    is_wider_ = theirs != std::pair(from_, to_);

    own_from_ = from_ == 0 ? 0 : matches_[from_ - 1] + 1;
    own_to_ = to_ == base_.count() ? own_.count() : matches_[to_];
    if (GetOwn() != GetBase()) return;
    for (int word = from_; word < to_; ++word) matches_[word] = own_from_ + word - from_;
  }

  // The changed words as they were, as the author wants them, and as they are in this copy.
  std::u16string_view GetBase() const { return base_.Get(from_, to_); }
  std::u16string_view GetWanted() const {
    return theirs_.Get(from_, theirs_.count() - (base_.count() - to_));
  }
  std::u16string_view GetOwn() const { return own_.Get(own_from_, own_to_); }

  bool IsInsertion() const { return first_letter_ == end_letter_; }
  bool IsLiveEnd() const { return goes_on_ && to_ == base_.count(); }

  Verdict Judge() const {
    const std::u16string_view was = GetBase();
    const std::u16string_view is = GetOwn();
    const std::u16string_view wanted = GetWanted();
    if (is == was) return Verdict::kFits;
    if (is == wanted) return Verdict::kIsThere;
    if (!was.empty() && HasWord(wanted) && BeginsOrEndsWith(is, wanted)) return Verdict::kIsThere;
    if (is_wider_) {
      // A typed blank goes when the paragraph ends behind it. The word beside it brings it back.
      const bool lacks_blank = was == u" " && is.empty() && IsInsertion();
      const bool adds_word = difference_.erased == 0 && HasWord(difference_.text);
      if (lacks_blank && adds_word) return Verdict::kLacksBlank;
      return AddsWholeWords() && !AreAlike(is, added_) ? Verdict::kFitsBeside
                                                       : Verdict::kContradicts;
    }
    return was.empty() ? JudgeAddition(is, wanted) : JudgeBesideAdditions(wanted);
  }

  /// Whether the author has only put new words between others, of which some are still there.
  bool AddsWholeWords() const {
    const bool is_all_changed = from_ == 0 && to_ == base_.count();
    if (!IsInsertion() || is_all_changed || !HasWord(added_)) return false;
    const std::u16string_view letters = base_.letters;
    return first_letter_ == 0 || first_letter_ == base_.CountLetters() ||
           !WordsOfText::Continues(letters[first_letter_ - 1], letters[first_letter_]);
  }

  /// Judges new words where this copy has got others.
  Verdict JudgeAddition(std::u16string_view is, std::u16string_view wanted) const {
    if (wanted.empty()) return Verdict::kFits;  // only codes
    const bool is_mark = !HasWord(wanted) && wanted.find(u' ') == wanted.npos;
    if ((is_mark || !IsLiveEnd()) && BeginsOrEndsWith(is, wanted)) return Verdict::kIsThere;
    if (IsLiveEnd()) return Verdict::kFits;
    // The author is about to type a word, which will come together with this blank.
    if (wanted.find_first_not_of(u' ') == wanted.npos) return Verdict::kIsThere;
    const bool is_other_form = AreAlike(is, wanted) || AreSpellingsOfOne(is, wanted);
    return HasWord(wanted) && !is_other_form ? Verdict::kFits : Verdict::kContradicts;
  }

  /// What the author has written directly in front of a word: perhaps the beginning of a new one.
  std::u16string_view GetLettersInFront() const {
    if (!IsInsertion() || first_letter_ != base_.GetFirstLetter(from_)) return {};
    return std::u16string_view(theirs_.letters)
        .substr(first_letter_, theirs_.CountLetters() - base_.CountLetters());
  }

  /// Judges changed words beside which this copy may have got new ones.
  Verdict JudgeBesideAdditions(std::u16string_view wanted) const {
    for (int word = from_; word < to_; ++word) {
      const int unmoved = matches_[from_] + word - from_;
      if (matches_[word] == -1 || matches_[word] != unmoved) return Verdict::kContradicts;
    }
    const std::u16string_view before = own_.Get(own_from_, matches_[from_]);
    const std::u16string_view behind = own_.Get(matches_[to_ - 1] + 1, own_to_);
    const bool repeats = AreAlike(before, wanted) || AreAlike(before, GetLettersInFront()) ||
                         (!IsLiveEnd() && AreAlike(behind, wanted));
    return GetBase() != wanted && repeats ? Verdict::kContradicts : Verdict::kFits;
  }

  /// What was added to a word stays with it, and new words stay behind the one before them.
  std::optional<TextReplacement> Place() const {
    const int end = difference_.index + difference_.erased;
    const bool begins_word = from_ < to_ && first_letter_ == base_.GetFirstLetter(from_);
    const int start_here = FindIndex(first_letter_, difference_.index, begins_word);
    const int end_here = FindIndex(end_letter_, end, begins_word && IsInsertion());
    if (start_here < 0 || end_here < start_here) return {};
    const std::u16string_view erased =
        std::u16string_view(own_.text).substr(start_here, end_here - start_here);
    if (erased != std::u16string_view(base_.text).substr(difference_.index, difference_.erased)) {
      return {};
    }
    return TextReplacement{start_here, difference_.erased, GetPartedText()};
  }

  /// The new text, parted by a blank from a word that was added behind it here.
  std::u16string GetPartedText() const {
    std::u16string text = difference_.text;
    const bool is_beside_own = from_ == to_ && own_from_ < own_to_ && !IsLiveEnd();
    if (!is_beside_own || GetWanted().empty()) return text;
    const char16_t last_letter = GetWanted().back();
    const std::size_t last = text.rfind(last_letter);
    if (WordsOfText::Continues(last_letter, GetOwn().front()) && last != text.npos) {
      text.insert(last + 1, 1, u' ');
    }
    return text;
  }

  /// Puts new words beside one that this copy has changed.
  std::optional<TextReplacement> PlaceBesideChanged() const {
    const int index = FindPlace(difference_.index);
    if (index == -1) return {};
    return TextReplacement{index, 0, difference_.text};
  }

  TextReplacement PlaceWithBlank() const {
    std::u16string text = difference_.text;
    text.insert(begins_earlier_ ? 0 : text.size(), 1, u' ');
    return {own_.GetCodesStart(own_.GetFirstLetter(own_from_)), 0, std::move(text)};
  }

  const WordsOfText base_;
  const WordsOfText theirs_;
  const WordsOfText own_;
  const bool goes_on_;  ///< live text is still being written at the end
  const TextReplacement difference_;
  // The letters of the base that the difference replaces.
  const int first_letter_;
  const int end_letter_;
  std::vector<int> matches_;
  std::u16string_view added_;  ///< what the author has in place of the words that he has changed
  // The changed words in the base, and what this copy has there.
  int from_ = 0;
  int to_ = 0;
  int own_from_ = 0;
  int own_to_ = 0;
  // Whether they take in words that only this copy has changed, and whether in front of theirs.
  bool is_wider_ = false;
  bool begins_earlier_ = false;
};

}  // namespace

TextChange DescribePlace(std::u16string_view text, int index, std::size_t length) {
  const std::size_t start = std::clamp<std::ptrdiff_t>(index, 0, std::ssize(text));
  const std::size_t before = std::min(start, TextChange::kMostAround);
  const std::u16string old_text(text.substr(start, length));
  return {index, std::u16string(text.substr(start - before, before)), old_text, old_text,
          std::u16string(text.substr(start + old_text.size(), TextChange::kMostAround))};
}

TextChange DescribeChange(const CParagraph& paragraph) {
  const CParagraph::ChangedSpan span = paragraph.GetChangedSpan();
  TextChange change = DescribePlace(paragraph.GetSentText(), span.index, span.sent.size());
  change.new_text = span.now;
  return change;
}

ChangedWords FindChangedWords(const TextChange& change) {
  const WordsOfText before(ToLowerW(change.GetTextBefore()));
  const WordsOfText after(ToLowerW(change.GetTextAfter()));
  const CommonEnds frame(before, after);
  return {std::u16string(before.Get(frame.start, before.count() - frame.end)),
          std::u16string(after.Get(frame.start, after.count() - frame.end))};
}

std::optional<TextChange> JoinChanges(const TextChange& first, const TextChange& second) {
  const std::size_t start = first.index - first.before.size();
  if (start != second.index - second.before.size()) return {};
  if (first.GetTextAfter() != second.GetTextBefore()) return {};
  const TextReplacement one = FindDifference(first.GetTextBefore(), first.GetTextAfter());
  const TextReplacement other = FindDifference(second.GetTextBefore(), second.GetTextAfter());
  const std::u16string between = first.GetTextAfter();
  // What somebody has only redacted is redacted whatever becomes of the words that he types there.
  const bool adds_codes = HasSameLetters(first.GetTextBefore(), between) ||
                          HasSameLetters(between, second.GetTextAfter());
  if (adds_codes) return {};
  // A word is typed in front of the codes that a deleted one has left.
  const auto count_letters = [&](std::ptrdiff_t end) {
    return std::count_if(between.begin(), between.begin() + end, IsText);
  };
  const bool touch =
      count_letters(other.index) <= count_letters(one.index + std::ssize(one.text)) &&
      count_letters(one.index) <= count_letters(other.index + other.erased);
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
  const auto last = std::find_if(change.text.rbegin(), change.text.rend(),
                                 [](char16_t c) { return IsText(c) && c != u' '; });
  const auto end = last == change.text.rend() ? change.text.end() : last.base();
  return change.index + static_cast<int>(end - change.text.begin());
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

std::vector<TextReplacement> FindEachDifference(std::u16string_view old_text,
                                                std::u16string_view new_text) {
  const WordsOfText was(ToLowerW(old_text));
  const WordsOfText is(ToLowerW(new_text));
  const std::vector<int> matches = MatchWords(was, is);
  std::vector<TextReplacement> differences;
  int done = 0;
  int done_here = 0;
  const auto add_up_to = [&](int end, int end_here) {
    AddDifference(done, old_text.substr(done, end - done),
                  new_text.substr(done_here, end_here - done_here), differences);
  };
  for (int word = 0; word < was.count(); ++word) {
    if (matches[word] == -1) continue;
    const TextStretch old_word = was.GetStretch(word);
    const TextStretch new_word = is.GetStretch(matches[word]);
    add_up_to(old_word.start, new_word.start);
    done = old_word.start;
    done_here = new_word.start;
    add_up_to(old_word.end, new_word.end);  // it may have other codes
    done = old_word.end;
    done_here = new_word.end;
  }
  add_up_to(static_cast<int>(old_text.size()), static_cast<int>(new_text.size()));
  return differences;
}

std::optional<TextStretch> FindWindow(std::u16string_view own, const TextChange& change) {
  constexpr std::size_t kMark = 30;  // says where a window of a longer text begins or ends
  TextStretch window{0, static_cast<int>(own.size())};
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

std::optional<TextReplacement> MergeTextChange(std::u16string_view own, const TextChange& change,
                                               bool goes_on) {
  const std::optional<TextStretch> window = FindWindow(own, change);
  if (!window) return {};
  own = own.substr(window->start, window->end - window->start);
  std::optional<TextReplacement> merged = TextMerge(own, change, goes_on).Make();
  if (merged && !merged->IsNothing()) merged->index += window->start;
  return merged;
}

std::optional<int> FindPlaceOfChange(std::u16string_view own, const TextChange& change) {
  const std::optional<TextStretch> window = FindWindow(own, change);
  if (!window) return {};
  own = own.substr(window->start, window->end - window->start);
  const int found = TextMerge(own, change, false).FindPlace(static_cast<int>(change.before.size()));
  if (found == -1) return {};
  return window->start + found;
}

}  // namespace quorvex
