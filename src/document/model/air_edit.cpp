#include "document/model/air_edit.h"

#include <algorithm>
#include <iterator>
#include <optional>
#include <utility>

#include "core/text/chars.h"
#include "core/text/strings.h"

namespace quorvex {

namespace {

bool BelongsToWord(char16_t character) {
  return IsLetter(character) || IsDigitChar(character) || IsApostrophe(character) ||
         character == u'-';
}

/// Cuts text into words; what stands between them is cut into single characters. With `by_marks`, a
/// word also ends where the marks change: there somebody has typed something in front of it.
std::vector<MarkedLetters> CutIntoWords(const MarkedLetters& text, bool by_marks = false) {
  std::vector<MarkedLetters> words;
  for (const auto& letter : text) {
    const auto* const before = words.empty() ? nullptr : &words.back().back();
    const bool goes_on = before && AreOfOneWord(before->character, letter.character) &&
                         !(by_marks && before->mark != letter.mark);
    if (!goes_on) words.emplace_back();
    words.back().push_back(letter);
  }
  return words;
}

/// Whether it belongs to the text before it.
bool EndsText(char16_t character) {
  return std::u16string_view(u".,;:?!").find(character) != std::u16string_view::npos;
}

bool IsWord(const MarkedLetters& text) {
  return std::ranges::any_of(text, [](const auto& letter) {
    return IsLetter(letter.character) || IsDigitChar(letter.character);
  });
}

/// The words that somebody has taken away, as far as others haven't taken their places yet. He may
/// also have replaced some of the `hidden` ones that he has put there himself.
class FreePlaces {
 public:
  FreePlaces(std::vector<MarkedLetters> words, int hidden)
      : words_(std::move(words)), hidden_(hidden) {
    // A full stop hides no other, and words would stick together without it.
    std::erase_if(words_, [](const MarkedLetters& word) {
      return !IsWord(word) && LeastOf(word) == AirMark::kOffAir;
    });
  }

  /// The mark of a word that is only there again, wherever it stands now.
  std::optional<AirMark> TakeOwn(const MarkedLetters& word) {
    const auto own = std::ranges::find(words_, Read(word), Read);
    if (own == words_.end()) return {};
    const AirMark mark = LeastOf(*own);
    words_.erase(own);
    return mark;
  }

  /// For a word that stands there already. False when it replaces none of them.
  bool TakeFormer(const MarkedLetters& word) {
    if (!IsWord(word) || LeastOf(word) != AirMark::kOffAir || hidden_ == 0) {
      return TakeAny(word).has_value();
    }
    --hidden_;
    return true;
  }

  /// The mark for a word that replaces one of them. If some were hidden, nobody can tell which it
  /// is, so these go last.
  std::optional<AirMark> TakeAny(const MarkedLetters& word) {
    auto free = words_.end();
    const bool may_be_hidden = IsWord(word) && hidden_ > 0;
    AirMark least = may_be_hidden ? AirMark::kOffAir : AirMark::kOnAir;
    for (auto at = words_.begin(); at != words_.end(); ++at) {
      if (IsWord(*at) != IsWord(word)) continue;
      if (free == words_.end() || LeastOf(*free) == AirMark::kOffAir) free = at;
      least = LeastOf(*at, least);
    }
    if (free != words_.end()) {
      words_.erase(free);
    } else if (may_be_hidden) {
      --hidden_;
    } else {
      return {};
    }
    return least;
  }

 private:
  static std::u16string Read(const MarkedLetters& word) {
    std::u16string text;
    for (const auto& letter : word) text += letter.character;
    return ToLowerW(text);
  }

