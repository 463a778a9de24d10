#include <algorithm>

#include "core/language/language_rules.h"
#include "core/language/word_class.h"
#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/surrogates.h"
#include "document/model/text_codes.h"
#include "document/search/search.h"
#include "document/search/search_expression.h"

namespace quorvex {
namespace {

/// A search text with wildcards, split into its parts once.
class Pattern {
 public:
  Pattern(std::u16string_view text, bool case_sensitive) : case_sensitive_(case_sensitive) {
    for (std::size_t i = 0; i < text.size(); ++i) {
      const bool escaped = text[i] == u'_' && i + 1 < text.size();
      if (escaped) ++i;
      parts_.push_back({Fold(text[i]), escaped});
    }
  }

  int size() const { return static_cast<int>(parts_.size()); }

  bool IsAny(int index) const { return !parts_[index].escaped && parts_[index].character == u'?'; }

  bool Matches(int index, char16_t c) const {
    const Part& part = parts_[index];
    if (IsAny(index)) return true;
    if (!part.escaped && part.character == u'#') return IsDigitChar(c);
    if (part.character == u' ' && c == kLockSpace) return true;
    if (part.character == u'\'' && IsApostrophe(c)) return true;
    return part.character == Fold(c);
  }

 private:
  struct Part {
    char16_t character;
    bool escaped;
  };

  char16_t Fold(char16_t c) const { return case_sensitive_ ? c : ToUpperChar(c); }

