#include "document/sharing/text_change.h"

#include <algorithm>
#include <ranges>
#include <unordered_set>
#include <utility>
#include <vector>

#include "core/text/chars.h"
#include "document/model/paragraph.h"

namespace quorvex {

namespace {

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

/// How many units at the start of two texts, at most so many, are the same letters.
template <class Text, class Ids>
std::size_t CountSame(const Text& text, std::size_t units, const Ids& letters, const Ids& others) {
  std::size_t letter = 0;
  for (std::size_t i = 0; i < units; ++i) {
    if (!IsText(text[i])) continue;
    if (letters[letter] != others[letter]) return i;
    ++letter;
  }
  return units;
}

LetterIds LeaveOut(const LetterIds& known, LetterIds letters) {
  const std::unordered_set<LetterId> all(known.begin(), known.end());
  std::erase_if(letters, [&all](LetterId id) { return id == 0 || all.contains(id); });
  return letters;
}

}  // namespace

bool TextChange::HasLetters() const {
  return std::ssize(letters) == CountLetters(GetTextBefore()) &&
         std::ssize(new_letters) == CountLetters(new_text);
}

LetterIds TextChange::GetOldLetters() const {
  if (!HasLetters()) return {};
  return {letters.begin() + CountLetters(before), letters.end() - CountLetters(behind)};
}

LetterIds TextChange::GetLettersAfter() const {
  if (!HasLetters()) return {};
  LetterIds after(letters.begin(), letters.begin() + CountLetters(before));
  after.insert(after.end(), new_letters.begin(), new_letters.end());
  after.insert(after.end(), letters.end() - CountLetters(behind), letters.end());
  return after;
}

LetterIds TextChange::GetAddedLetters() const { return LeaveOut(letters, new_letters); }

LetterIds TextChange::GetErasedLetters() const { return LeaveOut(new_letters, GetOldLetters()); }

TextChange TextChange::Reverse() const {
  return {index, before, new_text, old_text, behind, GetLettersAfter(), GetOldLetters()};
}

void TextReplacement::InsertBlank(std::size_t at) {
  if (!letters.empty()) {
    letters.insert(letters.begin() + CountLetters(std::u16string_view(text).substr(0, at)), 0);
  }
  text.insert(at, 1, u' ');
}

void TextReplacement::EraseLetter(std::size_t at) {
  if (!letters.empty()) {
    letters.erase(letters.begin() + CountLetters(std::u16string_view(text).substr(0, at)));
  }
  text.erase(at, 1);
}

TextChange DescribePlace(std::u16string_view text, int index, std::size_t length,
                         const LetterIds& letters) {
  const std::size_t start = std::clamp<std::ptrdiff_t>(index, 0, std::ssize(text));
  const std::size_t before = std::min(start, TextChange::kMostAround);
  const std::u16string old_text(text.substr(start, length));
  TextChange place{index, std::u16string(text.substr(start - before, before)), old_text, old_text,
                   std::u16string(text.substr(start + old_text.size(), TextChange::kMostAround))};
  if (std::ssize(letters) == CountLetters(text)) {
    const auto first = letters.begin() + CountLetters(text.substr(0, start - before));
    place.letters.assign(first, first + CountLetters(place.GetTextBefore()));
    const auto here = letters.begin() + CountLetters(text.substr(0, start));
    place.new_letters.assign(here, here + CountLetters(old_text));
  }
  return place;
}

TextChange DescribeChange(const CParagraph& paragraph, const LetterIds& sent_letters,
                          const LetterIds& letters) {
  const std::u16string& sent = paragraph.GetSentText();
  const std::u16string& now = paragraph.GetText();
  const CParagraph::ChangedSpan span = paragraph.GetChangedSpan();
  std::size_t start = span.index;
  std::size_t behind = sent.size() - start - span.sent.size();
  const bool are_known =
      std::ssize(sent_letters) == CountLetters(sent) && std::ssize(letters) == CountLetters(now);
  if (are_known) {  // the others need the names of those that were written anew
    start = CountSame(sent, start, sent_letters, letters);
    behind = CountSame(std::views::reverse(sent), behind, std::views::reverse(sent_letters),
                       std::views::reverse(letters));
  }
  TextChange change =
      DescribePlace(sent, static_cast<int>(start), sent.size() - start - behind, sent_letters);
  change.new_text = now.substr(start, now.size() - start - behind);
  if (!are_known) return change;
  const auto first = letters.begin() + CountLetters(std::u16string_view(now).substr(0, start));
  change.new_letters.assign(first, first + CountLetters(change.new_text));
  return change;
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
  TextChange both{static_cast<int>(start + before),
                  was.substr(0, before),
                  was.substr(before, was.size() - before - behind),
                  now.substr(before, now.size() - before - behind),
                  was.substr(was.size() - behind),
                  first.letters};
  if (const LetterIds letters = second.GetLettersAfter(); !letters.empty()) {
    both.new_letters.assign(letters.begin() + CountLetters(both.before),
                            letters.end() - CountLetters(both.behind));
  }
  both.replaced = first.replaced != 0 ? first.replaced : second.replaced;
  for (const TextChange* const each : {&first, &second}) {
    for (std::size_t i = 0; i < each->originals.size(); ++i) {
      const auto copy = std::ranges::find(both.new_letters, each->new_letters[i]);
      if (each->originals[i] == 0 || copy == both.new_letters.end()) continue;
      both.originals.resize(both.new_letters.size());
      both.originals[copy - both.new_letters.begin()] = each->originals[i];
    }
  }
  return both;
}

std::optional<TextChange> WithNewLetters(const TextChange& change, const LetterIds& letters) {
  if (letters.empty() || !change.HasLetters()) return {};
  const std::u16string was = change.GetTextBefore();
  const std::u16string now = change.GetTextAfter();
  std::size_t from = change.before.size();
  std::size_t to = from + change.old_text.size();
  std::vector<std::size_t> added;
  for (std::size_t i = 0, letter = 0; i < was.size(); ++i) {
    if (!IsText(was[i])) continue;
    if (std::ranges::count(letters, change.letters[letter++]) > 0) added.push_back(i);
  }
  const TextReplacement typed = FindDifference(was, now, change.letters, change.GetLettersAfter());
  const bool goes_on = !added.empty() && typed.erased == 0 &&
                       typed.index > static_cast<int>(added.front()) &&
                       typed.index <= static_cast<int>(added.back()) + 1;
  if (!goes_on) return {};
  from = std::min(from, added.front());
  to = std::max(to, added.back() + 1);
  const std::size_t behind = was.size() - to;
  TextChange whole{change.index + static_cast<int>(from) - static_cast<int>(change.before.size()),
                   was.substr(0, from),
                   was.substr(from, to - from),
                   now.substr(from, now.size() - behind - from),
                   was.substr(to),
                   change.letters};
  for (const std::size_t index : added | std::views::reverse) {
    whole.old_text.erase(index - from, 1);
  }
  std::erase_if(whole.letters, [&](LetterId id) { return std::ranges::count(letters, id) > 0; });
  const LetterIds after = change.GetLettersAfter();
  whole.new_letters.assign(after.begin() + CountLetters(whole.before),
                           after.end() - CountLetters(whole.behind));
  return whole;
}

TextReplacement FindDifference(std::u16string_view old_text, std::u16string_view new_text,
                               const LetterIds& old_letters, const LetterIds& new_letters) {
  const bool are_known = std::ssize(old_letters) == CountLetters(old_text) &&
                         std::ssize(new_letters) == CountLetters(new_text);
  // Parts of two codes could make a third.
  const auto is_in_code = [](std::u16string_view text, std::size_t index) {
    return index < text.size() && IsCodeDigit(text[index]);
  };
  std::size_t same = std::ranges::mismatch(old_text, new_text).in1 - old_text.begin();
  if (are_known) same = CountSame(old_text, same, old_letters, new_letters);
  while (same > 0 && (is_in_code(old_text, same) || is_in_code(new_text, same))) --same;
  const int letters_before = CountLetters(old_text.substr(0, same));
  old_text.remove_prefix(same);
  new_text.remove_prefix(same);
  const std::size_t most = std::min(old_text.size(), new_text.size());
  std::size_t behind = 0;
  std::size_t letters_behind = 0;
  while (behind < most && old_text.rbegin()[behind] == new_text.rbegin()[behind]) {
    if (IsText(old_text.rbegin()[behind])) {
      if (are_known && old_letters.rbegin()[letters_behind] != new_letters.rbegin()[letters_behind])
        break;
      ++letters_behind;
    }
    ++behind;
  }
  while (behind > 0 && is_in_code(old_text, old_text.size() - behind)) --behind;
  old_text.remove_suffix(behind);
  new_text.remove_suffix(behind);
  TextReplacement difference{static_cast<int>(same), static_cast<int>(old_text.size()),
                             std::u16string(new_text)};
  if (are_known) {
    const auto first = new_letters.begin() + letters_before;
    difference.letters.assign(first, first + CountLetters(new_text));
  }
  return difference;
}

std::vector<TextReplacement> FindEachDifference(std::u16string_view old_text,
                                                std::u16string_view new_text,
                                                const LetterIds& old_letters,
                                                const LetterIds& new_letters) {
  const bool are_known = !old_letters.empty() && !new_letters.empty();
  const WordsOfText was(ToLowerW(old_text), are_known ? old_letters : LetterIds());
  const WordsOfText is(ToLowerW(new_text), are_known ? new_letters : LetterIds());
  const std::vector<int> matches = MatchWords(was, is);
  std::vector<TextReplacement> differences;
  int done = 0;
  int done_here = 0;
  const auto add_up_to = [&](int end, int end_here) {
    const std::u16string_view old_part = old_text.substr(done, end - done);
    const std::u16string_view new_part = new_text.substr(done_here, end_here - done_here);
    if (!are_known) return AddDifference(done, old_part, new_part, differences);
    // Between them there may be words that were written anew.
    for (TextReplacement& each : FindEachDifference(old_part, new_part)) {
      each.index += done;
      differences.push_back(std::move(each));
    }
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

}  // namespace quorvex
