#include "layout/index/word_index.h"

#include <map>
#include <random>

#include <gmock/gmock.h>

#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "layout/lay_out_page.h"
#include "layout/scripted_transcript.h"

namespace quorvex {
namespace {

/// Lists all entries as "word 1:2 1:7|...", with page and line, and with the volume in front if
/// there are several.
std::string TakeAll(CWordIndex& index) {
  std::string text;
  while (const auto entry = index.NextEntry()) {
    if (!text.empty()) text += '|';
    text += WStringToStdString(entry->word);
    for (const WordReference& at : entry->references) {
      text += ' ';
      if (index.several_volumes) text += IntToString(at.volume) + '.';
      text += IntToString(at.page) + ':' + IntToString(at.line);
    }
  }
  return text;
}

void Feed(CWordIndex& index, std::string_view text, int volume = 1, int page = 1, int line = 0) {
  for (const char c : text) {
    index.AddLineWords(ByteToWide(static_cast<unsigned char>(c)), volume, page, line);
  }
  index.AddLineWords(u' ', volume, page, line);
}

TEST(WordIndex, TakesWordsFromText) {
  const struct {
    const char* text;
    const char* words;
  } kCases[] = {
      {"stop, stop", "stop 1:1 1:1"},
      {"12.5% of $3.50", "$3.50 1:1|12.5% 1:1"},
      {"cross-examination", "cross 1:1|cross-examination 1:1|examination 1:1"},
      {"9-1-1 3-day", "3-day 1:1|9-1-1 1:1|day 1:1"},
      {"Hill hill HILL", "hill 1:1 1:1 1:1"},
      {"hill Hill", "hill 1:1 1:1"},
      {"won\x92t \x91stop\x92", "stop 1:1|won\x92t 1:1"},
      {"I x the of", ""},  // single letters, and words that titles keep small
      {"New\x10York", "New 1:1|New York 1:1|York 1:1"},
      // Accents and ligatures don't part words from their letter.
      {"zebra \xC9tude exit \x9Cuf paper east obey \xD8rsted",
       "east 1:1|\xC9tude 1:1|exit 1:1|obey 1:1|\x9Cuf 1:1|\xD8rsted 1:1|paper 1:1|zebra 1:1"},
  };
  for (const auto& c : kCases) {
    SCOPED_TRACE(c.text);
    CWordIndex index;
    Feed(index, c.text);
    EXPECT_EQ(TakeAll(index), c.words);
  }
}

TEST(WordIndex, LeavesOutWordsAndTellsVolumesApart) {
  CWordIndex index;
  index.SetExcludedWords(u"Smith,car");
  index.SetCommonWords({"didn't"});
  Feed(index, "Smith didn't see SMITH", 1, 412, 12);
  EXPECT_FALSE(index.several_volumes);
  Feed(index, "see", 2, 3, 1);
  EXPECT_EQ(TakeAll(index), "see 1.412:7 2.3:1|SMITH 1.412:7");
  EXPECT_TRUE(index.IsEmpty());

  index.PutBack({u"see...", {{1, 412, 7}}});
  EXPECT_FALSE(index.IsEmpty());
  EXPECT_EQ(index.NextEntry()->word, u"see...");
}

TEST(WordIndex, ReadsPages) {
  const auto document = MakeTranscript(
      "redact = 1\n"
      "S THE COURT|Order\n"
      "Q Where is the [redact]secret[txt] garden\twall and what did the examiner say about long "
      "walks\n"
      "A next");
  CWordIndex index;
  const LayoutOptions options = PaperOptions(*document, {});
  AddPage(index, LayOutPage(CDocHandle(*document), options, FixedPitchMeasurer()));
  EXPECT_EQ(index.page_count, 1);
  EXPECT_EQ(TakeAll(index),
            " THE COURT: 1:1|about 1:3|did 1:2|examiner 1:3|garden 1:2|is 1:2|long 1:3|next 1:4|"
            "Order 1:1|say 1:3|walks 1:3|wall 1:2|what 1:2|Where 1:2");
}

TEST(WordIndex, NamesThePageThatIsPrintedWhateverBeginsAnew) {
  std::mt19937 random(3);
  const auto within = [&random](int least, int most) {
    return std::uniform_int_distribution(least, most)(random);
  };
  for (int round = 0; round < 300; ++round) {
    std::string script = "pageformat = {P###}\nlinesperpage = 8";
    const int words = within(1, 60);
    int volume = 1;
    for (int word = 0; word < words; ++word) {
      const int kind = within(0, 9);
      if (kind == 0) script += "\n1001 " + IntToString(within(1, 300));
      if (kind == 1) script += "\n1014 " + IntToString(++volume);
      if (kind == 2) script += "\n1000 0";
      script += "\nT word" + IntToString(word) + "x";
    }
    SCOPED_TRACE(script);
    const auto document = MakeTranscript(script);
    const LayoutOptions options = PaperOptions(*document, {});
    CWordIndex index;
    std::map<std::string, int> printed;
    CDocHandle at(*document);
    for (bool more = MoveTo(at, FindFirstPage(*document, options)); more;) {
      const Page page = LayOutPage(at, options, FixedPitchMeasurer());
      ASSERT_TRUE(page.page_number);
      const int number = StringToInt(TrimBlanks(WStringToStdString(page.page_number->text)));
      for (const PageLine& line : page.lines) {
        for (const CTextUnit& unit : line.units) printed[WStringToStdString(unit.text)] = number;
      }
      AddPage(index, page);
      more = !page.document_end && MoveTo(at, page.next);
    }
    int found = 0;
    while (const auto entry = index.NextEntry()) {
      ++found;
      const std::string word = WStringToStdString(entry->word);
      ASSERT_TRUE(printed.contains(word)) << word;
      EXPECT_EQ(entry->references.at(0).page, printed[word]) << word;
    }
    ASSERT_EQ(found, words);
  }
}

}  // namespace
}  // namespace quorvex
