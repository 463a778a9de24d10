#include <random>

#include <gmock/gmock.h>

#include "core/files/files.h"
#include "document/editing/split_join.h"
#include "interchange/desk.h"
#include "interchange/foreign_files.h"
#include "interchange/proofreading/ebook_proofreading.h"
#include "interchange/proofreading/trellis_proofreading.h"
#include "layout/scripted_transcript.h"

namespace quorvex {
namespace {

using testing::HasSubstr;
using testing::Not;

/// Pages of questions, three seconds apart, and then the paragraphs that the tests are about.
std::unique_ptr<CEngDoc> Testimony() {
  std::string script = "Q  First?\n";
  for (int i = 0; i < 110; ++i) script += "Q  Again?\n";
  return MakeTranscript(script +
                        "S THE COURT|  The witness may say what she saw on that day in lot #4_b "
                        "and in the house behind it.\n"
                        "A  Her name is [redact]Jane Doe[txt], I think.\nC  The end\n");
}

std::string Big(std::size_t number) {
  const std::string little = Little(number);
  return {little.rbegin(), little.rend()};
}

std::string Annotations(const std::vector<std::string>& chunks) {
  std::string file = Padded(Padded("", 74) + Big(chunks.size()), 86), data;
  for (std::size_t id = 1; const std::string& chunk : chunks) {
    file += Big(90 + 8 * chunks.size() + data.size()) + Big(id++);
    data += chunk;
  }
  return file + Big(0) + data;
}

/// The parameter tells whether the transcript has the parliamentary format, which numbers every
/// line.
class EbookProofreading : public testing::TestWithParam<bool> {};
INSTANTIATE_TEST_SUITE_P(Numbering, EbookProofreading, testing::Bool());

TEST_P(EbookProofreading, MarksComeBackOnTheirWords) {
  Desk desk;
  desk.user.settings = DefaultSettings();
  const auto document = Testimony();
  document->EditHeader().layout.military = GetParam();
  document->SetPath(desk.folder / "job.qvx");
  const AsciiFileJob job = MakeEbookJob(*document, desk.user);
  std::string text;
  ASSERT_TRUE(WriteAsciiFile(*document, desk.user, job) && ReadWholeFile(job.path, text));
  const auto mark = [&](const char* first, const std::string& last, int kind, int note) {
    const std::size_t start = text.rfind(first);
    return Padded("BKMK" + Big(0) + Big(start) + Big(text.find(last, start) + last.size()), 28) +
           Big(kind) + Big(2) + Big(note) + Big(77);
  };
  const std::string file =
      Annotations({"DATA" + Big(6) + Bytes({0, 'O', 0, '\n', 0x20, 0xAC}), "DATA" + Big(4) + "EBAR",
                   mark("First", "First", 2, 1), mark("say", "house", 1, 1),
                   mark("name", "I think", 2, 1), mark("end", "end", 2, 9)});
  const auto path = std::filesystem::path(job.path).replace_extension("mbp");
  int changes = 0;
  ASSERT_TRUE(ReplaceFile(path, file) && ImportEbookProofreading(*document, path, changes));
  const std::string after = WordsAndStrokes(*document);
  EXPECT_THAT(after, testing::StartsWith("1010|O €\n1|[6]First[0]?\n1|Again?"));
  EXPECT_THAT(after, testing::EndsWith(
                         "?\n3 THE COURT|The witness may [6]say what she saw on that day in lot "
                         "#4_b and in the house[0] behind it.\n"
                         "1010|O €\n2|Her [6]name is [9]Jane Doe[6], I think[0].\n8|The [6]end\n"))
      << text.substr(text.rfind("0000"));

  // She has gone on editing meanwhile.
  const auto edited = Testimony();
  edited->EditHeader().layout.military = GetParam();
  CDocHandle top(*edited);
  for (int i = 0; i < 30; ++i) SplitParagraph(top);
  ASSERT_TRUE(ImportEbookProofreading(*edited, path, changes));
  EXPECT_THAT(WordsAndStrokes(*edited),
              HasSubstr("[6]say what she saw on that day in lot #4_b and in the house[0] behind"));

  std::mt19937 random(4);
  for (int round = 0; round < 40; ++round) {
    std::string damaged = file;
    for (int i = 0; i < 6; ++i)
      damaged[74 + random() % (file.size() - 74)] = static_cast<char>(random());
    EXPECT_TRUE(ReplaceFile(path, damaged) && ImportEbookProofreading(*document, path, changes));
  }
  EXPECT_THAT(WordsAndStrokes(*document), HasSubstr("[9]Jane Doe"));
}

/// A third of all lines are as short as these.
TEST(Proofreading, RemarksOnShortAnswersFindThemThoughTheyHaveMoved) {
  Desk desk;
  desk.user.settings = DefaultSettings();
  std::string script;
  for (int i = 0; i < 60; ++i) {
    script += "Q Did you see number " + std::to_string(i) + " there?\nA " +
              (i % 3 == 0   ? "No.\n"
               : i % 3 == 1 ? "Yes.\n"
                            : "I did.\n");
  }
  const auto document = MakeTranscript(script);
  document->SetPath(desk.folder / "job.qvx");
  const AsciiFileJob job = MakeEbookJob(*document, desk.user);
  std::string text;
  ASSERT_TRUE(WriteAsciiFile(*document, desk.user, job) && ReadWholeFile(job.path, text));
  std::vector<std::string> chunks{"DATA" + Big(2) + Bytes({0, '!'})};
  const std::vector<int> marked{0, 7, 23, 24, 41, 59};
  for (const int number : marked) {
    const std::size_t question = text.find("number " + std::to_string(number) + " there");
    const std::size_t end = text.find('.', question);
    const std::size_t start = text.rfind("  ", end) + 2;
    chunks.push_back(Padded("BKMK" + Big(0) + Big(start) + Big(end), 28) + Big(2) + Big(2) +
                     Big(1));
  }
  ASSERT_TRUE(
      ReplaceFile(std::filesystem::path(job.path).replace_extension("mbp"), Annotations(chunks)));
  for (const int added : {0, 1, 5, 40}) {
    const auto edited = MakeTranscript(script);
    CDocHandle top(*edited);
    for (int i = 0; i < added; ++i) SplitParagraph(top);
    int changes = 0;
    ASSERT_TRUE(ImportEbookProofreading(
        *edited, std::filesystem::path(job.path).replace_extension("mbp"), changes));
    std::vector<int> found;
    int number = -1;
    for (const CParagraph* at = &edited->GetFirstParagraph(); at; at = at->Next()) {
      if (!at->IsPrintCommand() && at->GetPlainText().starts_with(u"Did")) ++number;
      if (at->IsPrintCommand()) found.push_back(number);
    }
    EXPECT_EQ(found, marked) << added;
  }
}

TEST(TrellisProofreading, LinesGoOutAndRemarksFindThemThoughTheyHaveMoved) {
  const Desk desk;
  const auto document = Testimony();
  document->EditHeader().layout.redact = document->EditHeader().layout.all_caps_print = 1;
  const std::string lines = WideToUtf8(ExportTrellisDocument(*document));
  EXPECT_THAT(lines,
              testing::ContainsRegex("<trellisdoc><lines><line pg=\"1\" ln=\"1\" tc=\"32400000\"> "
                                     "+Q +FIRST\\?</line><line pg=\"1\" ln=\"2\""));
  EXPECT_THAT(lines, Not(HasSubstr("JANE")));
  const auto returned = [&](const char* words, const std::string& annotation) {
    const std::size_t start = lines.rfind("<line ", lines.find(words));
    return lines.substr(start, lines.find('>', start) + 1 - start) + "<an>" + annotation +
           "</an></line>";
  };
  const std::u16string xml =
      Utf8ToWide("<trellisdoc><issues><i>Spelling</i>\n<i>Name</i></issues><lines>" +
                 returned("#4", "<is>0</is><is>1</is><is>-1</is><tx>#4_B</tx><no>é &amp; b</no>") +
                 returned("HER NAME", "<tx>I THINK</tx>") +
                 returned("THE END", "<tx>gone</tx><is>7</is>") + "</lines></trellisdoc>");
  for (int i = 0; i < 3; ++i) document->CreateParagraph(document->GetFirstParagraph());

  int changes = 0;
  const std::string before = WordsAndStrokes(*document);
  for (const std::u16string& wrong :
       {xml.substr(0, xml.size() - 3), std::u16string(u"<other/>"), std::u16string(),
        u"<!DOCTYPE a [<!ENTITY b SYSTEM '/etc/passwd'>]>" + xml}) {
    EXPECT_THAT(ImportTrellisProofreading(*document, wrong, changes).reason(),
                HasSubstr("Load error"));
  }
  EXPECT_EQ(WordsAndStrokes(*document), before);
  ASSERT_TRUE(ImportTrellisProofreading(*document, xml, changes));
  EXPECT_THAT(
      WordsAndStrokes(*document),
      testing::ContainsRegex(
          "\n1010.5/1[0-9] Spelling:Name: é & b\n3 THE COURT.The witness .* lot .6.#4_b.0. and .*\n"
          "2.Her name is .9.Jane Doe.0., I think.\n1010.5/1[0-9]  \n8.The end\n$"));
}

TEST(Proofreading, MarksFindTheVolumeThatTheyWereMadeIn) {
  constexpr const char* kMarkedSecond = "1|One?\n1001|\n1010|Here\n1|Two?\n1001|\n1|Three?\n";
  const char* const script = "Q One?\n1001 1\nQ Two?\n1001 1\nQ Three?";
  const Desk desk;
  int changes = 0;
  auto document = MakeTranscript(script);
  ASSERT_TRUE(ImportTrellisProofreading(
      *document,
      u"<trellisdoc><lines><line pg='1' ln='1' tc='0'><an><tx>two</tx><n>Here</n></an></line>"
      u"</lines></trellisdoc>",
      changes));
  EXPECT_THAT(WordsAndStrokes(*document), testing::ContainsRegex("1010.1/1 +Here\n1.(.6.)?Two"));

  document = MakeTranscript(script);
  ASSERT_TRUE(ReplaceFile(desk.folder / "a.txt", "00001\n 1  Q One?\n\f00001\n 1  Q Two?\n"));
  ASSERT_TRUE(ReplaceFile(
      desk.folder / "a.mbp",
      Annotations({"DATA" + Big(8) + Bytes({0, 'H', 0, 'e', 0, 'r', 0, 'e'}),
                   Padded("BKMK" + Big(0) + Big(32) + Big(32), 28) + Big(2) + Big(2) + Big(1)})));
  ASSERT_TRUE(ImportEbookProofreading(*document, desk.folder / "a.mbp", changes));
  EXPECT_EQ(WordsAndStrokes(*document), kMarkedSecond);
}

}  // namespace
}  // namespace quorvex
