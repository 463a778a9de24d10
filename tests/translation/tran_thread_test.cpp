#include "translation/tran_thread.h"

#include <random>
#include <tuple>

#include <gmock/gmock.h>

#include "document/editing/split_join.h"
#include "document/files/close_transcript.h"
#include "layout/lay_out_page.h"
#include "support/full_disk.h"
#include "translation/road.h"

namespace quorvex {

namespace {

using namespace std::chrono_literals;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

constexpr const char* kDictionary = R"(
    STKPWHR = {Q}
    -FRPBLGTS = {A}
    KAT = cat
    KAT/HROG = catalog
    TKOG = dog
    T-D = the dog
    SA*EUF = {M:Save}
    * = {DELETE}
    -FPLT = {.}
    STPH = {?}
)";

/// Checks that the strokes received, those in the notes and those behind the transcript's text are
/// the same.
void ExpectNothingLost(const Road& road) {
  const std::string notes = road.StrokesInNotes();
  std::string transcript = road.StrokesInTranscript();
  std::erase(transcript, '!');
  EXPECT_EQ(notes, transcript);
  EXPECT_EQ(std::ranges::count(notes, ' ') + 1, road.received());
}

TEST(Translation, WritesTheSameLiveAndFromNotes) {
  const char* const strokes = "STKPWHR KAT TKOG -FPLT KAT HROG STPH -FRPBLGTS T-D -FPLT";
  const char* const text = "Q Cat dog.  Catalog? | A The dog.";
  Road road(kDictionary);
  road.Write(strokes);
  road.End();
  EXPECT_EQ(road.Text(), text);
  ExpectNothingLost(road);
  for (const auto mode : {TranslationMode::kQuickTran, TranslationMode::kTranAndEdit,
                          TranslationMode::kVirtualRealtime}) {
    road.StartAgain();
    road.TranslateNotes(strokes, mode);
    while (road.session() != nullptr) road.Wait(10ms);
    EXPECT_EQ(road.Text(), text);
    ExpectNothingLost(road);
  }
}

TEST(Translation, ShowsWhatWaitsAsItWillStand) {
  const struct {
    const char* strokes;
    PendingText pending;
  } cases[] = {
      {"TKOG KAT", {0, u" cat"}},       {"PHAEUBG -G", {1, u"ing"}},
      {"TKOG -FPLT", {0, u"."}},        {"TKOG STPH KAT", {0, u"\n\n     Q    Cat"}},
      {"TKOG TPHAOU", {0, u" TPHAOU"}},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.strokes);
    Road road(R"(
        TKOG = dog
        KAT = cat
        KAT/HROG = catalog
        PHAEUBG = make
        -G = {^ing}
        -G/KAT = x
        -FPLT = {.}
        -FPLT/KAT = x
        STPH = {Q}
    )");
    road.Write(c.strokes);
    const PendingText pending = road.session()->GetPendingText();
    EXPECT_EQ(pending.replaced, c.pending.replaced);
    EXPECT_EQ(pending.words, c.pending.words);
  }
}

/// All letters with their positions in a window that shows many pages.
std::vector<std::tuple<int, int, char16_t>> FindLetters(CEngDoc& document,
                                                        const LayoutOptions& options) {
  std::vector<std::tuple<int, int, char16_t>> letters;
  for (const Page& page :
       LayOutScreen(CDocHandle(document), 50000, options, FixedPitchMeasurer())) {
    for (const PageLine& line : page.lines) {
      for (const CTextUnit& unit : line.units) {
        if (unit.kind == kNumberUnit) continue;
        for (std::size_t i = 0; i < unit.text.size(); ++i) {
          if (unit.text[i] == u' ') continue;
          letters.emplace_back(page.top + unit.y, unit.PlaceOf(i), unit.text[i]);
        }
      }
    }
  }
  std::ranges::sort(letters);
  return letters;
}

