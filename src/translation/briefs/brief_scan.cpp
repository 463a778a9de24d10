#include "translation/briefs/brief_scan.h"

#include <algorithm>

#include "core/language/word_class.h"
#include "core/language/words.h"
#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "document/eng_doc.h"
#include "settings/user_set.h"
#include "translation/entries/tran_entry.h"

namespace quorvex {

namespace {

constexpr int kLongestPhrase = 8;
/// Existing briefs are recalled for phrases that are so many words longer than new ones may be.
constexpr int kMoreWordsLookedUp = 4;

/// Moves back over characters that pass the test, and returns them.
template <typename Test>
std::string TakeBackward(CDocHandle& at, Test test) {
  const CodedText& text = at.GetParagraph().text();
  std::string taken;
  for (int i = text.PreviousText(at.index()); i != -1 && test(text.At(i));
       i = text.PreviousText(i)) {
    taken += static_cast<char>(WideToByte(text.At(i)));
    at.SetCharIndex(i);
  }
  std::ranges::reverse(taken);
  return taken;
}

/// Moves behind the last word that another one follows: it can't change any more. False when there
/// is none.
bool MoveBehindCompleteWord(CDocHandle& at) {
  std::string separator;
  at.MoveToParagraphEnd();
  ReadWordBefore(at, separator);
  TakeBackward(at, [](char16_t c) { return !IsWordChar(c); });
  if (!at.IsAtParagraphTextStart()) return true;
  CParagraph* const previous = at.GetParagraph().Previous();
  if (!previous || previous->IsPrintCommand()) return false;
  at.MoveTo(*previous, previous->GetTextLength());
  TakeBackward(at, [](char16_t c) { return !IsWordChar(c); });
  return !at.IsAtParagraphTextStart();
}

/// Whether the word is finished: raw steno and undecided conflicts are no words yet.
bool IsSettled(const CDocHandle& word) {
  const int type = word.GetTextType();
  return type != kUntranslated && type != kConflict;
}

/// Whether the word data knows this as something other than a name or a noun. Such words have short
/// outlines anyway and get no new brief.
bool IsSmallWord(const std::string& word) {
  const int word_class = LookupWordClass(word);
  const bool is_noun =
      word_class == kProperNoun || (word_class < kStatementEdge && word_class & kNoun);
  return word_class != kUnknownClass && !is_noun && word.find('-') == std::string::npos;
}

/// Whether a word was spelled out: "S-m-i-t-h".
bool IsSpelledOut(std::string_view word) {
  for (std::size_t i = 1; i + 4 < word.size(); ++i) {
    if (word[i] == '-' && word[i + 2] == '-' && word[i + 4] == '-') return true;
  }
  return false;
}

}  // namespace

std::string ReadWordBefore(CDocHandle& at, std::string& separator) {
  separator = TakeBackward(at, [](char16_t c) { return !IsWordChar(c) && c != u'.'; });
  std::string word = TakeBackward(at, [](char16_t c) { return c > u' '; });
  const bool joins_words = word.find(',') != std::string::npos && !HasDigit(word);
  if (joins_words || word.find_first_of("/();:[]\\\"") != std::string::npos) return {};
  return word;
}

BriefScan::BriefScan(const CUserSet& user) : user_(user) {
  for (const std::string& word : user.List(SettingsList::kABCommon)) {
    ineligible_.insert(ToUpperCase(word));
  }
}

int BriefScan::GetMostWords() const {
  return std::clamp(user_.settings.translation.brief_max_words, 0, kLongestPhrase);
}

std::vector<WrittenPhrase> BriefScan::CheckAutoBrief(const CDocHandle& end) {
  CDocHandle at(end);
  if (!MoveBehindCompleteWord(at) || !IsNew(at)) return {};
  const CParagraph& paragraph = at.GetParagraph();
  const int last_stroke =
      paragraph.GetStrokeNumberAt(paragraph.text().PreviousText(at.index())).end();
  const auto strokes = [&] { return last_stroke - at.GetStrokeRange().first; };

  std::string separator;
  std::string phrase = ReadWordBefore(at, separator);
  if (phrase.empty() || !IsSettled(at)) return {};
  bool known = !IsBriefable(phrase) || EndsPhrases(phrase) || IsSmallWord(phrase);
  std::vector<WrittenPhrase> phrases{{phrase, strokes(), known}};

  for (int words = 2; words <= GetMostWords() + kMoreWordsLookedUp; ++words) {
    const std::string word = ReadWordBefore(at, separator);
    if (word.empty() || !IsSettled(at)) break;
    const bool is_small = IsNonCapWord(word);
    known = known || words > GetMostWords() || (!is_small && !IsBriefable(word));
    if (separator == ", " || separator.find("  ") != std::string::npos) {
      // A phrase doesn't go on behind a comma, unless it is a date.
      known = !(user_.settings.translation.briefs_with_numbers && HasDigit(phrase));
    }
    phrase = word + (separator == "\x10" ? "{~}" : separator) + phrase;
    phrases.push_back({phrase, strokes(), known || is_small});
    known = known || EndsPhrases(word);
  }
  return phrases;
}

/// Whether this word wasn't looked at before. Words that are read again after a delete stroke were
/// not said again.
bool BriefScan::IsNew(const CDocHandle& word_end) {
  const bool was_passed =
      word_end.GetNextParagraphId() == scanned_paragraph_ && scanned_paragraph_ != 0;
  const int index = word_end.GetParagraph().text().PreviousText(word_end.index());
  if (was_passed || (word_end.GetParagraphId() == scanned_paragraph_ && index <= scanned_index_)) {
    return false;
  }
  scanned_paragraph_ = word_end.GetParagraphId();
  scanned_index_ = index;
  return true;
}

bool BriefScan::EndsPhrases(std::string_view word) const {
  return ineligible_.contains('^' + ToUpperCase(word));
}

bool BriefScan::IsBriefable(std::string_view phrase) const {
  const std::vector<std::string> words = SplitString(phrase, ' ');
  return IsBriefableWord(words.front()) &&
         std::all_of(words.begin() + 1, words.end(), [this](const std::string& word) {
           return IsBriefableWord(word) || IsNonCapWord(word);
         });
}

bool BriefScan::IsBriefableWord(std::string word) const {
  std::erase(word, '.');
  if (word.empty() || word.find('\'') != std::string::npos || IsSpelledOut(word)) return false;
  if (!user_.settings.translation.briefs_with_numbers && HasDigit(word)) return false;
  const std::string capitals = ToUpperCase(word);
  return (word == capitals && word != "I") || !ineligible_.contains(capitals);
}

}  // namespace quorvex
