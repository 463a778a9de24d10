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

/// The name ends at its colon, with or without a blank behind it.
void ConvertSpeaker(std::string& text, std::size_t at) {
  const std::size_t begin = std::min(at + 2, text.size());
  const std::size_t end = std::min(text.find_first_of({':', kParagraph}, begin), text.size());
  std::string name = text.substr(begin, end - begin);
  ReplaceAll(name, {&kGlue, 1}, "~");
  ReplaceAll(name, {&kAttach, 1}, "^");
  const std::string_view behind = std::string_view(text).substr(end);
  const std::size_t colon = behind.starts_with(": ") ? 2 : behind.starts_with(':') ? 1 : 0;
  text.replace(at, end + colon - at, "{S:" + name + "}");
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

/// Behind a letter the code is a space that keeps two words together, else the word is glued to the
/// one that was written before.
void ConvertGlue(std::string& text, std::size_t at) {
  const std::size_t end = std::min(text.find_first_of(" {", at), text.size());
  const bool begins_word = at == 0 || text[at - 1] == ' ' || text[at - 1] == '}';
  if (begins_word && end > at + 1) {
    text.insert(end, "}");
    text.replace(at, 1, "{&");
  } else {
    text.replace(at, 1, "{~}");
  }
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
  for (const char* letter : {"_", "{", "}"}) ReplaceAll(text, letter, std::string("_") + letter);
  ReplaceAll(text, kNewLine, "{N}");
  ReplaceAll(text, kAttachedHyphen, "{-}");
  for (const auto& [code, convert] : kCodes) {
    for (std::size_t at; (at = text.find(code)) != kNone;) convert(text, at);
  }
  std::erase_if(text, [](char byte) { return byte == kStop || byte == kEnd; });
  constexpr std::string_view kMarks[] = {".", ",", "?", "!", ";", ":", "-", "--", "/"};
  const std::string_view mark = std::string_view(text).substr(0, text.find_last_not_of(' ') + 1);
  const bool is_mark = std::ranges::find(kMarks, mark) != std::end(kMarks);
  if (is_mark && text.size() <= mark.size() + 1) text = "{" + std::string(mark) + "}";
}

}  // namespace quorvex