TEST(Translation, ShowsWhatWaitsWhereItWillStand) {
  constexpr const char* kEntries[] = {
      "the", "talk", "make", "carry",   "approximately", "to the best of my recollection",
      "the", "talk", "five", "{^ing}",  "{^s}",          "{,}",
      "the", "{.}",  "{Q}",  "{A}{-|}", "{S:THE COURT}", "(Witness sworn.)"};
  constexpr const char* kFormats[] = {"{C}", "{P}", "{PGH:Right flush}", "{PRT:Page break}"};
  for (unsigned seed = 0; seed < 60; ++seed) {
    SCOPED_TRACE(seed);
    std::mt19937 random(seed);
    std::vector<std::string> entries(30 + random() % 250);
    for (std::string& entry : entries) {
      entry = random() % 6 == 0 ? kFormats[random() % std::size(kFormats)]
                                : kEntries[random() % std::size(kEntries)];
    }
    entries.push_back("the");  // so that there are letters, which formats alone lack
    Road road;
    road.WriteEntries(entries);
    ColorScheme scheme;
    scheme.page_breaks = static_cast<int>(seed % 3);
    scheme.dsp_spacing = seed % 4 != 0;
    scheme.dsp_prt_cmds = seed % 5 == 0;
    road.document().EditHeader().layout.military = seed % 7 == 0;
    LayoutOptions options = ScreenOptions(road.document(), scheme);
    options.pending_text = road.session()->GetPendingText();
    const auto waiting = FindLetters(road.document(), options);
    options.pending_text = {};
    road.End();
    EXPECT_EQ(waiting, FindLetters(road.document(), options));
  }
}

TEST(Translation, WaitsForLongerEntries) {
  Road road(kDictionary);
  road.Write("TKOG KAT");
  EXPECT_EQ(road.Text(), "Dog");
  EXPECT_EQ(road.session()->GetPendingText().words, u" cat");
  road.Write("HROG");
  EXPECT_EQ(road.Text(), "Dog catalog");
  // A single stroke also waits for a longer entry, but not forever.
  road.Write("TKOG");
  road.Wait(1000ms);
  EXPECT_EQ(road.Text(), "Dog catalog");
  road.Wait(600ms);
  EXPECT_EQ(road.Text(), "Dog catalog dog");
  road.Write("KAT");
  road.session()->FlushPending();
  EXPECT_EQ(road.Text(), "Dog catalog dog cat");
  ExpectNothingLost(road);
}

TEST(Translation, TakesStrokesBack) {
  const struct {
    const char* strokes;
    const char* text;
    const char* on_record;
  } cases[] = {
      {"TKOG KAT *", "Dog", "TKOG !KAT !*"},
      {"TKOG KAT * *", "", "!TKOG !KAT !* !*"},
      {"TKOG KAT HROG *", "Dog cat", "TKOG KAT !HROG !*"},
      {"KAT TKOG * HROG", "Catalog", "KAT !TKOG !* HROG"},
      {"* TKOG", "Dog", "!* TKOG"},
  };
  Road road(kDictionary);
  for (const auto& c : cases) {
    SCOPED_TRACE(c.strokes);
    road.StartAgain();
    road.Write(c.strokes);
    road.End();
    EXPECT_EQ(road.Text(), c.text);
    EXPECT_EQ(road.StrokesInTranscript(), c.on_record);
  }
}

/// Full stops without a sentence are written over each other.
TEST(Translation, DeleteStrokesTakeNothingOfTheParagraphToWhichTheirsWasJoined) {
  Road road(kDictionary);
  road.Write("KAT TKOG -FRPBLGTS -FPLT -FPLT -FPLT");
  road.session()->FlushPending();
  CDocHandle answer(road.document(), road.document().GetLastParagraph());
  JoinWithPreviousParagraph(answer);
  road.Write("* *");
  road.End();
  EXPECT_EQ(road.Text(), "Cat dog");
}

