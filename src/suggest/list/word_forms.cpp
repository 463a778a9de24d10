#include "suggest/list/word_forms.h"

#include <algorithm>

#include "command_ids.h"
#include "core/language/words.h"
#include "core/numbers/num_str.h"
#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "settings/user_set.h"
#include "spelling/alternatives.h"
#include "string_ids/suggest.h"
#include "suggest/list/contraction_forms.h"
#include "suggest/list/number_forms.h"

namespace quorvex {
namespace {

constexpr std::string_view kPronouns = " I ME YOU HE SHE IT THEY WE ";
constexpr std::string_view kVerbs =
    " IS ISN'T ARE AREN'T WAS WASN'T WERE WEREN'T WILL WON'T DO DON'T DOES DOESN'T DID DIDN'T AM "
    "CAN CAN'T COULD COULDN'T WOULD WOULDN'T SHOULD SHOULDN'T ";
/// Answers behind which punctuation is probably missing.
constexpr std::string_view kAnswers = " OKAY CORRECT YES NO RIGHT YEAH ";
/// Words before which punctuation is probably missing.
constexpr std::string_view kResponses =
    " OKAY WELL UM-HMM UH CORRECT YES NO RIGHT YEAH UH-HUH WHAT WHERE HOW WHY WHEN WHO WHICH WHOM "
    "WHOSE ";

constexpr std::size_t kShortestPair = 5;  ///< the fewest letters that two words joined have

bool IsIn(std::string_view list, std::string_view word) {
  return list.find(' ' + ToUpperCase(word) + ' ') != list.npos;
}

std::string WithoutNeedlessCapital(const std::string& word) {
  return KeepsCapitalization(word) ? word : ToLowerCase(word);
}

std::string WithFirst(char (*change)(char), std::string word) {
  word.front() = change(word.front());
  return word;
}

class WordForms {
 public:
  WordForms(SuggestionList& list, const WordSituation& at, const CUserSet& user)
      : list_(list), at_(at), word_(at.word), user_(user) {}

  void Add(bool is_typed) {
    const bool is_number = IsNumberWord();
    if (is_number) {
      AddNumberForms(list_, at_.number, at_.number_at_text_start, user_);
    } else {
      AddUnhyphenated();
      AddEarlierCorrections();
      AddHyphenated();
    }
    AddRepetitions();
    if (!is_typed && at_.shares_entry && IsSmall(word_) && IsSmall(at_.next)) AddFlip();
    if (!is_number && !HasDash()) {
      AddStitched();
      AddSpellings();
    }
    AddLowerCase();
    if (!is_number) {
      AddSplits();
      AddPairForms();
    }
    AddMissingMark();
    AddContractionForms(list_, BeginsSentence() ? WithoutNeedlessCapital(word_) : word_,
                        at_.next_is_adjacent ? at_.next : "", user_.contractions());
    if (FollowsMark()) {
      list_.AddCommand(cmd::kBackspace, str::kSuggestRemovePunctuation);
      list_.AddWord(str::kSuggestChangePunctuationTo);
    }
  }

 private:
  static bool IsSmall(const std::string& word) { return word == ToLowerCase(word); }
  bool IsAllCapitals() const { return word_ == ToUpperCase(word_); }
  bool HasDash() const { return word_.find('-') != std::string::npos; }
  bool FollowsMark() const { return !at_.at_text_start && at_.gap_before != " "; }
  bool BeginsSentence() const {
    const std::string& gap = at_.gap_before;
    return at_.at_text_start || gap == ".  " || gap == "?  " || gap == ":  ";
  }
  bool IsNumberWord() const {
    const std::string small = ToLowerCase(word_);
    return small != user_.settings.numbers.group_word &&
           (IsListedWord(small) || IsListedWord(small.substr(0, small.find('-'))));
  }

  void Offer(std::string_view text, int code = SuggestionList::kWord) {
    if (!text.empty()) list_.AddWord(code, StdStringToWString(text));
  }
  void OfferCommand(int command, std::string_view result) {
    list_.AddCommand(command, 0, StdStringToWString(result));
  }

  void AddUnhyphenated() {
    if (!HasDash()) return;
    std::string text = word_;
    std::ranges::replace(text, '-', ' ');
    Offer(TrimBlanks(text));
    std::erase(text, ' ');
    if (SpellCheckWord(text)) Offer(text);
  }

