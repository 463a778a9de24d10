#include "interchange/text/text_files.h"

#include <algorithm>

#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/nearest_letters.h"
#include "core/text/strings.h"
#include "document/model/paragraph_label.h"
#include "document/model/redaction.h"
#include "document/pages/line_numbers.h"
#include "layout/exports/markup_text.h"
#include "layout/lines/label_fields.h"
#include "writers/dictionaries/little_endian.h"

namespace quorvex {
namespace {

bool HasAllCaps(const CEngDoc& document) { return document.header().layout.all_caps_print != 0; }

/// The text that a reader can see. What is white on white paper isn't meant to be read, and becomes
/// blanks.
std::u16string ReadableText(const ExportedPart& part, PlainCharacters& plain) {
  std::u16string text;
  for (const VisibleRun& run : part.GetVisibleRuns()) {
    const std::u16string characters = plain(run.text);
    const bool is_white = part.at.GetDocument().GetFont(run.font).color == kHiddenColor;
    text += is_white ? std::u16string(characters.size(), u' ') : characters;
  }
  return text;
}

std::u16string PlainLabel(const CEngDoc& document, std::u16string_view label) {
  return PlainCharacters(HasAllCaps(document), u' ')(label);
}

std::u16string Label(const CDocHandle& at) {
  return PlainLabel(at.GetDocument(), GetLabelStart(at.GetDocument(), at.GetParagraph()));
}

/// A paragraph's first line, or all of it, with what its label has at tab stops.
std::u16string WithTabbedLabel(const CDocHandle& at, std::u16string line) {
  const CEngDoc& document = at.GetDocument();
  const int column = static_cast<int>(line.size());
  return line + PlainLabel(document, GetTabbedLabel(document, at.GetParagraph(), column));
}

std::u16string IndentedLabel(const CDocHandle& at) {
  return PlaceLabel(at.GetFormatDefinition(), Label(at));
}

/// Replaces codes such as "[14]" by the byte with that octal number. False when there are none.
bool ReplaceByteCodes(std::u16string& text) {
  constexpr std::size_t kMostDigits = 3;
  bool found = false;
  for (std::size_t at = 0; (at = text.find(u'[', at)) != std::u16string::npos; ++at) {
    const std::size_t end = text.find_first_not_of(u"01234567", at + 1);
    if (end == at + 1 || end > at + 1 + kMostDigits || text[end] != u']') continue;
    unsigned value = 0;
    for (std::size_t i = at + 1; i < end; ++i) value = value * 8 + (text[i] - u'0');
    text.replace(at, end + 1 - at, 1, ByteToWide(static_cast<unsigned char>(value)));
    found = true;
  }
  return found;
}

bool ForEachChosen(const ExportRange& range, const SpeechText& speech,
                   const std::function<void(const ExportedPart&)>& visit) {
  return ForEachParagraph(range, [&](const ExportedPart& part) {
    if (CountsOnPage(range.document(), part.paragraph()) &&
        speech.IsChosen(part.at.GetParagraphFormat())) {
      visit(part);
    }
  });
}

std::u16string ParagraphText(const ExportedPart& part) {
  PlainCharacters plain(HasAllCaps(part.at.GetDocument()), u'\t');
  return ReadableText(part, plain);
}

std::u16string LabelFor(const CDocHandle& at, const SpeechText& speech) {
  const std::u16string spoken = speech.SpokenLabel(at);
  return spoken.empty() ? IndentedLabel(at) : spoken;
}

/// A paragraph as it is spoken. Such paragraphs follow each other in one line.
std::u16string SpokenParagraph(const ExportedPart& part, const SpeechText& speech) {
  const std::u16string words = speech.SpokenText(ParagraphText(part));
  std::u16string text = u" " + WithTabbedLabel(part.at, LabelFor(part.at, speech) + words);
  const auto both_blank = [](char16_t a, char16_t b) { return a == u' ' && b == u' '; };
  text.erase(std::unique(text.begin(), text.end(), both_blank), text.end());
  return text;
}

}  // namespace

std::optional<std::string> MakePlainText(const ExportRange& range, const SpeechText& speech,
                                         std::u16string* lost_letters) {
  std::string file;
  // Text with codes is meant for a device, which takes this for the start of a paragraph.
  constexpr std::u16string_view kDeviceParagraph = u" \x18";
  bool has_codes = false;
  const bool done = ForEachChosen(range, speech, [&](const ExportedPart& part) {
    std::u16string line;
    if (speech.IsEmpty()) {
      line = has_codes ? std::u16string(kDeviceParagraph) + Label(part.at) : IndentedLabel(part.at);
      line = WithTabbedLabel(part.at, line + ParagraphText(part)) + u"\r\n";
    } else {
      line = SpokenParagraph(part, speech);
    }
    if (ReplaceByteCodes(line)) has_codes = true;
    file += ToNearestLetters(line, lost_letters);
  });
  return done ? std::optional(std::move(file)) : std::nullopt;
}

std::optional<std::string> MakeHtml(const ExportRange& range, const SpeechText& speech) {
  std::string file = "<html>\r\n<head><meta charset=\"utf-8\"/></head>\r\n<body>\r\n";
  const bool done = ForEachChosen(range, speech, [&](const ExportedPart& part) {
    const std::u16string text =
        speech.IsEmpty() ? WithTabbedLabel(part.at, IndentedLabel(part.at) + ParagraphText(part))
                         : SpokenParagraph(part, speech);
    file += "<p>" + EscapeMarkup(text) + "</p>\r\n";
  });
  return done ? std::optional(file + "</body>\r\n</html>\r\n") : std::nullopt;
}

std::optional<std::string> MakeLineFile(const ExportRange& range, const SpeechText& speech,
                                        std::u16string* lost_letters) {
  using little_endian::kLong;
  std::string file(kLong, '\0');
  std::uint32_t records = 0;
  const bool done = ForEachChosen(range, speech, [&](const ExportedPart& part) {
    PlainCharacters plain(HasAllCaps(range.document()), u' ');
    const int margin = CPghFormat(part.at.GetFormatDefinition()).GetMargin1();
    for (const ExportedPart& line : part.SplitIntoLines()) {
      const std::u16string words = ReadableText(line, plain);
      const std::string text = ToNearestLetters(
          line.IsFirst() ? WithTabbedLabel(line.at, LabelFor(line.at, speech) + words)
                         : Blanks<std::u16string>(margin) + words,
          lost_letters);
      if (text.empty()) continue;
      for (const int field : {0, GetShownMilliseconds(line.at), line.at.GetPage(),
                              GetLineNumber(line.at), static_cast<int>(text.size())}) {
        little_endian::Append(file, kLong, static_cast<std::uint32_t>(field));
      }
      file += text;
      ++records;
    }
  });
  if (!done) return std::nullopt;
  little_endian::Put(file, 0, kLong, records);
  return file.append(2 * kLong, '\0');
}

}  // namespace quorvex
