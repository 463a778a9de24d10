#include <numeric>
#include <random>

#include <gmock/gmock.h>

#include "core/files/files.h"
#include "dictionary/files/dix_file_image.h"
#include "document/files/transcript_file.h"
#include "document/model/redaction.h"
#include "interchange/desk.h"
#include "interchange/dictionaries/dictionary_import.h"
#include "interchange/foreign_files.h"
#include "interchange/older/block_dictionary.h"
#include "interchange/older/older_transcript_reader.h"
#include "interchange/older/version8_dictionary.h"
#include "interchange/transcripts/transcript_import.h"
#include "string_ids/dictionary.h"
#include "string_ids/interchange.h"

namespace quorvex {
namespace {

using namespace std::string_literals;
using testing::ElementsAre;
using testing::HasSubstr;

std::vector<std::string> Lines(const std::vector<DixEntry>& entries) {
  std::vector<std::string> lines;
  for (const DixEntry& entry : entries) {
    lines.push_back(DixEntryStenoText(entry) + '=' + entry.text + '|' + entry.remarks);
  }
  return lines;
}

std::string Counted(const std::string& text) { return static_cast<char>(text.size()) + text; }

std::string BlockDictionary() {
  const std::string words = '\1' + Counted("is~~note\xFF\1\2") + '\x82' + Padded("\x10", 6) +
                            Counted("is it") + '\1' + Counted("again") + '\0' + Counted("none") +
                            "\1\x20past the block";
  const std::string typed = '\1' + Counted("teh=the") + '\1' + Counted("no key");
  const auto record = [](char first, std::size_t place) {
    return Padded("\0\0"s + first, 8) + Little(place);
  };
  const std::size_t first = 80 + 3 * 12;
  return Padded(std::string(kOldDixMagic) + Little(3) + Little(3), 80) + record('\x20', first) +
         record('\x80', first + 4 + words.size()) + record('\x08', 9999) + Little(words.size()) +
         words + Little(typed.size()) + typed;
}

TEST(BlockDictionary, OpensByConversionAndTheOldFileIsKept) {
  Desk desk;
  EXPECT_THAT(
      Lines(CDixOld(BlockDictionary()).entries()),
      ElementsAre("S-=is|note\xFF\1\2", "S- T-=is it|", "S-=again|", "\"teh\"=the|", "K-=!Err!|"));
  auto options = std::make_shared<DixOptions>();
  options->convert_old = ConvertBlockDictionary;
  DixRegistry registry(options);
  const auto file = desk.folder / "old.dix";
  ASSERT_TRUE(ReplaceFile(file, BlockDictionary()));
  desk.prompts.Answer(str::kConvertOlderDictionary, Answer::kYes);

  SetFileFault(
      [](std::string_view step, const auto&) { return step == "copy" || step == "write"; });
  EXPECT_FALSE(registry.Open(file));
  SetFileFault({});
  for (int time = 0; time < 2; ++time) {
    desk.prompts.Forget();
    auto dictionary = registry.Open(file);
    ASSERT_TRUE(dictionary);
    EXPECT_EQ(dictionary->GetIndex().GetCount(), 4);
    EXPECT_EQ(desk.prompts.Asked().size(), time == 0 ? 2u : 0u);
    registry.Close(dictionary);
    if (time > 0) continue;
    EXPECT_THAT(desk.prompts.questions().back().extra, HasSubstr("were read: 4"));
  }
  std::string kept;
  EXPECT_TRUE(ReadWholeFile(desk.user.ResolveFolder("OLD", "old.dix"), kept));
  EXPECT_EQ(kept, BlockDictionary());
}

/// An older transcript with two paragraphs. `behind` is the place in the file to which the second
/// one refers as its continuation.
std::string OlderTranscript(const std::string& time_positions = {}, std::size_t behind = 0) {
  std::string header(952, '\0'), sections;
  const auto put = [&](std::size_t at, const std::string& bytes) {
    header.replace(at, bytes.size(), bytes);
  };
  const auto section = [&](std::size_t at, const std::string& bytes) {
    put(at, Little(972 + sections.size()) + Little(bytes.size()));
    sections += bytes;
  };
  put(72, "Mary");
  put(120, Little(2));
  put(480, Little(44));
  put(528, "{:\1}");
  put(932, Little(-500));
  section(24, Padded(Little(0) + Padded("Arial", 32) + Little(-16) + Little(700), 112));
  section(32, Padded("", 128) + Padded("THE COURT", 384));
  section(40, Padded(Padded(Padded("Fixed", 36) + Little(8000), 92) + Little(720), 312));
  section(48, "x|SPKRTBL=A,B/\r\nJOBDIX=^off/on\r\nK=v=w");
  section(360, time_positions);
  const std::size_t first = 972 + sections.size();
  const auto paragraph = [](std::size_t next, const std::string& text, int format,
                            const std::string& units) {
    const std::string fields = Padded(
        Little(text.size()) + Little(units.size() / 16) + Little(0) + Little(format) + Little(1),
        52);
    const auto add = [](int sum, unsigned char byte) { return sum + byte; };
    return Little(next) + Little(0) + fields +
           Little(std::accumulate(fields.begin(), fields.end(), 0, add)) + Padded(text, 64) + units;
  };
  put(0, Little(first));
  return Little(952) + header + sections +
         paragraph(first + 144, "\1Caf\xE9", 3, Padded("\0\0\x20"s, 16)) +
         paragraph(behind, "Two", 0, "");
}

TEST(OlderTranscript, BringsItsRecords) {
  Desk desk;
  CEngDoc document;
  ASSERT_TRUE(ReadOlderTranscript(
      document,
      OlderTranscript(Little(1000) + Little(10) + Little(500) + Little(20) + Little(0, 8))));
  EXPECT_EQ(WordsAndStrokes(document), "3 THE COURT|<S>Café\n0|Two\n");
  const TranscriptHeader& header = document.header();
  EXPECT_EQ(std::tuple(header.layout.lines_per_page, header.layout.speaker_pad,
                       header.layout.timecode_offset),
            std::tuple(44, "{: }", -500));
  EXPECT_EQ(std::tuple(header.fonts.size(), header.labels.size(), header.formats.size(),
                       header.time_positions.size()),
            std::tuple(1u, 2u, 1u, 2u));
  EXPECT_EQ(
      std::tuple(header.fonts[0].weight, header.formats[0].right, header.formats[0].tab_stops[0]),
      std::tuple(700, 8000, 720));
  EXPECT_THAT(header.dictionaries,
              ElementsAre(JobDictionaryRef{0, "off"}, JobDictionaryRef{1, "on"}));
  EXPECT_EQ(header.speakers.at(0).master, "B");
  EXPECT_EQ(document.GetUserData(u"K") + document.GetInfoString(DocInfoKey::kUser), u"vMary");

  std::string damaged = OlderTranscript(Little(20000) + Little(10) + Little(5000) + Little(20));
  ++damaged[damaged.size() - 100];
  ASSERT_TRUE(ReadOlderTranscript(document, damaged));
  EXPECT_EQ(WordsAndStrokes(document), "3 THE COURT|<S>Café\n0|\n");
  EXPECT_THAT(desk.prompts.Asked(), ElementsAre(str::kSpeechSyncDamaged, str::kImportReport));
}

TEST(OlderTranscript, KeepsWhatIsSealed) {
  constexpr std::size_t kHeader = 4;
  Desk desk;
  CEngDoc document;
  std::string sealed = OlderTranscript();
  sealed.replace(sealed.find("\1Caf\xE9"), 5, "\3\t\tQu");
  sealed[kHeader + 356] = 1;
  ASSERT_TRUE(ReadOlderTranscript(document, sealed));
  EXPECT_TRUE(HidesAnything(document));
  EXPECT_EQ(GetShownText(document, document.GetFirstParagraph()), u"  ");
}

TEST(OlderTranscript, LosesOnlyWhatIsDamagedAndSaysSo) {
  constexpr std::size_t kTwoRecords = 64 + 64 + 16 + 64 + 64;
  Desk desk;
  CEngDoc document;
  std::string damaged = OlderTranscript();
  ++damaged[damaged.size() - kTwoRecords + 30];
  ASSERT_TRUE(ReadOlderTranscript(document, damaged));
  EXPECT_EQ(WordsAndStrokes(document), "0|\n0|Two\n");
  EXPECT_THAT(desk.prompts.questions().back().extra, testing::HasSubstr(": 1\n    on page 1"));

  // The second paragraph refers to a place outside the file, in the middle of another record, and
  // back to the first one.
  const std::size_t size = OlderTranscript().size() + 16;
  for (const std::size_t behind : {size + 5, size - 90, size - kTwoRecords}) {
    desk.prompts.Forget();
    ASSERT_TRUE(ReadOlderTranscript(document, OlderTranscript({}, behind)));
    EXPECT_EQ(WordsAndStrokes(document), "3 THE COURT|<S>Café\n0|Two\n");
    EXPECT_THAT(desk.prompts.Asked(), ElementsAre(str::kImportReport));
  }
}

std::optional<ImportedTranscript> ReadVersion8(const Desk& desk, const std::string& file,
                                               const CEngDoc& document) {
  EXPECT_TRUE(ReplaceFile(desk.folder / "job.eng", file));
  return ReadTranscriptFile(desk.folder / "job.eng", document, {});
}

std::string Version8Job() {
  return Version8Transcript({{3, "\7\7Caf\x82~x \7\x15KAT\x15", 0, 1, 0, 3},
                             {1, "+\3\\a\\b\3 {<NAME____}\7{<X}", 0, 0, 3, 2},
                             {7, "", 1, 0x0B},
                             {11, "|a|T12|x|", 1},
                             {7, "Plain"}});
}

TEST(Version8, TranscriptsComeWithStrokesAndTimes) {
  Desk desk;
  CEngDoc document;
  EXPECT_FALSE(ReadVersion8(desk, Version8Job(), document));
  EXPECT_THAT(desk.prompts.questions().back().text, testing::HasSubstr("job.nam"));
  std::string strokes;
  for (int i = 0; i < 5; ++i) strokes += Bytes({0, 0x20 >> i, 0, 0, 10, 30, i, 0});
  ASSERT_TRUE(ReplaceFile(desk.folder / "JOB.NAM", Counted("X") + Counted("THE COURT\0x"s)) &&
              ReplaceFile(desk.folder / "job.trk", strokes));
  CDocHandle at(document);
  ReadVersion8(desk, Version8Job(), document).value().InsertAt(at, {});
  EXPECT_EQ(WordsAndStrokes(document),
            "3 THE COURT|<S/T>Café~x <K>[1]KAT[0]+[2]\\a\\b[0] [8]{L<NAME~~~}<P>[0] [8]{L<X}<W>\n"
            "1007|\n1011||a|Fixed| |{TR:12}{P}{TR:5}{L}|\n0|Plain\n");
  const CParagraph& first = document.GetFirstParagraph();
  EXPECT_EQ(first.Next()->GetLabel(), kOmitPageNumber | kOmitLineNumbers | kOmitFooter);
  EXPECT_EQ(std::tuple(first.GetTimeStamp().time.minute, first.GetUnit(4).time.second,
                       first.GetUnit(4).milliseconds),
            std::tuple(30, 4, 4000));

  std::string looping = Version8Transcript({{0, "Once"}});
  little_endian::Put(looping, 1542, 4, 1540);
  const auto once = ReadVersion8(desk, looping, document).value();
  EXPECT_TRUE(once.stopped_short && once.paragraphs().size() == 1);
}

TEST(Version8, DictionariesComeInOurSpelling) {
  const std::string entries = '\x81' +
                              Counted(
                                  "caf\x82\xFF"
                                  "abc") +
                              "\2\x10\0\0"s + Counted("QUESTION+Did") +
                              "\1\x40"
                              "cut";
  EXPECT_THAT(Lines(ReadVersion8Dictionary(Version8Dictionary(entries), kStandardLayout).entries),
              ElementsAre("S-=caf\xE9|\xFF"
                          "abc",
                          "S- T-={Q}Did|"));
}

TEST(Version8, DictionariesThatAreCutOffSaySo) {
  constexpr int kBlocks = 40;
  std::string tables(8 * kBlocks, '\0'), blocks;
  for (int block = 0; block < kBlocks; ++block) {
    const std::string place = Little(56 + tables.size() + blocks.size());
    tables[kBlocks + block] = static_cast<char>(block + 1);
    for (int i = 0; i < 4; ++i) tables[(4 + i) * kBlocks + block] = place[i];
    const std::string entry = '\1' + Counted("word" + std::to_string(block));
    blocks += Little(entry.size(), 2) + entry;
  }
  const std::string file = Padded(Little(kBlocks, 2) + Little(kBlocks, 2), 56) + tables + blocks;
  for (std::size_t size = 56 + tables.size() + blocks.size() / 2; size <= file.size(); ++size) {
    const ReadDictionary read = ReadVersion8Dictionary(file.substr(0, size), kStandardLayout);
    ASSERT_EQ(read.is_cut_off, size < file.size()) << size;
    ASSERT_TRUE(read.entries.size() >= kBlocks / 2 - 1 && read.entries.back().text.size() >= 5);
  }
  Desk desk;
  desk.prompts.Answer(str::kTrimRedundantEntries, Answer::kNo);
  DixRegistry& dictionaries = desk.registry.dictionaries;
  ASSERT_TRUE(ReplaceFile(desk.folder / "old.dix", file.substr(0, file.size() - 20)));
  ASSERT_TRUE(ImportDictionary(*dictionaries.Open(desk.folder / "main.dix"),
                               desk.folder / "old.dix", dictionaries, {}));
  EXPECT_THAT(desk.prompts.questions().back().extra,
              AllOf(HasSubstr("old.dix is cut off"), HasSubstr("were read: 38")));
}

TEST(OlderFiles, DamagedOnesEndAndCanBeLaidOut) {
  Desk desk;
  ASSERT_TRUE(ReplaceFile(desk.folder / "job.nam", "\1X") &&
              ReplaceFile(desk.folder / "job.trk", Padded("", 99, 'x')));
  std::mt19937 random(3);
  for (int round = 0; round < 150; ++round) {
    const auto damaged = [&](std::string file, std::size_t from = 0) {
      for (int i = 0; i < round % 40; ++i)
        file[from + random() % (file.size() - from)] = static_cast<char>(random());
      if (round % 5 == 0) file.resize(random() % file.size());
      return file;
    };
    CDixOld{damaged(BlockDictionary())};
    ReadVersion8Dictionary(damaged(Version8Dictionary("\1\3cat\1\3dog")), kStandardLayout);
    CEngDoc older, version8;
    ReadOlderTranscript(older, damaged(OlderTranscript()));
    CDocHandle at(version8);
    if (auto read = ReadVersion8(desk, damaged(Version8Job(), 1536), version8))
      read->InsertAt(at, {});
    for (CEngDoc* document : {&older, &version8}) {
      EXPECT_GE(CDocHandle(*document, document->GetLastParagraph()).GetAbsPage(), 1);
    }
  }
}

}  // namespace
}  // namespace quorvex