TEST(Translation, TakesTwoDeleteStrokesAsTheDictionarySays) {
  const struct {
    const char* twice;
    const char* strokes;
    const char* text;
  } cases[] = {
      // If the pair of strokes is defined as a deletion, it deletes once.
      {"*/* = {DELETE}", "TKOG KAT * *", "Dog"},
      {"*/* = {DELETE}", "TKOG KAT TKOG * * * *", "Dog"},
      {"*/* = {.}", "TKOG KAT * *", "Dog cat."},
      {"*/* = {.}", "TKOG KAT * TKOG", "Dog dog"},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(std::string(c.twice) + " " + c.strokes);
    Road road(kDictionary);
    road.Define(c.twice);
    road.Write(c.strokes);
    road.End();
    EXPECT_EQ(road.Text(), c.text);
    ExpectNothingLost(road);
  }
}

TEST(Translation, SwitchesWhatStrokesMean) {
  Road road(kDictionary);
  TranslationSettings& settings = road.user.settings.translation;
  const auto stroke = [](const char* steno) { return EncodeStenoText(kStandardLayout, steno); };
  settings.spellmode_stroke = stroke("SPEL");
  settings.stitchmode_stroke = stroke("STEUFP");
  settings.keymode_stroke = stroke("KAOE");
  settings.correctionmode_stroke = stroke("KREBGT");
  road.Write("SPEL S PW SPEL TKOG STEUFP S PW * T -FPLT KAT");
  road.End();
  EXPECT_EQ(road.Text(), "SB dog S-T.  Cat");
  EXPECT_EQ(road.StrokesInTranscript(), "!SPEL S- PW- !SPEL TKOG !STEUFP S- !PW- !* T- -FPLT KAT");

  // A spelled letter must not become the first stroke of a longer entry.
  road.StartAgain();
  road.Write("SPEL KAT SPEL TKOG * HROG");
  road.End();
  EXPECT_EQ(road.Text(), "KAT HROG");

  // The strokes between the two "KAOE" and between the two "KREBGT" are typed into another window.
  road.StartAgain();
  road.Write("TKOG KAOE S- KAOE KREBGT KAT TKOG KREBGT KAT");
  road.End();
  EXPECT_EQ(road.Text(), "Dog cat");
  EXPECT_EQ(road.host.typed, "scatdog");
  ExpectNothingLost(road);
}

// What strokes set off --------------------------------------------------------------------------

class Macros : public testing::Test {
 protected:
  Macros() {
    CMacro macro;
    macro.name = "Save";
    macro.command = 10003;
    road.user.settings.keyboard.macros.push_back(macro);
  }
  Road road{kDictionary};
};

TEST_F(Macros, RunBeforeTheNextStroke) {
  std::vector<std::string> seen;
  road.host.on_command = [&](int) { seen.push_back(road.Text()); };
  road.Write("TKOG SA*EUF KAT");
  road.End();
  EXPECT_THAT(road.host.commands, ElementsAre(10003));
  EXPECT_THAT(seen, ElementsAre("Dog"));
  EXPECT_EQ(road.Text(), "Dog cat");
  EXPECT_EQ(road.StrokesInTranscript(), "TKOG !SA*EUF KAT");
}

TEST_F(Macros, MayKeepTheUserBusyWhileStrokesArrive) {
  road.host.on_command = [&](int) {
    // The first stroke opens a window, and that window's event loop goes on pumping the translator.
    for (const char* const steno : {"KAT", "HROG", "TKOG", "SA*EUF"}) {
      road.host.writer->AddStroke(KeysAt(EncodeStenoText(kStandardLayout, steno), 0));
      if (road.host.commands.size() < 2) PumpTranslation(road.document());
    }
    EXPECT_EQ(road.Text(), "Dog catalog dog");
    road.host.on_command = [](int) {};
  };
  road.Write("TKOG SA*EUF");
  road.End();
  EXPECT_EQ(road.host.commands.size(), 2u);
  EXPECT_EQ(road.StrokesInNotes(), "TKOG SA*EUF KAT HROG TKOG SA*EUF");
  EXPECT_EQ(road.Text(), "Dog catalog dog");
}

