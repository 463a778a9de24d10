#include "translation/strokes/retranslation.h"

#include <algorithm>
#include <random>

#include <gmock/gmock.h>

#include "document/editing/text_edit.h"
#include "document/job/statistics.h"
#include "translation/road.h"

namespace quorvex {

namespace {

/// Has entries that affect their neighbours in every way there is.
constexpr const char* kDictionary = R"(
    KAT = cat
    KAT/HROG = catalog
    KAT/HROG/-G/-S = catalogs of everything
    HROG = log
    TKOG = dog
    TKOG/KAT = hot dog
    HROG/TKOG/KAT = everything at once
    T-D = the dog
    -G = {^ing}
    -S = {^s}
    -D = {^ed}
    PHAEUBG = make
    RE = {re^}
    U = \you\ewe
    A = \a\an
    AP = apple
    W-PB = one
    TW = two
    HUPB = hundred
    TKHRARS = dollars
    STKPWHR = {Q}
    -FRPBLGTS = {A}
    SKWRAO = {S:MR. SMITH}
    -FPLT = {.}
    STPH = {?}
    -RBGS = {,}
    KW = {"}
    KP = {-|}
    KPA = {&a}
    PWA = {&b}
    SRERB = {PRT:Page break}
    SAEUD = said {,}he
    PWT = btw
    "btw" = by the way
    * = {DELETE}
)";

/// The entries of a single stroke in this dictionary, as steno.
std::vector<std::string> StrokesOf(std::string_view dictionary) {
  std::vector<std::string> strokes;
  std::istringstream lines{std::string(dictionary)};
  for (std::string steno; lines >> steno; lines.ignore(1000, '\n')) {
    const std::string keys = EncodeStenoText(kStandardLayout, steno);
    if (StrokeCount(keys) == 1 && steno != "*")
      strokes.push_back(KeysToStenoText(kStandardLayout, keys));
  }
  strokes.push_back("STPHREU");  // a stroke that has no entry
  // Strokes that have longer entries together are added several times, so that they often meet.
  for (int i = 0; i < 6; ++i) strokes.insert(strokes.end(), {"KAT", "HROG", "TKOG"});
  return strokes;
}

std::string Join(const std::vector<std::string>& words) {
  std::string all;
  for (const std::string& word : words) all += word + " ";
  return all;
}

/// Everything in the document except times and the internal names of paragraphs.
std::string Describe(const CEngDoc& document) {
  std::string all;
  for (const ParagraphContent& paragraph : document.GetParagraphs()) {
    const ParagraphAttributes& look = paragraph.attributes;
    all += std::to_string(look.format) + "/" + std::to_string(look.label) + "/" +
           std::to_string(look.strokes) + "/" + std::to_string(look.print_command) + " ";
    for (const char16_t unit : paragraph.text) {
      all += unit < 32 ? "<" + std::to_string(unit) + ">" : std::string(1, static_cast<char>(unit));
    }
    all += " |";
    for (const ParagraphUnit& unit : paragraph.units) {
      if (unit.IsCounted()) all += " " + StrokeText(unit.layout, unit.keys);
    }
    all += "\n";
  }
  for (const DocInfoKey key : {DocInfoKey::kEntries, DocInfoKey::kUntranslated,
                               DocInfoKey::kConflicts, DocInfoKey::kConflictsSelected}) {
    all += std::to_string(document.GetInfoInt(key)) + " ";
  }
  return all;
}

TEST(Retranslation, LeavesWhatAFreshTranslationGives) {
  Road road(kDictionary);
  const std::vector<std::string> strokes = StrokesOf(kDictionary);
  for (unsigned run = 0; run < 30; ++run) {
    std::mt19937 random(run);
    std::vector<std::string> written;
    std::vector<std::string> remaining;
    for (unsigned i = 0, count = 3 + random() % 40; i < count; ++i) {
      if (random() % 4 == 0) {
        written.push_back("*");
        if (!remaining.empty()) remaining.pop_back();
      } else {
        written.push_back(strokes[random() % strokes.size()]);
        remaining.push_back(written.back());
      }
    }
    SCOPED_TRACE("run " + std::to_string(run) + ": " + Join(written) + "-> " + Join(remaining));

    road.StartAgain();
    road.Write(Join(written));
    road.End();
    EXPECT_EQ(road.StrokesInNotes() + " ", Join(written));
    const std::string result = Describe(road.document());

    road.StartAgain();
    road.TranslateNotes(Join(remaining));
    ASSERT_EQ(result, Describe(road.document()));
  }
}

/// Elsewhere nobody needs an entry for the delete stroke.
TEST(Retranslation, DeletesThoughNoDictionaryHasTheDeleteStroke) {
  Road road("KAT = cat\nTKOG = dog");
  for (const std::string strokes : {"KAT TKOG", "*", "KAT"}) {
    road.Write(strokes);
    road.Wait(std::chrono::seconds(3));
  }
  EXPECT_EQ(road.Text(), "Cat cat");
  road.End();
}

/// The statistics that live translation has kept must be the same as those of a new count.
TEST(Retranslation, HasTheFiguresOfACountAfterwards) {
  Road road(kDictionary);
  const std::vector<std::string> strokes = StrokesOf(kDictionary);
  for (unsigned run = 0; run < 30; ++run) {
    std::mt19937 random(run);
    std::string written;
    for (unsigned i = 0, count = 3 + random() % 40; i < count; ++i) {
      written += (random() % 8 == 0 ? "*" : strokes[random() % strokes.size()]) + " ";
    }
    SCOPED_TRACE("run " + std::to_string(run) + ": " + written);
    road.StartAgain();
    road.Write(written);
    road.End();
    const std::string live = Describe(road.document());
    ResetStatistics(road.document(), false);
    while (IsCountingStatistics(road.document())) UpdateStatisticsStep(road.document(), false);
    ASSERT_EQ(live, Describe(road.document()));
  }
}

TEST(Retranslation, LeavesWhatSomebodyHasTyped) {
  const struct {
    const char* strokes;
    int behind;  ///< characters between the typed text and the end
    const char* typed;
    const char* after[3];  ///< the text after each delete stroke
  } cases[] = {
      {"STKPWHR KAT TKOG", 0, " by hand", {"Q Cat by hand", "Q by hand", "Q by hand"}},
      {"STKPWHR KAT TKOG", 4, " by hand", {"Q Cat by hand", "Q by hand", "Q by hand"}},
      {"STKPWHR KAT TKOG", 0, "s", {"Q Cat", "", ""}},
      {"KAT STKPWHR TKOG",
       3,
       "By hand ",
       {"Cat | Q By hand", "Cat | Q By hand", "Cat | Q By hand"}},
      // One stroke has ended the question and named who answers.
      {"STKPWHR KAT STPHA TKOG",
       3,
       "By hand ",
       {"Q Cat? | A By hand", "Q Cat? | A By hand", "Q Cat? | A By hand"}},
  };
  for (const auto& c : cases) {
    for (const bool later : {false, true}) {
      SCOPED_TRACE(std::string(c.strokes) + c.typed + (later ? ", in a later session" : ""));
      Road road("STKPWHR = {Q}\nSTPHA = {?}{A}\nKAT = cat\nTKOG = dog\n* = {DELETE}");
      road.Write(c.strokes);
      road.session()->FlushPending();
      if (later) road.End();
      CDocHandle at(road.document());
      at.MoveToDocumentEnd();
      at.MoveChars(-c.behind);
      InsertTypedText(at, std::string(c.typed), kTypedText);
      for (const char* const text : c.after) {
        road.Write("*");
        EXPECT_EQ(road.Text(), text);
      }
    }
  }
}

TEST(Retranslation, KeepsEveryLetterThatSomebodyHasTyped) {
  Road road("KAT = cat\nTKOG = dog\nKPA* = {|-}\n* = {DELETE}\nSTKPWHR = {Q}\n-FRPBLGTS = {A}");
  road.Write("STKPWHR KAT TKOG");
  road.session()->FlushPending();
  CDocHandle end(road.document());
  end.MoveToDocumentEnd();
  InsertTypedText(end, u" łuczak", kTypedText);
  road.Write("*");
  EXPECT_EQ(road.document().GetLastParagraph().GetPlainText(), u"Cat łuczak");
  road.Write("KPA*");
  road.session()->FlushPending();
  EXPECT_EQ(road.document().GetLastParagraph().GetPlainText(), u"Cat Łuczak");
  end.MoveToDocumentEnd();
  InsertTypedText(end, u" Babić", kTypedText);
  road.Write("-FRPBLGTS KAT");
  road.session()->FlushPending();
  EXPECT_EQ(road.document().GetFirstParagraph().GetPlainText(), u"Cat Łuczak Babić?");
}

}  // namespace

}  // namespace quorvex
