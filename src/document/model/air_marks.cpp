#include "document/model/air_marks.h"

#include <algorithm>
#include <iterator>
#include <optional>
#include <utility>

#include "core/text/chars.h"
#include "core/text/strings.h"
#include "document/model/text_codes.h"

namespace quorvex {

namespace {

bool BelongsToWord(char16_t character) {
  return IsLetter(character) || IsDigitChar(character) || IsApostrophe(character) ||
         character == u'-';
}

/// Whether both stand in the same word. Two dashes separate words.
bool AreOfOneWord(char16_t character, char16_t next) {
  return BelongsToWord(character) && BelongsToWord(next) && !(character == u'-' && next == u'-');
}

/// Cuts text into words; what stands between them is cut into single characters. With `by_marks`, a
/// word also ends where the marks change: there somebody has typed something in front of it.
template <typename Letters>
std::vector<Letters> CutIntoWords(const Letters& text, bool by_marks = false) {
  std::vector<Letters> words;
  for (const auto& letter : text) {
    const auto* const before = words.empty() ? nullptr : &words.back().back();
    const bool goes_on = before && AreOfOneWord(before->character, letter.character) &&
                         !(by_marks && before->mark != letter.mark);
    if (!goes_on) words.emplace_back();
    words.back().push_back(letter);
  }
  return words;
}

template <typename Letters>
bool IsWord(const Letters& text) {
  return std::ranges::any_of(text, [](const auto& letter) {
    return IsLetter(letter.character) || IsDigitChar(letter.character);
  });
}

/// Of the marks of some text, the one that gives the least away.
template <typename Letters>
AirMark LeastOf(const Letters& text, AirMark least = AirMark::kOnAir) {
  for (const auto& letter : text) {
    if (least != AirMark::kOffAir && letter.mark != AirMark::kOnAir) least = letter.mark;
  }
  return least;
}

/// The words that somebody has taken away, as far as others haven't taken their places yet.
template <typename Letters>
class FreePlaces {
 public:
  explicit FreePlaces(std::vector<Letters> words) : words_(std::move(words)) {
    // A full stop hides no other, and words would stick together without it.
    std::erase_if(words_, [](const Letters& word) {
      return !IsWord(word) && LeastOf(word) == AirMark::kOffAir;
    });
  }

  /// The mark of a word that is only there again, wherever it stands now.
  std::optional<AirMark> TakeOwn(const Letters& word) {
    const auto own = std::ranges::find(words_, Read(word), Read);
    if (own == words_.end()) return {};
    const AirMark mark = LeastOf(*own);
    words_.erase(own);
    return mark;
  }

  /// The mark for a word that replaces one of them. If some were hidden, nobody can tell which it
  /// is, so these go last.
  std::optional<AirMark> TakeAny(const Letters& word) {
    auto free = words_.end();
    AirMark least = AirMark::kOnAir;
    for (auto at = words_.begin(); at != words_.end(); ++at) {
      if (IsWord(*at) != IsWord(word)) continue;
      if (free == words_.end() || LeastOf(*free) == AirMark::kOffAir) free = at;
      least = LeastOf(*at, least);
    }
    if (free == words_.end()) return {};
    words_.erase(free);
    return least;
  }

 private:
  static std::u16string Read(const Letters& word) {
    std::u16string text;
    for (const auto& letter : word) text += letter.character;
    return ToLowerW(text);
  }

