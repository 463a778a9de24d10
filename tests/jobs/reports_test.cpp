#include <random>

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "command_ids.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "core/time/clock.h"
#include "document/document_registry.h"
#include "document/editing/text_edit.h"
#include "document/model/print_command.h"
#include "document/model/speakers.h"
#include "document/pages/line_numbers.h"
#include "editor/blocks/block_files.h"
#include "editor/edit_commands.h"
#include "interchange/transcripts/transcript_export.h"
#include "jobs/delivery/export_notice.h"
#include "jobs/reports/index_check.h"
#include "jobs/reports/index_collector.h"
#include "jobs/reports/index_preview.h"
#include "jobs/reports/inserted_index.h"
#include "jobs/reports/placed_index.h"
#include "jobs/reports/timekeeper.h"
#include "layout/exports/ascii_file.h"
#include "layout/lines/label_fields.h"
#include "layout/scripted_transcript.h"
#include "string_ids/core.h"
#include "string_ids/document.h"
#include "string_ids/jobs.h"
#include "support/scripted_prompts.h"
#include "support/temp_folder.h"

namespace quorvex {
namespace {

using testing::ElementsAre;

std::string Repeat(const std::string& line, int times) {
  std::string lines;
  while (times-- > 0) lines += line;
  return lines;
}

/// The label and text of each paragraph.
std::vector<std::string> LinesOf(CEngDoc& document) {
  std::vector<std::string> lines;
  CDocHandle at(document);
  do {
    lines.push_back(WideToUtf8(at.GetLabelText() + u'|' + at.GetParagraphText()));
  } while (at.StepParagraph(true));
  return lines;
}

CDocHandle FindText(CEngDoc& document, std::u16string_view text) {
  CDocHandle at(document);
  while (at.GetParagraphText() != text && at.StepParagraph(true)) {
  }
  return at;
}

class Reports : public testing::Test {
 protected:
  std::filesystem::path Save(const std::string& name, const CEngDoc& content) {
    const std::filesystem::path file = user.ResolveFolder("JOB", name);
    auto saved = registry.transcripts.Open(file);
    saved->SetParagraphs(content.GetParagraphs());
    saved->EditHeader() = content.header();
    registry.transcripts.Close(saved);
    return file;
  }

