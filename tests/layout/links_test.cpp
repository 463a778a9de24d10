#include <sstream>

#include <gmock/gmock.h>

#include "core/text/code_page.h"
#include "layout/index/link_recorder.h"
#include "layout/lay_out_page.h"
#include "layout/scripted_transcript.h"

namespace quorvex {
namespace {

/// Writes the table as "GROUP: name 3:7; other -> file 1:2", with page and line of every place.
std::string ToText(const PdfLinkTable& table) {
  std::ostringstream text;
  for (const LinkGroup& group : table.groups()) {
    text << WStringToStdString(group.name) << ':';
    for (const auto& [name, entry] : group.entries) {
      text << ' ' << WStringToStdString(name);
      if (!entry.attachment.empty()) text << " -> " << WStringToStdString(entry.attachment);
      for (const LinkArea& area : entry.areas) text << ' ' << area.page << ':' << area.line;
      text << ';';
    }
    text << '\n';
  }
  return text.str();
}

void RecordAll(CEngDoc& document, PdfLinkTable& table) {
  const LayoutOptions options = PaperOptions(document, {});
  LinkRecorder recorder(document, table);
  CDocHandle at(document);
  for (bool more = MoveTo(at, FindFirstPage(document, options)); more;) {
    const Page page = LayOutPage(at, options, FixedPitchMeasurer());
    recorder.Record(page);
    more = !page.document_end && MoveTo(at, page.next);
  }
}

TEST(Links, LeadFromIndexesToWhereEntriesAreSpokenOf) {
  const auto document = MakeTranscript(
      "linesperpage = 8\n"
      "label 1 Exhibit (A{TR:3}{P2}\n"
      "label 2 Exhibit B-1{TR:3}{P2}{TR:4}{L4}\n"
      "1011 0|EXHIBITS\n"
      "1011 0|\\* \n"
      "1011 0|*\n"
      "Q the knife\n"
      "A the photograph\n"
      "1000 0\n"
      "T I show you Exhibit B-1 and Exhibit B-12.\n"
      "T This is Exhibit (A right here.\n"
      "1012 0|C:\\Exhibits\\Map.pdf\n"
      "T On page 2 there is a map. Exhibit B-1 is gone.");
  PdfLinkTable table;
  RecordAll(*document, table);
  EXPECT_EQ(ToText(table),
            "EXHIBITS: Exhibit (A 2:2; Exhibit B-1 2:1 2:3;\n"
            "CONTENTS: Map.pdf -> C:\\Exhibits\\Map.pdf 2:3;\n");
  EXPECT_EQ(table.groups()[0].entries.at(u"Exhibit (A").target, u"the knife");
  // The link's area in points from the lower left corner. Its text begins at the third column of
  // the first line.
  const LinkArea& area = table.groups()[0].entries.at(u"Exhibit B-1").areas[0];
  EXPECT_EQ(area.left, (2160 + 11 * 144) / 20);
  EXPECT_EQ(area.right, (2160 + 22 * 144) / 20);
  EXPECT_EQ(area.top, (15840 - 1000) / 20);
  EXPECT_EQ(area.bottom, (15840 - 1260 - 50) / 20);
}

TEST(Links, LeaveOutTheFilesOfSealedText) {
  const auto document = MakeTranscript(
      "redact = 1\n1012 0|a.pdf\n1000 0\nT [redact]Exhibit 41\n1012 0|b.pdf\nT Exhibit [redact]42");
  PdfLinkTable table;
  RecordAll(*document, table);
  EXPECT_EQ(ToText(table), "CONTENTS: b.pdf -> b.pdf 1:2;\n");
}

TEST(Pictures, AreSealedWithTheTextThatTheyWerePutInFrontOf) {
  const std::pair<const char*, const char*> cases[] = {
      {"Q [redact]Is\n1016 0|[redact]a,0,0,9,0\nA Yes.", ""},  // redacted with the text above it
      {"Q Is\n1016 0|a,0,0,9,0\n1012 0|a.pdf\nA [redact]Yes.", ""},
      {"Q Is\n1016 0|a,0,0,9,0\nA Yes, [redact]sir.", "a"},
      {"T [redact]Is\n1016 0|a,0,0,9,0\n1000 0\nA [redact]Yes.", "a"},
      {"1016 0|a,0,0,9,0\nH SMITH\nA [redact]Yes.", "a"},
  };
  for (const auto& [script, on_paper] : cases) {
    SCOPED_TRACE(script);
    const auto document = MakeTranscript(std::string("redact = 1\n") + script);
    const auto list = [&](const LayoutOptions& options) {
      std::string names;
      const Page page = LayOutPage(CDocHandle(*document), options, FixedPitchMeasurer());
      for (const PagePicture& picture : page.pictures) names += picture.file;
      return names;
    };
    EXPECT_EQ(list(PaperOptions(*document, {})), on_paper);
    EXPECT_EQ(list(ScreenOptions(*document, {})), "a") << "the reporter sees what is sealed";
  }
}

TEST(Links, SurviveAnyPattern) {
  for (const char* pattern : {"(*", "*)", "[*", "*", "\\", "(?i)exhibit *", "* (*)"}) {
    SCOPED_TRACE(pattern);
    const auto document = MakeTranscript("label 1 A+{P1}\n1011 0|\nQ \nT Exhibit A+ B");
    document->GetFirstParagraph().SetText(StdStringToWString(pattern));
    PdfLinkTable table;
    RecordAll(*document, table);
    EXPECT_EQ(table.groups().size(), 1u);
  }
}

}  // namespace
}  // namespace quorvex
