#include "string_ids/dictionary.h"

#include <random>

#include <gmock/gmock.h>

#include "dictionary/made_entries.h"
#include "interchange/desk.h"
#include "interchange/dictionaries/dictionary_export.h"
#include "interchange/dictionaries/dictionary_import.h"
#include "interchange/dictionaries/dictionary_lines.h"
#include "interchange/dictionaries/entry_texts.h"
#include "string_ids/interchange.h"
#include "string_ids/writers.h"
#include "support/full_disk.h"
#include "translation/output_stage.h"
#include "writers/dictionaries/steno_dict.h"

namespace quorvex {
namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using Format = DictionaryLineReader::Format;

std::string FromCre(const std::string& text) {
  DictionaryLineReader reader(Format::kRtf, kStandardLayout, [] { return false; });
  return reader.Read("{\\*\\cxs KAT}" + text).value_or(DixEntry()).text;
}

TEST(EntryTexts, ComeBackFromRtfAsTheyWere) {
  for (const char* text : {"plain words",
                           "{^ing}",
                           "{^.com}",
                           "{^,000}",
                           "{re^}",
                           "{^}",
                           "{.}",
                           "{,}",
                           "{?}",
                           "{--}",
                           "{ \"}",
                           "{\" }",
                           "{-|}",
                           "Mr.{-|}",
                           "{Q}",
                           "{A}Yes",
                           "{S:MR. KIRBY}",
                           "{S:THE COURT}Go on",
                           "{P}",
                           "{N}",
                           "{F}",
                           "{&a}",
                           "{&-b}",
                           "{#M}",
                           "{DELETE}",
                           "{DECIMAL}",
                           "{<caption}",
                           "a{~}b",
                           "john_smith",
                           "+1",
                           "C:\\temp",
                           "<sic>",
                           "{CAPON}",
                           "\\there\\their",
                           "\\line\\lien\\tab",
                           "\\{^ing}\\thing",
                           "{^.com}{^}",
                           "{Q}well{^}",
                           "caf\xE9"}) {
    const std::string expected = text == std::string("{Q}well{^}") ? "{Q}{well^}" : text;
    EXPECT_EQ(FromCre(InternalEntryTextToCre(text)), expected) << InternalEntryTextToCre(text);
  }
}

TEST(EntryTexts, OfOtherSystemsAreUnderstood) {
  const std::pair<const char*, const char*> cases[] = {
      {"foot\\cxds ball", "football"},
      {"caf\\'e9", "caf\xE9"},
      {"{\\'E9}lan", "\xE9lan"},
      {"\\cxds . \\cxfc ", "{.}"},
      {"\\par\\s12 x", "{N}x"},
      {"\\cxfing b", "{&b}"},
      {"{\\*\\cxkeys x}", "{M:V8 Macro}"},
      {"<NIK 3>", "{CMD3}"},
      {"3:\\cxds ", "3{#T}"},
      {"\\plain\\ul a\\ul0", "{u}a{n}"},
      {"\\cxfl a", "{l1}a{l0}"},
      {"x{\\*\\cxsvatfoo 1}{\\*\\cxcomment Ask}", "x"},
      {",", "{,}"}};
  for (const auto& [cre, ours] : cases) EXPECT_EQ(FromCre(cre), ours) << cre;
  EXPECT_EQ(FromCre(InternalEntryTextToCre("{^}.com")), "{^.com}");

  const std::pair<const char*, const char*> old_cases[] = {
      {"QUESTION+Did+you", "{Q}Did you"},         {"^ing", "{^ing}"},    {"to\\two", "\\to\\two"},
      {"S:THE COURT+Yes", "{S:THE COURT}Yes"},    {"Mr.|", "Mr.{-|}"},   {"#M", "{#D}"},
      {"\x02loud\x02", "{A:bold}loud{A:normal}"}, {"caf\x82", "caf\xE9"}};
  for (const auto& [old, ours] : old_cases) {
    std::string text = old;
    TextDixEntryToInternal(text, true);
    EXPECT_EQ(text, ours);
  }
}

TEST(EntryTexts, LeaveNoCommandInTheTranscript) {
  for (const char* cre :
       {"<NIK 9>", "\\cxtbreak", "\\cxnoend", "\\cxsgcaptionflush ", "\\cxsgoops ", "\\ul \\ul0 ",
        "\\super \\nosupersub ", "\\par\\s32", "\\cxfc ", "\\page"}) {
    EXPECT_THAT(Written({"one way", FromCre(cre), "back"}),
                testing::Not(testing::ContainsRegex("[{}|$]|CMD|NULL|FLUSH|PGH|untran|super")))
        << cre;
  }
}

TEST(EntryTexts, RandomLinesDoNoHarm) {
  const char* pieces[] = {"{",     "}",    "\\",         "\\s",     "3",
                          " ",     "^",    "{S:",        "\\'",     "\\cxds",
                          "\\par", ":",    "{\\cxa ",    "\\cxfl ", "+",
                          " = ",   "\"",   "\xFF",       "[M:",     "]",
                          "<",     "{\\s", "{\\*\\cxs ", "a",       "{\\*\\cxaidata "};
  std::mt19937 random(1);
  for (int i = 0; i < 6000; ++i) {
    std::string line = i % 2 != 0 ? "{\\*\\cxs KAT}" : "";
    for (auto n = random() % 10; n > 0; --n) line += pieces[random() % std::size(pieces)];
    InternalEntryTextToCre(line);
    DictionaryLineReader reader(static_cast<Format>(i % 3), kStandardLayout, [] { return true; });
    const auto entry = reader.Read(line);
    ASSERT_FALSE(entry && entry->text.empty()) << line;
  }
}

struct DictionaryFiles : testing::Test, Desk {
  DictionaryFiles() { prompts.Answer(str::kTrimRedundantEntries, Answer::kNo); }