  TempFolder home;
  CUserSet user{{home / "program", home / "docs", home / "desktop", {}}};
  UserSetReplacement use{user};
  DocumentRegistry registry;
  DocumentRegistry::Replacement use_registry{registry};
  ScriptedPrompts prompts;
};

// --- Automatic index

class Index : public Reports {
 protected:
  /// Collects the index of a script: "EXBT: text/description/location, ...". Lines of the script
  /// that begin with ">" are index commands.
  std::string Collect(std::string script, const ReportScope& scope = {}) {
    std::string text;
    const auto document = Make(std::move(script));
    for (const AutoIndex& index : CollectIndex(CDocHandle(*document), scope)) {
      text += WideToUtf8(index.name) + ":";
      for (const AutoIndexItem& item : index.items) {
        text += " " + WideToUtf8(item.text + u'/' + item.description + u'/' + item.GetLocation());
      }
      text += ";";
    }
    return text;
  }
  static std::unique_ptr<CEngDoc> Make(std::string script) {
    script = '\n' + script + "\nT end";
    ReplaceAll(script, "\n>", "\n1011 0|");
    return MakeTranscript(script);
  }
};

TEST_F(Index, CommandsAndRulesMakeItems) {
  const std::pair<std::string, std::string> cases[] = {
      {">X|a|||{TR:1}{P}\n1000 0\nT x\n1000 0\n>X|a|||{TR:1}{P}\n>X|a||+|{TR:2}{P}",
       "X: a/+/{TR:1}{P1}{TR:2}{P2} a//{TR:1}{P2};"},
      {">X|a\n>X|a\n>X||||{TR:1}{P}\n>X|{}|||{P}\n>X\n>|b", "X: a// a//{TR:1}{P1};"},
      {"T w\n>X|a|||{P}\n1000 0\nT x", "X: a//{P2};"},
      {"1014 3\nT x\n>X|a|||{PR} {L} {V}\n>X|b|||{LR}{Vr}", "X: a//{PR1} 2 3 b//{LR2}{Vr3};"},
      {"1013 0|{r##}\n>X|a|||{P}\nT x\n1000 0\n1013 0|{P##}\n>X|b|||{P}", "X: a//{Pr1} b//{P2};"},
      {"1013 0|Page {P###}A.\n>X|a|||{TR:1}{P}, {L}\nT x", "X: a//{TR:1}{P1}A, 1;"},
      {"1013 0|- B-{r##} -\n>X|a|||{P}\nT x", "X: a//B-{Pr1};"},
      // An item goes with the text behind it, also when that alone was sealed.
      {"redact = 1\n>X|a\nT [redact]x\n>X|b\nT x[redact]y", "X: b//;"},
      {">P\\D|a\n>D|b\n>P\\D|c", "P: a//;D: b// c//;"},
      {">X|C:*\nS MR. LEE|Yes.", "X: MR. LEE//;"},
      {"P EXHIBIT 1\n>X|No. \\1||\\2\\7|{P}| EXHIBIT (\\d+)( B)?\nP EXHIBIT 12 WAS MARKED",
       "X: No. 12/\\7/{P1};"},
      {">X|\\1|||{L}|EXAMINATION{N}(.+):\nC EXAMINATION\nS MR. LEE|Good day.", "X: MR. LEE//2;"},
      // An invalid expression, and one that would take forever, must not stop the others.
      {">X|a||||(\n>X|b||||(x+x+)+y\n>X|c||||xx\nT " + std::string(5000, 'x'), "X: c//;"},
      // The page must be that of the words that were found, not that of the paragraph's start.
      {">X|a|||{P}|needle\nA " + Repeat("hay ", 500) + "needle", "X: a//{P2};"},
      {">X|Exhibit 5|||{P}\nQ " + Repeat("hay ", 500) +
           "exhibit\x10"
           "5 needle",
       "X: Exhibit 5//{P2};"},
      {">X|The knife|||{P}\nQ " + Repeat("hay ", 500) + "exhibit 5", "X: The knife//{P1};"},
      {">X|No. \\1|||{P}|exhibit (\\d+)\nQ See exhibit\x10"
       "5?",
       "X: No. 5//{P1};"},
      {">X|NUMSORT\n>X|E 10\n>X|E 9\n>X|E 9A", "X: E 9// E 9A// E 10//;"},
      {">X|apple\n>X|Banana\n>X|ALPHASORT", "X: Banana// apple//;"},
      {">X|SORT\n>X|Witness\n>X|E 10\n>X|E 2", "X: E 2// E 10// Witness//;"},
  };
  for (const auto& [script, expected] : cases) EXPECT_EQ(Collect(script), expected) << script;
  EXPECT_THAT(prompts.Asked(), ElementsAre());
}

TEST_F(Index, CoversTheChosenVolumesOfSeveralTranscriptsOnce) {
  const std::string rule = ">X|\\1|||{V}|EXHIBIT (\\d+)\n";
  const auto second =
      Save("Two.qvx", *Make("1014 2\n" + rule + "P EXHIBIT 2\n1014 3\nP EXHIBIT 3"));
  const ReportScope scope{"1-2", {home / "gone.qvx", second, second}};
  EXPECT_EQ(Collect(rule + "P EXHIBIT 1", scope), "X: 1//1 2//2;");
  EXPECT_THAT(prompts.Asked(), ElementsAre(str::kFileDidNotOpen));
  EXPECT_TRUE(registry.transcripts.all().empty());
}

TEST_F(Index, InFrontItsPagesAreRightAndASecondOneTakesItsPlace) {
  Save("EXBT.qvx", *MakeTranscript("C EXHIBITS"));
  Save("EXBT2.qvx", *MakeTranscript("C EXHIBITS, CONTINUED"));
  std::string script = ">NONE|SORT\n>EXBT|No. \\1|Fixed||{TR:9}{P}|EXHIBIT (\\d+)\n";
  for (int i = 1; i <= 30; ++i) script += "Q Is this it?\nP EXHIBIT " + IntToString(i) + "\n";
  const auto document = Make(script);
  const std::vector<std::string> before = LinesOf(*document);
  EditSession edit(*document);
  prompts.Answer(str::kRemoveExistingIndex, Answer::kYes);
  for (int run = 0; run < 2; ++run) {
    OfferToRemoveIndex(edit);
    EXPECT_EQ(LinesOf(*document), before);
    IndexPreview preview(*document, CollectIndex(CDocHandle(*document), {}));
    EXPECT_EQ(preview.page_count(), 2);
    preview.SetPageCount(0);
    EXPECT_EQ(LinesOf(preview.document())[3], "No. 1{TR:9}{P1}|");
    preview.SetPageCount(2);
    edit.cursor.MoveToDocumentStart();
    preview.InsertIndexText(edit);

    const CDocHandle continued = FindText(*document, u"EXHIBITS, CONTINUED");
    EXPECT_TRUE(continued.IsAtPageTop() && continued.GetPage() == 2);
    for (int i = 1; i <= 30; ++i) {
      const int page = FindText(*document, u"EXHIBIT " + IntToWideText(i)).GetPage();
      EXPECT_THAT(LinesOf(*document), testing::Contains("No. " + IntToString(i) + "{TR:9}{P" +
                                                        IntToString(page) + "}|"));
    }
  }
  EXPECT_THAT(prompts.Asked(), ElementsAre(str::kRemoveExistingIndex));
  EXPECT_EQ(CollectIndex(edit.cursor, {}).back().items.size(), 30)
      << "its own lines aren't indexed";
  ASSERT_TRUE(edit.Undo());
  EXPECT_EQ(LinesOf(*document), before);
}

TEST_F(Index, ItsPageNumbersAreThoseThatArePrinted) {
  const auto second = Save("Two.qvx", *Make(">X|F|||{P}\nT F"));
  std::mt19937 random(5);
  for (int round = 0; round < 60; ++round) {
    // Makes pages with one line each. Some of them have a page number of their own.
    const int pages = 1 + static_cast<int>(random() % 40);
    std::string script;
    for (int page = 0; page < pages; ++page) {
      const std::string name = "N" + IntToString(page);
      const int number = random() % 4 == 0 ? 1 + static_cast<int>(random() % 200) : 0;
      if (page > 0) script += "1001 " + IntToString(number) + '\n';
      script += ">X|" + name + "|||{P}\nT " + name + '\n';
    }
    SCOPED_TRACE(script);
    const auto document = Make(script);
    EditSession edit(*document);
    const int place = static_cast<int>(random() % 1000) % pages;
    edit.cursor = FindText(*document, u"N" + IntToWideText(place));
    IndexPreview preview(*document, CollectIndex(edit.cursor, {"all", {second}}));
    preview.InsertIndexText(edit);
    const std::vector<std::string> lines = LinesOf(*document);
    EXPECT_THAT(lines, testing::Contains("F{P1}|"));
    for (int page = 0; page < pages; ++page) {
      const std::u16string name = u"N" + IntToWideText(page);
      const int printed = FindText(*document, name).GetPage();
      ASSERT_THAT(lines,
                  testing::Contains(WideToUtf8(name + u"{P" + IntToWideText(printed) + u"}|")));
    }
  }
}

TEST_F(Index, InTheMidstOfAPageItsNumbersAreThoseThatArePrinted) {
  const auto has_line = [](CEngDoc& document, const CDocHandle& entry) {
    const std::u16string line = entry.GetParagraphText() + u"{P" + IntToWideText(entry.GetPage()) +
                                u"} " + IntToWideText(GetLineNumber(entry)) + u'|';
    return std::ranges::count(LinesOf(document), WideToUtf8(line)) == 1;
  };
  std::mt19937 random(9);
  for (int round = 0; round < 40; ++round) {
    std::string script;
    const int entries = 5 + static_cast<int>(random() % 60);
    for (int i = 0; i < entries; ++i) {
      const std::string name = "N" + IntToString(i);
      script += Repeat("Q And then?\n", static_cast<int>(random() % 5));
      if (random() % 20 == 0) script += "1001 " + IntToString(1 + random() % 99) + '\n';
      script += ">X|" + name + "|||{P} {L}\nT " + name + '\n';
    }
    SCOPED_TRACE(script);
    const auto document = Make(script);
    EditSession edit(*document);
    for (auto steps = random() % 100; steps > 0; --steps) edit.cursor.StepParagraph(true);
    IndexPreview preview(*document, CollectPlacedIndex(edit.cursor, {}));
    preview.InsertIndexText(edit);
    for (int i = 0; i < entries; ++i) {
      const std::u16string name = u"N" + IntToWideText(i);
      ASSERT_TRUE(has_line(*document, FindText(*document, name))) << i;
    }
    ASSERT_FALSE(IsIndexOutdated(*document));
  }
}

TEST_F(Index, IsOutdatedOnceAnItemStandsElsewhere) {
  const auto first = Save("One.qvx", *Make(">X|a|||{TR:1}{P}\nT a"));
  const auto document = Make(">X|a|||{TR:2}{P}\nT a\n>X|a 2|||{P}\nT b\n>X|c|||{P}\nT c");
  EXPECT_FALSE(IsIndexOutdated(*document));
  EditSession edit(*document);
  IndexPreview(*document, CollectPlacedIndex(edit.cursor, {"all", {first}})).InsertIndexText(edit);
  const auto erase = [&](const std::string& line) {
    const std::vector<std::string> lines = LinesOf(*document);
    ASSERT_THAT(lines, testing::Contains(line));
    CParagraph* at = &document->GetFirstParagraph();
    for (auto i = std::ranges::find(lines, line) - lines.begin(); i > 0; --i) at = at->Next();
    document->RemoveParagraph(*at);
  };
  erase("c{P2}|");  // a line that the user doesn't want
  erase("a{TR:2}{P2}{TR:1}{P1}|");
  EXPECT_FALSE(IsIndexOutdated(*document)) << "\"a\" isn't \"a 2\"";
  erase("Page break|");
  ExportNotice notice;
  for (int file = 0; file < 2; ++file) notice.Add(*document);
  notice.Tell();
  EXPECT_THAT(prompts.Asked(), ElementsAre(str::kIndexIsOutdated));
}

TEST_F(Index, IsOutdatedOnceAnItemHasOtherWordsOrHasComeOrGone) {
  const struct {
    const char16_t* words;
    const char16_t* corrected;
    const char16_t* line;  ///< of the index, if the user corrects that, too
    bool is_outdated;
  } cases[] = {
      {u"No.", u"Not.", u"", false},
      {u"No.", u"Exhibit 3 plan", u"", true},
      {u"Exhibit 1 letter", u"Exhibit 9 letter", u"", true},
      {u"Exhibit 1 letter", u"Exhibit 9 letter", u"Exhibit 9{P1}", false},
      {u"Exhibit 1 letter", u"Exhibit 1 email", u"", true},
      {u"Exhibit 1 letter", u"", u"", true},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(WideToUtf8(c.corrected));
    const auto document = Make(
        "redact = 1\n>X|Exhibit \\1||\\2|{P}|Exhibit (\\d+) (\\w+)\n"
        "T Exhibit 1 letter\nA No.\nT [redact]Exhibit 2 map\nT end");
    EditSession edit(*document);
    edit.cursor.MoveToDocumentEnd();
    IndexPreview(*document, CollectPlacedIndex(edit.cursor, {})).InsertIndexText(edit);
    EXPECT_FALSE(IsIndexOutdated(*document));
    FindText(*document, c.words).GetParagraph().SetText(c.corrected);
    if (*c.line) document->EditHeader().labels.back() = c.line;
    EXPECT_EQ(IsIndexOutdated(*document), c.is_outdated);
    document->EditHeader().layout.redact = 0;
    EXPECT_TRUE(IsIndexOutdated(*document)) << "the sealed original has one more";
  }
}

TEST_F(Reports, ExportsTellOfPagesThatLackTheirWarnings) {
  const struct {
    const char* script;
    bool is_reduced;
    bool is_told;
  } cases[] = {
      {"T open\nH Confidential - Attorneys' Eyes Only\nT closed", true, true},
      {"T open\nH Confidential - Attorneys' Eyes Only\nT closed", false, false},
      {"F Filed under seal\nT closed", true, true},
      {"H Rough Draft - not certified\nT soon", true, true},
      {"H SMITH v. LEE\nT open, not confidential", true, false},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.script);
    const auto document = MakeTranscript(c.script);
    prompts.Forget();
    ExportNotice notice;
    notice.AddPages(*document, PaperOptions(*document, PrintSettings::OfNewUser(), c.is_reduced));
    notice.Tell();
    EXPECT_EQ(std::ranges::count(prompts.Asked(), int{str::kMarkingIsLeftOut}), c.is_told);
  }
}

TEST_F(Reports, TakeFurtherVolumesOfTheirOwnCase) {
  Save("Volume 2.qvx", *MakeTranscript("T Smith"));
  std::filesystem::create_directories(user.ResolveFolder("JOB", "Lee"));
  const auto first = Save("Lee/Volume 1.qvx", *MakeTranscript("T Lee"));
  const auto second = Save("Lee/Volume 2.qvx", *MakeTranscript("T Lee"));
  EXPECT_THAT(ListTranscriptsBeside(first), ElementsAre(first, second));
}

TEST_F(Reports, TextFilesTellOfLettersThatTheyLack) {
  const auto document = MakeTranscript("Q Alpha?");
  document->SetPath(home / "Smith.qvx");
  document->GetFirstParagraph().SetText(u"Łucja wrote \u03B1 and \u03B2.");
  const auto tell = [&](bool is_written, ExportNotice& notice) {
    EXPECT_TRUE(is_written);
    notice.Tell();
    EXPECT_EQ(notice.lost_letters, u"\u03B1\u03B2");
    EXPECT_THAT(prompts.Asked(), ElementsAre(str::kLettersLost));
    prompts.Forget();
  };
  ExportNotice pages;
  tell(WriteAsciiFile(*document, user,
                      {.path = home / "pages.txt", .lost_letters = &pages.lost_letters}),
       pages);
  for (const char* name : {"words.txt", "lines.tlx"}) {
    ExportNotice notice;
    tell(ExportTranscript(ExportRange(*document),
                          {.file = home / name, .lost_letters = &notice.lost_letters}, user),
         notice);
  }
}

TEST_F(Reports, ExportsTellOfBlanksThatNobodyHasFilledIn) {
  const std::pair<const char*, bool> cases[] = {
      {"T in [field]Boston[txt], [field]{|CITY}", true},
      {"T in [field]Boston", false},
      {"1010 0|[field]{|CITY}", false},
  };
  for (const auto& [script, is_told] : cases) {
    prompts.Forget();
    ExportNotice notice;
    notice.Add(*MakeTranscript(script));
    notice.Tell();
    EXPECT_EQ(std::ranges::count(prompts.Asked(), int{str::kBlanksAreEmpty}), is_told) << script;
  }
}

TEST_F(Reports, PrintoutsTellOfJobVariablesThatNobodyHasFilledIn) {
  const auto document = MakeTranscript("T a");
  PrintSettings settings = PrintSettings::OfNewUser();
  const auto is_told = [&](PrintKind kind, const char16_t* heading, const char* cover) {
    settings.multi_print = kind;
    settings.multi_hdr_ftr = heading;
    user.List(SettingsList::kCoverPage) = {"Deposition of", cover};
    prompts.Forget();
    ExportNotice notice;
    notice.AddPrintout(*document, settings);
    notice.Tell();
    return std::ranges::count(prompts.Asked(), int{str::kBlanksAreEmpty}) == 1;
  };
  EXPECT_TRUE(is_told(PrintKind::kPrintMultiPage, u"H:{PLAINTIFF} v.", ""));
  EXPECT_TRUE(is_told(PrintKind::kPrintMultiPage, u"", "{PLAINTIFF}"));
  EXPECT_FALSE(is_told(PrintKind::kPrintFullSized, u"H:{PLAINTIFF} v.", "{PLAINTIFF}"));
  document->SetUserData(u"PLAINTIFF", u"Smith");
  EXPECT_FALSE(is_told(PrintKind::kPrintMultiPage, u"H:{PLAINTIFF} v. {OTHER}", "{PLAINTIFF}"));
}

TEST_F(Index, NumbersHaveColumnsInAFormatThatNobodyHasDefined) {
  const auto document = Make(">X|Exhibit 7|Index1|map|{TR:1}{P}{TR:4}{V}");
  IndexPreview preview(*document, CollectIndex(CDocHandle(*document), {}));
  const CDocHandle item = FindText(preview.document(), u"map");
  EXPECT_EQ(WideToUtf8(GetLabelLine(item)),
            "Exhibit 7 " + std::string(34, ' ') + "2" + std::string(14, ' ') + "1");
}

TEST_F(Index, NoTestimonyEndsUpInItsComments) {
  for (const int index : {-1, 0, 4, 9}) {
    const auto document = MakeTranscript("1011 0|X|a\nQ Was it?\nA Yes, sir.");
    EditSession edit(*document);
    edit.cursor = FindText(*document, u"Yes, sir.");
    edit.cursor.SetCharIndex(index);
    IndexPreview(*document, CollectIndex(edit.cursor, {})).InsertIndexText(edit);
    EXPECT_FALSE(edit.cursor.IsPrintCommand()) << index;
    prompts.Answer(str::kRemoveExistingIndex, Answer::kYes);
    OfferToRemoveIndex(edit);
    EXPECT_THAT(LinesOf(*document), testing::Contains("A|Yes, sir.")) << index;
    EXPECT_FALSE(document->GetLastParagraph().IsPrintCommand()) << index;
  }
}

TEST_F(Index, ATitlePageAboveItStaysWhenItIsMadeAgain) {
  const auto document = MakeTranscript("1011 0|X|a\n1011 0|X|b\nQ Was it?");
  EditSession edit(*document);
  IndexPreview(*document, CollectIndex(edit.cursor, {})).InsertIndexText(edit);
  const auto add_line = [&](CParagraph& behind, const char16_t* text) {
    CDocHandle at(*document, behind, -1);
    DraftTranscript line(*document);
    line.AddParagraph(kFixedFormat, text);
    edit.Change([&] { line.InsertAt(at); });
  };
  add_line(*document->GetFirstParagraph().Next(), u"Title");
  CParagraph* end = &document->GetLastParagraph();
  while (!IsComment(*end, kIndexEnd)) end = end->Previous();
  add_line(*end, u"Below");
  prompts.Answer(str::kRemoveExistingIndex, Answer::kYes);
  OfferToRemoveIndex(edit);
  EXPECT_THAT(LinesOf(*document),
              testing::ElementsAre("|Title", "|Below", "In: |X|a", "In: |X|b", "Q|Was it?"));
}

TEST_F(Index, SealedWordsStaySealedWhenItIsMadeAgain) {
  const auto document = MakeTranscript(
      "1011 0|X|Exhibit 1|Fixed|letter|{P}\n1011 0|X|Exhibit 2|Fixed|map of Smith|{P}\nQ Was it?");
  EditSession edit(*document);
  const auto find_line = [&]() -> CParagraph& {
    CParagraph* at = &document->GetFirstParagraph();
    while (at->IsPrintCommand() || !at->GetPlainText().starts_with(u"map of")) at = at->Next();
    return *at;
  };
  const auto read = [&] {
    std::string text;
    for (const CParagraph* at :
         std::vector<const CParagraph*>{find_line().Previous(), &find_line()}) {
      for (int i = at->text().SkipCodes(0); i < at->text().size(); i = at->text().NextText(i)) {
        const bool is_sealed = at->GetRunAttributesAt(i).type == kRedactedText;
        text += is_sealed ? '*' : static_cast<char>(at->text().At(i));
      }
      text += '|';
    }
    return text;
  };
  IndexPreview(*document, CollectIndex(edit.cursor, {})).InsertIndexText(edit);
  CDocHandle name(*document, find_line(), 0);
  while (name.GetChar() != u'S') name.MoveChars(1);
  edit.Change([&] { RedactText(name, {*document, find_line(), find_line().GetTextLength()}); });
  ASSERT_EQ(read(), "letter|map of *****|");
  prompts.Answer(str::kRemoveExistingIndex, Answer::kYes);
  OfferToRemoveIndex(edit);
  IndexPreview(*document, CollectIndex(edit.cursor, {})).InsertIndexText(edit);
  EXPECT_EQ(read(), "letter|map of *****|");
}

TEST_F(Index, ATitlePageThatIsReadInStaysWhenItIsMadeAgain) {
  const auto title = Save("Title.qvx", *MakeTranscript("T SUPERIOR COURT\nT TRANSCRIPT"));
  const auto document = MakeTranscript("Q Did you?\n1011 0|EXBT|Exhibit 1|Fixed||{P}\nQ Was it?");
  const std::vector<std::string> testimony = LinesOf(*document);
  EditSession edit(*document);
  edit.cursor.MoveToDocumentStart();
  IndexPreview(*document, CollectIndex(edit.cursor, {})).InsertIndexText(edit);
  RunEditCommand(edit, cmd::kTopOfText);
  ReadBlock(edit, title);
  prompts.Answer(str::kRemoveExistingIndex, Answer::kYes);
  OfferToRemoveIndex(edit);
  std::vector<std::string> all = {"|SUPERIOR COURT", "|TRANSCRIPT"};
  all.insert(all.end(), testimony.begin(), testimony.end());
  EXPECT_EQ(LinesOf(*document), all);
}

TEST_F(Index, TakesThePlaceOfTheOneBefore) {
  const auto document = MakeTranscript("T Title\n1011 0|X|a\nQ Was it?\nA Yes, sir.");
  EditSession edit(*document);
  edit.cursor = FindText(*document, u"Was it");
  const auto make = [&] {
    OfferToRemoveIndex(edit);
    IndexPreview(*document, CollectIndex(edit.cursor, {})).InsertIndexText(edit);
  };
  make();
  const std::vector<std::string> lines = LinesOf(*document);
  prompts.Answer(str::kRemoveExistingIndex, Answer::kYes);
  for (const char16_t* const at : {u"Yes, sir.", u"Title"}) {
    edit.cursor = FindText(*document, at);
    make();
    EXPECT_EQ(LinesOf(*document), lines);
  }
}

TEST_F(Index, EachVolumeHasItsOwn) {
  const auto document = MakeTranscript("T One\n1011 0|X|a\n1014 2\nT Two\n1011 0|X|b\nA Yes.");
  EditSession edit(*document);
  const auto make = [&](std::u16string_view at, const ReportScope& scope) {
    edit.cursor = FindText(*document, at);
    OfferToRemoveIndex(edit, scope);
    IndexPreview(*document, CollectIndex(edit.cursor, scope)).InsertIndexText(edit);
  };
  prompts.Answer(str::kRemoveExistingIndex, Answer::kYes);
  make(u"One", {"1"});
  make(u"Two", {"2"});
  EXPECT_THAT(prompts.Asked(), ElementsAre()) << "that of the first volume stays";
  const std::vector<std::string> lines = LinesOf(*document);
  make(u"One", {"1"});
  make(u"Two", {"2"});
  EXPECT_EQ(LinesOf(*document), lines);
  EXPECT_EQ(prompts.Asked().size(), 2u);
}

TEST_F(Index, PrintCommandsAtItsLinesStayWhenItIsMadeAgain) {
  Save("X.qvx", *MakeTranscript("1007 2\nH Exhibits\nC EXHIBITS"));
  const auto document = MakeTranscript("1011 0|X|a||one\n1011 0|X|b||two\nQ Was it?");
  EditSession edit(*document);
  const auto make = [&] {
    edit.cursor.MoveToDocumentStart();
    while (edit.cursor.IsPrintCommand()) edit.cursor.StepParagraph(true);  // windows hide them
    OfferToRemoveIndex(edit);
    IndexPreview(*document, CollectIndex(edit.cursor, {})).InsertIndexText(edit);
  };
  const auto put = [&](std::u16string_view text, int command, int argument) {
    CDocHandle at = FindText(*document, text);
    edit.Change([&] { InsertPrintCommand(at, command, argument); });
  };
  make();
  put(u"one", kNewPageNumber, 212);
  put(u"two", kPageBreak, 0);
  put(u"two", kResumeElements, kOmitPageNumber);
  prompts.Answer(str::kRemoveExistingIndex, Answer::kYes);
  for (int run = 0; run < 2; ++run) {
    make();
    EXPECT_THAT(LinesOf(*document),
                ElementsAre("New page number: 212|", "Resume elements: Page No.|",
                            "Co: |<<INDEX START>>", "Omit elements: Header|", "|Exhibits",
                            "|EXHIBITS", "In: |X", "a |one", "b |two", "Page break|",
                            "Co: |<<INDEX END>>", "In: |X|a||one", "In: |X|b||two", "Q|Was it?"));
  }
}

// --- Timekeeper

class Timekeeper : public Reports {
 protected:
  /// Makes a transcript whose paragraphs begin this many seconds after nine o'clock.
  static std::unique_ptr<CEngDoc> Make(const char* script, std::vector<int> seconds) {
    auto document = MakeTranscript(script);
    auto second = seconds.begin();
    for (CParagraph* at = &document->GetFirstParagraph(); at; at = at->Next()) {
      if (at->IsPrintCommand()) continue;
      ParagraphUnit unit;
      unit.time = MsToTimeBytes((9 * 3600 + *second++) * 1000);
      at->SetUnit(0, unit);
    }
    UpdateSpeaker(*document, u"1", u"MR. LEE");
    document->EditHeader().speakers.back().group = 1;
    return document;
  }
  std::string Report(CEngDoc& document, const ReportScope& scope, const std::vector<int>& formats) {
    std::u16string text;
    for (const auto& line : MakeTimekeeperReport(document, scope, formats)) text += line + u'\n';
    return WideToUtf8(text);
  }
};

TEST_F(Timekeeper, AddsUpSpeakersAndGroupsOverThreeTranscripts) {
  user.settings.document.sq_by_template = "";
  user.settings.edit.speaker_groups = {"", "Plaintiff", "Defense"};
  const auto first = Make("Q a\nS MR. LEE|b\n1011 0|X|a\nQ c\nA d\nP e\nS THE COURT|f\nA g\nQ h",
                          {0, 5, 15, 45, 50, 100, 160, 2600});
  const ReportScope scope{"all",
                          {Save("Two.qvx", *Make("S MR. LEE|a\nQ b\nA c", {0, 1500, 3000})),
                           Save("Three.qvx", *Make("1014 3\nQ a\nA b", {0, 1200}))}};
  EXPECT_EQ(Report(*first, scope, GetTimedFormats(user)),
            "Unknown:  00:00:05\nMR. LEE:  01:10:40\nTHE COURT:  00:01:00\nTotal: 01:11:45\n"
            "Plaintiff: 01:10:40\nDefense: 00:00:00\n");
  EXPECT_EQ(Report(*first, {"3", scope.documents}, {kQuestionFormat, kAnswerFormat}),
            "MR. LEE:  00:20:00\nTotal: 00:20:00\nPlaintiff: 00:20:00\nDefense: 00:00:00\n");
}

TEST_F(Timekeeper, CountsBeyondMidnight) {
  constexpr int kBeforeMidnight = 15 * 3600 - 10;  // seconds from nine o'clock
  user.settings.document.sq_by_template = "";
  const auto document = Make("S MR. LEE|a\nQ b", {kBeforeMidnight, 20 - 9 * 3600});
  EXPECT_THAT(Report(*document, {}, GetTimedFormats(user)),
              testing::StartsWith("MR. LEE:  00:00:30\n"));
}

TEST_F(Timekeeper, ItsReportTakesNoLabelFromTheParagraphBehindIt) {
  const auto document = MakeTranscript("Q Was it?\nA Yes.");
  EditSession edit(*document);
  edit.cursor = FindText(*document, u"Yes.");
  InsertTimekeeperReport(edit, {u"One", u"Total"});
  EXPECT_THAT(LinesOf(*document), ElementsAre("Q|Was it?", "|One", "|Total", "|", "A|Yes."));
}

}  // namespace
}  // namespace quorvex
