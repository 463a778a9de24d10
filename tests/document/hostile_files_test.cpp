#include <sys/stat.h>

#include "document/editing/insert_document.h"
#include "document/files/transcript_file.h"
#include "document/pages/pagination.h"
#include "document/transcript_fixture.h"
#include "document/xml/reading_limits.h"

namespace quorvex {
namespace {

using testing::HasSubstr;
using testing::IsEmpty;

std::string Repeat(std::string_view piece, std::size_t times) {
  std::string text;
  while (times-- > 0) text += piece;
  return text;
}

std::string Attributes(int count) {
  std::string text;
  for (int i = 0; i < count; ++i) text += " a" + std::to_string(i) + "='>'";
  return text;
}

class HostileFiles : public TranscriptFiles {
 protected:
  std::filesystem::path Write(const std::string& xml) {
    return folder.Write("hostile.qvx", std::string(kTranscriptSignature) + CompressBlock(xml));
  }
};

TEST_F(HostileFiles, WhatWouldExhaustTheComputerIsRefused) {
  const std::string cases[] = {
      "<QuorvexDoc><body>" + Repeat("<pgh/>", xml::kMaxItems + 1) + "</body></QuorvexDoc>",
      "<QuorvexDoc" + Attributes(200'000) + "/>",
      "<QuorvexDoc><!-- \" --><body" + Attributes(200'000) + "/></QuorvexDoc>",
      "<QuorvexDoc>" + Repeat("<a" + Attributes(200) + "/>", 100) + "</QuorvexDoc>",
  };
  for (const std::string& xml : cases) {
    SCOPED_TRACE(xml.substr(0, 40));
    EXPECT_EQ(registry.transcripts.Open(Write(xml)), nullptr);
    EXPECT_THAT(prompts.questions().back().text, HasSubstr("hostile.qvx: Load error"));
  }
  ASSERT_EQ(mkfifo((folder / "pipe.qvx").c_str(), 0600), 0);
  EXPECT_EQ(Open("pipe.qvx"), nullptr);

  const std::u16string quotes = StdStringToWString(Attributes(1000));
  Make("honest.qvx", quotes);
  EXPECT_EQ(TextOf(*Open("honest.qvx")), quotes) << "text is no attribute";
}

TEST_F(HostileFiles, ReadingOneInInventsNoMillionsOfStrokes) {
  const std::string paragraph =
      "<pgh strokes='2000000000'><text>a" + Repeat("<s100000000/>b", 30) + "</text></pgh>";
  const auto hostile = Write("<QuorvexDoc><body>" + Repeat(paragraph, 5) + "</body></QuorvexDoc>");
  const Lease document = Open("job.qvx");
  CDocHandle at(*document);
  InsertDocument(at, hostile);
  std::size_t strokes = 0;
  for (const ParagraphContent& copied : document->GetParagraphs()) strokes += copied.units.size();
  EXPECT_LT(strokes, 1'000'000u);
  EXPECT_EQ(document->GetLastParagraph().GetPlainText(), u"a" + std::u16string(30, u'b'));
}

TEST_F(HostileFiles, WildTimesAndPageNumbersDoNotOverflow) {
  Write(
      "<QuorvexDoc timeofs='2147483647'><body>"
      "<pgh pcommand='1' format='1001' label='2147483647'/>"
      "<pgh time='-1' elapsed='-2147483648'><text><s/>a <s/>b</text>"
      "<steno><s k='A' t='2147483647'/><s k='PW' t='5000' w='2147483647'/></steno></pgh>"
      "<pgh pcommand='1' format='1000'/><pgh elapsed='-4000'><text>b</text></pgh>"
      "</body></QuorvexDoc>");
  const Lease document = Open("hostile.qvx");
  CParagraph& wild = *document->GetFirstParagraph().Next();
  EXPECT_EQ(wild.GetTimeStamp(), ParagraphTime());
  EXPECT_EQ(wild.GetUnit(0).time, StrokeTime());
  EXPECT_EQ(CDocHandle(*document, wild, wild.GetTextLength() - 1).GetTime(),
            (ParagraphTime{{0, 0, 5, 0}, 0}));
  EXPECT_EQ(document->header().layout.timecode_offset, PageLayout().timecode_offset);
  const CDocHandle last(*document, document->GetLastParagraph());
  EXPECT_EQ(last.GetTime().elapsed, -4000) << "a word before the recording began";
  EXPECT_GT(last.GetPagePosition().page, 0);
}

TEST_F(HostileFiles, NumbersAtTheirLimitCostNoTypedWord) {
  Write(
      "<QuorvexDoc saveid='2147483647' timeedited='2147483647'><body>"
      "<pgh id='2147483647'><text>a</text></pgh><pgh id='2147483647'><text>b</text></pgh>"
      "</body></QuorvexDoc>");
  Lease document = Open("hostile.qvx");
  Type(*document, u" one");
  LogChanges(*document);
  Crash(document);
  document = Open("hostile.qvx");
  Type(*document, u" two");
  ASSERT_TRUE(registry.transcripts.Close(document));
  document = Open("hostile.qvx");
  EXPECT_EQ(TextOf(*document), u"a|b one two");
  EXPECT_GT(document->GetInfoInt(DocInfoKey::kSaveId), 0);
  EXPECT_THAT(prompts.Asked(), IsEmpty());
}

}  // namespace
}  // namespace quorvex
