#include <random>

#include "core/steno/steno_codec.h"
#include "core/time/clock.h"
#include "string_ids/core.h"
#include "string_ids/notes.h"
#include "support/full_disk.h"
#include "writers/notes/notes_export.h"
#include "writers/notes/notes_page.h"
#include "writers/notes_fixture.h"

namespace quorvex {
namespace {

using namespace std::string_literals;
using NotesInterchange = OpenNotes;

TEST_F(NotesInterchange, ImportKeepsWhatCameAndTellsWhatDidNot) {
  const struct {
    const char* name;
    std::string content;
    const char* steno;
    int told = 0;
  } cases[] = {
      {"a.NOT", "\x7E\x20\0\0\xFE\0\0\x01\x1A\x1A"s, "S- -Z"},
      {"a.not", "\x7E\x20\0\0junk\x7E\x20\0\0"s, "S-", str::kImportDamaged},
      {"a.not", "\x7E\x20\0\0\x7E\x20"s, "S-", str::kImportDamaged},
      {"a.not", "Quorvex notes\r\n\x1A", "", str::kOwnNotesAreAppended},
      {"a.txt", "\xEF\xBB\xBF T           R        \r\n\r\nKAT\n-T\rTKOG", "T-R KAT -T TKOG"},
      {"a.txt", "                  T    09:00:00 STOP\n", "-T"},
      {"a.txt", "KAT\nS\0T\n"s, "KAT", str::kImportDamaged},
      {"a.rtf", R"({\rtf1{\*\cxs KAT/-S}cats{\*\cxsystem S}{\b{\*\cxs -T}}})", "KAT -S -T"},
      {"a.rtf", R"({\*\cxs KAT}{\*\cxs TK)", "KAT", str::kImportDamaged},
      {"a.doc", "KAT\n", "", str::kNoStrokesToImport},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.content);
    notes.TruncateStrokes(0);
    prompts.Forget();
    EXPECT_EQ(notes.ImportFile(folder.Write(c.name, c.content)), c.told == 0);
    EXPECT_EQ(Steno(), c.steno);
    EXPECT_EQ(prompts.Asked(), c.told ? std::vector{c.told} : std::vector<int>());
  }
  EXPECT_FALSE(notes.ImportFile(folder / "missing.txt"));
  EXPECT_EQ(prompts.Asked().back(), str::kNotAllStrokesCopied);
}

TEST_F(NotesInterchange, TextAndRtfReadBackAsTheSameStrokesInEveryLayout) {
  std::mt19937_64 random(3);
  for (const StenoLayout& layout : StenoLayouts()) {
    SCOPED_TRACE(layout.letters);
    user.settings.translation.writer_language = layout.id;
    notes.TruncateStrokes(0);
    for (int i = 0, time = 30; i < 2000; ++i, time += random() % 3 * 7000) {
      StenoKeys keys;
      keys.Set(1, random() % 8 == 0);
      for (int key = 0; key < std::ssize(layout.letters); ++key) {
        keys.Set(key + 2, layout.letters[key] != ' ' && random() % 8 == 0);
      }
      notes.AppendStroke(
          {{kReadIn, layout.id, keys}, MsToTimeBytes(8'000'000 + time), time + 1000});
    }
    const std::vector<TimedStroke> written = All();
    ASSERT_TRUE(ExportNotesAsRtf(notes, folder / "a.rtf"));
    ASSERT_TRUE(ExportNotesAsText({notes, {true, true, true}, 8, nullptr}, folder / "a.txt"));
    notes.TruncateStrokes(0);
    ASSERT_TRUE(notes.ImportFile(folder / "a.rtf"));
    ASSERT_EQ(All(), written);
    notes.TruncateStrokes(0);
    ASSERT_TRUE(notes.ImportFile(folder / "a.txt"));
    const std::vector<TimedStroke> read = All();
    ASSERT_EQ(read.size(), written.size());
    for (std::size_t i = 0; i < read.size(); ++i) {
      ASSERT_EQ(StrokeToStenoText(read[i].stroke), StrokeToStenoText(written[i].stroke));
    }
  }
}

TEST_F(NotesInterchange, RtfTimesHoldOnlyWhatHasChanged) {
  for (const StrokeTime time :
       {StrokeTime{}, {10, 15, 30, 40}, {10, 15, 31, 7}, {10, 15, 31, 7}, {}, {0, 0, 5, 0}}) {
    notes.AppendStroke(Stroke("KAT", time));
  }
  ASSERT_TRUE(ExportNotesAsRtf(notes, folder / "a.rtf"));
  const std::string kat = "{\\*\\cxs KAT}";
  EXPECT_EQ(folder.Read("a.rtf"), kat + "\r\n" + kat + "{\\*\\cxt 10:15:30:12}\r\n" + kat +
                                      "{\\*\\cxt 31:2}\r\n" + kat + "\r\n" + kat + "\r\n" + kat +
                                      "{\\*\\cxt 0:0:5:0}\r\n");
}

TEST_F(NotesInterchange, FailuresAreToldAndLeaveTheOldFile) {
  ASSERT_TRUE(notes.AppendStrokes(std::vector(5000, Stroke("KAT"))));
  EXPECT_FALSE(ExportNotesAsRtf(notes, folder / "no/such.rtf"));
  ASSERT_TRUE(ExportNotesAsRtf(notes, folder / "all.rtf"));
  const auto old = folder.Write("a.txt", "old");
  {
    FullDisk full(16 + 16 * 5010);
    EXPECT_FALSE(ExportNotesAsText({notes, {}, 8, nullptr}, old));
    EXPECT_FALSE(notes.ImportFile(folder / "all.rtf"));
  }
  prompts.CancelProgressAfter(2);
  EXPECT_FALSE(ExportNotesAsRtf(notes, old));
  EXPECT_EQ(prompts.Asked(), (std::vector{str::kFileDidNotOpen, 0, str::kNotAllStrokesCopied}));
  EXPECT_EQ(folder.Read("a.txt"), "old");
  EXPECT_EQ(notes.GetStrokeCount(), 5010);
}

TEST(NotesPage, LinesReachAnInchAboveTheEdge) {
  const NotesPage page(PageLayout(), 2600, 200);
  EXPECT_EQ(std::pair(page.lines, page.columns), std::pair(71, 4));
  const NotesPage huge(PageLayout(), 20000, 20000);
  EXPECT_EQ(std::pair(huge.lines, huge.columns), std::pair(1, 1));
}

}  // namespace
}  // namespace quorvex
