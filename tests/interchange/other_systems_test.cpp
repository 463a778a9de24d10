#include <random>

#include <gmock/gmock.h>

#include "core/files/files.h"
#include "document/model/text_codes.h"
#include "interchange/desk.h"
#include "interchange/foreign_files.h"
#include "interchange/other_systems/cat_notes_converter.h"
#include "interchange/other_systems/english_keys.h"
#include "interchange/other_systems/writer_rtf_converter.h"
#include "interchange/other_transcripts/cat_text_converter.h"
#include "interchange/other_transcripts/from_rtf.h"
#include "interchange/rtf/rtf_reader.h"
#include "interchange/rtf/rtf_writer.h"
#include "interchange/transcripts/readable_text.h"
#include "layout/scripted_transcript.h"
#include "string_ids/interchange.h"

namespace quorvex {
namespace {

using namespace std::string_literals;
using namespace str;
using testing::HasSubstr;

// The strokes KAT, -T and S: in our own order of keys, and in bytes of six bits.
const std::string kKat = Bytes({0x08, 0x40, 0x08}), kThe = Bytes({0, 0, 0x08}),
                  kIs = Bytes({0x20, 0, 0});
const std::string kKat6 = Bytes({0xC2, 0xC4, 0xC0, 0xC8}), kIs6 = Bytes({0xC8, 0xC0, 0xC0, 0xC0});

std::unique_ptr<CEngDoc> FromRtf(std::string_view rtf) {
  auto document = std::make_unique<CEngDoc>();
  ImportedTranscript imported(document->header());
  ReadRtfTranscript(rtf, {kStandardLayout, u":  "}, imported, *AnyProgress());
  EXPECT_FALSE(imported.stopped_short) << rtf;
  imported.DropEmptyStart();
  CDocHandle at(*document);
  imported.InsertAt(at, {});
  return document;
}

std::string ToRtf(int system, std::string_view file, std::optional<std::string> companion = {}) {
  return CatTextConverter(*AnyProgress()).ToRtf(file, companion, system);
}

TEST(EnglishKeys, TextAndBanksGiveTheSameKeysBack) {
  std::mt19937 random(1);
  for (int i = 0; i < 3000; ++i) {
    const EnglishKeys keys = random() & random() & (i % 10 == 0 ? 0xFFFFFF : 0x7FFFFF);
    const std::string text = KeyBytesToSteno(keys);
    ASSERT_EQ(StenoTextToKeys(text, kStandardLayout), KeyBytes(ToStenoKeys(keys))) << text;
    if (keys == 0 || keys & kCommandKeyBit) continue;
    ASSERT_EQ(UnpackKeyBanks(StenoTextToPackedKeys(text + '/' + text)), std::vector(2, keys))
        << text;
  }
  EXPECT_EQ(KeyBytesToSteno({0x600101, 0, 0x800102}), "#1-RZ/-/M800102");
  EXPECT_EQ(StenoTextToPackedKeys("S/T/-T/#2/M1234"), Bytes({1, 2, 0, 0xC1, 2, 0xD0, 0x80}));
}

TEST(ForeignNotes, EveryFormatGivesItsStrokes) {
  const std::string rotated = Bytes({0x21, 0x00, 0x20});
  const struct {
    int system;
    std::string file;
    const char* steno;
  } cases[] = {
      {kSystemPremierPowerOzpc, Bytes({4, 0x42, 0xC1, 1, 0, 0xC1}), "KAT/S/-T"},
      {kSystemXec2001, Padded("INFO", 32) + kKat + kThe, "KAT/-T"},
      {kSystemOmnicat, rotated + Bytes({0x80, 0, 2}), "KAT/1"},
      {kSystemMaestro, "x\3" + kKat + "yy\3" + kIs + "\3", "KAT/S"},
      {kSystemCimarronPc, "a\xA0" + kKat6, "KAT"},
      {kSystemAdvocat, kKat + "x" + kIs + "y", "KAT/S"},
      {kSystemAristocat, Padded("", 128) + kKat + "x", "KAT"},
      {kSystemTomcat, Bytes({9, 0x10, 0x40, 0x08, 9, 0x01, 0x9F, 0}), "KAT/R*EUFRP"},
      {kSystemStenocat, "ab\0"s + kKat + '\0' + kThe, "KAT/-T"},
      {kSystemTurbocat, "\xF0" + kKat + "\xF1\xF8" + kIs, "KAT/S"},
      {kSystemCaseCatalyst, Padded("SGCAT32", 640) + Padded(rotated, 8, 'x'), "KAT"},
      {kSystemCaseCatalyst, Padded("SWATS", 160) + kKat + "xxxx" + kIs + "xxxx", "KAT/S"},
      {kSystemCaseCatalyst, Padded("", 160) + kKat + kIs, "KAT/S"},
      {kSystemIntellicat, kKat + '\x20', "KAT/S"},
  };
  for (const auto& c : cases) {
    const std::string notes = CatNotesConverter(kExtendedLayout).Convert(c.file, c.system);
    std::string keys;
    for (std::size_t at = 16; at < notes.size(); at += 16) keys += notes.substr(at + 2, 6);
    EXPECT_EQ(keys, StenoTextToKeys(c.steno, kStandardLayout)) << c.system;
    EXPECT_EQ(notes.at(17), kExtendedLayout);
  }
  const CatNotesConverter converter(kStandardLayout);
  EXPECT_EQ(
      converter.Convert(converter.Convert(kIs + kKat, kSystemIntellicat), kSystemStenturaFormat),
      kIs6 + kKat6);
}

TEST(ForeignDictionaries, EveryFormatGivesItsLines) {
  const Desk desk;
  const auto stenovations = [](const std::string& text) {
    return Bytes({6 + static_cast<int>(text.size()), 1, 0, 0x21, 0x40, 0}) + text;
  };
  const std::string entries =
      stenovations("WHAT?_") + stenovations("{C}MR._FOX,_JR.:_So") + stenovations("[a|b]");
  const std::string entry_lines =
      "{\\*\\cxs KAT}WHAT{?}\r\n{\\*\\cxs KAT}{S:MR. FOX, JR.}So\r\n{\\*\\cxs KAT}"
      "{\\cxconf [{\\cxc a}|{\\cxc b}]}\r\n";
  const struct {
    int system;
    std::string file;
    std::string lines;
  } cases[] = {
      {kSystemMicrocat,
       "\xFE\xFE\x08..\x40..\x08..\3" + kIs + "\5cats\3" + kThe + "\1\xFF\xFF\xFE\xFE\x04..\3" +
           kIs + "\4a\nb",
       "{\\*\\cxs KAT S-}cats\r\n{\\*\\cxs KAS S-}a b\r\n"},
      {kSystemStenturaFormat,
       Padded("", 128) +
           Bytes({1, 2, 0, 0x04, 0, 0x84, 0x16, 0, 0x55, 0xFA, 1, 2, 0, 0x40, 0, 1, 0x15}) +
           "s\xFA",
       "{\\*\\cxs KAT}\\s2 \r\n{\\*\\cxs 1-}\\cxds s\r\n"},
      {kSystemStenovations,
       Padded(Little(1022, 2) + entries, 1024) + Little(entries.size(), 2) + entries,
       entry_lines + entry_lines},
      {kSystemCaseCatalyst,
       Padded(Padded("", 16) + "MARK", 515) + Padded("MARK", 14) +
           Bytes({1, 4, 0, 0x21, 0, 0x23, 7}) + "cat\r",
       "{\\*\\cxs KAT}cat/x0D\r\n"},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(WriterRtfConverter(*AnyProgress()).Convert(c.file, c.system), c.lines);
  }
}

// Transcripts -------------------------------------------------------------------------------------

struct ForeignCase {
  int system;
  std::string file;
  std::optional<std::string> companion;
  const char* expected;
};

ForeignCase OmniCat() {
  const auto record = [](const std::string& text, char next, int stroke) {
    return text + '\0' + next + Little(stroke, 3);
  };
  const auto block = [](int next, const std::string& records) {
    return Padded(Padded(Little(0) + Little(next, 2), 29) + records, 2048);
  };
  // The last block refers back to the first. Reading must still end.
  return {kSystemOmnicat,
          Padded("", 2048) + Padded("2", 2048) +
              block(3, record("P", 'C', 1) + record("THE COURT:  So.", '-', 2)) +
              block(2, record("{Title}", 'Q', 0) + record(" Q.  A^cat", 'q', 1) +
                           record("too?", 'X', 1)),
          Bytes({0x21, 0, 0x20, 0x80, 0, 0}),
          "0|{Title}\n1<KAT>|A~cat too?\n1000|\n3 THE COURT<S>|So.\n"};
}

ForeignCase Maestro() {
  const std::string text =
      Padded("Q.  A <KAT>?\xB9", 74, ' ') + Padded("  MR. X:  Caf\x82.\xB9", 74, ' ');
  const std::string counters =
      Padded(Bytes({203, 203, 203, 203, 203, 0}), 74, '\0').replace(13, 61, 61, '\1') +
      Padded(Bytes({1, 1, 1, 1, 1, 2, 2, 2, 2}), 74, '\3');
  return {kSystemMaestro,
          Padded(Bytes({1, 0, 2, 1, 0, 2, 0, 0, 255}), 4096) + Padded(text, 1999) + counters,
          kIs + ".." + kKat + ".." + kThe + ".." + kIs + ".." + kKat + "..",
          "1|<S>A<KAT> [1]KAT[0]?\n3 MR. X<-T/S>|<KAT>Café.\n"};
}

ForeignCase PremierPower() {
  const auto record = [](const std::string& bytes, int flag = 0) {
    return static_cast<char>(bytes.size() | flag) + bytes;
  };
  const std::string kat = record("\x04\x42\xC1"), is = record("\1");
  const std::string first =
      is + record("\x16\1..") + kat + record("cat") + is + record("\x15s") + kat + '\0';
  const std::string second = "\xFA\xFC" + record("\x16\0.."s, 0x80) + is + record("^ an ^ and") +
                             is + record("^2a ^ b") + is + record(",") + record("\x16\2..", 0x80) +
                             kat + record("THE COURT:") + is + record("No");
  const auto link = [](int previous, int next, std::size_t used) {
    return Little(previous) + Little(next) + Little(used, 2);
  };
  return {kSystemPremierPowerOzpc, Padded(second, 1024, 'x') + Padded(first, 1024, 'x'),
          Padded("", 11) + link(1, 1, second.size()) + link(-1, 0, first.size()),
          "1<S>|<KAT>cat<S>s <KAT>[1]KAT[0]?\n2|<S>[2]\\an\\and[0] <S>[3]b<S>[0],\n3 THE "
          "COURT|<KAT/S>No\n"};
}

std::vector<ForeignCase> ForeignCases() {
  const std::string tom = Bytes({0, 5, 0x10, 0x40, 0x08, 9, 9, 9, 9});
  const auto pro = [](int stroke) { return Bytes({14, 33, 33 + stroke, 1, 14}); };
  return {
      {kSystemStenocat,
       "Q.\xF1  A}\xF1 [KAT/]\xF1 [a|b]\xF1\r\n.sp 1\r\nTHE COURT:\xF1  Caf\x82 [sic] \x8D\n  "
       "[x\r\nMore\r\n",
       'x' + kIs + 'x' + kThe + 'x' + kKat + 'x' + kIs + 'x' + kThe,
       "1<S>|<-T>A} <KAT>[1]KAT[0] <S>[2]\\a\\b\n3 THE COURT<-T>|Café [sic] [5][x\n6|More\n"},
      {kSystemAristocat,
       "  \xD1.  \xC1 \xE3"
       "at_x\x8D\r\n.>> 2    000002\r\n \xF4oo\r\n.>> 2    000000\r\n\xCDR. X:  So\r\n.>> 3    "
       "000001\r\n",
       kThe + '\x10' + kIs + '\x10' + kThe + '\x10' + kKat + '\x10' + kIs + '\0' + kIs + '\0' +
           kThe + '\x10',
       "1<S>|<-T>A <KAT/S/S>cat~x <-T>too\n3 MR. X<-T>|So\n"},
      {kSystemAdvocat,
       "  Q. \0"s + kIs6 + "\x11\1{KAT}.\0"s + kKat6 + "\1 [a/b] 1/2\0"s + kIs6 +
           "\1Anyone\0\x12\1MR. X:\0\x13\1  \\Uso\\u\r\n\0\1More\0"s + kKat6 + '\1',
       {},
       "1<S>|<KAT>[1]KAT[0].<S> [2]\\a\\b[0] 1/2\n2|Anyone\n3 MR. X|so\n0<KAT>|More\n"},
      {kSystemProcat,
       Padded("", 125) +
           "\x14"
           "1.\tQ.\t" +
           pro(0) + "A\\cat\n\t" + pro(1) +
           "{KAT/} {a lot|b}\x0Bx\x0B\x14"
           "2. MR. X:  So\xAD",
       kIs + 'x' + kKat + 'x', "1|<S>A\\cat <KAT>[1]KAT[0] [2]\\a lot\\b\n3 MR. X|So--\n"},
      {kSystemTomcat,
       "\2Q.\xFE\xFE" + tom + "cat\1\xFEtoo\1\rA. Smith\1\rBY MR. X:\xFE" + tom +
           "So\1\3....x\0\0\0\3\r(Off.)\r"s,
       {},
       "1|<KAT>cat[5] too\n6|[5]A. Smith\n3 MR. X|<KAT>So\n7|[5](Off.)\n"},
      {kSystemCimarronPc,
       Padded("", 0x2C00) +
           Padded(Padded(".FIRST", 12) + "\xFF\xFF\n\xA0" + kIs6 + " Q. \x0B\xA1" + kKat6 + "cat ",
                  512, '\1') +
           Padded("", 512, 'e') +
           "\x10"
           "a\x11"
           "b\x12\x12\n\xA1" +
           kKat6 + "\x13KAT\nTHE COURT:    no",
       {},
       "1<S>|<KAT>Cat [2]\\a\\b\n6<KAT>|[1]KAT\n3 THE COURT|no\n"},
      {kSystemXec2001,
       Padded("", 1024) +
           Padded("  Q.  cat <KAT>. {a|b}\r\n\x15ss \r\nMR. X:  \xF3o\r\nmore\x1A", 8192) +
           Padded(Bytes({6, 0xA0, 0, 0, 0x84, 0x08, 0x40, 0x08, 0x80, 0, 0x08, 0x40, 0xE0, 0, 0}),
                  4048) +
           '\6',
       {},
       "1<S>|<KAT/-T>cat <1>[1]KAT[0]. [2]\\a\\b\n3 MR. X|so\n6|more\n"},
      OmniCat(),
      Maestro(),
      PremierPower(),
  };
}

TEST(ForeignTranscripts, EveryFormatGivesItsWordsAndStrokes) {
  const Desk desk;
  for (const ForeignCase& c : ForeignCases()) {
    const std::string rtf = ToRtf(c.system, c.file, c.companion);
    EXPECT_EQ(WordsAndStrokes(*FromRtf(rtf)), c.expected) << rtf.substr(rtf.find("Paren;"));
  }
}

TEST(ForeignTranscripts, RubbishIsKnownByItsLook) {
  const Desk desk;
  const struct {
    const char* text;
    int type;
    bool is_readable;
  } cases[] = {
      {"Where were you, Mr. O'Hara? At 12, rue Élysée.", kPlainText, true},
      {"TPHO*RT/KAO*/AO/RAO*/KWH-/WHR-/-FP/#-9SDZ", kUntranslated, false},
      {"**CORRECTION NEEDED****CORRECTION NEEDED**", kPlainText, false},
      {"@H-Hh.:} xQzW $4$ ~|^ qWxZ", kPlainText, false},
  };
  for (const auto& c : cases) {
    ImportedTranscript imported(CEngDoc().header());
    imported.AddText(Utf8ToWide(c.text), c.type);
    EXPECT_EQ(IsReadable(imported, 100), c.is_readable) << c.text;
  }
}

TEST(ForeignFiles, DamagedOnesGiveWholeRtfOfAModestSize) {
  const Desk desk;
  std::mt19937 random(2);
  for (const ForeignCase& c : ForeignCases()) {
    for (int round = 0; round < 60; ++round) {
      std::string file = c.file, companion = c.companion.value_or("");
      for (std::string* bytes : {&file, &companion}) {
        for (char& byte : *bytes) {
          if (random() % (round % 3 == 0 ? 1 : 12) == 0) byte = static_cast<char>(random());
        }
        if (round % 2 == 0) bytes->resize(random() % (bytes->size() + 1));
      }
      const std::string rtf = ToRtf(c.system, file, companion);
      ASSERT_LT(rtf.size(), 1000 + 100 * (file.size() + companion.size()));
      FromRtf(rtf);
      ExportPremierPower(file);
      ExportXec2001(file);
      for (int system = kSystemPremierPowerOzpc; system <= kSystemStenturaFormat; ++system) {
        if (round > 2) break;
        if (CatNotesConverter::Knows(system)) CatNotesConverter(0).Convert(file, system);
        EXPECT_TRUE(WriterRtfConverter(*AnyProgress()).Convert(file, system));
      }
    }
  }
  const std::string abyss(200'000, '{');
  EXPECT_LT(ExportPremierPower(abyss).size() + ExportXec2001(abyss).size(), 20'000u);
}

TEST(ForeignTranscripts, WhatIsExportedReadsBack) {
  const Desk desk;
  std::string rtf = "{\\rtf1{\\stylesheet{\\s1 Question;}{\\s3 Colloquy;}}";
  for (int i = 0; i < 400; ++i) {
    rtf +=
        "{\\*\\cxs STKPWHR}\\s1 {\\*\\cxs -T/KAT/#1}The [cat] {\\*\\cxs STPH-FPL}\\cxun STPH\\_FPL "
        "{\\*\\cxs APB}{\\cxconf [{\\cxc an}|{\\cxc and}]} {\\*\\cxs S}" +
        std::string(i % 100, 'x') + ".\\par\\s3 {\\cxa THE COURT:  }{\\*\\cxs SO}So.\\par";
  }
  const auto document = FromRtf(rtf + '}');
  const std::string file = ExportXec2001(*MakeRtfTranscript(ExportRange(*document)));
  EXPECT_EQ(file.substr(0, 9), "INFO40A\0\x85"s);
  EXPECT_EQ(file.size() % 12288, 1024u);
  EXPECT_EQ(file.substr(file.size() - 8), "\xFF\x7F\x50\x46\0\0\xFF\4"s);
  EXPECT_EQ(WordsAndStrokes(*FromRtf(ToRtf(kSystemXec2001, file))), WordsAndStrokes(*document));
  const std::string ngl = ExportPremierPower(*MakeRtfTranscript(ExportRange(*document)));
  EXPECT_EQ(WordsAndStrokes(*FromRtf(ToRtf(kSystemPremierPowerOzpc, ngl))),
            WordsAndStrokes(*document));
}

TEST(PremierPower, TestimonyComesBackWordForWord) {
  const Desk desk;
  const auto document = MakeTranscript(
      "H Smith v. Jones\nF Page\nQ Did he say \"no?\"\nA \"Yes,\" he did (twice).  It's re-asked "
      "-- "
      "then\n1000\nS MR. KIRBY|Objection: form.\nT\nT BY MR. KIRBY:\nQ And you\nA Left.");
  const std::string file = ExportPremierPower(*MakeRtfTranscript(ExportRange(*document)));
  EXPECT_EQ(WordsAndStrokes(*FromRtf(ToRtf(kSystemPremierPowerOzpc, file))),
            "22|Smith v. Jones\n1|Did he say \"no?\"\n2|\"Yes,\" he did (twice).  It's re-asked -- "
            "then\n1000|\n3 MR. KIRBY|Objection: form.\n0|\n0|BY MR. KIRBY:\n1|And you\n2|Left.\n");
}

TEST(PremierPower, RecordsOfTheExport) {
  const std::string styles = "{\\rtf1{\\stylesheet{\\s1 Question;}{\\s3 Colloquy;}}";
  const struct {
    const char* rtf;
    std::string records;
  } cases[] = {
      {"cat , ",
       "\x83"
       "cat\x82 ,"},
      {"{\\*\\cxs TP}if{\\*\\cxs -T}.", "\1\n\2if\1\xC1\1."},
      {"so.{\\*\\cxs TP}  If", "\x83so.\x81\x15\x81 \1\n\2If"},
      {"{\\cxconf [{\\cxc an}|{\\cxc and}]}", "\x8A^ an ^ and"},
      {"said--no \\b0 caf\\'e9",
       "\x88said--no\x82\x0F\1\x82\x1C\1\x84"
       "cafe"},
      {"\\u321?\\'f3d\\u378?", "\x84Lodz"},
      {"{\\*\\cxs S}\\cxun S\\par\\s1 {\\cxa Q.}",
       "\1\1\0\x81\x1E\x83\x16\1\x81\xFA\xFC\x83\x12\x81\1"s},
      {"A.\\s3 {\\cxa X:   }",
       "\x82"
       "A.\x83\x16\2\x81\xFA\xFC\x83\x12\x81\2\x83X: "},
  };
  for (const auto& c : cases)
    EXPECT_EQ(ExportPremierPower(styles + c.rtf + '}'), c.records + "\x81 ");
}

TEST(ForeignFiles, AFailureLeavesSourceAndTarget) {
  Desk desk;
  const auto source = desk.folder / "job.ste", target = desk.folder / "job.not";
  ASSERT_TRUE(ReplaceFile(source, Padded("", 128) + "\1\1\0abcx\xFA"s) &&
              ReplaceFile(target, "earlier"));
  const CatNotesConverter notes(kStandardLayout);
  const auto reason = [](const ConversionResult& result) { return result.written.reason(); };
  EXPECT_THAT(reason(notes.Convert(desk.folder / "gone", target, kSystemAdvocat)),
              HasSubstr("gone"));
  EXPECT_THAT(reason(notes.Convert(target, target, kSystemAdvocat)), HasSubstr("job.not"));
  EXPECT_THAT(reason(notes.Convert(source, target, kSystemMaestro)), HasSubstr("job.ste holds no"));
  EXPECT_THAT(reason(notes.Convert(source, target, kSystemXec5)),
              HasSubstr("Undefined Cat System"));
  desk.prompts.CancelProgressAfter(0);
  EXPECT_TRUE(
      WriterRtfConverter(*AnyProgress()).Convert(source, target, kSystemStenturaFormat).cancelled);
  EXPECT_EQ(desk.Shell("cat job.not"), "earlier");
}

}  // namespace
}  // namespace quorvex