  bool Import(const char* name, std::string_view content) {
    return ImportDictionary(*dix, folder.Write(name, content), registry.dictionaries, {});
  }
  bool Export(const DictionaryExport& job) {
    return ExportDictionary(*dix, job, user, registry.dictionaries);
  }
  std::vector<std::string> Lines() {
    std::vector<std::string> lines;
    for (DixEntry e; dix->GetIndex().GetEntryAt(int(lines.size()), e) == DixResult::kDone;) {
      lines.push_back(e.FormatListLine());
    }
    std::ranges::sort(lines);
    return lines;
  }

  DixRegistry::Lease dix = registry.dictionaries.Open(folder / "main.dix");
};

TEST_F(DictionaryFiles, RtfCarriesKeysTextsAndWhatConflictsHaveLearned) {
  DixEntry conflict = Entry("THR", "\\there\\their");
  conflict.SetAIData("\x01\x02\x31");
  for (const DixEntry& entry : {conflict, Entry("KAT HROG", "catalog"),
                                Entry("\"b t w\"", "by the way"), Entry("KHROG", "{=KAT HROG}")}) {
    dix->StoreEntry(entry);
  }
  ASSERT_TRUE(Export({folder / "out.rtf"}));
  dix = registry.dictionaries.Open(folder / "other.dix");
  ASSERT_TRUE(Import("in.rtf", folder.Read("out.rtf")));
  EXPECT_THAT(Lines(), ElementsAre("\"b t w\"  =  by the way", "KAT HROG  =  catalog",
                                   "KHROG  =  catalog", "THR-  =  \\there\\their"));
  DixEntry found = Entry("THR");
  dix->Lookup(found);
  EXPECT_EQ(found.AIData(), "\x01\x02\x31");
  EXPECT_THAT(prompts.Asked(), ElementsAre(str::kTrimRedundantEntries));
}

TEST_F(DictionaryFiles, ImportAsksOnceAndConvertsOnce) {
  prompts.Answer(str::kTrimRedundantEntries, Answer::kYes);
  prompts.Answer(str::kWindowsOrDos, 1);
  Import("a.txt",
         "caf\x82 = KAF\r\nTPHAOEF  =  na\x8Bve\r\nOF T  =  of the\r\nOFT  =  of the\r\nno entry");
  EXPECT_THAT(prompts.Asked(), ElementsAre(str::kTrimRedundantEntries, str::kWindowsOrDos));
  Import("b.SDF", "[S:TKPWO/-G]going\nelse");
  Import(
      "c.rtf",
      "{\\rtf1{\\stylesheet{\\s5 Colloquy;}}\n{\\*\\cxt1}{\\*\\cxs KORT}\\par\\s5 THE COURT:  \n}");
  EXPECT_THAT(Lines(), ElementsAre("KAF  =  caf\xE9", "KORT  =  {S:THE COURT}", "OFT  =  of the",
                                   "TKPWO -G  =  going", "TPHAOEF  =  na\xEFve"));
}

TEST_F(DictionaryFiles, ImportSaysWhatWentWrong) {
  EXPECT_FALSE(Import("a.txt", "no entries"));
  EXPECT_FALSE(Import("old.dix", "something else"));
  EXPECT_TRUE(Import("cut.rtf", "{\\rtf1\n{\\*\\cxs KAT}cat\n{\\*\\cxs TK"));
  EXPECT_THAT(prompts.Asked(),
              testing::IsSupersetOf(
                  {str::kNothingToImport, str::kImportStoppedShort, str::kNothingToImport}));
  EXPECT_THAT(Lines(), ElementsAre("KAT  =  cat"));
}

TEST_F(DictionaryFiles, ExportFollowsFilterOrderAndStart) {
  Import("a.txt", "SAT  =  sat\nTAT  =  tat\nKAT  =  cat\nHAT  =  hat\nPOT  =  pot\n");
  DixSortIndex& rows = dix->store().CreateIndex();
  const auto words = [&](DixSortKind kind, bool ascending, const char* start) {
    rows.SetSort({kind, ascending, "", "at"});
    Export({folder / "out.txt", DixExportFormat::kWordList, &rows, Entry(start).key});
    return folder.Read("out.txt");
  };
  EXPECT_EQ(words(DixSortKind::kText, true, "HAT"), "hat\r\nsat\r\ntat\r\n");
  const std::string up = words(DixSortKind::kSteno, true, "KAT");
  const std::string down = words(DixSortKind::kSteno, false, "KAT");
  EXPECT_TRUE(up.starts_with("cat") && down.starts_with("cat"));
  EXPECT_EQ(up.size() + down.size(), 5 * std::string("cat\r\n").size());

  const FullDisk full(8);
  EXPECT_FALSE(Export({folder / "out.txt"}));
  EXPECT_EQ(folder.Read("out.txt"), down);
}

TEST_F(DictionaryFiles, GoToWritersAndOtherDictionaries) {
  Import("a.txt", "KAT  =  cat\n\"teh\"  =  the\n");
  ASSERT_TRUE(Export({folder / "p.pdx", DixExportFormat::kPassport}));
  StenoDict passport;
  ASSERT_TRUE(passport.Open(user.ResolveFolder("WRITER", "p.pdx")));
  EXPECT_EQ(passport.GetCount(), 1);

  ASSERT_TRUE(Export({folder / "copy.dix", DixExportFormat::kExtendedSteno}));
  EXPECT_EQ(registry.dictionaries.Open(folder / "copy.dix")->GetIndex().GetCount(), 2);

  user.settings.translation.stentura_mem = 16;
  EXPECT_FALSE(Export({{}, DixExportFormat::kStentura}));
  EXPECT_THAT(prompts.Asked(), Contains(str::kWriterDictionaryTooLarge));
  EXPECT_EQ(FormatExportLine(DixExportFormat::kStentura, Entry("S", "{S:JO}{^x}"), user.settings),
            "\x16\x02JO:\x15x");
  user.settings.document.page_layout.all_caps_print = 1;
  EXPECT_THAT(FormatExportLine(DixExportFormat::kRtf, Entry("S", "{i}a{n}"), user.settings),
              HasSubstr("{i}A{n}"));
}

}  // namespace
}  // namespace quorvex
