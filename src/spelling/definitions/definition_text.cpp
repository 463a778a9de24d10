#include "spelling/definitions/definition_text.h"

#include <span>

#include "core/language/language_rules.h"
#include "core/text/strings.h"
#include "spelling/definitions/definition_reader.h"

namespace quorvex {
namespace {

constexpr char kLineEnd[] = "\r\n";
constexpr int kClassBits = 8;

/// The text that "@" with this character stands for, and the closing text that the next "@/" gives.
struct Code {
  char name;
  const char* text;
  const char* closer = nullptr;
};
constexpr Code kCodes[] = {{'-', kLineEnd},
                           {'N', kLineEnd},
                           {'1', "  Definition ", ":  "},
                           {'A', "(", ")"},
                           {'D', "\r\n  Related definition: "},
                           {'F', "[", "]"},
                           {'S', "Scientific name: "},
                           {'a', "\"", "\""},
                           {'e', "\"", "\""}};

/// A line that is shown for a word whose class has `value` in the bits of `mask`.
struct ClassLine {
  int mask;
  int value;
  const char* text;
};
constexpr ClassLine kFrenchLines[] = {{0x90, 0x10, "pronoun"},     {0x92, 0x02, "noun"},
                                      {0x94, 0x04, "verb"},        {0x81, 0x01, "determinant"},
                                      {0xFF, 0x83, "adverb"},      {0xFF, 0x84, "preposition"},
                                      {0xFF, 0x85, "conjunction"}, {0x88, 0x08, "adjective"},
                                      {0xA0, 0x20, "feminine"},    {0xC0, 0x40, "plural"}};
constexpr ClassLine kItalianLines[] = {{0x82, 0x02, "noun"},    {0x84, 0x04, "verb"},
                                       {0x81, 0x01, "article"}, {0x88, 0x08, "adjective"},
                                       {0x90, 0x10, "adverb"},  {0xC0, 0x40, "feminine"},
                                       {0xA0, 0x20, "plural"}};

std::string ExpandCodes(std::string_view body) {
  std::string text;
  const char* closer = "";
  for (std::size_t at = 0; at < body.size(); ++at) {
    if (body[at] != '@' || at + 1 == body.size()) {
      text += body[at];
      continue;
    }
    const char name = body[++at];
    if (name == '/') text += closer;
    for (const Code& code : kCodes) {
      if (code.name != name) continue;
      text += code.text;
      if (code.closer) closer = code.closer;
    }
  }
  return text;
}

}  // namespace

std::string FormatDefinitionEntry(std::string_view record) {
  if (record.empty()) return std::string("No definition found.") + kLineEnd;
  const std::string headword(HeadwordOf(record));
  std::string text = headword + kLineEnd + ExpandCodes(record.substr(1 + headword.size()));
  ReplaceAll(text, ",", ", ");
  ReplaceAll(text, ",  ", ", ");
  return text + kLineEnd;
}

bool ShowsClassesOnly(int language) { return language == kFrench || language == kItalian; }

std::string DescribeWordClass(int word_class, int language) {
  using Lines = std::span<const ClassLine>;
  std::string text = ": " + ByteToHex(static_cast<std::uint8_t>(word_class)) + kLineEnd;
  for (const ClassLine& line : language == kFrench ? Lines(kFrenchLines) : Lines(kItalianLines)) {
    if ((word_class & line.mask) == line.value) text += std::string(line.text) + kLineEnd;
  }
  return text;
}

std::string ClassToDigits(int word_class) {
  std::string digits;
  for (int bit = kClassBits; bit-- > 0;) {
    if (word_class >> bit & 1) digits += static_cast<char>('0' + bit);
  }
  return digits;
}

int DigitsToClass(std::string_view digits) {
  int word_class = 0;
  for (const char digit : digits) {
    if (digit >= '0' && digit < '0' + kClassBits) word_class |= 1 << (digit - '0');
  }
  return word_class;
}

bool SetWordClass(std::string& grammar_data, std::string_view word, int word_class) {
  const std::string entry = '\x80' + std::string(word) + '\x01';
  const std::size_t start = grammar_data.find(entry);
  if (start == entry.npos || start + entry.size() >= grammar_data.size()) return false;
  grammar_data[start + entry.size()] = static_cast<char>(word_class);
  return true;
}

}  // namespace quorvex
