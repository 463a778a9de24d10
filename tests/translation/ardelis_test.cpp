#include "translation/ardelis/ardelis.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "translation/road.h"

namespace quorvex {
namespace {

using testing::ElementsAre;
using testing::StartsWith;

constexpr std::string_view kDictionary = R"(
    KAT = cat
    TKOG = dog
    TES/TEU/PHOEPB = testimony
    TES = test
    TWEPBT = twenty
    * = {DELETE}
    HRAOE = {S:MR. LEE}
)";

TEST(Ardelis, MendsMisstrokesAndMarksThemButGuessesNoCommandOrSpeaker) {
  struct {
    const char* strokes;
    const char* text;
  } cases[] = {{"TKOG KATS TKOG", "Dog <untran:cat> dog"},
               {"TKOG TES TEUF PHOEPB KAT", "Dog <untran:testimony> cat"},
               {"TKOG TWEPBTS", "Dog 20"},
               {"TKOG KATS * KAT", "Dog cat"},
               {"TKOG KAT *E", "Dog cat <untran:*E>"},
               {"TKOG HRAOEF", "Dog <untran:HRAOEF>"},
               {"TES KAT TKOG", "Test cat dog"}};
  for (const auto& c : cases) {
    for (const bool live : {true, false}) {
      SCOPED_TRACE(c.strokes);
      Road road(kDictionary);
      road.user.settings.translation.tran_ardelis = true;
      road.user.settings.translation.fix_miss = false;
      road.user.settings.translation.steno_phonetic = false;
      live ? road.Write(c.strokes) : road.TranslateNotes(c.strokes);
      if (live) road.End();
      EXPECT_THAT(road.MarkedParagraphs(), ElementsAre(c.text));
    }
  }
}

TEST(Ardelis, ReportsWhatItWouldDo) {
  Road road(kDictionary);
  const auto report = [&](std::string_view steno) {
    return ReportArdelisTest({.key = EncodeStenoText(kStandardLayout, steno)}, road.user,
                             &road.dictionary());
  };
  EXPECT_THAT(report(""), ElementsAre("Keep original translation"));
  EXPECT_THAT(report("KATS"), ElementsAre("[UNTRAN]", "0% certainty", "possible replacements:",
                                          StartsWith("cat [KAT] (Mis, ")));
  road.user.settings.translation.vq_untran = true;
  EXPECT_THAT(report("KAT TKOG KAT"),
              ElementsAre("[cat]", "[dog]", "[cat]", "Keep original translation"));
}

}  // namespace
}  // namespace quorvex
