#include "translation/grammar/agreement.h"

#include <gtest/gtest.h>

#include "core/files/files.h"
#include "core/language/language_rules.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "spelling/speller.h"
#include "translation/road.h"

namespace quorvex {
namespace {

/// Checks spelling with the language's dictionary, as the program does.
class Checker {
 public:
  explicit Checker(const char* language) {
    speller_.SetConfig("lang", language);
    EXPECT_TRUE(speller_.CreateSpeller()) << "Aspell has no dictionary " << language;
    SetSpellChecker([this](std::string_view word) { return speller_.Check(word); });
  }
  ~Checker() { SetSpellChecker({}); }
  Checker(const Checker&) = delete;
  Checker& operator=(const Checker&) = delete;

 private:
  Speller speller_;
};

void UseLanguage(Road& road, int language) {
  road.user.settings.translation.language = language;
  road.user.List(SettingsList::kPreSuf).clear();
  road.user.RebuildDerived();
}

struct Sentence {
  const char* written;  ///< an entry for each stroke
  const char* agreed;
};

void ExpectAgreement(int language, const char* code, std::span<const Sentence> sentences) {
  const Checker checker(code);
  for (const Sentence& sentence : sentences) {
    Road road;
    UseLanguage(road, language);
    road.WriteEntries(SplitString(Utf8ToNarrow(sentence.written), ' '));
    road.End();
    EXPECT_EQ(NarrowToUtf8(road.Text()), sentence.agreed);
  }
}

/// Splits a sentence such as "Oui, monsieur." into entries, with punctuation marks as entries of
/// their own.
std::vector<std::string> EntriesOf(const std::string& sentence) {
  std::vector<std::string> entries;
  for (std::string word : SplitString(sentence, ' ')) {
    const char last = word.back();
    const bool has_mark = std::string_view(".,?").find(last) != std::string_view::npos;
    if (has_mark) word.pop_back();
    if (!word.empty()) entries.push_back(word);
    if (has_mark) entries.push_back({'{', last, '}'});
  }
  return entries;
}

/// Writes the sentences of a file and checks every word: it must have been left as it was or have
/// become right.
void ExpectRightWords(int language, const char* code, const std::string& file) {
  const Checker checker(code);
  std::string data;
  ASSERT_TRUE(ReadWholeFile(std::string(TEST_DATA "/agreement/") + file, data));
  Road road;
  UseLanguage(road, language);
  std::vector<std::pair<std::string, std::string>> sentences;
  for (const std::string& line : SplitString(Utf8ToNarrow(data), '\n')) {
    if (line.empty() || line.starts_with("//")) continue;
    const auto equals = line.find(" = ");
    const std::string written = line.substr(0, equals);
    sentences.emplace_back(written, equals == line.npos ? written : line.substr(equals + 3));
    road.WriteEntries({"{A}"});
    road.WriteEntries(EntriesOf(written));
  }
  road.End();
  const std::vector<std::string> paragraphs = road.Paragraphs();
  ASSERT_EQ(paragraphs.size(), sentences.size());
  int wanting = 0;
  int agreed = 0;
  for (std::size_t i = 0; i < sentences.size(); ++i) {
    const auto& [written, right] = sentences[i];
    const auto result = EntriesOf(paragraphs[i].substr(std::string_view("A ").size()));
    const auto before = EntriesOf(written);
    const auto after = EntriesOf(right);
    ASSERT_EQ(result.size(), after.size()) << NarrowToUtf8(paragraphs[i]);
    for (std::size_t word = 0; word < after.size(); ++word) {
      const bool is_first = word == 0;  // whose first letter has become a capital
      const bool stays = result[word].substr(is_first) == before[word].substr(is_first);
      const bool agrees = result[word].substr(is_first) == after[word].substr(is_first);
      EXPECT_TRUE(stays || agrees) << NarrowToUtf8(paragraphs[i]);
    }
    if (written == right) continue;
    ++wanting;
    agreed += result == after;
  }
  EXPECT_GT(agreed * 3, wanting * 2) << agreed << " of " << wanting;
}

TEST(Agreement, ChangesNoRightWord) {
  ExpectRightWords(kFrench, "fr", "french.txt");
  ExpectRightWords(kItalian, "it", "italian.txt");
}

TEST(Agreement, French) {
  constexpr Sentence kSentences[] = {
      {"les chat rouge", "Les chats rouges"},
      {"la voiture noir", "La voiture noire"},
      {"les journal", "Les journal"},
      {"les joli maison", "Les jolies maisons"},
      {"les petit chien", "Les petits chiens"},
      {"ils parle", "Ils parlent"},
      {"les témoin parlait", "Les témoins parlaient"},
      {"tu parle", "Tu parles"},
      {"je finit", "Je finis"},
      {"il fini", "Il finit"},
      {"il prend", "Il prend"},
      {"je peut", "Je peux"},
      {"ils était", "Ils étaient"},
      {"vous parlé", "Vous parlez"},
      {"vous parlez", "Vous parlez"},
      {"il parlé", "Il parlait"},
      {"vous avez parlé", "Vous avez parlé"},
      {"pour parlé", "Pour parler"},
      {"il veut signé", "Il veut signer"},
      {"de passé et de thé", "De passer et de thé"},
      {"nous sommes arrivé", "Nous sommes arrivés"},
      {"nous parleront", "Nous parlerons"},
      {"nous parle {^ront}", "Nous parlerons"},
      {"tu donne {^ra}", "Tu donneras"},
      {"ils donne {^rait}", "Ils donneraient"},
      {"je donne {^rai}", "Je donnerai"},
      {"le père et Marie parle", "Le père et Marie parlent"},
  };
  ExpectAgreement(kFrench, "fr", kSentences);
}

TEST(Agreement, Italian) {
  constexpr Sentence kSentences[] = {
      {"il libro rosso", "Il libro rosso"},
      {"{/\"i/?ITM} libro rosso", "I libri rossi"},
      {"{/\"la/?ITE} casa bianco", "La casa bianca"},
      {"{/\"le/?ITF} amica importante", "Le amiche importanti"},
      {"{/\"i/?ITM} testimone di Marco", "I testimoni di Marco"},
      {"siamo arrivato", "Siamo arrivati"},
  };
  ExpectAgreement(kItalian, "it", kSentences);
}

TEST(Agreement, CanBeSwitchedOffAndLeavesEnglishAlone) {
  for (const bool is_french : {true, false}) {
    Road road("HRAEU = les\nSHA = chat");
    road.user.settings.translation.language = is_french ? kFrench : kEnglish;
    road.user.settings.translation.adjust_grammar = !is_french;
    road.user.RebuildDerived();
    road.TranslateNotes("HRAEU SHA");
    EXPECT_EQ(road.Text(), "Les chat");
  }
}

}  // namespace
}  // namespace quorvex
