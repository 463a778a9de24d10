#include "writers/dictionaries/steno_dict.h"

#include <map>
#include <random>

#include <gtest/gtest.h>

#include "string_ids/writers.h"
#include "support/full_disk.h"
#include "support/scripted_prompts.h"
#include "support/temp_folder.h"

namespace quorvex {
namespace {

using namespace std::string_literals;

StenoDictEntry Entry(const std::vector<std::uint8_t>& strokes, std::u16string_view text = u"") {
  StenoDictEntry entry;
  for (const std::uint8_t stroke : strokes) entry.AddStroke({{stroke, 0, 0, 1}});
  entry.SetText(text);
  return entry;
}

struct Passport : testing::Test {
  Passport() { EXPECT_TRUE(dix.Open(folder / "d.pdx")); }

  ScriptedPrompts user;
  TempFolder folder;
  StenoDict dix;
};

TEST_F(Passport, TableGrowsOverTheFirstRecord) {
  EXPECT_EQ(folder.Read("d.pdx"), "");
  dix.AddEntry(Entry({9}, u"x"));
  dix.AddEntry(Entry({8}, u"\u20AC"));
  ASSERT_TRUE(dix.Close());
  // The table's second slot has overwritten the first four bytes of the record, which was moved to
  // the end.
  EXPECT_EQ(folder.Read("d.pdx"),
            "\x0E\0\0\0\x1B\0\0\0\x02\0\0\0\0\0\x24\0\0\0\x1B\0\0\0\x01\x01\0x\0"
            "\x01\x09\0\0\x01\x01\0x\0\x01\x08\0\0\x01\x01\0\xAC\x20"s);
}

TEST_F(Passport, RandomChangesLeaveWhatASortedMapHolds) {
  std::mt19937 random(2);
  std::map<std::vector<std::uint8_t>, std::u16string> model;
  for (int i = 0; i < 4000; ++i) {
    std::vector<std::uint8_t> strokes(1 + random() % 4);
    for (std::uint8_t& stroke : strokes) stroke = static_cast<std::uint8_t>(random() % 6 * 50);
    if (random() % 4 == 0) {
      model.erase(strokes);
      dix.DeleteEntry(Entry(strokes));
    } else {
      model[strokes] = std::u16string(1 + random() % 5, static_cast<char16_t>(u'A' + i));
      dix.AddEntry(Entry(strokes, model[strokes]));
    }
  }
  ASSERT_TRUE(dix.Close() && dix.Open(folder / "d.pdx"));
  ASSERT_EQ(dix.GetCount(), std::ssize(model));
  StenoDictEntry entry;
  for (int index = 0; const auto& [strokes, text] : model) {
    ASSERT_TRUE(dix.ReadEntry(index++, entry));
    EXPECT_TRUE(entry.Compare(Entry(strokes)) == 0 && entry.GetText() == text) << index;
  }
  EXPECT_TRUE(user.Asked().empty());
}

TEST_F(Passport, FindsTheLongestKeyAndWhetherOneGoesOn) {
  dix.AddEntry(Entry({1}, u"one"));
  dix.AddEntry(Entry({7}, u"seven"));
  ASSERT_TRUE(dix.ReplaceAt(1, Entry({1, 2, 3}, u"three")));
  bool more = false;
  StenoDictEntry asked = Entry({1});
  EXPECT_TRUE(dix.FindLongestMatch(asked, more) == 1 && more);
  asked = Entry({1, 2, 3, 4});
  EXPECT_TRUE(dix.FindLongestMatch(asked, more) == 3 && !more && asked.GetText() == u"three");
  asked = Entry({7});
  EXPECT_EQ(dix.FindLongestMatch(asked, more), 0);
}

TEST_F(Passport, WhatCannotBeIsTold) {
  StenoDictEntry entry = Entry(std::vector<std::uint8_t>(10), u"ten");
  EXPECT_FALSE(entry.AddStroke({}));
  EXPECT_TRUE(dix.AddEntry(entry));
  EXPECT_FALSE(dix.AddEntry(Entry({1})));
  ASSERT_TRUE(dix.Close());
  std::string file = folder.Read("d.pdx");
  file[18] = 11;
  ASSERT_TRUE(dix.Open(folder.Write("d.pdx", file)));
  EXPECT_FALSE(dix.ReadEntry(0, entry));
  EXPECT_FALSE(dix.Open(folder.Write("d.pdx", "this is no dictionary at all")));

  ASSERT_TRUE(dix.Open(folder / "new.pdx"));
  dix.AddEntry(Entry({1}, std::u16string(1024, u'x')));
  FullDisk full(1000);
  EXPECT_FALSE(dix.Close());
  EXPECT_FALSE(exists(folder / "new.pdx"));
  EXPECT_EQ(user.Asked(), std::vector(5, str::kPassportDictionaryError));
}

}  // namespace
}  // namespace quorvex