  bool case_sensitive_;
  std::vector<Part> parts_;
};

/// Whether a possessive ends with the "'s" at this index, as in "Lee's" and not in "it's".
bool IsPossessiveEnding(const CodedText& text, int index) {
  const int last = text.NextText(index);
  if (!IsApostrophe(text.At(index)) || last >= text.size()) return false;
  const int next = text.NextText(last);
  if (ToLowerChar(text.At(last)) != u's' || (next < text.size() && IsWordChar(text.At(next)))) {
    return false;
  }
  std::string word = "'s";
  for (int at = text.PreviousText(index); at >= 0 && IsWordChar(text.At(at));
       at = text.PreviousText(at)) {
    word.insert(0, WStringToStdString(std::u16string(1, text.At(at))));
  }
  return GuessWordClass(word) == kPossessive;
}

/// Whether the word before this index goes on there. Whoever looks for a name wants its possessive,
/// too, and a "’" at the end of a word may close a quotation.
bool WordGoesOnAt(const CodedText& text, int index) {
  if (index >= text.size() || !IsWordChar(text.At(index))) return false;
  const int next = text.NextText(index);
  const bool closes = text.At(index) == u'’' && (next >= text.size() || !IsWordChar(text.At(next)));
  return !closes && !IsPossessiveEnding(text, index);
}

/// Whether the word before this index goes on there. Whoever looks for a French name wants it
/// behind "d'", too.
bool GoesOnWithWord(const CodedText& text, int index) {
  int before = text.PreviousText(index);
  if (before < 0 || !IsWordChar(text.At(before))) return false;
  if (GetLanguageRules().language != kFrench || !IsApostrophe(text.At(before))) return true;
  std::u16string word;
  for (; before >= 0 && IsWordChar(text.At(before)); before = text.PreviousText(before)) {
    word.insert(0, 1, text.At(before));
  }
  return !IsElidedWord(WStringToStdString(word));
}

bool StandsAsWanted(const CodedText& text, int first, int last, const CFindObj& search) {
  if (search.word_start && GoesOnWithWord(text, first)) return false;
  return !search.word_end || !WordGoesOnAt(text, text.NextText(last));
}

/// The index of the last character of a match that begins at `index`; -1 if there is no match.
int MatchAt(const CodedText& text, int index, const Pattern& pattern, bool printable_only) {
  for (int part = 0;; ++part) {
    if (index >= text.size() || !pattern.Matches(part, text.At(index))) return -1;
    // "?" takes both units of a character that has two.
    if (pattern.IsAny(part)) index += static_cast<int>(text.CharacterAt(index).size()) - 1;
    if (part + 1 == pattern.size()) return index;
    index = printable_only ? text.SkipCodes(index + 1) : index + 1;
  }
}

bool MatchesWhole(const CodedText& text, int index, const Pattern& pattern,
                  const CFindObj& search) {
  if (search.printable_only && !text.IsTextAt(index)) return false;
  if (IsSecondHalf(text.units(), index)) return false;
  const int last = MatchAt(text, index, pattern, search.printable_only);
  return last >= 0 && StandsAsWanted(text, index, last, search);
}

int FindPlain(const CodedText& text, const CFindObj& search, int start) {
  const Pattern pattern(search.find_text, search.case_sensitive);
  for (int i = std::max(start, 0); i < text.size(); ++i) {
    if (MatchesWhole(text, i, pattern, search)) return i;
  }
  return kNotFound;
}

/// The last index at which a match may begin in a backward search. A plain search doesn't include
/// the character at the start; one that ignores codes does.
int LastPlaceBackward(const CodedText& text, const CFindObj& search, int start) {
  const int shortest = static_cast<int>(search.find_text.size());
  if (!search.printable_only) return start >= shortest ? start - 1 : start;
  while (start >= shortest && (start >= text.size() || !text.IsTextAt(start))) --start;
  return start;
}

int FindPlainBackward(const CodedText& text, const CFindObj& search, int start) {
  const int last = LastPlaceBackward(text, search, start);
  if (last >= text.size()) return kNotFound;
  const Pattern pattern(search.find_text, search.case_sensitive);
  for (int i = last; i >= 0; --i) {
    if (MatchesWhole(text, i, pattern, search) &&
        MatchAt(text, i, pattern, search.printable_only) <= last) {
      return i;
    }
  }
  return kNotFound;
}

int FindExpression(const CodedText& text, CFindObj& search, int start) {
  if (search.failed) return kNotFound;
  if (!search.expression || search.expression->pattern() != search.find_text) {
    search.expression = SearchExpression::Compile(search.find_text);
    search.failed = search.expression == nullptr;
    if (search.failed) return kNotFound;
  }

  std::u16string printable;
  std::vector<int> places;
  std::size_t passed = 0;
  for (int i = 0; i < text.size(); ++i) {
    if (!text.IsTextAt(i)) continue;
    if (i < start) ++passed;
    printable += text.At(i);
    places.push_back(i);
  }
  SearchExpression::Match match;
  switch (search.expression->Find(printable, search.replace_template, match, passed)) {
    case SearchExpression::Outcome::kNothing:
      return kNotFound;
    case SearchExpression::Outcome::kTooHard:
      search.expression->TellTooHard();
      search.failed = true;
      return kNotFound;
    case SearchExpression::Outcome::kFound:
      break;
  }
  search.match_length = match.length;
  search.expanded_replacement = std::move(match.replacement);
  return match.start < static_cast<int>(places.size()) ? places[match.start] : text.size();
}

// Strokes -----------------------------------------------------------------------------------------

/// Whether these strokes stand in the units from this one on. With `counted_only`, units that the
/// text doesn't count are skipped.
bool StrokesMatchAt(const std::vector<ParagraphUnit>& units, std::size_t index,
                    std::string_view strokes, bool counted_only) {
  const std::size_t count = StrokeCount(strokes);
  for (std::size_t matched = 0; matched < count; ++index) {
    if (index >= units.size()) return false;
    if (counted_only && !units[index].IsCounted()) continue;
    if (units[index].keys != KeysAt(strokes, matched)) return false;
    ++matched;
  }
  return true;
}

int CountedBefore(const std::vector<ParagraphUnit>& units, std::size_t index) {
  return static_cast<int>(
      std::count_if(units.begin(), units.begin() + index,
                    [](const ParagraphUnit& unit) { return unit.IsCounted(); }));
}

int FindStrokes(const CParagraph& paragraph, const CFindObj& search, int start) {
  const std::vector<ParagraphUnit>& units = paragraph.units().all();
  const int first = paragraph.GetStrokeNumberAt(start).first;
  if (search.backward) {
    for (int stroke = std::min(first, paragraph.CountEntries() - 1); stroke >= 0; --stroke) {
      if (StrokesMatchAt(units, paragraph.FindEntryStart(stroke), search.strokes, true)) {
        return stroke;
      }
    }
    return kNotFound;
  }
  const std::size_t from = paragraph.FindEntryStart(first);
  for (const bool counted_only : {true, false}) {
    for (std::size_t i = from; i < units.size(); ++i) {
      if (counted_only && !units[i].IsCounted()) continue;
      if (StrokesMatchAt(units, i, search.strokes, counted_only)) return CountedBefore(units, i);
    }
  }
  return kNotFound;
}

}  // namespace

int FindInParagraph(const CParagraph& paragraph, CFindObj& search, int start) {
  if (search.format != CFindObj::kAnyFormat && search.format != paragraph.GetFormat()) {
    return kNotFound;
  }
  if (!search.strokes.empty()) return FindStrokes(paragraph, search, start);
  return FindInText(paragraph.text(), search, start);
}

int FindInText(const CodedText& text, CFindObj& search, int start) {
  if (search.find_text.empty()) return start;
  if (search.backward) return FindPlainBackward(text, search, start);
  if (search.regular_expression) return FindExpression(text, search, start);
  return FindPlain(text, search, start);
}

}  // namespace quorvex
