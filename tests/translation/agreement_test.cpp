#include "translation/grammar/agreement.h"

#include <cstdio>
#include <map>

#include <gtest/gtest.h>

#include "core/language/language_rules.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "translation/road.h"

namespace quorvex {
namespace {

/// Asks Aspell's own program, and remembers its answers.
bool IsInDictionary(const std::string& language, const std::string& utf8) {
  static std::map<std::pair<std::string, std::string>, bool> known;
  const auto [answer, is_new] = known.try_emplace({language, utf8});
  if (!is_new) return answer->second;
  const std::string command =
      "echo \"" + utf8 + "\" | aspell --encoding=utf-8 --lang=" + language + " list";
  FILE* const aspell = popen(command.c_str(), "r");
  const bool lists_nothing = std::fgetc(aspell) == EOF;
  EXPECT_EQ(pclose(aspell), 0) << "Aspell has no dictionary " << language;
  return answer->second = lists_nothing;
}

struct Sentence {
  const char* written;  ///< an entry for each stroke
  const char* agreed;
};

void ExpectAgreement(int language, const std::string& code, std::span<const Sentence> sentences) {
  for (const Sentence& sentence : sentences) {
    Road road;
    road.user.settings.translation.language = language;
    road.user.List(SettingsList::kPreSuf).clear();
    road.user.RebuildDerived();
    SetSpellChecker(
        [&](std::string_view word) { return IsInDictionary(code, NarrowToUtf8(word)); });
    const char* const kStrokes[] = {"SA", "TA", "KA", "PA", "WA", "HA", "RA", "SO"};
    std::string strokes;
    int next = 0;
    for (const std::string& entry : SplitString(Utf8ToNarrow(sentence.written), ' ')) {
      road.Define(std::string(kStrokes[next]) + " = " + entry);
      strokes += std::string(kStrokes[next++]) + " ";
    }
    road.TranslateNotes(strokes);
    EXPECT_EQ(NarrowToUtf8(road.Text()), sentence.agreed);
    EXPECT_TRUE(IsInDictionary(code, sentence.agreed)) << sentence.agreed;
    SetSpellChecker({});
  }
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
