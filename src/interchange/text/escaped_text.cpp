#include "interchange/text/escaped_text.h"

#include <algorithm>

#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "document/model/print_command.h"

namespace quorvex {
namespace {

constexpr unsigned char kSpeakerByte = 0xFE;
constexpr std::u16string_view kParagraphEnd = u"\\E";

void ReplaceEscapes(std::u16string& line) {
  static constexpr std::pair<std::u16string_view, std::u16string_view> kCharacters[] = {
      {u"\\M", u"¶"},  {u"\\'a", u"á"}, {u"\\'e", u"é"}, {u"\\'i", u"í"}, {u"\\'o", u"ó"},
      {u"\\'u", u"ú"}, {u"\\^a", u"â"}, {u"\\^e", u"ê"}, {u"\\^i", u"î"}, {u"\\^o", u"ô"},
      {u"\\^u", u"û"}, {u"\\`a", u"à"}, {u"\\`e", u"è"}, {u"\\n", u"ñ"},  {u"\\N", u"Ñ"},
      {u"\\c", u"ç"},  {u"\\$", u"¢"},  {u"\\L", u"£"},  {u"\\o", u"°"},  {u"\\?", u"¿"},
      {u"\\d", u"÷"},  {u"\\2", u"½"},  {u"\\4", u"¼"},  {u"\\3", u"™"}};
  for (const auto& [escape, character] : kCharacters) ReplaceAllW(line, escape, character);
  std::replace(line.begin(), line.end(), u'^', kLockSpace);
  ReplaceAllW(line, std::u16string(1, ByteToWide(kSpeakerByte)), u"\\S");
}

/// Sets what the letter stands for, if anything. False behind the last letter.
bool SetAttribute(FontEntry& font, char16_t letter) {
  constexpr std::int32_t kNormalWeight = 400;
  static constexpr std::pair<char16_t, std::uint32_t> kColors[] = {
      {u'B', 0xFF0000}, {u'C', 0xFFFF00}, {u'G', 0x00FF00}, {u'M', 0xFF00FF},
      {u'R', 0x0000FF}, {u'W', 0xFFFFFF}, {u'Y', 0x00FFFF}};
  for (const auto& [name, color] : kColors) {
    if (letter == name) font.color = color;
  }
  if (letter == u'F') font.weight = kNormalWeight;
  if (letter == u'I') font.italic = 1;
  if (letter == u'U') font.underline = 1;
  return letter != u'\\' && letter != u' ';
}

void BeginText(ImportedTranscript& into) {
  into.DropLastIfEmpty();
  into.BeginParagraph(kQuestionContinuation);
}

void AddScriptCommand(std::u16string_view text, ImportedTranscript& into) {
  into.DropLastIfEmpty();
  into.AddPrintCommand(kScriptCommand, 0, text);
  into.BeginParagraph(kQuestionContinuation);
}

/// Carries out the command that the line begins with, such as "\S" for a speaker. Takes the command
/// and its arguments off the line, which leaves the words to be written.
void ReadCommand(std::u16string& line, ImportedTranscript& into) {
  line.erase(0, 1);
  const char16_t letter = ToUpperChar(line[0]);
  if (letter == u'S') {
    ReplaceAllW(line, kParagraphEnd, u"");
    line.erase(0, line.find_first_not_of(u' ', 1));
    AddScriptCommand(u"S|" + std::exchange(line, {}), into);
  } else if (letter == u'B' || letter == u'P' || letter == u'W') {
    AddScriptCommand(letter == u'W' ? u"W|Ding" : u"B", into);
    line.clear();
  } else if (letter == u'A') {
    FontEntry font = into.header().fonts.empty() ? FontEntry() : into.header().fonts.front();
    std::size_t end = 1;
    while (end < line.size() && SetAttribute(font, ToUpperChar(line[end]))) ++end;
    line.erase(0, line.find_first_not_of(u"\\ ", end));
    BeginText(into);
    into.SetFont(font);
  } else {
    if (letter == u'E') line.erase(0, 1);
    BeginText(into);
  }
}

void AddWords(std::u16string_view words, ImportedTranscript& into) {
  words.remove_prefix(std::min(words.find_first_not_of(u' '), words.size()));
  if (words.empty()) return;
  if (into.HasText()) into.AddText(u" ");
  into.AddText(words);
}

}  // namespace

bool BeginsWithEscape(std::u16string_view line) {
  return line.starts_with(u'\\') || line.starts_with(ByteToWide(kSpeakerByte));
}

void ReadEscapedLine(std::u16string line, ImportedTranscript& into) {
  ReplaceEscapes(line);
  if (line.ends_with(u'.')) line += kParagraphEnd;
  if (into.paragraphs().empty()) BeginText(into);
  if (line.starts_with(u'\\')) ReadCommand(line, into);
  std::u16string_view rest = line;
  for (std::size_t end; (end = rest.find(kParagraphEnd)) != std::u16string_view::npos;) {
    AddWords(rest.substr(0, end), into);
    rest.remove_prefix(end + kParagraphEnd.size());
    BeginText(into);
  }
  AddWords(rest, into);
}

}  // namespace quorvex
