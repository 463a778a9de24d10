// These tests read writer dictionaries as a machine would, with code that shares nothing with the
// program's. Otherwise a mistake that is made both in writing and in reading would pass.

#include <algorithm>
#include <map>
#include <random>
#include <utility>

#include <gtest/gtest.h>

#include "support/temp_folder.h"
#include "writers/dictionaries/steno_dict.h"
#include "writers/dictionaries/stentura_dix.h"

namespace quorvex {
namespace {

using Entries = std::map<std::string, std::string>;

struct Bytes {
  const std::string& file;
  std::size_t at = 0;

  std::uint32_t Number(int size) {
    std::uint32_t number = 0;
    for (int i = 0; i < size; ++i) number |= std::uint32_t{std::uint8_t(file.at(at++))} << 8 * i;
    return number;
  }
  std::string Take(std::size_t size) { return file.substr(std::exchange(at, at + size), size); }
  std::string TakeCounted() { return Take(Number(1)); }
};

struct StenturaReader {
  static constexpr std::uint32_t kOffset = 0x3FFFFF, kBucket = 0x800000, kTextPointer = 0xC00000;

  Entries Read() {
    Bytes root{nodes};
    for (std::uint32_t slot = 0; slot < 256; ++slot) {
      const std::uint32_t word = root.Number(4);
      if (word == 0) continue;
      EXPECT_EQ(word >> 24, slot);
      Follow(word, {});
    }
    return entries;
  }

  void Follow(std::uint32_t word, std::string key) {
    key += static_cast<char>(word >> 24);
    word& kBucket ? ReadBucket({texts, word & kOffset}, key)
                  : ReadNode({nodes, word & kOffset}, key);
  }

  void ReadBucket(Bytes record, const std::string& key) {
    const std::uint32_t header = record.Number(2);
    ASSERT_TRUE(header > 0x8000 && header <= 0x8005) << header;
    std::vector<std::string> tails;
    for (std::uint32_t i = 0x8000; i < header; ++i) {
      tails.push_back(record.TakeCounted());
      Found(key + tails.back(), record.TakeCounted());
    }
    EXPECT_TRUE(std::is_sorted(tails.rbegin(), tails.rend()));
  }

  void ReadNode(Bytes record, const std::string& key) {
    const std::uint32_t header = record.Number(2);
    const bool has_text = header & 0x4000;
    for (std::uint32_t i = has_text, before = 256; i < (header & 0x3FFF); ++i) {
      const std::uint32_t child = record.Number(4);
      ASSERT_LT(child >> 24, std::exchange(before, child >> 24));
      Follow(child, key);
    }
    if (!has_text) return;
    const std::uint32_t pointer = record.Number(4);
    ASSERT_EQ(pointer & ~kOffset, kTextPointer);
    Bytes text{texts, pointer & kOffset};
    EXPECT_EQ(text.Number(1), 0u);
    Found(key, text.TakeCounted());
  }

  void Found(const std::string& key, const std::string& text) {
    EXPECT_TRUE(entries.emplace(key, text).second);
  }

  std::string nodes, texts;
  Entries entries = {};
};

/// The texts of the entries are left in UTF-16.
Entries ReadPassportFile(const std::string& file) {
  Bytes header{file};
  Bytes table{file, header.Number(4)};
  const std::uint32_t table_end = header.Number(4);
  Entries entries;
  for (std::uint32_t left = header.Number(4); left > 0; --left) {
    Bytes record{file, table.Number(4)};
    EXPECT_GE(record.at, table_end);
    const std::string key = record.Take(4 * record.Number(1));
    EXPECT_TRUE(entries.empty() || entries.rbegin()->first < key);
    entries[key] = record.Take(2 * record.Number(2));
  }
  EXPECT_LE(table.at, table_end);
  return entries;
}

TEST(WriterDictionaries, HoldWhatAMachineLooksFor) {
  TempFolder folder;
  CStenturaDix stentura;
  StenoDict passport;
  ASSERT_TRUE(stentura.Open(folder / "d"));
  ASSERT_TRUE(passport.Open(folder / "d.pdx"));
  Entries for_stentura, for_passport;
  std::mt19937 random(1);
  while (for_stentura.size() < 10'000) {
    std::string keys, three_bytes, four_bytes;
    for (int strokes = 1 + random() % 4; strokes > 0; --strokes) {
      // Uses few keys, so that many entries begin alike and some continue others.
      const std::uint32_t bits = random() & 0x68C183;
      const std::uint32_t turned = bits << 2 | (bits >> 22) << 1;
      const std::string stroke{char(bits >> 16), char(bits >> 8), char(bits), 0, 0, 0};
      keys += stroke;
      four_bytes += stroke.substr(0, 4);
      three_bytes += {char(turned >> 16), char(turned >> 8), char(turned)};
    }
    const std::string text(1 + random() % 9, static_cast<char>('a' + random() % 26));
    if (!for_stentura.emplace(three_bytes, text).second) continue;
    for (const char letter : text) for_passport[four_bytes] += {letter, 0};
    StenoDictEntry entry;
    ASSERT_TRUE(entry.SetKeys(keys) && entry.SetText(std::u16string(text.begin(), text.end())));
    ASSERT_TRUE(passport.AddEntry(entry));
    ASSERT_TRUE(stentura.AddEntry(CStenturaDix::StrokeKeysToHex(keys), text));
  }
  ASSERT_TRUE(stentura.Save());
  ASSERT_TRUE(passport.Close());
  EXPECT_TRUE((StenturaReader{folder.Read("d.dct"), folder.Read("d.txt")}.Read() == for_stentura));
  EXPECT_TRUE(ReadPassportFile(folder.Read("d.pdx")) == for_passport);
}

}  // namespace
}  // namespace quorvex
