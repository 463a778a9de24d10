#include <gmock/gmock.h>

#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "document/pages/line_numbers.h"
#include "layout/exports/text_export.h"
#include "layout/scripted_transcript.h"

namespace quorvex {
namespace {

struct Citation {
  int page;
  int line;
  std::string text;

  bool operator==(const Citation&) const = default;
  friend std::ostream& operator<<(std::ostream& out, const Citation& at) {
    return out << at.page << ':' << at.line << ' ' << at.text;
  }
};

/// Reads page and line numbers from the exported text, as a lawyer does on paper: the page number
/// stands alone in the first row that has text, line numbers stand in front of their lines.
std::vector<Citation> ReadCitations(const std::string& text) {
  std::vector<Citation> citations;
  for (const std::string& page : SplitString(text, '\f')) {
    int number = 0;
    for (const std::string& row : SplitString(page, '\n')) {
      const std::string words = TrimBlanks(row.substr(0, row.find('\r')));
      if (words.empty()) continue;
      if (number == 0) {
        number = StringToInt(words);
        continue;
      }
      const std::size_t blank = words.find(' ');
      const int line = StringToInt(words);
      if (line == 0 || blank == words.npos) continue;  // a header, or an empty line
      citations.push_back({number, line, TrimBlanks(std::string_view(words).substr(blank))});
    }
  }
  return citations;
}

/// Makes the same citations by walking line by line through the document.
std::vector<Citation> WalkOver(CEngDoc& document) {
  std::vector<Citation> citations;
  CDocHandle at(document);
  do {
    if (at.IsPrintCommand() || at.IsLinelessFormat()) continue;
    std::string text = WStringToStdString(at.GetTextToLineEnd());
    if (at.IsAtParagraphTextStart() && at.GetParagraphLabel() != 0) {
      const std::string label = WStringToStdString(at.GetLabelText());
      text = label + (label.size() == 1 ? "    " : "") + text;
    }
    citations.push_back({at.GetPage(), GetLineNumber(at), TrimBlanks(text)});
  } while (at.MoveLine(true));
  return citations;
}

TEST(Citations, AreTheSameOnPaperAndInTheDocument) {
  for (const bool parliamentary : {false, true}) {
    const auto document = MakeLongTranscript(600);
    document->EditHeader().layout.military = parliamentary;
    const TextExportResult result = ExportText(*document, {});
    const std::vector<Citation> read = ReadCitations(WStringToStdString(result.text));
    ASSERT_GT(read.size(), 2000u);
    EXPECT_EQ(read.back().page, std::ssize(result.pages));
    EXPECT_THAT(read, testing::ElementsAreArray(WalkOver(*document)));

    const Citation& wanted = read[1234];
    CDocHandle at(*document);
    at.GoToPageLine(wanted.page, GetHalfLine(*document, wanted.line));
    EXPECT_THAT(wanted.text,
                testing::EndsWith(TrimBlanks(WStringToStdString(at.GetTextToLineEnd()))));
  }
}

TEST(TextExport, WritesChosenPagesOnly) {
  const auto document = MakeTranscript(
      "linesperpage = 2\n"
      "T one\n1014 2\nT two\n1005 40\nT three\nT four\n1006 0\nT five");
  const auto pages = [&](TextExport options) {
    options.style.allow_headers = 0;
    options.style.force_line_numbers = 2;
    const TextExportResult result = ExportText(*document, options);
    std::string text;
    for (const char c : WStringToStdString(result.text)) {
      if (c == '\f') text += '/';
      if (c >= 'a') text += c;
    }
    return text + std::to_string(result.pages.front().page);
  };
  EXPECT_EQ(pages({}), "one/two/three/four/five/1");
  EXPECT_EQ(pages({.pages = "2-40"}), "two/three/2");
  EXPECT_EQ(pages({.volumes = "1"}), "one/1");
  EXPECT_EQ(pages({.excerpt_only = true}), "three/four/40");
}

TEST(TextExport, TellsRomanPagesFromThoseInDigits) {
  const auto document = MakeTranscript(
      "1013 0|{r##}\nT one\n1000 0\nT two\n1013 0|{P##}\n1001 1\nT three\n1000 0\nT four");
  const auto count = [&](const char* pages) {
    return ExportText(*document, {.pages = pages}).pages.size();
  };
  EXPECT_EQ(count("i-ii"), 2u);
  EXPECT_EQ(count("2"), 1u);
  EXPECT_EQ(count("ii-1"), 2u);
}

TEST(TextExport, HidesWhatIsWhiteOnPaper) {
  const auto document =
      MakeTranscript("redactchar = 42\nfont Courier/-13\nT the [font1]white[font0] cat");
  document->EditHeader().fonts.at(1).color = 0xFFFFFF;
  const std::string text = WStringToStdString(ExportText(*document, {}).text);
  EXPECT_NE(text.find("the ***** cat"), text.npos) << text;
}

TEST(TextExport, LosesNoWordUnderATime) {
  const auto document = MakeTranscript(
      "timetype = 3\ntimemarg = 4000\nT a line that reaches the column of the times");
  const std::string text = WStringToStdString(ExportText(*document, {}).text);
  EXPECT_NE(text.find("column of the times  08:59:57:00\r\n"), text.npos) << text;
}

TEST(TextExport, GivesNoTimeToTheLinesOfAnIndex) {
  const auto document = MakeTranscript(
      "timetype = 3\ntimemarg = 0\ntimeofs = 0\n"
      "T Good day.\n1010 0|<<INDEX START>>\nT EXHIBITS\n1010 0|<<INDEX END>>\nT Yes.");
  const std::string text = WStringToStdString(ExportText(*document, {}).text);
  EXPECT_NE(text.find("09:00:00:00  1   Good day."), text.npos) << text;
  EXPECT_EQ(text.find("09:00:03:00"), text.npos) << text;
  EXPECT_NE(text.find("09:00:06:00  3   Yes."), text.npos) << text;
}

TEST(TextExport, KeepsLineNumbersBesideLongTimes) {
  const auto document =
      MakeTranscript("timetype = 3\nT a\nT b\nT c\nT d\nT e\nT f\nT g\nT h\nT i\nT j");
  for (const int margin : {0, 1440}) {
    for (const int forced : {-1, 0}) {
      document->EditHeader().layout.time_margin = margin;
      const std::string text =
          WStringToStdString(ExportText(*document, {.style = {.force_left_margin = forced}}).text);
      EXPECT_NE(text.find("09:00:24:00 10   j\r\n"), text.npos) << text;
    }
  }
}

TEST(TextExport, MarksLinesWithTheirTime) {
  const auto document = MakeTranscript("timeofs = 0\nT D\xF9 n\xF9");
  document->GetFirstParagraph().SetUnit(0, [] {
    ParagraphUnit unit;
    unit.time = {9, 30, 15, 0};
    return unit;
  }());
  const std::string text = WStringToStdString(ExportText(*document, {.time_marks = true}).text);
  EXPECT_NE(text.find("D\xF9 n\xF9"
                      "C74B\r\n"),
            text.npos)
      << text;
}

}  // namespace
}  // namespace quorvex
