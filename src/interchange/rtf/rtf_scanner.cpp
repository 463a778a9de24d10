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

/// Some systems break lines inside words, and some right behind these with no blank.
bool EndsAtLineEnd(std::string_view word) {
  return word == "par" || word == "pard" || word == "line" || word == "tab";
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

RtfToken RtfScanner::Next() {
  const char c = Take();
  if (c == '\0') return {};
  if (c == '{') return {RtfToken::kOpen};
  if (c == '}') return {RtfToken::kClose};
  if (c != '\\') return {RtfToken::kCharacter, ByteToWide(static_cast<unsigned char>(c))};
  if (place_ < rtf_.size() && IsLineEnd(rtf_[place_])) return {RtfToken::kWord, 0, "par"};
  return IsWordLetter(Peek()) ? ReadWord() : ReadSymbol();
}

RtfToken RtfScanner::ReadWord() {
  RtfToken token{RtfToken::kWord};
  for (; place_ < rtf_.size(); ++place_) {
    const char c = rtf_[place_];
    if (IsLineEnd(c) && !EndsAtLineEnd(token.word)) continue;
    if (IsLineEnd(c)) return token;
    if (!IsWordLetter(c)) break;
    token.word += c;
  }
  token.number = StringToInt(TakeWhile("0123456789-"));
  if (Peek() == ' ') Take();
  if (token.word == "u") return ReadUnicode(token.number);
  if (token.word == "bin")
    place_ += std::min<std::size_t>(std::max(token.number, 0), rest().size());
  return token;
}

/// What follows stands in for the character where readers know no Unicode.
RtfToken RtfScanner::ReadUnicode(int number) {
  constexpr std::size_t kHexEscape = 4;
  if (rest().starts_with("\\'")) {
    place_ += std::min(kHexEscape, rest().size());
  } else if (Peek() != '\\' && Peek() != '{' && Peek() != '}') {
    Take();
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