/// They may switch output off. A machine may hand over several strokes at once, as when the
/// computer was busy.
TEST_F(Macros, HoldUpStrokesUntilTheirKeysArePlayed) {
  road.host.on_command = [&](int) { road.host.is_playing_keys = true; };
  road.Begin();
  for (const char* const steno : {"TKOG", "SA*EUF", "KAT", "TKOG"}) {
    road.host.writer->AddStroke(KeysAt(EncodeStenoText(kStandardLayout, steno), 0));
  }
  road.Wait(10ms);
  EXPECT_EQ(road.Text(), "Dog");
  road.host.is_playing_keys = false;
  road.End();
  EXPECT_EQ(road.Text(), "Dog cat dog");
}

TEST_F(Macros, MayEndTheSession) {
  road.host.on_command = [&](int) { DetachRealtime(road.document()); };
  road.Begin();
  for (const char* const steno : {"TKOG", "SA*EUF", "KAT", "TKOG"}) {
    road.host.writer->AddStroke(KeysAt(EncodeStenoText(kStandardLayout, steno), 0));
  }
  road.Wait(10ms);
  EXPECT_EQ(road.session(), nullptr);
  EXPECT_EQ(road.Text(), "Dog cat dog");
  EXPECT_EQ(road.StrokesInNotes(), "TKOG SA*EUF KAT TKOG");
  EXPECT_EQ(road.StrokesInTranscript(), "TKOG !SA*EUF KAT TKOG");
}

// No stroke is lost -----------------------------------------------------------------------------

TEST(NoStrokeIsLost, WhenABurstIsStopped) {
  Road road(kDictionary);
  road.Begin();
  std::string strokes;
  for (int i = 0; i < 300; ++i) {
    const char* const steno = i % 7 == 6 ? "*" : i % 3 == 0 ? "KAT" : i % 3 == 1 ? "HROG" : "TKOG";
    road.host.writer->AddStroke(KeysAt(EncodeStenoText(kStandardLayout, steno), 0));
    strokes += (i == 0 ? "" : " ") + std::string(steno);
  }
  PumpTranslation(road.document());
  road.End();
  EXPECT_EQ(road.StrokesInNotes(), strokes);
  std::string transcript = road.StrokesInTranscript();
  std::erase(transcript, '!');
  EXPECT_EQ(transcript, strokes);

  const std::string text = road.Text();
  road.StartAgain();
  road.TranslateNotes(strokes);
  EXPECT_EQ(road.Text(), text);
}

TEST(NoStrokeIsLost, AtMidnight) {
  Road road(kDictionary);
  road.Write("@23:59:59 KAT");
  const auto before = road.document().GetLastParagraph().GetUnit(0).milliseconds;
  road.clock.SetTimeOfDay(0, 0, 1);
  road.Write("HROG TKOG");
  road.End();
  EXPECT_EQ(road.Text(), "Catalog dog");
  ExpectNothingLost(road);
  // After midnight the times of strokes go on rising.
  EXPECT_NEAR(road.document().GetLastParagraph().GetUnit(1).milliseconds - before, 2000, 500);
}

TEST(NoStrokeIsLost, OnAFullDisk) {
  Road road(kDictionary);
  road.Write("TKOG");
  {
    const FullDisk disk(16 + 16 * 2);
    road.Write("KAT HROG TKOG");
    EXPECT_EQ(road.Text(), "Dog catalog");
    EXPECT_EQ(road.session()->notes()->waiting(), 2);
    ExpectNothingLost(road);
  }
  // The user must have been told exactly once.
  const auto tells = [](const auto& question) {
    return question.text.find("Steno notes can't be written") != std::string::npos;
  };
  EXPECT_EQ(std::ranges::count_if(road.prompts.questions(), tells), 1);
  road.End();
  EXPECT_EQ(road.registry.notes.FindOpen(road.notes_path()), nullptr);
  EXPECT_EQ(road.StrokesInNotes(), "TKOG KAT HROG TKOG");
  ExpectNothingLost(road);
}

}  // namespace

}  // namespace quorvex