  std::vector<MarkedLetters> words_;
  int hidden_;
};

}  // namespace

bool AreOfOneWord(char16_t character, char16_t next) {
  return BelongsToWord(character) && BelongsToWord(next) && !(character == u'-' && next == u'-');
}

AirMark LeastOf(const MarkedLetters& text, AirMark least) {
  for (const MarkedLetter& letter : text) {
    if (least != AirMark::kOffAir && letter.mark != AirMark::kOnAir) least = letter.mark;
  }
  return least;
}

MarkedLetters ReadLetters(const CodedText& text, const std::vector<AirMark>& marks, int from,
                          int to) {
  MarkedLetters letters;
  for (int i = std::max(from, 0); i < std::min(to, text.size()); ++i) {
    if (text.IsTextAt(i)) letters.push_back({i, text.At(i), GetMarkAt(marks, i)});
  }
  return letters;
}

MarkedLetters JudgeNewWords(AirEdit& edit, const CodedText& text, const std::vector<AirMark>& marks,
                            int from, int to) {
  MarkedLetters judged;
  const auto give = [&judged](const MarkedLetters& word, AirMark mark) {
    for (const MarkedLetter& letter : word) {
      judged.push_back({letter.index, letter.character, mark});
    }
  };
  const auto is_new = [=](const MarkedLetter& letter) {
    return letter.index >= from && letter.index < to;
  };
  const int before = text.PreviousText(edit.start);
  const int behind = text.SkipCodes(edit.end);
  MarkedLetters now = ReadLetters(text, marks, edit.start, edit.end);
  MarkedLetter last{before, text.At(before), GetMarkAt(marks, before)};
  for (MarkedLetter& letter : now) {
    const bool goes_on = is_new(letter) && AreOfOneWord(last.character, letter.character);
    if (goes_on) letter.mark = last.mark;
    last = letter;
  }
  std::vector<MarkedLetters> words = CutIntoWords(now, true);
  std::vector<MarkedLetters> replaced = CutIntoWords(edit.old);

  // Letters that join a word which still stands are a part of that.
  const auto joins_before = [&](const std::vector<MarkedLetters>& some) {
    return !some.empty() && AreOfOneWord(text.At(before), some.front().front().character);
  };
  const auto joins_behind = [&](const std::vector<MarkedLetters>& some) {
    return !some.empty() && AreOfOneWord(some.back().back().character, text.At(behind));
  };
  const bool has_lost_its_start = joins_behind(replaced);
  if (joins_before(replaced)) replaced.erase(replaced.begin());
  if (joins_behind(replaced)) replaced.pop_back();
  if (joins_before(words)) {
    give(words.front(), GetMarkAt(marks, before));
    words.erase(words.begin());
  }
  if (has_lost_its_start && joins_behind(words)) {
    give(words.back(), GetMarkAt(marks, behind));
    words.pop_back();
  }

  const bool is_among_hidden =
      edit.mark == AirMark::kOnAir && edit.mark_for_more == AirMark::kOffAir;
  // Words that stood here before have their places already. Behind one that has none, such as a
  // remark, there is no more to replace.
  FreePlaces places(std::move(replaced), edit.hidden_words);
  std::vector<MarkedLetters> changed;
  int remark = text.size();
  for (const MarkedLetters& word : words) {
    const bool is_beside =
        word.front().index <= text.SkipCodes(to) && word.back().index >= text.PreviousText(from);
    if (is_beside) {
      changed.push_back(word);
    } else if (!places.TakeOwn(word)) {
      const bool may_have_place = is_among_hidden || LeastOf(word) != edit.mark_for_more;
      const bool has_place = may_have_place && places.TakeFormer(word);
      const bool is_remark = !has_place && IsWord(word) && edit.mark == AirMark::kOffAir;
      if (is_remark) remark = std::min(remark, word.front().index);
    }
  }
  std::erase_if(changed, [&](const MarkedLetters& word) {
    const std::optional<AirMark> own = places.TakeOwn(word);
    if (own) give(word, *own);
    return own.has_value();
  });
  // Punctuation is on air with the text that it ends, and behind hidden text all of it is hidden.
  const auto get_mark_for_more = [&](const MarkedLetters& word) {
    int index = word.front().index;
    auto own = judged.end();
    const auto is_open = [&] { return own == judged.end() && index >= from && index < to; };
    do {
      index = text.PreviousText(index);
      own = std::ranges::find(judged, index, &MarkedLetter::index);
    } while (index != -1 && (IsSpaceOrLockspace(text.At(index)) || is_open()));
    const AirMark mark = own == judged.end() ? GetMarkAt(marks, index) : own->mark;
    const bool is_hidden = !IsWord(word) && mark == AirMark::kOffAir;
    const bool ends_text = EndsText(word.front().character) && mark != AirMark::kUnknown;
    return is_hidden || ends_text ? mark : edit.mark_for_more;
  };
  const auto is_begun = [&](const MarkedLetters& word) { return !is_new(word.front()); };
  std::ranges::stable_partition(changed, is_begun);
  for (const MarkedLetters& word : changed) {
    const bool goes_on_hidden = edit.mark == AirMark::kOffAir && LeastOf(word) == edit.mark;
    const bool may_replace = is_begun(word) ? !goes_on_hidden : word.front().index <= remark;
    const std::optional<AirMark> mark = may_replace ? places.TakeAny(word) : std::nullopt;
    if (!mark && is_among_hidden && IsWord(word)) ++edit.hidden_words;
    give(word, mark.value_or(get_mark_for_more(word)));
  }
  return judged;
}

}  // namespace quorvex
