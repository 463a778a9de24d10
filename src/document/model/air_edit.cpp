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

/// They may have got one text in an earlier session.
bool HaveSameReaders(AirMark a, AirMark b) {
  return (a >= AirMark::kOnAir) == (b >= AirMark::kOnAir) && a.switchings == b.switchings;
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
  FreePlaces(std::vector<MarkedLetters> words, const AirEdit& edit)
      : words_(std::move(words)), hidden_(edit.hidden_words) {
    words_.insert(words_.end(), edit.free.begin(), edit.free.end());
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

  /// The same when it isn't known what the word was written for: viewers have lost nothing hidden.
  void TakeFor(const MarkedLetters& word) {
    if (LeastOf(word) == AirMark::kOffAir) {
      TakeFormer(word);
      return;
    }
    const auto place = std::ranges::find_if(words_, [&](const MarkedLetters& each) {
      return IsWord(each) == IsWord(word) && LeastOf(each) != AirMark::kOffAir;
    });
    if (place != words_.end()) words_.erase(place);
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
      least = least.After(free->front().mark.switchings);
      words_.erase(free);
    } else if (may_be_hidden) {
      --hidden_;
    } else {
      return {};
    }
    return least;
  }

  const std::vector<MarkedLetters>& words() const { return words_; }

 private:
  static std::u16string Read(const MarkedLetters& word) {
    std::u16string text;
    for (const auto& letter : word) text += letter.character;
    return ToLowerW(text);
  }

  std::vector<MarkedLetters> words_;
  int hidden_;
};

/// The words that stand in an edited stretch, of which those are judged that the edit has just put
/// or changed between two places.
class EditedWords {
 public:
  EditedWords(AirEdit& edit, const CodedText& text, const std::vector<AirMark>& marks, int from,
              int to)
      : edit_(edit),
        text_(text),
        marks_(marks),
        from_(from),
        to_(to),
        before_(text.PreviousText(edit.start)),
        behind_(text.SkipCodes(edit.end)),
        remark_(text.size()),
        words_(CutIntoWords(ReadStretch(), true)) {}

  void JudgeJoined(std::vector<MarkedLetters>& replaced);
  void LeavePlacesToFormer(FreePlaces& places);
  void LeavePlacesToAll(FreePlaces& places) const;
  bool JudgeReturned(FreePlaces& places);
  void JudgeOthers(FreePlaces& places);
  const MarkedLetters& judged() const { return judged_; }

 private:
  MarkedLetters ReadStretch() const;
  bool IsNew(int index) const { return index >= from_ && index < to_; }
  /// Whether somebody has only gone on with the word or changed it.
  bool IsBegun(const MarkedLetters& word) const { return !IsNew(word.front().index); }
  /// The words are hidden only since they stand among others.
  bool IsAmongHidden() const {
    return edit_.mark == AirMark::kOnAir && edit_.mark_for_more == AirMark::kOffAir;
  }
  bool JoinsTextBefore(const std::vector<MarkedLetters>& words) const {
    return !words.empty() && AreOfOneWord(text_.At(before_), words.front().front().character);
  }
  bool JoinsTextBehind(const std::vector<MarkedLetters>& words) const {
    return !words.empty() && AreOfOneWord(words.back().back().character, text_.At(behind_));
  }
  void Judge(const MarkedLetters& word, AirMark mark);
  AirMark GetMarkBefore(int index) const;
  AirMark GetMarkForMore(const MarkedLetters& word) const;

  AirEdit& edit_;
  const CodedText& text_;
  const std::vector<AirMark>& marks_;
  const int from_, to_;
  const int before_, behind_;         ///< the characters beside the stretch
  int remark_;                        ///< where the first word stands that has replaced none
  std::vector<MarkedLetters> words_;  ///< those that aren't judged yet
  MarkedLetters judged_;
};

/// Letters that are written behind others of their word belong to that.
MarkedLetters EditedWords::ReadStretch() const {
  MarkedLetters letters = ReadLetters(text_, marks_, edit_.start, edit_.end);
  MarkedLetter last{before_, text_.At(before_), GetMarkAt(marks_, before_)};
  for (MarkedLetter& letter : letters) {
    const bool goes_on = IsNew(letter.index) && AreOfOneWord(last.character, letter.character);
    if (goes_on) letter.mark = last.mark;
    last = letter;
  }
  return letters;
}

/// Letters that join a word which still stands beside the stretch are a part of that, also among
/// those that were replaced. But a word that only sticks to one with other readers stays its own.
void EditedWords::JudgeJoined(std::vector<MarkedLetters>& replaced) {
  const AirMark before = GetMarkAt(marks_, before_), behind = GetMarkAt(marks_, behind_);
  const bool sticks_to_start =
      JoinsTextBefore(replaced) && !HaveSameReaders(replaced.front().front().mark, before);
  const bool has_lost_its_start =
      JoinsTextBehind(replaced) && HaveSameReaders(replaced.back().back().mark, behind);
  // Behind a hyphen, a word of its own may stand in place of the second half.
  const bool is_replaced = text_.At(before_) == u'-' && !JoinsTextBefore(words_);
  if (JoinsTextBefore(replaced) && !sticks_to_start && !is_replaced) {
    replaced.erase(replaced.begin());
  }
  if (JoinsTextBehind(replaced) && has_lost_its_start) replaced.pop_back();
  if (JoinsTextBefore(words_) && !sticks_to_start) {
    Judge(words_.front(), before);
    words_.erase(words_.begin());
  }
  if (has_lost_its_start && JoinsTextBehind(words_)) {
    Judge(words_.back(), behind);
    words_.pop_back();
  }
}

