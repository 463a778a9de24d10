#include "core/text/nearest_letters.h"

#include <iterator>

#include <unicode/normalizer2.h>
#include <unicode/uchar.h>

#include "core/text/code_page.h"
#include "core/text/surrogates.h"

namespace quorvex {
namespace {

// Characters that Unicode doesn't decompose into a letter and a mark, and the letters that are
// nearest. Captions have a note for the paragraph sign.
constexpr std::u16string_view kWhole =
    u"ŁłĐđĦħŦŧı\u2010\u2011\u2012\u2015\u2212\u2032\u02BC\u2033\u03BC\u2248\u223C\u22C5"
    u"\u2669\u266A\u266B";
constexpr std::u16string_view kNearest = u"LlDdHhTti-----''\"µ~~·¶¶¶";
static_assert(kWhole.size() == kNearest.size());

/// The letter without its accent. A character that consists of several letters is returned
/// unchanged, and so is a sign that is struck through: "≠" says the opposite of "=".
char16_t GetBaseLetter(char16_t character) {
  constexpr int kOverlay = 1;  // Unicode's class of marks that lie over the letter; 0 is a letter
  if (const std::size_t known = kWhole.find(character); known != kWhole.npos) {
    return kNearest[known];
  }
  UErrorCode error = U_ZERO_ERROR;
  const icu::Normalizer2* const normalizer = icu::Normalizer2::getNFKDInstance(error);
  icu::UnicodeString parts;
  if (!normalizer || !normalizer->getDecomposition(character, parts)) return character;
  for (std::int32_t i = 1; i < parts.length(); ++i) {
    if (u_getCombiningClass(parts[i]) <= kOverlay) return character;
  }
  return parts[0];
}

}  // namespace

std::string ToNearestLetters(std::u16string_view text, std::u16string* lost) {
  std::string nearest;
  nearest.reserve(text.size());
  for (std::size_t i = 0; i < text.size(); ++i) {
    unsigned char byte = WideToByte(text[i], 0);
    if (byte == 0 && text[i] != 0) byte = WideToByte(GetBaseLetter(text[i]), 0);
    const bool is_pair =
        IsHighSurrogate(text[i]) && i + 1 < text.size() && IsLowSurrogate(text[i + 1]);
    if (byte == 0 && text[i] != 0) {
      const std::u16string_view letter = text.substr(i, is_pair ? 2 : 1);
      if (lost && lost->find(letter) == lost->npos) *lost += letter;
      byte = '?';
    }
    nearest += static_cast<char>(byte);
    if (is_pair) ++i;
  }
  return nearest;
}

char ToNearestAscii(char16_t character) {
  constexpr std::u16string_view kMarks = u"‘’“”–—\u00A0";
  constexpr char16_t kBeyondAscii = 0x80;
  if (const std::size_t mark = kMarks.find(character); mark != kMarks.npos) {
    return "''\"\"-- "[mark];
  }
  const char16_t base = GetBaseLetter(character);
  return base >= u' ' && base < kBeyondAscii ? static_cast<char>(base) : '?';
}

std::u16string ToAlphabet(std::u16string_view capitals) {
  constexpr std::u16string_view kWholeCapitals = u"ŒÆØßẞÐÞ";
  constexpr std::u16string_view kListedAs[] = {u"OE", u"AE", u"O", u"SS", u"SS", u"D", u"TH"};
  static_assert(kWholeCapitals.size() == std::size(kListedAs));
  std::u16string listed;
  listed.reserve(capitals.size());
  for (const char16_t capital : capitals) {
    const std::size_t whole = kWholeCapitals.find(capital);
    if (whole == kWholeCapitals.npos) {
      listed += GetBaseLetter(capital);
    } else {
      listed += kListedAs[whole];
    }
  }
  return listed;
}

}  // namespace quorvex
