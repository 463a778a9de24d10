#include "layout/print/print_run.h"

#include <gmock/gmock.h>

#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "core/time/time_text.h"
#include "layout/exports/text_export.h"
#include "layout/lay_out_page.h"
#include "layout/pages/running_text.h"
#include "layout/print/print_fonts.h"
#include "layout/scripted_transcript.h"
#include "settings/user_set.h"
#include "support/temp_folder.h"

namespace quorvex {
namespace {

using testing::HasSubstr;

/// Pages 1 to 5, and then a second volume with pages 1 to 3. Its last two pages are an excerpt.
constexpr const char* kVolumes =
    "H Jones against Smith\nF Acme Reporting\n"
    "S THE COURT|alpha\n1000 0\nT bravo\n1000 0\nT charlie\n1000 0\nT delta\n1000 0\nT echo\n"
    "1001 1\n1014 2\nT foxtrot\n1005 2\nT golf\n1000 0\nT hotel alpha";

/// The text that belongs to the sheet itself and not to its pages, with a "|" after each piece.
std::string OwnText(const Sheet& sheet) {
  std::string text;
  for (const PageLine& line : sheet.own.page.lines) {
    for (const CTextUnit& unit : line.units) text += WStringToStdString(unit.text) + '|';
  }
  return text;
}

class Printing : public testing::Test {
 protected:
  std::vector<Sheet> Print(CEngDoc& document) {
    PrintRun run(document, user, job, measurer);
    std::vector<Sheet> sheets;
    while (auto sheet = run.NextSheet()) {
      sheets.push_back(std::move(*sheet));
      if (sheets.size() > 5000) throw std::runtime_error("The run has no end.");
    }
    return sheets;
  }

  /// Describes the printed sheets as "cover 1,2 3 index -": the pages on each sheet, counted from
  /// the document's start.
  std::string Describe(CEngDoc& document) {
    std::vector<std::string> sheets;
    for (const Sheet& sheet : Print(document)) {
      std::vector<std::string> pages;
      for (const PlacedPage& on : sheet.pages)
        pages.push_back(IntToString(on.page.position.abs_page));
      if (pages.empty()) {
        pages.push_back(!sheet.words.empty() ? "index" : OwnText(sheet).empty() ? "-" : "cover");
      }
      sheets.push_back(JoinStrings(pages, ','));
    }
    return JoinStrings(sheets, ' ');
  }