  void AddEarlierCorrections() {
    std::string corrections = user_.FindValue(SettingsList::kLocalTrack, word_).value_or("");
    std::erase(corrections, '!');
    for (const std::string& correction : SplitString(corrections, ',')) Offer(correction);
  }

  void AddHyphenated() {
    if (at_.previous.empty()) return;
    if (IsListedWord(at_.previous) || user_.FindEntry(SettingsList::kPreSuf, "^-" + word_) >= 0 ||
        user_.FindEntry(SettingsList::kPreSuf, at_.previous + "-^") >= 0) {
      Offer(at_.previous + '-' + word_ + " [Shift -]", SuggestionList::kHyphen);
    }
  }

  void AddRepetitions() {
    const std::string small = ToLowerCase(word_);
    if (small == ToLowerCase(at_.next)) list_.AddCommand(cmd::kDeleteWord);
    if (small != at_.previous) return;
    list_.AddWord(str::kSuggestComma);
    list_.AddWord(str::kSuggestDash);
    list_.AddCommand(cmd::kDeleteWord);
  }

  void AddFlip() {
    OfferCommand(cmd::kWordFlip,
                 WithoutNeedlessCapital(at_.next) + ' ' + WithoutNeedlessCapital(word_));
  }

  void AddStitched() {
    constexpr std::size_t kShortest = 3;
    if (word_.size() < kShortest || !IsAllCapitals()) return;
    const bool is_small = user_.settings.edit.stitch_mode == 0;
    std::string stitched;
    for (const char letter : is_small ? ToLowerCase(word_) : word_) stitched += {letter, '-'};
    stitched.pop_back();
    Offer(stitched);
  }

  void AddSpellings() {
    constexpr std::size_t kMostSpellings = 4;
    if (SpellCheckWord(word_)) return;
    std::vector<std::string> spellings = SuggestSpellings(word_);
    spellings.resize(kMostSpellings);
    for (const std::string& spelling : spellings) Offer(spelling);
    list_.AddCommand(cmd::kCheckWord, str::kSuggestFixMisspelling);
    if (IsSmall(word_)) OfferCommand(cmd::kToggleCase, WithFirst(ToUpperChar, word_));
    if (!at_.is_hidden) Offer(word_, str::kSuggestWebSearchLead);
  }

  void AddLowerCase() {
    constexpr std::size_t kShortest = 4;
    if (BeginsSentence() || word_.size() < kShortest || !IsUpperLetter(word_.front())) return;
    const std::string small = ToLowerCase(word_);
    if (SpellCheckWord(WithFirst(ToLowerChar, word_))) {
      OfferCommand(cmd::kToggleCase, small);
    } else if (IsAllCapitals() && SpellCheckWord(small)) {
      Offer(small);
    }
  }

  void AddSplits() {
    constexpr std::size_t kShortestWord = 2;
    if (word_.size() < kShortestPair || word_.find_first_of("'-") != std::string::npos) return;
    for (std::size_t cut = kShortestWord; cut + kShortestWord <= word_.size(); ++cut) {
      const std::string first = word_.substr(0, cut);
      const std::string second = word_.substr(cut);
      if (SpellCheckWord(first) && SpellCheckWord(second)) Offer(first + ' ' + second);
    }
  }

  void AddPairForms() {
    const std::string& next = at_.next;
    if (next.empty() || word_.size() + next.size() < kShortestPair) return;
    // `false` makes the speller judge words with digits as well, which it lets pass otherwise.
    if (at_.next_is_adjacent && SpellCheckWord(word_ + next, false)) {
      Offer(word_ + next, SuggestionList::kTwoWords);
    }
    if ((IsIn(kPronouns, word_) && IsIn(kVerbs, next)) ||
        (IsIn(kPronouns, next) && IsIn(kVerbs, word_))) {
      AddFlip();
    }
  }

  void AddMissingMark() {
    if (at_.previous.empty() || FollowsMark()) return;
    if (!IsIn(kResponses, word_) && !IsIn(kAnswers, at_.previous)) return;
    list_.AddWord(str::kSuggestPunctuationInsert);
    list_.AddCommand(cmd::kNewParagraph, str::kSuggestInsertAnyPghType);
  }

  SuggestionList& list_;
  const WordSituation& at_;
  const std::string& word_;
  const CUserSet& user_;
};

}  // namespace

void AddWordForms(SuggestionList& list, const WordSituation& at, bool is_typed,
                  const CUserSet& user) {
  if (!at.word.empty()) WordForms(list, at, user).Add(is_typed);
}

}  // namespace quorvex
