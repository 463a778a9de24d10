// What follows a word is written by that word, whoever has put it there: a stroke, a global that
// has defined the stroke later, or somebody who has typed it at the live end.

#include <random>

#include <gmock/gmock.h>

#include "core/files/files.h"
#include "core/numbers/number_reader.h"
#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "document/editing/text_edit.h"
#include "document/job/job_dictionaries.h"
#include "support/random_runs.h"
#include "translation/globals/global_task.h"
#include "translation/road.h"
#include "translation/tran_thread.h"

namespace quorvex {
namespace {

using namespace std::chrono_literals;

class OneText : public testing::Test {
 protected:
  using Entries = std::vector<std::string>;

  void Begin(const Entries& entries) {
    road.StartAgain();
    road.document().DisableSaving();
    road.Begin();
    road.WriteEntries(entries);
  }
  /// Nothing waits for the next stroke any more.
  std::string WriteOut() {
    road.session()->FlushPending();
    road.session()->stage().Flush();
    return road.Text();
  }
  /// Ends the session without saving, which would take most of the time.
  std::string Finish() {
    std::string text = WriteOut();
    road.Crash();
    SetSessionDictionary(road.document(), nullptr);
    return text;
  }
  void Type(const std::string& text) {
    CDocHandle end(road.document());
    end.MoveToDocumentEnd();
    InsertTypedText(end, StdStringToWString(text), kTypedText);
  }

  Road road;
};

TEST_F(OneText, FollowsATypedWordAsOneThatWasSaid) {
  const struct {
    Entries before;
    const char* typed;
    Entries after;
    const char* text;
  } cases[] = {
      {{"they", "left"}, " by", {"eight", "fifteen"}, "They left by 8:15"},
      {{"they", "left"}, " by ", {"eight", "fifteen"}, "They left by 8:15"},
      {{"they", "were"}, " born", {"nine", "nine", "sixty", "one"}, "They were born 9/9/61"},
      {{"see"}, " Exhibit No.", {"twelve", "so"}, "See Exhibit No. 12 so"},
      {{"see"}, " Exhibit", {"five", "so"}, "See Exhibit 5 so"},
      {{"see"}, " Exhibit ", {"five", "so"}, "See Exhibit 5 so"},
      {{"see"}, " Exhibit", {"{.}", "five"}, "See Exhibit.  Five"},
      {{"see"}, " Exhibit", {"so", "five"}, "See Exhibit so five"},
      {{"he", "left", "at", "nine"}, " p.m.", {"and", "so"}, "He left at nine p.m. and so"},
      {{"he", "left", "at", "nine"}, " p.m.", {"{.}", "so"}, "He left at nine p.m.  So"},
      {{"we", "left", "at"}, " home.", {"two", "ten"}, "We left at home.  Two ten"},
      {{"I", "saw", "two"}, " --", {"no", "{,}", "three"}, "I saw two -- no, three"},
      {{"on", "January 1"}, ",", {"2020", "{.}"}, "On January 1, 2020."},
      {{"a", "hundred", "and"}, ",", {"fifty", "dollars"}, "A hundred and, fifty dollars"},
      {{"a", "hundred"}, ",", {"fifty", "dollars"}, "A hundred, fifty dollars"},
      {{"a", "hundred"}, ".", {"200", "dollars"}, "A hundred.  $200"},
      {{"say", "{\"}", "go"}, "\"", {"or", "{\"}", "no", "{\"}", "so"}, "Say \"go\" or \"no\" so"},
      {{"say"}, " \"go", {"on", "{\"}", "so"}, "Say \"go on\" so"},
      {{"say", "{'}", "go"}, "'", {"or", "{'}", "don't", "{'}", "so"}, "Say 'go' or 'don't' so"},
      {{"at", "24"}, "\"", {"say", "{\"}", "go", "{\"}"}, "At 24\" say \"go\""},
      {{"for", "{&S}", "{&m}"}, "i", {"{&t}", "{&h}", "so"}, "For Smith so"},
  };
  for (const auto& c : cases) {
    Begin(c.before);
    WriteOut();
    Type(c.typed);
    road.WriteEntries(c.after);
    EXPECT_EQ(Finish(), c.text);
  }
}

TEST_F(OneText, GoesOnBehindADeletedMarkAsIfItHadNeverBeenThere) {
  const struct {
    Entries before;
    int deleted;  ///< characters at the end
    const char* text;
  } cases[] = {
      {{"{Q}", "was", "he", "late", "{?}"}, 1, "Q Was he late? | Q So"},
      {{"{A}", "out", "of", "twelve", "{.}"}, 1, "A Out of 12. | Q So"},
      {{"{A}", "he", "said", "{\"}", "no", "{\"}", "{.}"}, 1, "A He said \"no\". | Q So"},
      {{"{Q}", "did", "he", "say", "{\"}", "no", "{?}", "{\"}"}, 2, "Q Did he say \"no? | Q So"},
  };
  for (const auto& [before, deleted, text] : cases) {
    Begin(before);
    WriteOut();
    CDocHandle mark(road.document());
    mark.MoveToDocumentEnd();
    mark.MoveChars(-deleted);
    DeleteChars(mark, deleted);
    road.WriteEntries({"{Q}", "so"});
    EXPECT_EQ(Finish(), text);
  }
}

/// Takes the sentences of clerks, with settings for numbers that few users have.
class Sentences : public OneText {
 protected:
  Sentences() {
    std::string data;
    EXPECT_TRUE(ReadWholeFile(TEST_DATA "/numbers/english.txt", data));
    for (const std::string& line : SplitString(data, '\n')) {
      const auto equals = line.find(" = ");
      // Entries of several words stand in brackets.
      if (line.starts_with("//") || equals == line.npos || line.find('[') != line.npos) continue;
      sentences.push_back(SplitString(line.substr(0, equals), ' '));
    }
  }