/// Words that stood here before have their places already. Behind one that has none, such as a
/// remark, there is no more to replace.
void EditedWords::LeavePlacesToFormer(FreePlaces& places) {
  const int first = text_.PreviousText(from_);
  const int last = text_.SkipCodes(to_);
  const auto may_have_changed = [&](const MarkedLetters& word) {
    return word.front().index <= last && word.back().index >= first;
  };
  std::erase_if(words_, [&](const MarkedLetters& word) {
    return !may_have_changed(word) && places.TakeOwn(word);
  });
  // One that is put back as a whole has its place again, whatever was written there meanwhile.
  const bool has_returned = to_ - from_ > 1 && JudgeReturned(places);
  std::erase_if(words_, [&](const MarkedLetters& word) {
    if (may_have_changed(word)) return false;
    const bool may_have_place =
        IsAmongHidden() || !HaveSameReaders(LeastOf(word), edit_.mark_for_more);
    const bool has_place = may_have_place && places.TakeFormer(word);
    const bool is_remark = !has_place && IsWord(word) && edit_.mark == AirMark::kOffAir;
    if (is_remark) remark_ = std::min(remark_, word.front().index);
    if (is_remark && has_returned) Judge(word, edit_.mark_for_more);
    return true;
  });
}

void EditedWords::LeavePlacesToAll(FreePlaces& places) const {
  for (const MarkedLetters& word : words_) {
    if (!places.TakeOwn(word)) places.TakeFor(word);
  }
}

/// Words that somebody has only put back. Returns whether there are any.
bool EditedWords::JudgeReturned(FreePlaces& places) {
  const auto returned = std::erase_if(words_, [&](const MarkedLetters& word) {
    const std::optional<AirMark> own = places.TakeOwn(word);
    if (own) Judge(word, *own);
    return own.has_value();
  });
  return returned > 0;
}

void EditedWords::JudgeOthers(FreePlaces& places) {
  std::ranges::stable_partition(words_, [this](const auto& word) { return IsBegun(word); });
  for (const MarkedLetters& word : words_) {
    const bool goes_on_hidden = edit_.mark == AirMark::kOffAir && LeastOf(word) == edit_.mark;
    const bool may_replace = IsBegun(word) ? !goes_on_hidden : word.front().index <= remark_;
    const std::optional<AirMark> mark = may_replace ? places.TakeAny(word) : std::nullopt;
    if (!mark && IsAmongHidden() && IsWord(word)) ++edit_.hidden_words;
    Judge(word, mark.value_or(GetMarkForMore(word)));
  }
}

void EditedWords::Judge(const MarkedLetters& word, AirMark mark) {
  for (const MarkedLetter& letter : word) {
    judged_.push_back({letter.index, letter.character, mark});
  }
}

/// The mark of the text before an index, as far as that is known already.
AirMark EditedWords::GetMarkBefore(int index) const {
  while ((index = text_.PreviousText(index)) != -1) {
    if (IsSpaceOrLockspace(text_.At(index))) continue;
    const auto judged = std::ranges::find(judged_, index, &MarkedLetter::index);
    if (judged != judged_.end()) return judged->mark;
    if (!IsNew(index)) return GetMarkAt(marks_, index);
  }
  return AirMark::kUnknown;
}

/// Punctuation is on air with the text that it ends, and behind hidden text all of it is hidden.
AirMark EditedWords::GetMarkForMore(const MarkedLetters& word) const {
  if (IsWord(word)) return edit_.mark_for_more;
  const AirMark before = GetMarkBefore(word.front().index);
  const bool ends_text = EndsText(word.front().character) && before != AirMark::kUnknown;
  return ends_text || before == AirMark::kOffAir ? before : edit_.mark_for_more;
}

}  // namespace

bool AreOfOneWord(char16_t character, char16_t next) {
  return BelongsToWord(character) && BelongsToWord(next) && !(character == u'-' && next == u'-');
}

bool EndsText(char16_t character) { return IsOneOf(character, u".,;:?!"); }

AirMark LeastOf(const MarkedLetters& text, AirMark least) {
  for (const MarkedLetter& letter : text) {
    if (least != AirMark::kOffAir && letter.mark != AirMark::kOnAir) least = letter.mark;
  }
  return text.empty() ? least : least.After(text.front().mark.switchings);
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
  EditedWords words(edit, text, marks, from, to);
  std::vector<MarkedLetters> replaced = CutIntoWords(edit.old);
  words.JudgeJoined(replaced);
  FreePlaces places(std::move(replaced), edit);
  words.LeavePlacesToFormer(places);
  words.JudgeReturned(places);
  words.JudgeOthers(places);
  return words.judged();
}

std::vector<MarkedLetters> FindFreePlaces(AirEdit edit, const CodedText& text,
                                          const std::vector<AirMark>& marks) {
  EditedWords words(edit, text, marks, edit.end, edit.end);
  std::vector<MarkedLetters> replaced = CutIntoWords(edit.old);
  words.JudgeJoined(replaced);
  FreePlaces places(std::move(replaced), edit);
  words.LeavePlacesToAll(places);
  return places.words();
}

}  // namespace quorvex
