#include "dictionary/files/dix_journal.h"

#include <gmock/gmock.h>

#include "core/files/files.h"
#include "made_entries.h"
#include "support/temp_folder.h"

namespace quorvex {
namespace {

TEST(DixJournal, HoldsWholeEntries) {
  DixEntry entry = Entry("KAT",
                         "one\r\ntwo|\xFF\x1B"
                         "41");
  entry.SetLayout(10);
  entry.SetComment("a\nb|c");
  entry.SetAIData(std::string("\0\n\xFF", 3));
  entry.created = 1700000000;
  entry.modified = 5'000'000'000;
  entry.used = -1;
  entry.use_count = 7;
  DixEntry text_key = Entry("\"a|\"b\"", "");

  for (const DixEntry& e : {entry, text_key, DixEntry()}) {
    const std::string line = FormatChange(false, e);
    EXPECT_EQ(line.find_first_of("\r\n"), line.npos);
    const auto change = ParseChange(line);
    ASSERT_TRUE(change) << line;
    EXPECT_FALSE(change->added);
    EXPECT_EQ(change->entry, e) << line;
  }

  const auto start = [](const DixEntry& e, std::size_t length) {
    return FormatChange(true, e).substr(0, length);
  };
  DixEntry k;
  k.key = std::string("\0\x40\0\0\0\0", 6);
  k.text = "x";
  EXPECT_EQ(start(k, 17), "a00004000000000|x");
  k.SetAIData("\1\2");
  EXPECT_EQ(start(k, 22),
            "a00004000000000|x\xFF"
            "0102");
  EXPECT_EQ(start(Entry("\"teh\"", "the"), 12), "a00\"teh\"|the");
}

TEST(DixJournal, ReadsShortLinesAndPassesOverBadOnes) {
  const TempFolder folder;
  folder.Write("a.MOD",
               "a00004000000000|x\xFF"
               "0102\r\n"
               "\r\n"
               "q00004000000000|y\r\n"
               "a0000400000000|odd\r\n"
               "a00\"teh\"|the\n"
               "d00004000000000|x\r\n"
               "a00004000000000|cut o");
  const DixJournal::Content content = DixJournal(folder / "a.MOD").Read();
  ASSERT_EQ(content.changes.size(), 3u);
  EXPECT_EQ(content.changes[0].entry.GetAIData(), "\1\2");
  EXPECT_EQ(content.changes[0].entry.key, std::string("\0\x40\0\0\0\0", 6));
  EXPECT_TRUE(content.changes[1].entry.IsTextKey());
  EXPECT_FALSE(content.changes[2].added);
}

/// If a crash has left half a line, the next entry must not be appended to it. On a full disk no
/// entry may be lost.
TEST(DixJournal, AppendsBehindTheLastWholeLine) {
  const TempFolder folder;
  folder.Write("a.MOD", "a00\"one\"|1\r\na00\"tw");
  DixJournal journal(folder / "a.MOD");
  SetFileFault([](std::string_view, const std::filesystem::path&) { return true; });
  journal.Add(true, Entry("\"three\"", "3"));
  SetFileFault({});
  EXPECT_EQ(journal.GetState().waiting.size(), 0u) << "written at the next chance";
  journal.Hold();
  journal.Add(true, Entry("\"four\"", "4"));
  EXPECT_EQ(journal.Read().changes.size(), 2u);
  journal.Release();
  std::string texts;
  for (const DixChange& change : journal.Read().changes) texts += change.entry.text;
  EXPECT_EQ(texts, "134");
}

}  // namespace
}  // namespace quorvex
