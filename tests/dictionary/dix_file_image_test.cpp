#include "dictionary/files/dix_file_image.h"

#include <map>

#include <gmock/gmock.h>
#include <zlib.h>

#include "dictionary/dix_doc.h"
#include "made_entries.h"
#include "support/scripted_prompts.h"
#include "support/temp_folder.h"

namespace quorvex {
namespace {

std::string Deflated(const std::string& text) {
  uLongf size = compressBound(text.size());
  std::string image(size, '\0');
  compress(reinterpret_cast<Bytef*>(image.data()), &size,
           reinterpret_cast<const Bytef*>(text.data()), text.size());
  image.resize(size);
  std::string length;
  for (int i = 0; i < 4; ++i) length += static_cast<char>(text.size() >> (8 * i));
  return length + image;
}

/// Unpacks a dictionary file without the program's own reader.
std::string TextOf(const std::string& file) {
  EXPECT_EQ(file.substr(0, 16), std::string("Qvx 4.0 dict.\r\n\x1A"));
  uLongf size = 0;
  for (int i = 3; i >= 0; --i) size = size << 8 | static_cast<unsigned char>(file[16 + i]);
  std::string text(size, '\0');
  EXPECT_EQ(uncompress(reinterpret_cast<Bytef*>(text.data()), &size,
                       reinterpret_cast<const Bytef*>(file.data()) + 20, file.size() - 20),
            Z_OK);
  EXPECT_EQ(size, text.size());
  return text;
}

std::string Between(const std::string& text, const std::string& start, const std::string& end,
                    std::size_t& at) {
  at = text.find(start, at);
  if (at == text.npos) return {};
  at += start.size();
  const std::size_t from = at;
  at = text.find(end, at);
  return text.substr(from, at - from);
}

TEST(DixFileImage, HasThisForm) {
  DixEntry cat = Entry("KAT", "a < b & \"c\"\t>");
  cat.created = 1600000000;
  cat.modified = 1600000001;
  cat.used = -5;
  cat.use_count = 3;
  cat.SetComment("x <y>\n");
  cat.SetAIData("ab0");
  DixEntry choice = Entry("KAT TKOG", "\\one\\two");
  choice.SetAIData(
      "\x01\xFE"
      "0");
  DixEntry word = Entry("\"t&h\"", "the");
  word.SetLayout(3);

  EXPECT_EQ(TextOf(std::string(kDixMagic) + BuildFileImage({word, choice, cat})),
            R"(<?xml version="1.0" encoding="UTF-8" standalone="no" ?><QuorvexDix>)"
            R"(<e C="1600000000" M="1600000001" U="-5" N="3" f="0"><s>KAT</s>)"
            "<t>a &lt; b &amp; \"c\"&gt;</t><c>x &lt;y&gt;\n</c></e>"
            R"(<e C="0" M="0" U="0" N="0" f="0"><s>KAT TKOG</s>)"
            R"(<t>\one\two</t><a>01FE30</a></e>)"
            R"(<e C="0" M="0" U="0" N="0" f="536870915"><s>t&amp;h</s><t>the</t></e>)"
            "</QuorvexDix>");
}

TEST(DixFileImage, ReadsWhatItWrites) {
  std::vector<DixEntry> entries;
  for (const char* text : {"&amp;", "<", "a>b", "{=KAT}", "\\a\\b", ""}) {
    DixEntry entry = Entry(MadeSteno(static_cast<int>(entries.size())), text);
    entry.SetComment(std::string("about ") + text + "\r\n</e>");
    if (entry.IsConflict()) entry.SetAIData(std::string("\0<\xFF", 3));
    entry.created = 5'000'000'000;  // in the year 2128
    entries.push_back(entry);
  }
  std::vector<DixEntry> read;
  ASSERT_TRUE(ParseFileImage(BuildFileImage(entries), read));
  EXPECT_THAT(read, testing::UnorderedElementsAreArray(entries));

  read.clear();
  EXPECT_TRUE(ParseFileImage(BuildFileImage({}), read));
  EXPECT_THAT(read, testing::IsEmpty());
}

TEST(DixFileImage, ReadsOlderAndDamagedFiles) {
  const auto read = [](const std::string& text) {
    std::vector<DixEntry> entries;
    EXPECT_TRUE(ParseFileImage(Deflated(text), entries));
    return entries;
  };
  // Earlier versions wrote comments without escaping them.
  auto entries = read(
      "<e M=\"7\" f=\"0\"><s>KAT</s><t>cat</t><c>a <b> & c</c></e>"
      "<e U=\"9\"><x>?</x><s>TKOG</s><t>dog</t><a>414230</a></e>");
  ASSERT_EQ(entries.size(), 2u);
  EXPECT_EQ(entries[0].remarks, "a <b> & c");
  EXPECT_EQ(entries[0].created, 7);
  EXPECT_EQ(entries[1].key, Entry("TKOG").key);
  EXPECT_EQ(entries[1].created, 9);
  EXPECT_EQ(entries[1].remarks, "") << "only conflicts have AI data";

  EXPECT_EQ(read("<e><s>KAT</s><t>cat").size(), 0u);
  EXPECT_EQ(read(">>><<e>").size(), 0u);

  entries = read("<e><s>KAT</s><c>open</e><e><s>TKOG</s><c>x</c></e>");
  ASSERT_EQ(entries.size(), 2u) << "a comment ends with its entry";
  for (const std::string hostile : {"<c>", "</e>", "<s>KAT</s></e>"}) {
    std::string text;
    for (int i = 0; i < 200'000; ++i) text += hostile;
    EXPECT_LE(read(text).size(), 1u) << hostile;
  }

  const std::string whole = BuildFileImage({Entry("KAT", "cat")});
  std::vector<DixEntry> none;
  EXPECT_FALSE(ParseFileImage(whole.substr(0, whole.size() - 3), none));
  EXPECT_FALSE(ParseFileImage("\xFF\xFF\xFF\xFF", none));
  EXPECT_FALSE(ParseFileImage("", none));
  std::string too_short = whole;
  too_short[0] = too_short[1] = '\0';  // a length of 0, which leaves room for only 768 bytes
  EXPECT_TRUE(ParseFileImage(too_short, none));
  too_short = Deflated(std::string(5000, ' '));
  too_short[0] = too_short[1] = '\0';
  EXPECT_FALSE(ParseFileImage(too_short, none));
  EXPECT_EQ(none.size(), 1u);
}

/// The dictionary of a working reporter is written, checked without the program's own reader,
/// opened again and compared.
TEST(DixFile, KeepsTwoHundredThousandEntries) {
  constexpr int kEntries = 200'000;
  ScriptedPrompts user;
  const TempFolder folder;
  {
    CDixDoc dictionary;
    ASSERT_TRUE(dictionary.OnOpenDocument(folder / "main.dix"));
    const CDixDoc::Batch batch(dictionary);
    for (int i = 0; i < kEntries; ++i) {
      dictionary.StoreEntry(Entry(MadeSteno(i), MadeText(i)), CDixDoc::kNewEntry);
    }
    ASSERT_TRUE(dictionary.SaveDictionary());
  }

  const std::string text = TextOf(folder.Read("main.dix"));
  std::map<std::string, std::string> found;
  for (std::size_t at = 0; at < text.npos;) {
    const std::string steno = Between(text, "<s>", "</s>", at);
    if (at < text.npos) found[steno] = Between(text, "<t>", "</t>", at);
  }
  ASSERT_EQ(found.size(), static_cast<std::size_t>(kEntries));

  CDixDoc dictionary;
  ASSERT_TRUE(dictionary.OnOpenDocument(folder / "main.dix"));
  EXPECT_EQ(dictionary.GetIndex().GetCount(), kEntries);
  for (int i = 0; i < kEntries; ++i) {
    ASSERT_EQ(found[MadeSteno(i)], MadeText(i));
    DixEntry entry = Entry(MadeSteno(i));
    ASSERT_TRUE(dictionary.Lookup(entry));
    ASSERT_EQ(entry.text, MadeText(i));
  }
}

TEST(DixFileImage, TakesNoMoreThanADictionaryNeeds) {
  constexpr std::size_t kMuch = 20'000'000;
  std::vector<DixEntry> entries;
  EXPECT_FALSE(ParseFileImage(Deflated(std::string(kMuch, 'x')), entries));
  const std::string text(kMuch, 'x');
  ASSERT_TRUE(ParseFileImage(BuildFileImage({Entry("KAT", text)}), entries));
  EXPECT_TRUE(entries.at(0).text == text);
}

}  // namespace
}  // namespace quorvex
