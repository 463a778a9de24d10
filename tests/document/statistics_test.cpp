#include "document/job/statistics.h"

#include "document/job/edit_time.h"
#include "document/markup.h"
#include "document/pages/page_number_format.h"
#include "document/transcript_fixture.h"

namespace quorvex {
namespace {

class Statistics : public TranscriptFiles {
 protected:
  static void CountAll(CEngDoc& document) {
    ResetStatistics(document, true);
    while (IsCountingStatistics(document)) UpdateStatisticsStep(document, true);
  }
};

TEST_F(Statistics, CountsWordsAndTranslations) {
  const struct {
    const char* text;
    int words;
    int untranslated;
    int conflicts;
    int selected;
  } cases[] = {
      {"|", 0, 0, 0, 0},
      {"|one, two's -- well-known", 3, 0, 0, 0},
      {"|<1>one [un]TWO THREE[txt]", 3, 1, 0, 0},
      {"|<1>one<1> [un]TWO<1> THREE[txt]", 3, 2, 0, 0},
      {"|[ai]a [user]b [con]c", 3, 0, 3, 1},
      {"|<1>plain<1> [con]\\by the way\\between[txt] word", 6, 0, 1, 0},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.text);
    const MarkedTranscript t = FromMarkup(c.text);
    t.document->GetFirstParagraph().SetFormat(kFixedFormat);
    CountAll(*t.document);
    EXPECT_EQ(t.document->GetInfoInt(DocInfoKey::kWords), c.words);
    EXPECT_EQ(t.document->GetInfoInt(DocInfoKey::kUntranslated), c.untranslated);
    EXPECT_EQ(t.document->GetInfoInt(DocInfoKey::kConflicts), c.conflicts);
    EXPECT_EQ(t.document->GetInfoInt(DocInfoKey::kConflictsSelected), c.selected);
  }
}

TEST_F(Statistics, BillsFoliosAndLeavesHeadersOut) {
  Lease document = Open("job.qvx");
  std::u16string words;
  for (int i = 0; i < 144; ++i) words += u"w ";
  Type(*document, words);
  document->Get<Saving>().Finish(false);
  CountAll(*document);
  EXPECT_EQ(document->GetInfoInt(DocInfoKey::kFolios), 2);
  EXPECT_EQ(document->GetInfoInt(DocInfoKey::kParagraphs), 1);
  EXPECT_FALSE(document->Get<Saving>().IsUnsaved()) << "counting changes no transcript";
  Type(*document, u"w");
  CParagraph& header = document->CreateParagraph(document->GetLastParagraph());
  header.SetText(u"not counted");
  header.SetFormat(kHeaderFormat);
  CountAll(*document);
  EXPECT_EQ(document->GetInfoInt(DocInfoKey::kFolios), 3);
  EXPECT_EQ(document->GetInfoInt(DocInfoKey::kParagraphs), 1);

  clock.Advance(std::chrono::milliseconds(90500));
  EXPECT_EQ(UpdateTimeEdited(*document), 90);
  clock.Advance(std::chrono::milliseconds(500));
  EXPECT_EQ(UpdateTimeEdited(*document), 91);
}

TEST(PageNumberFormat, FieldsAndFills) {
  const MarkedTranscript t = FromMarkup("\n\n\n|text");
  const int commands[][2] = {{1001, 12}, {1014, 2}, {1009, 7}};
  for (int i = 0; i < 3; ++i) {
    CParagraph& paragraph = *t.document->GetParagraphById(i + 1);
    paragraph.SetPrintCommandFlag(true);
    paragraph.SetFormat(commands[i][0]);
    paragraph.SetLabel(commands[i][1]);
  }
  const struct {
    const char* format;
    const char* text;
  } cases[] = {
      {"{P#####}", "12"},
      {"{P<0#####}", "00012"},
      {"{P< ######}", "    12"},
      {"PAGE {P###}", "PAGE 12"},
      {"{V#}-{P###}", "2-12"},
      {"{r####}", "xii"},
      {"{r#}", "xii"},  // not cut down to "i", which is another page
      {"{P#}", "2"},
      {"{N######}", "7"},
      {"{P}", ""},
      {"{P>*####", "12**"},
      {"", "    12"},
  };
  for (const auto& c : cases) EXPECT_EQ(FormatPageNumber(*t.at, c.format), c.text) << c.format;

  const std::pair<const char*, const char*> names[] = {
      {"PAGE {P###}", "12"},    {"{P###}A", "12A"},    {"- {P###}-1 -", "12-1"},
      {"(S-{r###}.)", "S-xii"}, {"{V#}-{P###}", "12"}, {"PAGE{P< ####}", "12"},
      {"{P###}.", "12"},        {"{N##}", "12"},
  };
  for (const auto& [format, name] : names) {
    EXPECT_EQ(NamePage(12, format).Whole(), name) << format;
  }

  PageLayout& layout = t.document->EditHeader().layout;
  EXPECT_EQ(GetParagraphNumberFormat(*t.document), "{N######}");
  layout.page_number_format = "{P##}|({N##})";
  EXPECT_EQ(GetParagraphNumberFormat(*t.document), "({N##})");
  EXPECT_EQ(FormatPageNumber(*t.at), "12");
}

}  // namespace
}  // namespace quorvex