  TempFolder folder;
  CUserSet user{{.documents = folder.path()}};
  UserSetReplacement use_user{user};
  PrintJob job{PrintSettings::OfNewUser()};
  FixedPitchMeasurer measurer;
};

TEST_F(Printing, AllNumberedLinesOfAPageFitOnThePaper) {
  for (const int lines : {25, 28, 33, 50}) {
    SCOPED_TRACE(lines);
    std::string script = "linesperpage = " + std::to_string(2 * lines) +
                         "\nH Jones against Smith\nF Acme\nF Page {P";
    for (int line = 0; line < lines; ++line) script += "\nT alpha";
    const auto document = MakeTranscript(script);
    document->EditHeader().layout.box_lines = user.settings.document.page_layout.box_lines;
    const Sheet sheet = Print(*document).at(0);
    EXPECT_EQ(sheet.height, document->header().layout.page_length);
    const auto& [page, place] = sheet.pages.at(0);
    EXPECT_EQ(std::ranges::count(page.lines, lines, &PageLine::number), 1);
    EXPECT_LE(page.lines.back().area_bottom() * place.scale_y, sheet.height);
    EXPECT_EQ(place.scale_x < 1, lines == 50) << "letters are smaller only if they would touch";
    EXPECT_THAT(WStringToStdString(ExportText(*document, {}).text),
                HasSubstr(' ' + std::to_string(lines) + "   alpha\r\n"));
  }
}

TEST_F(Printing, TwoTimesStayClearOfTheLine) {
  const auto document = MakeTranscript("T alpha");
  PageLayout& layout = document->EditHeader().layout;
  layout.time_frequency = 3;  // every line
  layout.time_style = 2;      // both kinds of time
  job.settings.print_timecodes = 1;
  SetClockStyle(HourRange::kTwelve);
  const std::vector<CTextUnit> units = Print(*document).at(0).pages.at(0).page.lines.at(0).units;
  SetClockStyle(HourRange::kTwentyFour);
  const CTextUnit& time = units.back();
  ASSERT_EQ(time.kind, kTimeUnit);
  EXPECT_TRUE(time.text.ends_with(u"AM00:00:57:00"));  // the second one is the recording time
  for (const CTextUnit& unit : units) EXPECT_TRUE(&unit == &time || time.right() <= unit.x);

  layout.time_margin = layout.page_width - 2000;
  EXPECT_LE(Print(*document).at(0).pages.at(0).page.lines.at(0).units.back().right(),
            layout.page_width);
}

TEST_F(Printing, TimesStayBesideTheirOwnReducedPage) {
  const auto document = MakeLongTranscript(60);
  PageLayout& layout = document->EditHeader().layout;
  layout.time_frequency = 3;  // every line
  layout.time_margin = 0;
  ApplyPreset(job.settings, 0);
  job.settings.print_timecodes = 1;
  job.settings.multi_print = kPrintMultiPage;
  const Sheet sheet = Print(*document).at(0);
  const SheetPlace& frame = sheet.own.place;
  const auto cross = std::ranges::find_if(sheet.own.page.rules, [&](const PageRule& rule) {
    return rule.area.height > rule.area.width && rule.area.left > sheet.width / 2 &&
           rule.area.right() < 3 * sheet.width / 2;
  });
  ASSERT_NE(cross, sheet.own.page.rules.end());
  int times = 0;
  for (const PageLine& line : sheet.pages.at(1).page.lines) {
    for (const CTextUnit& unit : line.units) {
      if (unit.kind != kTimeUnit) continue;
      ++times;
      const SheetPlace& place = sheet.pages[1].place;
      EXPECT_GT(place.left + unit.x * place.scale_x, cross->area.right() * frame.scale_x);
    }
  }
  EXPECT_GT(times, 10);
}

TEST_F(Printing, NoBorderRunsThroughTimes) {
  const auto document = MakeLongTranscript(60);
  PageLayout& layout = document->EditHeader().layout;
  layout.time_frequency = 3;  // every line
  layout.time_style = 2;      // both kinds of time
  SetClockStyle(HourRange::kTwelve);
  for (int choice = 0; choice < kPresetCount * 3 * 3; ++choice) {
    for (const int margin :
         {0, 300, 600, 900, 1300, 1500, 10000, 10300, 10600, 10800, 11000, 11200, 11500}) {
      layout.time_margin = margin;
      ApplyPreset(job.settings, choice / 9);
      job.settings.print_timecodes = 1;
      job.settings.multi_print = kPrintMultiPage;
      job.settings.multi_ord = choice / 3 % 3;
      job.settings.multi_marg = choice % 3;
      const Sheet sheet = Print(*document).at(0);
      int crossed = 0;
      for (const auto& [page, place] : sheet.pages) {
        for (const PageLine& line : page.lines) {
          for (const CTextUnit& unit : line.units) {
            if (unit.kind != kTimeUnit) continue;
            const double left = place.left + unit.x * place.scale_x;
            const double right = place.left + unit.right() * place.scale_x;
            for (const PageRule& rule : sheet.own.page.rules) {
              const double x = rule.area.left * sheet.own.place.scale_x;
              if (rule.area.height > rule.area.width && x > left && x < right) ++crossed;
            }
            if (right > sheet.width) ++crossed;
          }
        }
      }
      EXPECT_EQ(crossed, 0) << "choice " << choice << ", times at " << margin;
    }
  }
  SetClockStyle(HourRange::kTwentyFour);
}

TEST_F(Printing, TheBoxOfAReducedPageHoldsItsLastLine) {
  const auto document = MakeTranscript(kVolumes);
  document->EditHeader().layout.box_lines = user.settings.document.page_layout.box_lines;
  ApplyPreset(job.settings, 2);
  job.settings.multi_print = kPrintMultiPage;
  const Page page = Print(*document).at(0).pages.at(0).page;
  ASSERT_FALSE(page.rules.empty());
  const auto last = std::ranges::find(page.lines, 25, &PageLine::number);
  ASSERT_NE(last, page.lines.end());
  for (const PageRule& rule : page.rules) {
    EXPECT_TRUE(rule.area.bottom() < last->top / 2 || rule.area.bottom() > last->area_bottom());
  }
}

TEST_F(Printing, GivesTheSheetsThatWereAskedFor) {
  user.List(SettingsList::kCoverPage) = {"Deposition of", "{WITNESSNAME}"};
  const auto document = MakeTranscript(kVolumes);
  const struct {
    PrintKind kind;
    const char* pages;
    const char* volumes;
    int excerpt, copies;
    bool two_sided;
    const char* sheets;
  } cases[] = {
      {kPrintFullSized, "all", "all", 0, 0, false, "1 2 3 4 5 6 7 8"},
      {kPrintFullSized, "2-4", "1", 0, 1, false, "2 3 4"},
      {kPrintFullSized, "3", "", 0, 2, false, "3 8 3 8"},
      {kPrintFullSized, "all", "all", 1, 1, false, "7 8"},
      {kPrintFullSized, "5", "all", 0, 2, true, "5 - 5"},
      {kPrintFullSizedWithIndex, "5", "all", 0, 3, false, "5 index 5 index 5 index"},
      {kPrintMultiPage, "1,3-5", "all", 0, 1, false, "cover 1,3,4,5 6,8"},
      {kPrintMultiPageWithIndex, "all", "2", 0, 2, false, "cover 6,7,8 index 6,7,8 index"},
      {kPrintIndexOnly, "all", "all", 0, 2, false, "index index"},
      {kPrintMultiPageWithIndex, "9", "all", 0, 2, false, ""},
      {kPrintIndexOnly, "all", "3", 0, 1, false, ""},
  };
  for (const auto& c : cases) {
    job = {job.settings, c.pages, c.volumes, c.two_sided};
    job.settings.multi_print = c.kind;
    job.settings.excerpt = c.excerpt;
    job.settings.copies = c.copies;
    EXPECT_EQ(Describe(*document), c.sheets);
  }
}

TEST_F(Printing, TellsRomanPagesFromThoseInDigits) {
  const auto document = MakeTranscript(
      "1013 0|{r##}\nT one\n1000 0\nT two\n1013 0|{P##}\n1001 1\nT three\n1000 0\nT four");
  for (const char* pages : {"ii", "2"}) {
    job.pages = pages;
    const std::vector<Sheet> sheets = Print(*document);
    ASSERT_EQ(sheets.size(), 1u);
    EXPECT_EQ(WStringToStdString(sheets[0].pages.at(0).page.name), pages);
  }
}

TEST_F(Printing, HasThePagesOfTheTranscriptAsItWasAtTheStart) {
  const auto document = MakeLongTranscript(120);
  std::vector<Page> expected;
  const LayoutOptions options = PaperOptions(*document, job.settings);
  CDocHandle at(*document);
  do {
    expected.push_back(LayOutPage(at, options, measurer));
  } while (!expected.back().document_end && MoveTo(at, expected.back().next));

  PrintRun run(*document, user, job, measurer);
  for (const Page& page : expected) {
    document->RemoveParagraph(document->GetLastParagraph());
    const std::optional<Sheet> sheet = run.NextSheet();
    ASSERT_TRUE(sheet);
    EXPECT_TRUE(sheet->pages.at(0).page == page) << "page " << page.position.page;
  }
  EXPECT_FALSE(run.NextSheet());
}

TEST_F(Printing, FillsTheHeadingsOfSheets) {
  const auto document = MakeTranscript(kVolumes);
  document->SetUserData(u"WITNESSNAME", u"100%N | Smith");
  job.settings.multi_print = kPrintMultiPageWithIndex;
  job.settings.multi_hdr_ftr =
      u"H:{WITNESSNAME}{PLAINTIFF}|%T1%T2|{OTHER}\r\nF:|%F1|(%N) %G - %E\r\nHI:%T1|%G\r\nFI:(%N) "
      u"%F - %L";
  job.pages = "1-5";
  job.volumes = "1";
  const std::vector<Sheet> sheets = Print(*document);
  ASSERT_EQ(sheets.size(), 3u);
  EXPECT_EQ(OwnText(sheets[0]),
            "100%N | Smith|Jones against Smith|{OTHER}|Acme Reporting|(1) 1 - 4|");
  EXPECT_THAT(OwnText(sheets[1]), HasSubstr("(2) 5 - 5|"));
  EXPECT_THAT(OwnText(sheets[2]),
              testing::EndsWith("Jones against Smith|6|(3) THE COURT: - echo|"));
}

/// The name of a sealed witness is a value of the job as well. "Smith" has been said in open court.
TEST_F(Printing, HidesSealedNamesInTheHeadingsOfSheets) {
  const auto document = MakeTranscript(
      "redact = 1\nT Smith calls [redact]Dr. Quetzal Marmot.\nT Dr. Smith.\nQ [redact]Smith?");
  document->SetUserData(u"WITNESSNAME", u"Dr. Quetzal Marmot");
  job.settings.multi_print = kPrintMultiPage;
  job.settings.multi_hdr_ftr = u"H:{WITNESSNAME}|v.|Smith";
  EXPECT_EQ(OwnText(Print(*document).at(0)), "Dr. **************|v.|Smith|");
}

TEST_F(Printing, PutsLongNamesBesideEachOtherInTheHeadingsOfSheets) {
  const auto document = MakeTranscript("T a");
  job.settings.multi_print = kPrintMultiPage;
  const std::string kLong(100, 'a'), kMiddle(60, 'b');
  for (const std::string& heading :
       {kLong + "||" + kLong, kLong + '|' + kMiddle + "|c", kMiddle + '|' + kMiddle + '|' + kLong,
        kLong + "|b|c", "a|" + kMiddle + '|' + kLong}) {
    SCOPED_TRACE(heading);
    job.settings.multi_hdr_ftr = StdStringToWString("H:" + heading);
    int end = 0;
    for (const CTextUnit& unit : Print(*document).at(0).own.page.lines.at(0).units) {
      EXPECT_GT(unit.x, end);
      end = unit.x + unit.width;
    }
    EXPECT_LE(end, 2 * document->header().layout.page_width);
  }
}

TEST_F(Printing, NarrowsLettersThatAreWiderThanTheirColumns) {
  job.settings.multi_print = kPrintMultiPage;
  job.settings.mp_char_spacing = 72;
  const auto document = MakeTranscript("T EXAMINATION");
  const Sheet sheet = Print(*document).at(0);
  const CTextUnit& text = sheet.pages.at(0).page.lines.at(0).units.back();
  EXPECT_EQ(std::pair(text.advance, text.squeeze), std::pair(72, 50));
}

TEST_F(Printing, KeepsReducedPagesApartAndOnThePaperInEveryStyle) {
  const auto document = MakeLongTranscript(60);
  job.settings.multi_print = kPrintMultiPage;
  for (int choice = 0; choice < kPresetCount * 3 * 3; ++choice) {
    ApplyPreset(job.settings, choice / 9);
    job.settings.multi_ord = choice / 3 % 3;
    job.settings.multi_marg = choice % 3;
    SCOPED_TRACE(choice);
    for (const Sheet& sheet : Print(*document)) {
      std::vector<PageRect> areas;
      for (const auto& [page, place] : sheet.pages) {
        const auto x = [&](int at) { return place.left + static_cast<int>(at * place.scale_x); };
        const int left = x(job.settings.mp_left_margin);
        const PageRect area{left, place.top, x(job.settings.mp_width_limit) - left,
                            static_cast<int>(page.lines.back().bottom() * place.scale_y)};
        EXPECT_GE(area.left, kPaperEdge);
        EXPECT_LE(area.right(), sheet.width);
        EXPECT_LE(area.bottom(), sheet.height);
        for (const PageRect& other : areas) {
          EXPECT_TRUE(other.right() < area.left || other.bottom() < area.top);
        }
        areas.push_back(area);
      }
      if (areas.size() > 1) {
        EXPECT_EQ(areas[1].left == areas[0].left, job.settings.multi_ord == kTopToBottom);
      }
    }
  }
}

TEST_F(Printing, TakesASettingsFileForTheRunAloneAndStillRedacts) {
  const auto document =
      MakeTranscript("redact = 1\nQ one\nA [redact]secret\nQ three\nA four\nQ five");
  const TranscriptHeader before = document->header();
  const PageLayout own = user.settings.document.page_layout;
  user.settings.document.page_layout.lines_per_page = 4;
  ASSERT_TRUE(user.ExportParts(user.ResolveFolder("JOB", "Short.set"), PartSet::All()));
  user.settings.document.page_layout = own;

  job.settings.multi_print = kPrintMultiPage;
  job.settings.multi_set = u"Missing.set";
  EXPECT_EQ(Describe(*document), "1");
  job.settings.multi_set = u"Short.set";
  EXPECT_EQ(Describe(*document), "1,2,3");
  EXPECT_EQ(RunningText(Print(*document)[0].pages[0].page.lines[1]).text, u"******");
  EXPECT_EQ(document->header(), before);
  EXPECT_EQ(user.settings.document.page_layout, own);
}

TEST_F(Printing, ListsSpeakersFirstAndDropsWhatIsCommon) {
  const auto document = MakeTranscript(kVolumes);
  document->SetUserData(u"COMMON", u"bravo,charlie,delta,echo,foxtrot");
  job.settings.multi_print = kPrintIndexOnly;
  EXPECT_EQ(OwnText(Print(*document).at(0)),
            "THE COURT: [1]| 1:1/1|A|alpha [2]| 1:1/1 2:3/1|G|golf [1]| 2:2/1|H|hotel [1]| 2:3/1|");
  for (const int pages_for_one_reference : {8, 99}) {
    job.settings.multi_ix_limit = pages_for_one_reference;
    EXPECT_THAT(OwnText(Print(*document).at(0)), HasSubstr("alpha [2]|G|golf [1]| 2:2/1|"));
  }
}

TEST_F(Printing, LosesNoReferenceOfTheIndexWhateverTheRoom) {
  const auto document = MakeLongTranscript(40);
  job.settings.multi_print = kPrintIndexOnly;
  job.settings.multi_ix_limit = 0;
  for (const auto& [columns, footer_offset] :
       {std::pair{3, 0}, {0, -24000}, {1, -60000}, {99, 0}}) {
    SCOPED_TRACE(columns);
    job.settings.multi_ix_col = columns;
    job.settings.mp_footer_offset = footer_offset;
    std::u16string listed;
    std::u16string printed;
    for (const Sheet& sheet : Print(*document)) {
      for (const ListedWord& word : sheet.words) {
        ASSERT_EQ(word.citations.size(), word.entry.references.size());
        for (const std::u16string& citation : word.citations) listed += u' ' + citation;
      }
      for (const CTextUnit& unit : sheet.own.page.lines.at(0).units) {
        if (unit.font == kIndexReferenceFont) printed += unit.text;
        EXPECT_LE(unit.y, sheet.height);
      }
    }
    EXPECT_GT(listed.size(), 1000u);
    EXPECT_TRUE(printed == listed);
  }
}

TEST_F(Printing, ChoosesTheFontsOfReducedPages) {
  const auto document = MakeTranscript("font Courier New/-16/700/italic\nQ a");
  ApplyPreset(job.settings, 0);
  job.settings.multi_print = kPrintMultiPage;
  const int bold = static_cast<int>(document->header().fonts.size()) - 1;
  const auto font = [&](int number, int format, int spacing) {
    const CTextUnit unit{.font = number, .format = format, .spacing = spacing};
    return FontToText(PrintFonts(*document, job.settings)(unit).entry);
  };
  EXPECT_EQ(font(0, kQuestionFormat, 2), "Arial/-24/400");
  EXPECT_EQ(font(0, kAnswerContinuation, 2), "Arial/-24/700");
  EXPECT_EQ(font(0, kAnswerFormat, 1), "Courier New/-21/400");
  EXPECT_EQ(font(bold, kQuestionFormat, 2), "Arial/-24/700/italic");
  job.settings.multi_print = kPrintFullSizedWithIndex;
  EXPECT_EQ(font(bold, kQuestionFormat, 2), "Courier New/-16/700/italic");
}

TEST_F(Printing, APresetOutlastsTheProgram) {
  PrintSettings& settings = user.settings.document.print;
  ApplyPreset(settings, 0);
  const PrintSettings chosen = settings;
  ASSERT_TRUE(user.ExportParts(folder / "Saved.set", PartSet::All()));
  settings = {};
  ASSERT_TRUE(user.ImportParts(folder / "Saved.set", PartSet::All(), false));
  EXPECT_EQ(user.settings.document.print, chosen);
}

TEST(ReducedLayout, MovesTheBoxOnlyWhenAllOfItIsGiven) {
  PageLayout layout;
  layout.box_lines[0] = {6000, 9001, 5, 10, 1};
  layout.box_lines[1] = {6001, 9000, 5, 10, 2};
  PrintSettings settings = PrintSettings::OfNewUser();
  settings.mp_box_x = 100;
  EXPECT_EQ(MakeReducedLayout(layout, settings), layout);
  ApplyPreset(settings, 2);
  layout = MakeReducedLayout(layout, settings);
  EXPECT_EQ(layout.box_lines[0], (BoxLine{1900, 14520, 9800, 10, 1}));
  EXPECT_EQ(layout.box_lines[1], (BoxLine{11700, 620, 13900, 10, 2}));
}

TEST(ReducedLayout, HasPageNumbersOfItsOwnAndTheTranscriptsParagraphNumbers) {
  PageLayout layout;
  layout.page_number_format = "PAGE {P####}|{N###}.";
  PrintSettings settings;
  ApplyPreset(settings, 0);
  EXPECT_EQ(MakeReducedLayout(layout, settings).page_number_format, "Page {####}|{N###}.");
}

}  // namespace
}  // namespace quorvex
