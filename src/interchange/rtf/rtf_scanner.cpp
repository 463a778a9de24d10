#include "interchange/rtf/rtf_scanner.h"

#include <algorithm>

#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "document/model/text_codes.h"

namespace quorvex {
namespace {

bool IsWordLetter(char c) { return c >= 'a' && c <= 'z'; }
bool IsLineEnd(char c) { return c == '\r' || c == '\n'; }

constexpr std::string_view kLetters = "abcdefghijklmnopqrstuvwxyz";
constexpr std::string_view kAllLetters = "abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ";
constexpr std::string_view kDigits = "0123456789-";

/// Those of transcripts that a number follows, and then the others.
constexpr std::string_view kMeasures[] = {
    "cxe",    "cxt",    "deff",      "f",  "fi", "fs",       "li", "margl", "margr", "margt",
    "paperh", "paperw", "pgnstarts", "ri", "s",  "sbasedon", "sl", "snext", "tx"};
constexpr std::string_view kWords[] = {
    "author",     "b",          "bullet",   "cell",      "colortbl", "cxa",       "cxc",
    "cxconf",     "cxdouble",   "cxds",     "cxfc",      "cxfl",     "cxlinenum", "cxp",
    "cxpagenum",  "cxs",        "cxsingle", "cxsystem",  "cxun",     "emdash",    "endash",
    "fonttbl",    "footer",     "header",   "i",         "info",     "ldblquote", "line",
    "lquote",     "nosupersub", "page",     "pagebb",    "par",      "pard",      "plain",
    "qc",         "ql",         "qr",       "rdblquote", "row",      "rquote",    "sect",
    "stylesheet", "sub",        "subject",  "super",     "tab",      "title",     "ul"};

bool IsMeasure(std::string_view word) {
  return std::ranges::find(kMeasures, word) != std::end(kMeasures);
}
bool IsKnown(std::string_view word) {
  return IsMeasure(word) || std::ranges::find(kWords, word) != std::end(kWords);
}

/// Some systems break their lines anywhere, even inside a word; for most a line end ends it, and
/// what follows is text.
bool GoesOnInNextLine(std::string_view word, std::string_view letters) {
  if (letters.empty() || word == "par" || word == "pard" || word == "line" || word == "tab") {
    return false;
  }
  return IsKnown(std::string(word).append(letters)) || (word.starts_with("cx") && !IsKnown(word));
}

RtfToken Character(char16_t character) { return {RtfToken::kCharacter, character}; }

}  // namespace

char RtfScanner::Peek() {
  while (place_ < rtf_.size() && static_cast<unsigned char>(rtf_[place_]) < ' ') ++place_;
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

RtfToken RtfScanner::Next() {
  const char c = Take();
  if (c == '\0') return {};
  if (c == '{') {
    stand_ins_.push_back(stand_ins_.back());
    return {RtfToken::kOpen};
  }
  if (c == '}') {
    if (stand_ins_.size() > 1) stand_ins_.pop_back();
    return {RtfToken::kClose};
  }
  if (c != '\\') return {RtfToken::kCharacter, ByteToWide(static_cast<unsigned char>(c))};
  if (place_ < rtf_.size() && IsLineEnd(rtf_[place_])) return {RtfToken::kWord, 0, "par"};
  return IsWordLetter(Peek()) ? ReadWord() : ReadSymbol();
}

RtfToken RtfScanner::ReadWord() {
  RtfToken token{RtfToken::kWord};
  token.word = TakeAdjacent(kLetters);
  // Newer words have capitals too, but "\tabQ" is a tab and a Q.
  if (!IsKnown(token.word)) token.word += TakeAdjacent(kAllLetters);
  std::string number = TakeAdjacent(kDigits);
  if (number.empty() && place_ < rtf_.size() && IsLineEnd(rtf_[place_])) {
    const std::string_view next =
        rest().substr(std::min(rest().find_first_not_of("\r\n"), rest().size()));
    const std::string_view letters = next.substr(0, next.find_first_not_of(kLetters));
    const bool goes_on = GoesOnInNextLine(token.word, letters);
    if (goes_on) token.word += letters;
    if (goes_on || IsMeasure(token.word)) {
      place_ = rtf_.size() - next.size() + (goes_on ? letters.size() : 0);
      number = TakeAdjacent(kDigits);
    }
  }
  token.number = StringToInt(number);
  if (rest().starts_with(' ')) ++place_;
  if (token.word == "uc") stand_ins_.back() = token.number;
  if (token.word == "u") return ReadUnicode(token.number);
  if (token.word == "bin")
    place_ += std::min<std::size_t>(std::max(token.number, 0), rest().size());
  return token;
}

/// What follows stands in for the character where readers know no Unicode.
RtfToken RtfScanner::ReadUnicode(int number) {
  constexpr std::size_t kHexEscape = 4;
  for (int left = stand_ins_.back(); left > 0; --left) {
    if (rest().starts_with("\\'")) {
      place_ += std::min(kHexEscape, rest().size());
    } else if (const char next = Peek();
               next == '\0' || next == '\\' || next == '{' || next == '}') {
      break;
    } else {
      Take();
    }
  }
  return Character(static_cast<char16_t>(number));
}

RtfToken RtfScanner::ReadSymbol() {
  const char symbol = Take();
  if (symbol == '*') return {RtfToken::kIgnorable};
  if (symbol == '~') return Character(kLockSpace);
  if (symbol == '_') return Character(u'-');
  if (symbol != '\'') return Character(ByteToWide(static_cast<unsigned char>(symbol)));
  const std::string digits{Take(), Take()};
  return Character(ByteToWide(HexPairToByte(ToUpperCase(digits))));
}

}  // namespace quorvex
