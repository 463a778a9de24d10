#include "writers/dictionaries/stentura_dix.h"

#include <map>
#include <random>

#include <gtest/gtest.h>

#include "core/steno/steno.h"
#include "support/full_disk.h"
#include "support/temp_folder.h"

namespace quorvex {
namespace {

using namespace std::string_literals;
using Entries = std::map<std::string, std::string>;

struct Stentura : testing::Test {
  Stentura() { EXPECT_TRUE(dix.Open(folder / "d")); }

  Entries ReadBack() {
    CStenturaDix read;
    EXPECT_TRUE(read.Open(folder / "D"));
    Entries entries;
    for (std::string keys, text; read.ReadNext(keys, text);) entries[keys] = text;
    EXPECT_EQ(read.GetEntryCount(), std::ssize(entries));
    return entries;
  }
  /// Adds random entries. Their strokes use few keys, so that many entries begin alike or continue
  /// others.
  Entries AddRandom(int count) {
    Entries entries;
    while (std::ssize(entries) < count) {
      std::string hex;
      for (std::size_t i = 3 * (1 + random() % 3); i > 0; --i)
        hex += {"0a"[random() % 2], "048C"[random() % 4]};
      const std::string text = "word" + std::to_string(entries.size());
      if (!entries.emplace(CStenturaDix::HexToStrokeKeys(hex), text).second) continue;
      EXPECT_TRUE(dix.AddEntry(hex, text));
    }
    return entries;
  }

  TempFolder folder;
  CStenturaDix dix;
  std::mt19937 random{1};
};

TEST_F(Stentura, OneEntryIsABucket) {
  for (const char* key : {"", "FFF", "FFFF", "FFFFFG"}) EXPECT_FALSE(dix.AddEntry(key, "x")) << key;
  EXPECT_FALSE(dix.AddEntry("000004", std::string(256, 'x')));
  dix.AddEntry("FFffFF", "hi");
  ASSERT_TRUE(dix.Save());
  EXPECT_EQ(folder.Read("d.dct"), std::string(1020, '\0') + "\x00\x00\x80\xFF"s);
  EXPECT_EQ(folder.Read("d.txt"), "\x01\x80\x02\xFF\xFF\x02hi");
}

TEST_F(Stentura, SixthEntrySplitsTheBucketIntoDescendingChildren) {
  for (const char* key : {"010100", "010300", "010104", "010304", "010108", "010200"}) {
    dix.AddEntry(key, "x");
  }
  ASSERT_TRUE(dix.Save());
  const std::string nodes = folder.Read("d.dct");
  EXPECT_EQ(nodes.substr(4, 4), "\x00\x04\x00\x01"s);
  EXPECT_EQ(nodes.substr(1024), "\x03\x00\x00\x00\x80\x03\x0A\x00\x80\x02\x10\x00\x80\x01"s);
  EXPECT_EQ(folder.Read("d.txt").substr(0, 10), "\x02\x80\x01\x04\x01x\x01\x00\x01x"s);
}

TEST_F(Stentura, EntriesComeBackAlsoAfterAddingToASavedPair) {
  Entries entries = AddRandom(5000);
  ASSERT_TRUE(dix.Save());
  EXPECT_EQ(ReadBack(), entries);
  ASSERT_TRUE(dix.Open(folder / "d"));
  dix.AddEntry("FFFFFC", "later");
  entries[CStenturaDix::HexToStrokeKeys("FFFFFC")] = "later";
  ASSERT_TRUE(dix.Save());
  EXPECT_EQ(ReadBack(), entries);
}

TEST_F(Stentura, FailedSaveLeavesNothing) {
  for (int i = 0; i < 17000; ++i) dix.AddEntry(std::to_string(100000 + i), std::string(255, 'x'));
  EXPECT_FALSE(dix.Save());
  EXPECT_TRUE(dix.IsTooLarge());
  EXPECT_TRUE(std::filesystem::is_empty(folder.path()));

  ASSERT_TRUE(dix.Open(folder / "d"));
  AddRandom(500);
  FullDisk full(3000);
  EXPECT_FALSE(dix.Save());
  EXPECT_FALSE(dix.IsTooLarge());
  EXPECT_TRUE(std::filesystem::is_empty(folder.path()));
}

TEST_F(Stentura, DamagedFilesAreRefusedOrReadButNeverFollowedForEver) {
  AddRandom(200);
  ASSERT_TRUE(dix.Save());
  const std::string nodes = folder.Read("d.dct");
  for (int i = 0; i < 200; ++i) {
    std::string damaged = nodes;
    damaged[1024 + random() % (nodes.size() - 1024)] = static_cast<char>(random());
    folder.Write("d.dct", damaged);
    if (!dix.Open(folder / "d")) continue;
    for (std::string keys, text; dix.ReadNext(keys, text);) EXPECT_FALSE(keys.empty());
  }
  folder.Write("d.dct", nodes.substr(0, nodes.size() - 1));
  EXPECT_FALSE(dix.Open(folder / "d"));
  const std::string itself = "\x00\x04\x00\x00"s;
  folder.Write("d.dct", itself + std::string(1020, '\0') + "\x02\x00"s + itself + itself);
  EXPECT_FALSE(dix.Open(folder / "d"));
}

TEST(StenturaKeys, MarksMoveToTheEnd) {
  EXPECT_EQ(CStenturaDix::StrokeKeysToHex("\x80\0\0\0\0\0\x60\0\x01\xC0\0\0"s), "000001800006");
  EXPECT_EQ(CStenturaDix::HexToStrokeKeys("000001800006"), "\0\0\0\0\0\0\x60\0\x01\0\0\0"s);
}

TEST(StenturaText, ControlBytesBecomeCommands) {
  const std::pair<std::string, std::string> cases[] = {
      {"a\x1E"
       "b\x16\x01x\x16\0y\x16\x03\x16\x04\x16"s,
       "a{N}b{Q}x{A}y{N}{P}{A}"},
      {"\x16\x02MR. SMITH: Good morning", "{S:MR. SMITH}Good morning"},
      {"\x16\x02X:y", "{S:X}y"},
      {"\x16\x02X\x16\x01", "{S:X}{Q}"},
      {"\x16\x02MR.\x11"
       "FOX, JR.:Yes: so",
       "{S:MR.~FOX, JR.}Yes: so"},
      {"\x11XY", "{&XY}"},
      {"May\x11"
       "5",
       "May{~}5"},
      {"a_b{", "a__b_{"},
      {"\x11XY z", "{&XY} z"},
      {"\x15", "{^}"},
      {"\x15ing now", "{^ing} now"},
      {"\x15ing\x1E", "{^ing}{N}"},
      {"the pre\x15", "the {pre^}"},
      {"\x16\x01pre\x15", "{Q}{pre^}"},
      {"\x15x\x15", "{^}x{^}"},
      {"\x15-\x0F", "{-}"},
      {"\x0Fxy\x1Cxz\x1D\x03xw\x1D\x15xx\x13\x1A\x1D", "yzw"},
      {"\x0F\xE9\x1Dq\x16r", "\xE9qr"},
      {", ", "{,}"},
      {"?", "{?}"},
      {", and", ", and"},
  };
  for (auto [text, expected] : cases) {
    CStenturaDix::ConvertWriterText(text);
    EXPECT_EQ(text, expected);
  }
}

}  // namespace
}  // namespace quorvex