  void ChooseSettings(std::mt19937& random) {
    const auto roll = [&random](unsigned sides) { return static_cast<int>(random() % sides); };
    NumberSettings& numbers = road.user.settings.numbers;
    numbers = {};
    if (roll(2)) {
      numbers.write_out.fill(roll(8));
      numbers.write_out_at_start.fill(roll(8));
      numbers.magnitude.fill(roll(6));
      numbers.use_number_rules = roll(8) != 0;
      numbers.ignore_written_numbers = roll(8) == 0;
      numbers.measure_digits = roll(2);
      numbers.currency_comma = roll(2);
      numbers.glue_num = roll(2);
      numbers.process_group_word = roll(2);
    }
    road.user.RebuildDerived();
  }

  std::vector<Entries> sentences;
};

TEST_F(Sentences, GoOnAlikeBehindAWordThatWasSaidDefinedOrTyped) {
  constexpr const char* kStroke = "TPH-S";
  constexpr const char* kBetween[] = {"{.}", "{Q}", "{S:MS. ROE}"};
  DixEntry entry{.key = EncodeStenoText(kStandardLayout, kStroke)};
  for (const unsigned seed : RandomSeeds(40)) {
    std::mt19937 random(seed);
    ChooseSettings(random);
    Entries before = sentences[random() % sentences.size()];
    Entries after = sentences[random() % sentences.size()];
    before.emplace_back(kBetween[seed % std::size(kBetween)]);
    after.emplace_back("{.}");
    const auto place = static_cast<std::ptrdiff_t>(random() % (after.size() - 1));
    entry.text = after[static_cast<std::size_t>(place)];
    before.insert(before.end(), after.begin(), after.begin() + place);
    after.erase(after.begin(), after.begin() + place + 1);

    road.dictionary().StoreEntry(entry);
    Begin(before);
    road.Write(kStroke);
    road.WriteEntries(after);
    const std::string said = Finish();
    SCOPED_TRACE(std::to_string(seed) + ": " + entry.text + " in " + said);

    for (const bool is_late : {false, true}) {
      road.dictionary().DeleteEntry(entry);
      Begin(before);
      road.Write(kStroke);
      if (is_late) road.WriteEntries(after);
      road.dictionary().StoreEntry(entry);
      RunGlobalTask(road.document(), StenoGlobal(entry));
      if (!is_late) road.WriteEntries(after);
      EXPECT_EQ(Finish(), said) << "defined " << (is_late ? "later" : "at once");
    }

    // A number that is typed is complete, while one that is said may go on.
    const bool is_word = std::ranges::all_of(entry.text, [](char c) { return IsLetter(c); });
    const bool is_number = ValueOfWords(entry.text) != 0 || entry.text == "oh";
    if (!is_word || is_number || after.front() == "{^}") continue;
    Begin(before);
    const std::string start = WriteOut();
    road.Write(kStroke);
    const std::string with_word = WriteOut();
    if (!with_word.starts_with(start) || !said.starts_with(with_word)) continue;
    Begin(before);
    WriteOut();
    std::string typed = with_word.substr(start.size());
    const bool begins_paragraph = road.document().GetLastParagraph().GetPlainText().empty();
    if (begins_paragraph) typed.erase(0, typed.find_first_not_of(' '));
    Type(typed);
    road.WriteEntries(after);
    EXPECT_EQ(Finish(), said) << "typed";
  }
}

/// The reporter types a mark between two words that she writes.
TEST_F(Sentences, GoOnAlikeBehindAMarkThatWasSaidOrTyped) {
  constexpr const char* kMarks[] = {".", ",", "?"};
  for (const unsigned seed : RandomSeeds(100)) {
    std::mt19937 random(seed);
    ChooseSettings(random);
    const Entries& sentence = sentences[random() % sentences.size()];
    const auto place = sentence.begin() + static_cast<std::ptrdiff_t>(random() % sentence.size());
    const Entries before(sentence.begin(), place + 1);
    const Entries after(place + 1, sentence.end());
    const bool is_between_words =
        std::ranges::all_of(before.back(), [](char c) { return IsWordChar(c); }) &&
        (after.empty() || !after.front().starts_with('{'));
    if (!is_between_words) continue;
    const std::string mark = kMarks[random() % std::size(kMarks)];
    Begin(before);
    road.WriteEntries({'{' + mark + '}'});
    road.WriteEntries(after);
    const std::string said = Finish();

    Begin(before);
    road.Wait(500ms);
    road.session()->WriteWaitingWords();
    Type(mark);
    road.Wait(500ms);
    road.WriteEntries(after);
    EXPECT_EQ(Finish(), said) << seed << ": " << JoinStrings(before, ' ') << mark;
  }
}

}  // namespace
}  // namespace quorvex
