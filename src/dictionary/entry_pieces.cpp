#include "dictionary/entry_pieces.h"

#include <algorithm>

#include "core/language/language_rules.h"
#include "core/numbers/num_str.h"
#include "core/numbers/number_reader.h"
#include "core/text/chars.h"
#include "core/text/strings.h"
#include "settings/user_set.h"

namespace quorvex {

namespace {

/// Marks that stand behind words, typographic quotes among them.
constexpr std::string_view kClosingMarks = "\"')]\x92\x94\xBB\x9B";

/// A line of the metadictionary may lead to another line, at most so often in a row: one that leads
/// back to itself would never end otherwise.
constexpr int kMostSubstitutions = 50;

/// Whether two words of a phrase stay one unit, since a number goes with a name: "Exhibit 5", "1st
/// Avenue". Beside number words and money, digits are a number like any other: "5 million", "20
/// dollars".
bool IsNumbered(std::string_view word, std::string_view next) {
  const bool has_digit = std::ranges::any_of(word, IsDigitChar);
  if (has_digit == std::ranges::any_of(next, IsDigitChar)) return false;
  const std::string_view other = has_digit ? next : word;
  return other == GetLanguageRules().numbers.group_word || !IsListedWord(other);
}

/// Every word brings the blank before it along. Those at the ends of an entry would stand beside
/// it.
void TrimEnds(std::string& text) {
  std::size_t end = text.find_last_not_of(' ');
  if (end == text.npos) return;
  if (text[end] == '_' && end + 1 < text.size()) ++end;  // this one is meant
  text.resize(end + 1);
  text.erase(0, text.find_first_not_of(' '));
}

/// "twenty-five" is said like "twenty five", and goes on with the same numbers.
void SplitHyphenatedNumbers(std::string& text, const CUserSet& user) {
  const NumberSettings& numbers = user.settings.numbers;
  const auto blank = text.rfind(' ');
  const auto hyphen = text.rfind('-');
  if (hyphen == text.npos || hyphen == 0 || (blank != text.npos && hyphen < blank)) return;
  const bool are_read = numbers.use_number_rules && !numbers.ignore_written_numbers &&
                        user.settings.translation.language == kEnglish;
  if (!are_read) return;
  const bool has_letters =
      std::ranges::all_of(text, [](char c) { return c == ' ' || c == '-' || IsLetter(c); });
  if (!has_letters || user.FindEntry(SettingsList::kEntryFormat, text) >= 0) return;
  const std::string word = text.substr(blank == text.npos ? 0 : blank + 1);
  const NumberReading number = ReadNumber(word);
  const bool is_one = number.is_whole && number.amounts.size() == 1 &&
                      number.amounts[0].groups.size() == 1 && number.amounts[0].currency < 0;
  constexpr std::size_t kDigits = 2;
  if (is_one && number.amounts[0].groups[0].digits.size() == kDigits) text[hyphen] = ' ';
}

/// The last word finds its rules also behind words with marks and behind a command: "{P}(Exhibit"
/// asks for a number in digits as "Exhibit" does.
void SetLastWordApart(std::string& text, const CUserSet& user) {
  const std::size_t place = text.find_last_of(" ([\"}") + 1;  // 0 if there is none
  if (place == 0 || place == text.size() || text.find_first_of("\\_") != text.npos) return;
  const std::string last = text.substr(place);
  const char before = text[place - 1];
  if (before == '}' || !IsLetter(last[0]) || user.FindEntry(SettingsList::kEntryFormat, last) < 0) {
    return;
  }
  text.replace(place - 1, 1, before == ' ' ? "{}" : std::string{'{', before, '^', '}'});
}

/// A phrase of plain words becomes one unit for each word, so that each finds its own rules.
void SplitWords(std::string& text, const CUserSet& user) {
  const std::size_t blank = text.rfind(' ');
  if (text.size() < 2) return;
  if (blank == text.npos) return SetLastWordApart(text, user);
  const auto is_plain = [](std::string_view words) {
    return std::ranges::all_of(words, [](char c) { return c == ' ' || IsWordChar(c); });
  };
  const std::string last = text.substr(blank + 1);  // "Exhibit No."
  const bool plain_words =
      is_plain(text.substr(0, blank)) &&
      (is_plain(last) ||
       (IsLetter(last[0]) && user.FindEntry(SettingsList::kEntryFormat, last) >= 0));
  if (user.FindEntry(SettingsList::kEntryFormat, text) >= 0) return;
  if (!plain_words) return SetLastWordApart(text, user);
  const std::vector<std::string> words = SplitString(text, ' ');
  text = words.front();
  for (std::size_t i = 1; i < words.size(); ++i) {
    text += (IsNumbered(words[i - 1], words[i]) ? " " : "{}") + words[i];
  }
}

/// Dictionaries from elsewhere write a mark and, apart from it, the side on which it joins: "({^}".
/// The rules know the two as one command: "{(^}". The marks inside of numbers, as in "9:30" and
/// "6,200", join on both sides there and end nothing: "{:}{^}" becomes "{^:^}".
void FoldEnclosingMarks(std::string& text) {
  if (text.find("{^}") == std::string::npos) return;
  if (text == "{:}{^}") text = "{^:^}";
  if (text == "{,}{^}") text = "{^,^}";
  constexpr std::size_t kLength = std::string_view("({^}").size();
  for (std::size_t i = 0; i + kLength <= text.size(); ++i) {
    const std::string piece = text.substr(i, kLength);
    const std::size_t end = i + kLength;
    if (piece.ends_with("{^}") && IsOpeningMark(piece.front()) && (i == 0 || text[i - 1] == '}')) {
      text.replace(i, kLength, {'{', piece.front(), '^', '}'});
    } else if (piece.starts_with("{^}") && IsOneOf(piece.back(), kClosingMarks) &&
               (end == text.size() || text[end] == '{')) {
      text.replace(i, kLength, {'{', '^', piece.back(), '}'});
    }
  }
}

/// The place of the first "%" that no "_" makes a plain character.
std::size_t FindPlaceholder(std::string_view value) {
  for (std::size_t i = 0; i < value.size(); ++i) {
    if (value[i] == '_') {
      ++i;
    } else if (value[i] == '%') {
      return i;
    }
  }
  return std::string_view::npos;
}

bool IsInsideCommand(std::string_view value, std::size_t place) {
  const auto open = value.rfind('{', place);
  if (open == std::string_view::npos || value.substr(open, 2) != "{/") return false;
  const auto close = value.rfind('}', place);
  return close == std::string_view::npos || close < open;
}

/// Escapes text that is put into a command. There, a "/" would begin the next part, and brackets at
/// the start of a part would be a condition: the name in "{S:[MALE VOICE]}" is none.
std::string AsPlainText(std::string_view text) {
  std::string result;
  if (text.starts_with('[') && text.find(']') != std::string_view::npos) result = '_';
  for (std::size_t i = 0; i < text.size(); ++i) {
    const bool is_last = i + 1 == text.size();
    if (text[i] == '_' && !is_last) {
      result += text[i++];
    } else if (text[i] == '/' || text[i] == '_') {
      result += '_';
    }
    result += text[i];
  }
  return result;
}

/// What a word asks of the number behind it, "{#N}", has to stand right before that: the end of
/// bold letters in "{b}Exhibit{n}" comes first. `end`: of the text that a line has put in.
void LetAttributesEnd(std::string& text, std::size_t end) {
  constexpr std::string_view kWish = "{#N}", kEnd = "{n}";
  const std::string_view before = std::string_view(text).substr(0, end);
  if (!before.ends_with(kWish) || text.compare(end, kEnd.size(), kEnd) != 0) return;
  text.replace(end - kWish.size(), kWish.size() + kEnd.size(), "{n}{#N}");
}

constexpr int kPieceStep = 4;  ///< in hundredths of a second

}  // namespace

StrokeTime TimeOfNextPiece(StrokeTime time) {
  constexpr int kLatest = 96;
  if (time.hundredths < kLatest) time.hundredths += kPieceStep;
  return time;
}

bool IsTimeOfLaterPiece(StrokeTime time, StrokeTime stroke) {
  const int later = time.hundredths - stroke.hundredths;
  stroke.hundredths = time.hundredths;
  return time == stroke && later % kPieceStep == 0 && (later > 0 || TimeOfNextPiece(time) == time);
}

EntryPieces::EntryPieces(std::string text, const CUserSet& user)
    : user_(user), text_(std::move(text)) {
  TrimEnds(text_);
  FoldEnclosingMarks(text_);
  SplitHyphenatedNumbers(text_, user);
  SplitWords(text_, user);
}

std::optional<EntryPiece> EntryPieces::Next() {
  while (!IsAtEnd()) {
    const std::size_t start = place_;
    std::optional<EntryPiece> piece = Cut();
    if (!piece) continue;
    if (piece->is_conflict || !Substitute(*piece, start)) return piece;
  }
  return {};
}

/// Reads up to the next brace. Returns nothing when no text stood before it.
std::optional<EntryPiece> EntryPieces::Cut() {
  const std::size_t start = place_;
  EntryPiece piece;
  piece.is_command = in_braces_;
  while (!IsAtEnd()) {
    const char c = text_[place_++];
    if (c == '\\') {
      piece = {text_.substr(piece.is_command ? start - 1 : start), false, true};
      place_ = text_.size();
      return piece;
    }
    if (c == '_' && !IsAtEnd()) {
      if (in_braces_) piece.text += c;
      piece.text += text_[place_++];
    } else if (c == '{' && !in_braces_) {
      in_braces_ = true;
      break;
    } else if (c == '}' && in_braces_) {
      in_braces_ = false;
      break;
    } else if (c != '{' && c != '}') {
      piece.text += c;
    }
  }
  if (piece.text.empty()) return {};
  return piece;
}

bool EntryPieces::Substitute(const EntryPiece& piece, std::size_t start) {
  if (piece.is_command) --start;
  if (start >= substituted_end_) substitutions_ = 0;
  if (substitutions_ == kMostSubstitutions) return false;
  const std::string key = piece.is_command ? '{' + piece.text + '}' : piece.text;
  const int place = user_.FindEntry(SettingsList::kEntryFormat, key);
  if (place < 0) return false;
  ++substitutions_;

  const std::string& line = user_.List(SettingsList::kEntryFormat)[static_cast<std::size_t>(place)];
  std::string value(LineValue(line));
  const auto star = LineKey(line).find('*');
  const auto placeholder = FindPlaceholder(value);
  if (star != std::string_view::npos && placeholder != std::string::npos) {
    std::string matched = key.substr(std::min(star, key.size()));
    if (piece.is_command && matched.ends_with('}')) matched.pop_back();
    if (IsInsideCommand(value, placeholder)) matched = AsPlainText(matched);
    value.replace(placeholder, 1, matched);
  }
  // The piece ended at a brace. One that opens the next command is still to be read.
  std::size_t end = place_;
  if (!piece.is_command && in_braces_) --end;
  text_.replace(start, end - start, value);
  substituted_end_ = std::max(substituted_end_, end) - end + start + value.size();
  LetAttributesEnd(text_, start + value.size());
  place_ = start;
  in_braces_ = false;
  return true;
}

}  // namespace quorvex
