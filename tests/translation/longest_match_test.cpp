#include "translation/strokes/longest_match.h"

#include <gmock/gmock.h>

#include "dictionary/dix_doc.h"
#include "document/job/job_dictionaries.h"
#include "realtime/outputs.h"
#include "translation/road.h"

namespace quorvex {

namespace {

TEST(LongestMatch, TakesTheLongestEntryAndTheJobsOwnFirst) {
  const struct {
    const char* main;
    const char* job;
    const char* strokes;
    const char* text;
  } cases[] = {
      {"KAT = cat\nKAT/HROG = catalog", "", "KAT HROG KAT", "Catalog cat"},
      // If a longer entry doesn't come about, the strokes after the first are looked up anew.
      {"A = a\nPW = b\nKR = c\nA/PW/KR/TK = abcd\nPW/KR = bc", "", "A PW KR A", "A bc a"},
      {"KAT = cat", "KAT = Kate", "KAT", "Kate"},
      {"KAT/HROG = catalog", "KAT = Kate\nHROG = log", "KAT HROG", "Catalog"},
      {"KAT = cat\nHROG = log", "KAT/HROG/KAT = three", "KAT HROG KAT KAT HROG", "Three cat log"},
      // A redirection gives the other entry's text.
      {"KAT = {=TKOG}\nTKOG = dog", "", "KAT", "Dog"},
      // Known prefixes and suffixes make new words, but whole entries come first.
      {"KAT = cat\nKAT/-S = cats of all kinds\n-S = {^s}", "", "KAT -S", "Cats of all kinds"},
      {"* = {DELETE}\nKAT = cat\nTKOG = dog", "*/KAT = never", "TKOG KAT * KAT", "Dog cat"},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.strokes);
    Road road(c.main);
    road.document().EditHeader().dictionaries = {{.use = 1, .name = "people"},
                                                 {.use = 0, .name = "unused"}};
    Road::Define(*OpenJobDictionary(road.document(), 0, kWithoutSearch), c.job);
    Road::Define(*OpenJobDictionary(road.document(), 1, kWithoutSearch), "KAT = wrong");
    road.Write(c.strokes);
    road.End();
    EXPECT_EQ(road.Text(), c.text);
  }
}

/// Whoever chooses a suggestion for the job's dictionary stores a redirection to the main one
/// there.
TEST(LongestMatch, FollowsRedirectionsAlikeLiveAndBehindPauses) {
  const struct {
    const char* main;
    const char* job;
    const char* text;
  } cases[] = {
      {"KAT = {=TKOG}", "", "KAT HROG"},
      {"KAT = {=TKOG}\nTKOG = {=KAT}", "", "KAT HROG"},
      {"KAT = {=TKOG}\nTKOG = {=PEUG}", "", "KAT HROG"},
      {"KAT = {=TKOG}\nTKOG = {=PEUG}", "PEUG = pig", "Pig HROG"},
      {"TKOG = dog", "KAT = {=TKOG}", "Dog HROG"},
      {"TKOG = {=KAT}", "KAT = {=TKOG}", "KAT HROG"},
      {"KAT = cat", "KAT = {=TKOG}", "Cat HROG"},
      {"TKOG/TKOG = dogs", "KAT = {=TKOG/TKOG}", "Dogs HROG"},
      {"KAT = cat\nKAT/HROG = {=TKOG}", "", "Cat HROG"},
  };
  for (const auto& c : cases) {
    for (const bool pauses : {false, true}) {
      SCOPED_TRACE(std::string(c.main) + " / " + c.job + (pauses ? " with pauses" : ""));
      Road road(c.main);
      road.document().EditHeader().dictionaries = {{.use = 1, .name = "people"}};
      Road::Define(*OpenJobDictionary(road.document(), 0, kWithoutSearch), c.job);
      road.Write("KAT");
      if (pauses) road.Wait(std::chrono::seconds(8));
      road.Write("HROG");
      if (pauses) road.Wait(std::chrono::seconds(8));
      road.Write("HROG");
      road.End();
      EXPECT_EQ(road.Text(), c.text + std::string(" HROG"));
    }
  }
}

TEST(LongestMatch, DoesNotStallOnEntriesThatNobodyCanFinish) {
  std::string endless = "KAT";
  for (int i = 0; i < 25; ++i) endless += "/KAT";
  Road road("KAT = cat\nTKOG = dog\n" + endless + " = never");
  std::string strokes;
  std::string text = "Cat";
  for (int i = 0; i < 22; ++i) strokes += "KAT ";
  for (int i = 1; i < 22; ++i) text += " cat";
  road.TranslateNotes(strokes + "TKOG");
  EXPECT_EQ(road.Text(), text + " dog");
}

TEST(LongestMatch, AsksForASecondLook) {
  class Doubtful : public ArdelisStep {
   public:
    bool Consider(const PendingStrokes& pending, bool flush, DictionaryMatch& match) override {
      if (pending.size() < 3 && !flush) return false;
      if (match.text == "cat") match.text = "kitten";
      return true;
    }
  } step;
  Road road("KAT = cat\nTKOG = dog");
  road.user.settings.translation.use_ardelis = true;
  road.Begin();
  road.session()->SetArdelisStep(&step);
  road.Write("TKOG KAT");
  EXPECT_EQ(road.Text(), "");
  road.Write("TKOG");
  EXPECT_EQ(road.Text(), "Dog");
  road.End();
  EXPECT_EQ(road.Text(), "Dog kitten dog");
}

TEST(LongestMatch, HoldsPhrasesBackForCaptions) {
  Road road("T-D = the dog\nKAT = cat\n-FPLT = {.}");
  RealtimeOutputs outputs(road.user);
  OutputSettings captions;
  captions.output_type = kOutCC;
  outputs.CreateOutput(captions);
  road.host.live_outputs = &outputs;
  road.Write("KAT KAT T-D");
  EXPECT_EQ(road.Text(), "Cat cat");
  road.Write("KAT");
  EXPECT_EQ(road.Text(), "Cat cat the dog");
  road.End();
  EXPECT_EQ(road.Text(), "Cat cat the dog cat");
}

}  // namespace

}  // namespace quorvex
