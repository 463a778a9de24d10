#include <algorithm>

#include "core/text/strings.h"
#include "writers/dictionaries/stentura_dix.h"

namespace quorvex {
namespace {

constexpr std::size_t kNone = std::string::npos;

// The control bytes of a writer's text. The program has no use for the first five.
constexpr char kShiftIn = '\x0F';
constexpr char kSeparator = '\x1C';
constexpr char kFormat = '\x1D';
constexpr char kStop = '\x13';
constexpr char kEnd = '\x1A';
constexpr char kParagraph = '\x16';
constexpr char kGlue = '\x11';
constexpr char kAttach = '\x15';
constexpr std::string_view kNewLine = "\x1E";
constexpr std::string_view kAttachedHyphen = "\x15-\x0F";

/// The byte behind this place; -1 at the end of the text.
int ByteAfter(const std::string& text, std::size_t at) {
  return at + 1 < text.size() ? static_cast<unsigned char>(text[at + 1]) : -1;
}

/// Removes the code and its argument. A letter beyond ASCII is no argument, and stays.
void DropShiftIn(std::string& text, std::size_t at) {
  constexpr int kFirstNonAscii = 0x80;
  text.erase(at, ByteAfter(text, at) >= kFirstNonAscii ? 1 : 2);
}

void DropSeparator(std::string& text, std::size_t at) { text.erase(at, 2); }

void DropFormat(std::string& text, std::size_t at) {
  const int code = ByteAfter(text, at);
  std::size_t length = 1;
  if ((code >= 0x00 && code <= 0x05) || code == 0x12) length = 2;
  if (code == 0x03) length = 3;
  if (code >= 0x13 && code <= 0x16) length = 4;
  text.erase(at, length);
}

void ConvertSpeaker(std::string& text, std::size_t at) {
  if (const std::size_t colon = text.find(": ", at); colon != kNone) {
    text.replace(colon, 2, "}");
  } else if (const std::size_t bare = text.find(':', at); bare != kNone) {
    text[bare] = '}';
  } else {
    text.insert(std::min(text.find(kParagraph, at + 1), text.size()), "}");
  }
  text.replace(at, 2, "{S:");
}

void ConvertParagraph(std::string& text, std::size_t at) {
  constexpr std::string_view kCommands[] = {"{A}", "{Q}", "", "{N}", "{P}"};
  constexpr int kSpeaker = 2;
  const int kind = std::max(ByteAfter(text, at), 0);
  if (kind == kSpeaker) {
    ConvertSpeaker(text, at);
  } else if (kind < std::ssize(kCommands)) {
    text.replace(at, 2, kCommands[kind]);
  } else {
    text.erase(at, 1);
  }
}

void ConvertGlue(std::string& text, std::size_t at) {
  const std::size_t space = text.find(' ', at);
  if (space != kNone) text.insert(space, "}");
  text.replace(at, 1, space != kNone ? "{&" : "{&}");
}

/// Makes a command of the code that attaches a word to its neighbour. The word also ends at a
/// command, since braces don't nest.
void ConvertAttach(std::string& text, std::size_t at) {
  const int next = ByteAfter(text, at);
  if (text.find(kAttach, at + 1) != kNone) {
    ReplaceAll(text, {&kAttach, 1}, "{^}");
  } else if (next >= 0 && next != ' ') {
    text.insert(std::min(text.find_first_of(" {", at), text.size()), "}");
    text.replace(at, 1, "{^");
  } else {
    const std::size_t before = text.find_last_of(" }", at);
    text.replace(at, 1, "^}");
    text.insert(before == kNone ? 0 : before + 1, "{");
  }
}

}  // namespace

void CStenturaDix::ConvertWriterText(std::string& text) {
  // Codes with arguments come first: an argument may look like another code.
  constexpr struct {
    char code;
    void (*convert)(std::string&, std::size_t);
  } kCodes[] = {{kShiftIn, DropShiftIn}, {kSeparator, DropSeparator},
                {kFormat, DropFormat},   {kParagraph, ConvertParagraph},
                {kGlue, ConvertGlue},    {kAttach, ConvertAttach}};
  ReplaceAll(text, kNewLine, "{N}");
  ReplaceAll(text, kAttachedHyphen, "{-}");
  for (const auto& [code, convert] : kCodes) {
    for (std::size_t at; (at = text.find(code)) != kNone;) convert(text, at);
  }
  std::erase_if(text, [](char byte) { return byte == kStop || byte == kEnd; });
  const bool is_one_mark = text.size() == 1 || (text.size() == 2 && text[1] == ' ');
  if (is_one_mark && text.find_first_of("?.,") == 0) text = {'{', text[0], '}'};
}

}  // namespace quorvex
