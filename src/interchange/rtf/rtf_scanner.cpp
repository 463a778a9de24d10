#include "interchange/rtf/rtf_scanner.h"

#include <algorithm>
#include <utility>

#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "document/model/text_codes.h"
#include "interchange/foreign_text.h"

namespace quorvex {
namespace {

bool IsWordLetter(char c) { return c >= 'a' && c <= 'z'; }
bool IsLineEnd(char c) { return c == '\r' || c == '\n'; }

constexpr std::string_view kLetters = "abcdefghijklmnopqrstuvwxyz";
constexpr std::string_view kAllLetters = "abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ";
constexpr std::string_view kDigits = "0123456789";

/// Control words that a line end may cut: first those that a number follows, then the others. Both
/// lists are sorted, for binary searches.
constexpr std::string_view kMeasures[] = {
    "ansicpg", "cxe", "cxrev",    "cxt",   "deff",  "f",      "fcharset", "fi",
    "fs",      "li",  "margl",    "margr", "margt", "paperh", "paperw",   "pgnstarts",
    "ri",      "s",   "sbasedon", "sl",    "snext", "tx"};
constexpr std::string_view kWords[] = {"ansi",         "author",     "b",         "bullet",
                                       "cell",         "colortbl",   "cxa",       "cxaidata",
                                       "cxc",          "cxcomment",  "cxconcat",  "cxconf",
                                       "cxcsi",        "cxdict",     "cxdouble",  "cxds",
                                       "cxdstroke",    "cxfc",       "cxfing",    "cxfl",
                                       "cxinc",        "cxkeys",     "cxlinenum", "cxnoend",
                                       "cxnumflag",    "cxp",        "cxpagenum", "cxs",
                                       "cxsingle",     "cxstit",     "cxsystem",  "cxtbreak",
                                       "cxtranscript", "cxun",       "emdash",    "endash",
                                       "fonttbl",      "footer",     "header",    "i",
                                       "info",         "ldblquote",  "line",      "lquote",
                                       "nosupersub",   "page",       "pagebb",    "par",
                                       "pard",         "plain",      "qc",        "ql",
                                       "qr",           "rdblquote",  "row",       "rquote",
                                       "sect",         "stylesheet", "sub",       "subject",
                                       "super",        "tab",        "title",     "ul"};
static_assert(std::ranges::is_sorted(kMeasures) && std::ranges::is_sorted(kWords));

bool IsMeasure(std::string_view word) { return std::ranges::binary_search(kMeasures, word); }
bool IsKnown(std::string_view word) {
  return IsMeasure(word) || std::ranges::binary_search(kWords, word);
}

/// Whether a control word that a line end has cut goes on with these letters. Some systems break
/// their lines anywhere, even inside a word; for most a line end ends the word, and what follows is
/// text.
bool GoesOnInNextLine(std::string_view word, std::string_view letters) {
  if (letters.empty() || word == "par" || word == "pard" || word == "line" || word == "tab") {
    return false;
  }
  return IsKnown(std::string(word).append(letters)) || (word.starts_with("cx") && !IsKnown(word));
}

RtfToken Character(char16_t character, bool is_escaped = false) {
  return {RtfToken::kCharacter, character, is_escaped};
}

char16_t CharacterOfWord(std::string_view word) {
  static constexpr std::pair<std::string_view, char16_t> kCharacters[] = {
      {"tab", kTab},       {"lquote", u'‘'},  {"rquote", u'’'}, {"ldblquote", u'“'},
      {"rdblquote", u'”'}, {"emdash", u'—'},  {"endash", u'–'}, {"bullet", u'•'},
      {"emspace", u' '},   {"enspace", u' '}, {"qmspace", u' '}};
  const auto* known =
      std::ranges::find(kCharacters, word, &std::pair<std::string_view, char16_t>::first);
  return known == std::end(kCharacters) ? 0 : known->second;
}

}  // namespace

bool BeginsIgnoredGroup(std::string_view word) {
  // Entries of an index or of the contents stand a second time where they belong.
  constexpr std::string_view kWords[] = {
      "info", "title",       "subject",    "author",  "fonttbl",   "colortbl",
      "pict", "cxcsictrlln", "cxgbltable", "xe",      "rxe",       "tc",
      "tcn",  "fldinst",     "bkmkstart",  "bkmkend", "annotation"};
  return std::ranges::find(kWords, word) != std::end(kWords);
}

RtfScanner::RtfScanner(std::string_view rtf, int code_page)
    : rtf_(rtf),
      is_utf8_(code_page == RtfEncoding::kUsers && ReadAsUtf8(rtf)),
      groups_{{.code_page = code_page}},
      code_page_(code_page) {}

char RtfScanner::Peek() {
  while (place_ < rtf_.size() && static_cast<unsigned char>(rtf_[place_]) < ' ' &&
         rtf_[place_] != '\t') {
    ++place_;
  }
  return place_ < rtf_.size() ? rtf_[place_] : '\0';
}

char RtfScanner::Take() {
  const char c = Peek();
  if (c != '\0') ++place_;
  return c;
}

std::string RtfScanner::TakeWhile(std::string_view characters) {
  std::string taken;
  while (characters.find(Peek()) != std::string_view::npos) taken += Take();
  return taken;
}

std::string RtfScanner::TakeAdjacent(std::string_view characters) {
  const std::string_view taken = rest().substr(0, rest().find_first_not_of(characters));
  place_ += taken.size();
  return std::string(taken);
}

/// Takes a number, perhaps a negative one. A hyphen with no digits behind it is text.
std::string RtfScanner::TakeNumber() {
  const std::string_view digits = rest().substr(rest().starts_with('-') ? 1 : 0);
  if (digits.empty() || !IsDigitChar(digits.front())) return {};
  std::string number(rest().substr(0, rest().size() - digits.size()));
  place_ += number.size();
  return number += TakeAdjacent(kDigits);
}

RtfToken RtfScanner::Next() {
  if (second_half_ != 0) return Character(std::exchange(second_half_, 0), true);
  char c = Take();
  while (c == '\\' && rest().starts_with('-')) {  // where the word may be divided
    ++place_;
    c = Take();
  }
  if (c == '\0') return {};
  if (c == '{') {
    groups_.push_back(groups_.back());
    return {RtfToken::kOpen};
  }
  if (c == '}') {
    if (groups_.size() > 1) groups_.pop_back();
    return {RtfToken::kClose};
  }
  if (c == '\t') return Character(kTab);
  if (c != '\\') return ReadByte(static_cast<unsigned char>(c), false);
  if (place_ < rtf_.size() && IsLineEnd(rtf_[place_]))
    return {.kind = RtfToken::kWord, .word = "par"};
  return IsWordLetter(Peek()) ? ReadWord() : ReadSymbol();
}

RtfToken RtfScanner::ReadWord() {
  RtfToken token{RtfToken::kWord};
  token.word = TakeAdjacent(kLetters);
  // Newer words have capitals too, but "\tabQ" is a tab and a Q.
  if (!IsKnown(token.word)) token.word += TakeAdjacent(kAllLetters);
  std::string number = TakeNumber();
  if (number.empty() && place_ < rtf_.size() && IsLineEnd(rtf_[place_])) {
    const std::string_view next =
        rest().substr(std::min(rest().find_first_not_of("\r\n"), rest().size()));
    const std::string_view letters = next.substr(0, next.find_first_not_of(kLetters));
    const bool goes_on = GoesOnInNextLine(token.word, letters);
    if (goes_on) token.word += letters;
    if (goes_on || IsMeasure(token.word)) {
      place_ = rtf_.size() - next.size() + (goes_on ? letters.size() : 0);
      number = TakeNumber();
    }
  }
  token.has_number = !number.empty();
  token.number = StringToInt(number);
  if (rest().starts_with(' ')) ++place_;
  if (token.word == "u") return ReadUnicode(token.number);
  if (const char16_t character = CharacterOfWord(token.word)) return Character(character);
  FollowLetters(token);
  // "{\upr{caf?}{\*\ud{caf\u233?}}}" says the same twice, first for those who know no Unicode.
  if (token.word == "upr") SkipGroup();
  if (token.word == "bin") {
    place_ += std::min<std::size_t>(std::max(token.number, 0), rest().size());
  }
  return token;
}

/// Keeps in mind how the letters behind a control word are to be read.
void RtfScanner::FollowLetters(const RtfToken& token) {
  Group& group = groups_.back();
  const std::string_view word = token.word;
  const auto set_whole_file = [&](int code_page) {
    group.code_page = code_page_ = code_page;
    names_its_letters_ = true;
  };
  const auto of_font = [&](int font) {
    const auto known = code_pages_of_fonts_.find(font);
    return known == code_pages_of_fonts_.end() ? code_page_ : known->second;
  };
  if (word == "uc") {
    group.stand_ins = token.number;
  } else if (word == "ansi") {
    set_whole_file(RtfEncoding::kUsers);
  } else if (word == "mac") {
    set_whole_file(10'000);
  } else if (word == "pc" || word == "pca") {
    set_whole_file(word == "pc" ? 437 : 850);
  } else if (word == "ansicpg") {
    set_whole_file(token.number);
  } else if (word == "fonttbl") {
    group.is_font_table = true;
  } else if (word == "deff") {
    default_font_ = token.number;
  } else if (word == "f" && group.is_font_table) {
    font_ = token.number;
  } else if (word == "fcharset" && group.is_font_table) {
    const int code_page = RtfEncoding::OfCharset(token.number);
    if (code_page != RtfEncoding::kUsers) code_pages_of_fonts_[font_] = code_page;
  } else if (word == "f") {
    group.code_page = of_font(token.number);
  } else if (word == "plain") {
    group.code_page = of_font(default_font_);
  }
}

const RtfEncoding& RtfScanner::Encoding() {
  const int code_page = groups_.back().code_page;
  if (code_page != encoding_number_) {
    encoding_ = &encodings_.try_emplace(code_page, code_page).first->second;
    encoding_number_ = code_page;
  }
  return *encoding_;
}

RtfToken RtfScanner::ReadByte(unsigned char byte, bool is_escaped) {
  constexpr unsigned char kFirstHigh = 0x80;
  if (byte < kFirstHigh) return Character(byte, is_escaped);
  if (is_utf8_ && !is_escaped) return ReadUtf8(byte);
  const RtfEncoding& encoding = Encoding();
  if (!encoding.BeginsPair(byte)) return Character(encoding.Decode(byte), is_escaped);
  // Either half may be spelled with an escape.
  if (!rest().starts_with("\\'")) {
    return Character(encoding.Decode(byte, static_cast<unsigned char>(Take())), true);
  }
  place_ += 2;
  const std::string digits{Take(), Take()};
  return Character(encoding.Decode(byte, HexPairToByte(ToUpperCase(digits))), true);
}

RtfToken RtfScanner::ReadUtf8(unsigned char first) {
  const std::size_t length = first >= 0xF0 ? 4 : first >= 0xE0 ? 3 : 2;
  const std::u16string text = Utf8ToWide(rtf_.substr(place_ - 1, length));
  place_ = std::min(place_ - 1 + length, rtf_.size());
  if (text.size() > 1) second_half_ = text[1];
  return Character(text.empty() ? u' ' : text[0], true);
}

/// Makes the character of a "\u8217?". What follows the number stands in for the character where
/// readers know no Unicode, and is skipped.
RtfToken RtfScanner::ReadUnicode(int number) {
  constexpr std::size_t kHexEscape = 4;
  for (int left = groups_.back().stand_ins; left > 0; --left) {
    Peek();  // skips line ends
    if (rest().starts_with("\\'")) {
      place_ += std::min(kHexEscape, rest().size());
    } else if (const char next = Peek();
               next == '\0' || next == '\\' || next == '{' || next == '}') {
      break;
    } else {
      Take();
    }
  }
  constexpr int kSixPerEmSpace = 0x2006;
  if (number == kSixPerEmSpace) {
    // Some word processors write each of several blanks as this and a blank.
    if (rest().starts_with(' ')) ++place_;
    return Character(u' ');
  }
  return Character(static_cast<char16_t>(number), true);
}

void RtfScanner::SkipGroup() {
  if (Peek() != '{') return;
  int depth = 0;
  do {
    const char c = Take();
    if (c == '\\') Take();
    depth += (c == '{') - (c == '}');
  } while (depth > 0 && place_ < rtf_.size());
}

RtfToken RtfScanner::ReadSymbol() {
  const char symbol = Take();
  if (symbol == '*') {
    const bool is_text =
        Peek() == '\\' && rest().starts_with("\\ud") && !IsWordLetter(rest().substr(0, 4).back());
    if (!is_text) return {RtfToken::kIgnorable};
    ++place_;
    return ReadWord();
  }
  if (symbol == '~') return Character(kLockSpace);
  if (symbol == '_') return Character(u'-', true);
  if (symbol != '\'') return ReadByte(static_cast<unsigned char>(symbol), true);
  const std::string digits{Take(), Take()};
  return ReadByte(HexPairToByte(ToUpperCase(digits)), true);
}

}  // namespace quorvex
