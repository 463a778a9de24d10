#include "document/xml/transcript_xml.h"

#include <algorithm>
#include <random>
#include <tuple>

#include <gmock/gmock.h>

#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "document/files/transcript_file.h"
#include "document/made_transcript.h"
#include "document/model/header_limits.h"
#include "settings/user_set.h"
#include "support/temp_folder.h"

namespace quorvex {
namespace {

using testing::HasSubstr;
using testing::Not;

std::string Xml(std::u16string text) {
  TranscriptData data;
  data.paragraphs.push_back({.content = {.id = 1, .text = std::move(text)}});
  return WriteTranscriptXml(data, XmlKind::kTranscript);
}

std::u16string TextFrom(std::string xml) {
  TranscriptData data;
  EXPECT_TRUE(ReadTranscriptXml(xml, data));
  return data.paragraphs.empty() ? u"" : data.paragraphs[0].content.text;
}

TEST(TranscriptXml, TextWithItsCodes) {
  const struct {
    std::u16string text;
    std::string xml;
    std::u16string read;  // the expected result, if it isn't the same
  } cases[] = {
      {u"", "<text/>"},
      {u"ab\x11"
       u"c",
       "<text>ab<tab/>c</text>"},
      {u"\1\x9yes\1 no\1\xC\x9", "<text><s1/>yes<s/> no<s12/></text>"},
      {u"\2\xB"
       u"big\3\xA"
       u"con\3\x9\x9",
       "<font n=\"3\"/>big<con/>con<redact/>"},
      {u"\3\x9"
       u"a\3\x9"
       u"b",
       "<un/>ab",
       u"\3\x9"
       u"ab"},
      {u"a\x10\x12\x13\x14\x15\x16", "a<lock/><tabcent/><tabright/><tabnun/><liton/><litoff/>"},
      {u"a\x17\5\x9"
       u"b",
       "a<unk/><unk n=\"5\"/>b", u"ab"},
      {u"<&\"\u0416\U0001F600", "&lt;&amp;\"\xD0\x96\xF0\x9F\x98\x80"},
      {u"a\xD83D"
       u"b\xFFFF",
       "a\xEF\xBF\xBD"
       "b\xEF\xBF\xBD",
       u"a\xFFFD"
       u"b\xFFFD"},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.xml);
    const std::string xml = Xml(c.text);
    EXPECT_THAT(xml, HasSubstr(c.xml));
    EXPECT_EQ(TextFrom(xml), c.read.empty() ? c.text : c.read);
  }
}

TEST(TranscriptXml, TheHeaderComesBack) {
  TranscriptData data;
  data.info = {{DocInfoKey::kSaveId, u"7"}, {DocInfoKey::kUser, u"O'Hara & \"Sons\""}};
  data.edit_paragraph = 3;
  data.edit_index = -1;
  PageLayout& layout = data.header.layout;
  layout.time_style = 200;
  layout.redact_char = -2;
  layout.line_height = -260;
  layout.footer_text = "one\r\ntwo";
  layout.box_lines[2] = {.x = 5, .length = -7, .orientation = 1, .floating = 255};
  layout.box_lines[5] = {.y = 6, .orientation = 2};
  data.header.labels = {u"", u"MR. JONES:  "};
  data.header.fonts = {{.face = "Courier \xE9", .height = -13, .color = 0xFF0000FF}};
  data.header.formats = {{.name = "Q", .left = 1440, .flags = 300, .tab_stops = {0, 720, 0, 1440}}};
  data.header.speakers = {{"Q", "MR. \x93X\x94", 0x80000000u, "^A", 2, -1, -2, "MR. Y}"}};
  data.header.former_speakers = {{.master = "A", .past = "MS. Z}place}"}};
  data.header.dictionaries = {{0, "C:\\dix\\job"}};
  data.header.time_positions = {{-5, 6}};
  data.header.user_data = {{u"CASE", u"12 <3>"}};
  data.audio_blocks = {false, true, false, false, false, false, false, false, true};
  data.markers = {{"mark", 4, 12}};

  std::string xml = WriteTranscriptXml(data, XmlKind::kTranscript);
  EXPECT_THAT(xml, HasSubstr("wavcache=\"4080\""));
  TranscriptData read;
  ASSERT_TRUE(ReadTranscriptXml(xml, read));
  // The format leaves out unused box lines and tab stops, which moves the others up, and the high
  // bits of flags.
  std::swap(layout.box_lines[0], layout.box_lines[2]);
  std::swap(layout.box_lines[1], layout.box_lines[5]);
  data.header.formats[0].tab_stops = {720, 1440};
  data.header.formats[0].flags = 44;
  EXPECT_EQ(read.header, data.header);
  EXPECT_EQ(read.info[DocInfoKey::kUser], data.info[DocInfoKey::kUser]);
  EXPECT_EQ(read.edit_paragraph, 3);
  EXPECT_EQ(read.edit_index, -1);
  EXPECT_TRUE(read.audio_blocks[1] && read.audio_blocks[8] && !read.audio_blocks[0]);
  EXPECT_EQ(read.markers[0].index, 12);
}

TEST(TranscriptXml, StrokesOfEveryKeyboardComeBack) {
  std::mt19937 random(1);
  TranscriptData data;
  auto& units = data.paragraphs.emplace_back().content.units;
  for (int i = 0; i < 5000; ++i) {
    ParagraphUnit& unit = units.emplace_back();
    unit.mark = random() % 3;
    unit.layout = random() % 18;
    for (auto& byte : unit.keys.bytes) byte = random() & random();
    unit.time = {23, 59, 59, 99};
    unit.milliseconds = static_cast<std::int32_t>(random());
  }
  std::string xml = WriteTranscriptXml(data, XmlKind::kTranscript);
  TranscriptData read;
  ASSERT_TRUE(ReadTranscriptXml(xml, read));
  EXPECT_TRUE(read.paragraphs[0].content.units == units);
}

TEST(TranscriptXml, PeersAndLogsGetOnlyTheirPart) {
  TranscriptData data;
  data.info = {
      {DocInfoKey::kSaveId, u"7"}, {DocInfoKey::kUser, u"ann"}, {DocInfoKey::kEntries, u"12"}};
  data.paragraphs.push_back({.content = {.id = 2}, .next_id = 5, .previous_id = 1});
  data.paragraphs.push_back({.content = {.id = 9}, .deleted = true});
  const std::string changes = WriteTranscriptXml(data, XmlKind::kChanges);
  EXPECT_THAT(changes, HasSubstr("<pgh id=\"2\" nextid=\"5\" previd=\"1\""));
  EXPECT_THAT(changes, HasSubstr("<pgh id=\"9\" del=\"1\"/>"));
  EXPECT_THAT(changes, Not(testing::AnyOf(HasSubstr("pghformats"), HasSubstr("ann"))));
  // The file stores the counters of live text, so that they can go on after a crash.
  EXPECT_THAT(changes, HasSubstr(" entries=\"12\""));
  const std::string header = WriteTranscriptXml(data, XmlKind::kHeaderForPeers);
  EXPECT_THAT(header, HasSubstr("pghformats"));
  EXPECT_THAT(header, Not(testing::AnyOf(HasSubstr("ann"), HasSubstr("pgh id"))));
}

/// Files say of each paragraph how many characters are on air, how many aren't, and so on.
TEST(TranscriptXml, WhatLiveReadersHaveComesBackOrIsUnknown) {
  const std::u16string text = u"\1yes \2\x9no";
  constexpr struct {
    std::u16string_view stored, understood;
  } kCases[] = {{u"6", u"6"},    {u"4 2", u"4 2"}, {u"0 1 5", u"0 1 5"}, {u"0 6", u"0 6"},
                {u"", u""},      {u"5", u""},      {u"7", u""},          {u"4 x", u""},
                {u"-4 10", u""}, {u"4  2", u""},   {u"99999999999", u""}};
  for (const auto& [stored, understood] : kCases) {
    EXPECT_EQ(AirMarks(stored, text).Describe(text), understood) << WideToUtf8(stored);
  }
  // Of a label without text it says only whether they have that.
  for (const std::u16string_view stored : {u"", u"0", u"0 0"}) {
    EXPECT_EQ(AirMarks(stored, {}).Describe({}), stored) << WideToUtf8(stored);
  }
  TranscriptData data;
  data.paragraphs.push_back({.content = {.id = 1, .text = text}});
  EXPECT_THAT(WriteTranscriptXml(data, XmlKind::kTranscript), Not(HasSubstr("air")));
  data.paragraphs[0].air = {.marks = u"4 2", .corrected = 1, .page = 12, .line = 7};
  std::string xml = WriteTranscriptXml(data, XmlKind::kTranscript);
  TranscriptData read;
  ASSERT_TRUE(ReadTranscriptXml(xml, read));
  const StoredAir& air = read.paragraphs.at(0).air;
  EXPECT_EQ(std::tie(air.marks, air.corrected, air.page, air.line), std::tuple(u"4 2", 1, 12, 7));
}

TEST(TranscriptXml, RefusesWhatNoTranscriptHolds) {
  const std::string deep = [] {
    std::string text = "<QuorvexDoc><body>";
    for (int i = 0; i < 100000; ++i) text += "<a>";
    return text;
  }();
  const std::string cases[] = {
      "",
      "nothing",
      "<Other/>",
      "<QuorvexDoc><body><pgh id=\"1\">",
      "<QuorvexDoc user=\"&lol;\"/>",
      "<!DOCTYPE QuorvexDoc [<!ENTITY a \"aaaaaaaaaa\"><!ENTITY b \"&a;&a;&a;&a;\">]>"
      "<QuorvexDoc user=\"&b;\"/>",
      "<!DOCTYPE QuorvexDoc SYSTEM \"/etc/passwd\"><QuorvexDoc/>",
      deep,
  };
  for (std::string xml : cases) {
    SCOPED_TRACE(xml.substr(0, 100));
    TranscriptData data;
    EXPECT_FALSE(ReadTranscriptXml(xml, data));
  }
}

TEST(TranscriptXml, WildNumbersBecomeUsualMeasures) {
  std::string xml =
      "<QuorvexDoc linesperpage=\"0\" tpu=\"-99999999999\" lineheight=\"-5\" mspersec=\"0\" "
      "numberedheader=\"2147483647\"><pghformats><fmt left=\"2000000000\" right=\"-2000000000\"/>"
      "</pghformats><body><pgh id=\"99999999999\"><text><s99999999999/>a</text>"
      "<steno><s k=\"KAT\" l=\"77\"/><s/></steno></pgh></body></QuorvexDoc>";
  TranscriptData data;
  ASSERT_TRUE(ReadTranscriptXml(xml, data));
  CorrectMeasures(data.header);
  const PageLayout usual;
  EXPECT_EQ(data.header.layout, usual);
  EXPECT_LT(data.header.formats[0].left, 1000000);
  EXPECT_EQ(data.paragraphs[0].content.units.size(), 2u);
}

TEST(TranscriptFile, LongHeadersAreReadWhole) {
  TranscriptData data;
  std::mt19937 random(1);
  for (int i = 0; i < 5000; ++i) data.header.labels.push_back(IntToWideText(random()));
  for (ParagraphContent& paragraph : MakeParagraphs(2000)) {
    data.paragraphs.push_back({.content = std::move(paragraph)});
  }
  const TempFolder folder;
  const auto file =
      folder.Write("a.qvx", std::string(kTranscriptSignature) +
                                CompressBlock(WriteTranscriptXml(data, XmlKind::kTranscript)));
  TranscriptData read;
  ASSERT_TRUE(ReadTranscriptHeader(file, read));
  EXPECT_EQ(read.header.labels, data.header.labels);
  EXPECT_TRUE(read.paragraphs.empty());
}

TEST(TranscriptFile, APeersHeaderLeavesThisComputersFilesAlone) {
  const CUserSet user;
  CEngDoc host(user);
  CEngDoc guest(user);
  TranscriptHeader& header = host.EditHeader();
  header.dictionaries = {{1, "/etc/theirs"}};
  header.labels = {u"", u"MR. \u0141UKASZ \U0001F642:"};
  header.layout.lines_per_page = 56;
  host.SetInfoInt(DocInfoKey::kSaveId, 77);
  guest.EditHeader().dictionaries = {{1, "mine"}};
  const std::string xml = GetHeaderXml(host);
  EXPECT_TRUE(std::ranges::all_of(xml, [](signed char c) { return c > 0; })) << "any code page";
  SetHeaderXml(guest, xml);
  EXPECT_EQ(guest.header().dictionaries[0].name, "mine");
  EXPECT_EQ(guest.header().labels, header.labels);
  EXPECT_EQ(guest.header().layout.lines_per_page, 56);
  EXPECT_EQ(guest.GetInfoInt(DocInfoKey::kSaveId), 0);
  SetHeaderXml(guest, "<!DOCTYPE QuorvexDoc [<!ENTITY a \"b\">]><QuorvexDoc linesperpage=\"8\"/>");
  EXPECT_EQ(guest.header().layout.lines_per_page, 56);

  host.EditHeader().time_positions = {{100, 1}};
  host.SetAudioBlocks({true});
  SetHeaderXml(host, "<QuorvexDoc wavcache=\"\"><timepos/></QuorvexDoc>");
  EXPECT_EQ(host.header().time_positions.size(), 1u) << "who records knows where the words are";
  EXPECT_TRUE(host.TestIndexBit(0));
}

TEST(TranscriptFile, PlacesFromAnOlderTextNeverCutACode) {
  const CUserSet user;
  CEngDoc document(user);
  TranscriptData data;
  data.header = document.header();
  data.paragraphs.push_back({.content = {.id = 1, .text = u"\1\xA\x9yes"}});
  data.edit_index = 2;
  data.markers = {{"mark", 1, 1}};
  LoadSnapshot(document, std::move(data));
  EXPECT_EQ(document.edit_position().GetCharIndex(), 3);
  EXPECT_EQ(document.markers()[0].position.GetCharIndex(), 3);
}

/// Whatever bytes a file has, reading it must end, and the document must then be fit for laying
/// out.
TEST(TranscriptFileFuzz, NoFileStopsTheReader) {
  const CUserSet user;
  TranscriptData data;
  for (ParagraphContent& paragraph : MakeParagraphs(6, 4)) {
    data.paragraphs.push_back({.content = std::move(paragraph)});
  }
  data.header.formats.resize(3);
  data.header.labels.resize(2);
  const std::string xml = WriteTranscriptXml(data, XmlKind::kTranscript);
  const std::string block = CompressBlock(xml);
  std::mt19937 random(20260301);
  const auto damage = [&random](std::string bytes) {
    for (unsigned i = random() % 8 + 1; i > 0 && !bytes.empty(); --i) {
      const std::size_t at = random() % bytes.size();
      switch (random() % 4) {
        case 0:
          bytes[at] = static_cast<char>(random());
          break;
        case 1:
          bytes.erase(at, random() % 40);
          break;
        case 2:
          bytes.insert(at, bytes.substr(random() % bytes.size(), random() % 60));
          break;
        default:
          bytes.insert(at, "99999999999999");
      }
    }
    return bytes;
  };
  const auto deadline = std::chrono::steady_clock::now() + std::chrono::milliseconds(1500);
  int read = 0;
  while (std::chrono::steady_clock::now() < deadline) {
    TranscriptData target;
    std::string damaged = damage(xml);
    read += bool(ReadTranscriptXml(damaged, target));
    CEngDoc document(user);
    LoadSnapshot(document, std::move(target));
    CDocHandle end_of_document(document);
    end_of_document.MoveToDocumentEnd();
    EXPECT_GE(end_of_document.GetAbsPage(), 1);
    static_cast<void>(bool(DecompressBlock(damage(block), damaged)));
  }
  EXPECT_GT(read, 0) << "some of it must get past the parser";
}

}  // namespace
}  // namespace quorvex