  std::vector<Letters> words_;
};

}  // namespace

AirMarks::AirMarks(std::u16string_view lengths, std::u16string_view text)
    : marks_(text.size(), AirMark::kOffAir) {
  if (lengths.empty()) return;
  std::size_t at = 0;
  AirMark mark = AirMark::kOnAirBefore;
  for (const std::u16string& length : SplitString(lengths, u' ')) {
    for (int left = WStringToInt(length); left > 0 && at < text.size(); ++at) {
      marks_[at] = mark;
      if (IsText(text[at])) --left;
    }
    mark = mark == AirMark::kOffAir ? AirMark::kOnAirBefore : AirMark::kOffAir;
  }
  was_begun_ = true;
  if (Describe(text) != lengths) *this = AirMarks({}, text);
}

std::u16string AirMarks::Describe(std::u16string_view text) const {
  if (!IsKnown()) return {};
  std::u16string lengths;
  int length = 0;
  bool is_on = true;
  for (std::size_t i = 0; i < text.size(); ++i) {
    if (!IsText(text[i])) continue;
    if (IsKnownAt(static_cast<int>(i)) != is_on) {
      lengths += IntToWideText(std::exchange(length, 0)) + u' ';
      is_on = !is_on;
    }
    ++length;
  }
  return lengths + IntToWideText(length);
}

void AirMarks::EndLines(int from, int end) {
  for (int i = from; i < std::min(end, static_cast<int>(marks_.size())); ++i) {
    AirMark& mark = marks_[static_cast<std::size_t>(i)];
    if (mark == AirMark::kOnAir) mark = AirMark::kOnAirBefore;
  }
  was_begun_ |= has_begun_;
  has_begun_ = std::ranges::find(marks_, AirMark::kOnAir) != marks_.end();
}

void AirMarks::Replace(int index, int erased, std::u16string_view inserted, AirMark mark) {
  const bool has_text = std::ranges::any_of(inserted, IsText);
  if (has_text) begun_before_ = {has_begun_, was_begun_};
  if (!has_text) mark = AirMark::kUnknown;
  const auto at = static_cast<std::size_t>(index);
  if (at >= marks_.size()) {
    if (mark == AirMark::kUnknown) return;
    marks_.resize(at, AirMark::kUnknown);
  }
  const auto from = marks_.begin() + index;
  const auto rest = marks_.end() - from;
  marks_.insert(marks_.erase(from, from + std::min<std::ptrdiff_t>(erased, rest)), inserted.size(),
                mark);
  has_begun_ |= mark == AirMark::kOnAir;
  was_begun_ |= mark == AirMark::kOnAirBefore;
}

void AirMarks::ReplaceLive(const CodedText& text, int index, int erased,
                           std::u16string_view inserted, AirMark mark) {
  const int before = text.PreviousText(index);
  const bool ends_text = std::ranges::none_of(
      inserted, [](char16_t c) { return IsLetter(c) || IsDigitChar(c) || c > 0xFF; });
  const bool goes_on = before != -1 && !inserted.empty() && BelongsToWord(text.At(before)) &&
                       BelongsToWord(inserted.front());
  if (before != -1 && ends_text && At(before) != AirMark::kUnknown) {
    mark = std::min(At(before), AirMark::kOnAir);
  }
  if (goes_on && At(before) == AirMark::kOffAir) mark = AirMark::kOffAir;
  if (index <= edit_.end) EndEdit();
  Replace(index, erased, inserted, mark);
}

void AirMarks::ReplaceEdited(const CodedText& text, int index, int erased,
                             std::u16string_view inserted, AirMark mark, bool among_hidden) {
  if (mark == AirMark::kUnknown && marks_.empty()) return;
  const int size = static_cast<int>(inserted.size());
  const int end = index + erased;
  const bool changes_text = text.SkipCodes(index) < end || std::ranges::any_of(inserted, IsText);
  if (!changes_text) {
    MoveEdit(index, erased, size);
    return Replace(index, erased, inserted, mark);
  }
  // Codes between two letters don't keep the changes there apart.
  const auto place = [&text](int at) { return text.BackOverCodes(at); };
  const bool is_known = edit_.start != -1 && edit_.mark == mark;
  const bool goes_on =
      is_known && place(edit_.start) <= place(index) && place(end) <= place(edit_.end);
  const bool grows =
      is_known && place(index) <= place(edit_.start) && place(edit_.end) <= place(end);
  if (goes_on) {
    edit_.start = std::min(edit_.start, index);
    edit_.end = std::max(edit_.end, end);
  } else {
    Letters old = Read(text, index, grows ? edit_.start : end);
    if (grows) {
      old.insert(old.end(), edit_.old.begin(), edit_.old.end());
      std::ranges::copy(Read(text, edit_.end, end), std::back_inserter(old));
    }
    edit_ = {index, end, std::move(old), mark};
  }
  edit_.end += size - erased;
  Replace(index, erased, inserted, mark);
  if (std::ranges::any_of(inserted, IsText)) BeginAsBefore();
  if (!inserted.empty()) edit_.mark_for_more = among_hidden ? AirMark::kOffAir : mark;
  CodedText changed(text);
  changed.Replace(index, erased, inserted);
  if (edit_.moves_words) {
    MarkNewWords(changed, edit_.start, edit_.end);
  } else if (size > 0) {
    MarkNewWords(changed, index, index + size);
  }
}

void AirMarks::BeginMoves(const CodedText& text, int from, int to, AirMark mark) {
  edit_ = {from, to, Read(text, from, to), mark, mark, true};
}

void AirMarks::Take(const AirMarks& from, int index, int count, int to) {
  if (to < edit_.end) EndEdit();
  if ((from.marks_.empty() && marks_.empty()) || count <= 0) return;
  marks_.resize(std::max(marks_.size(), static_cast<std::size_t>(to + count)));
  for (int i = 0; i < count; ++i) {
    const AirMark mark = from.At(index + i);
    marks_[static_cast<std::size_t>(to + i)] = mark;
    has_begun_ |= mark == AirMark::kOnAir;
    was_begun_ |= mark == AirMark::kOnAirBefore;
  }
}

void AirMarks::Cut(int length) {
  marks_.resize(std::min(marks_.size(), static_cast<std::size_t>(length)));
}

void AirMarks::PassOn(const CodedText& text, int old, int old_end, int by, int by_end,
                      AirMark mark) {
  const bool is_known = mark != AirMark::kUnknown || !marks_.empty();
  if (!is_known || text.SkipCodes(old) >= old_end || text.SkipCodes(by) >= by_end) return;
  const int start = std::min(old, by);
  const int end = std::max(old_end, by_end);
  if (edit_.moves_words && edit_.start <= start && end <= edit_.end) return;
  const Letters replaced = Read(text, old, old_end);
  const AirMark least = LeastOf(replaced, mark);
  // The new words are judged as they will stand there once the old ones are gone.
  const int length = old_end - old;
  const int back = old < by ? length : 0;
  CodedText left(text);
  left.Replace(old, length, {});
  AirMarks marks(*this);
  marks.Replace(old, length, {}, mark);
  marks.edit_ = {by - back, by_end - back, replaced, mark, least};
  marks.MarkNewWords(left, by - back, by_end - back);
  BeginAsBefore();
  Take(marks, by - back, by_end - by, by);
  edit_ = {start, end, replaced, mark, least};
}

void AirMarks::MoveEdit(int index, int erased, int inserted) {
  if (index >= edit_.end) return;
  if (index + erased > edit_.end || (index < edit_.start && index + erased > edit_.start)) {
    return EndEdit();
  }
  if (index < edit_.start) edit_.start += inserted - erased;
  edit_.end += inserted - erased;
}

AirMarks::Letters AirMarks::Read(const CodedText& text, int from, int to) const {
  Letters letters;
  for (int i = std::max(from, 0); i < std::min(to, text.size()); ++i) {
    if (text.IsTextAt(i)) letters.push_back({i, text.At(i), At(i)});
  }
  return letters;
}

void AirMarks::Give(const Letters& word, AirMark mark) {
  for (const Letter& letter : word) marks_[static_cast<std::size_t>(letter.index)] = mark;
  has_begun_ |= mark == AirMark::kOnAir;
  was_begun_ |= mark == AirMark::kOnAirBefore;
}

void AirMarks::MarkNewWords(const CodedText& text, int from, int to) {
  marks_.resize(std::max(marks_.size(), static_cast<std::size_t>(edit_.end)));
  const auto is_new = [=](const Letter& letter) {
    return letter.index >= from && letter.index < to;
  };
  const int before = text.PreviousText(edit_.start);
  const int behind = text.SkipCodes(edit_.end);
  Letters now = Read(text, edit_.start, edit_.end);
  Letter last{before, text.At(before), At(before)};
  for (Letter& letter : now) {
    const bool goes_on = is_new(letter) && AreOfOneWord(last.character, letter.character);
    if (goes_on) letter.mark = last.mark;
    last = letter;
  }
  std::vector<Letters> words = CutIntoWords(now, true);
  std::vector<Letters> replaced = CutIntoWords(edit_.old);

  // Letters that join a word which still stands are a part of that.
  const auto joins_before = [&](const std::vector<Letters>& some) {
    return !some.empty() && AreOfOneWord(text.At(before), some.front().front().character);
  };
  const auto joins_behind = [&](const std::vector<Letters>& some) {
    return !some.empty() && AreOfOneWord(some.back().back().character, text.At(behind));
  };
  const bool has_lost_its_start = joins_behind(replaced);
  if (joins_before(replaced)) replaced.erase(replaced.begin());
  if (joins_behind(replaced)) replaced.pop_back();
  if (joins_before(words)) {
    Give(words.front(), At(before));
    words.erase(words.begin());
  }
  if (has_lost_its_start && joins_behind(words)) {
    Give(words.back(), At(behind));
    words.pop_back();
  }

  // Words that stood here before have their places already. Behind one that has none, such as a
  // remark, there is no more to replace.
  FreePlaces places(std::move(replaced));
  std::vector<Letters> changed;
  int remark = text.size();
  for (const Letters& word : words) {
    const bool is_beside =
        word.front().index <= text.SkipCodes(to) && word.back().index >= text.PreviousText(from);
    if (is_beside) {
      changed.push_back(word);
    } else if (!places.TakeOwn(word)) {
      const bool has_place = LeastOf(word) != edit_.mark_for_more && places.TakeAny(word);
      const bool is_remark = !has_place && IsWord(word) && edit_.mark == AirMark::kOffAir;
      if (is_remark) remark = std::min(remark, word.front().index);
    }
  }
  std::erase_if(changed, [&](const Letters& word) {
    const std::optional<AirMark> own = places.TakeOwn(word);
    if (own) Give(word, *own);
    return own.has_value();
  });
  const auto is_begun = [&](const Letters& word) { return !is_new(word.front()); };
  std::ranges::stable_partition(changed, is_begun);
  for (const Letters& word : changed) {
    const bool goes_on_hidden = edit_.mark == AirMark::kOffAir && LeastOf(word) == edit_.mark;
    const bool may_replace = is_begun(word) ? !goes_on_hidden : word.front().index <= remark;
    const std::optional<AirMark> mark = may_replace ? places.TakeAny(word) : std::nullopt;
    Give(word, mark.value_or(edit_.mark_for_more));
  }
}

}  // namespace quorvex
