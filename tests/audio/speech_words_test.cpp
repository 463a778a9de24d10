#include <random>

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "audio/speech/session/speech_corrections.h"
#include "audio/speech/session/speech_file.h"
#include "audio/speech/words/sequence_difference.h"
#include "audio/speech/words/speech_index.h"
#include "audio/speech/words/word_road.h"
#include "core/files/files.h"
#include "settings/user_set.h"
#include "support/fake_sound.h"
#include "support/scripted_recognizer.h"
#include "support/temp_folder.h"

namespace quorvex {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

int FewestEdits(const std::vector<int>& a, const std::vector<int>& b) {
  std::vector common(a.size() + 1, std::vector<int>(b.size() + 1));
  for (std::size_t i = 0; i < a.size(); ++i) {
    for (std::size_t j = 0; j < b.size(); ++j) {
      common[i + 1][j + 1] =
          a[i] == b[j] ? common[i][j] + 1 : std::max(common[i][j + 1], common[i + 1][j]);
    }
  }
  return static_cast<int>(a.size() + b.size()) - 2 * common.back().back();
}

TEST(DiffSequences, TurnsOneIntoTheOtherWithTheFewestEdits) {
  std::mt19937 random(1);
  for (int round = 0; round < 5000; ++round) {
    std::vector<int> a(random() % 12), b(random() % 12), made;
    for (int& each : a) each = random() % (2 + round % 7);
    for (int& each : b) each = random() % (2 + round % 7);
    std::vector<DiffRun> runs;
    ASSERT_EQ(DiffSequences(a, b, runs), FewestEdits(a, b)) << round;
    std::size_t at = 0;
    for (const DiffRun& run : runs) {
      for (int i = 0; i < run.count; ++i) {
        if (run.op == DiffRun::kInsert) made.push_back(b.at(made.size()));
        if (run.op == DiffRun::kEqual) made.push_back(a.at(at));
        at += run.op != DiffRun::kInsert;
      }
    }
    ASSERT_EQ(made, b);
    ASSERT_EQ(at, a.size());
  }
}

class SpokenWords : public testing::Test {
 protected:
  static constexpr std::int32_t kNoon = 12 * 60 * 60 * 1000;

  /// Gives the recogniser's results to the road, separated by "|". The last one is final. Returns
  /// what was sent.
  std::string Hear(std::string_view results, std::int32_t time = kNoon, bool are_captions = false) {
    const std::vector<std::string> each = SplitString(results, '|');
    for (const std::string& words : std::span(each).first(each.size() - 1)) {
      road.OnPhraseHypothesis(Spoken(words, time));
    }
    final_words = road.OnFinalResult(Spoken(each.back(), time), are_captions);
    return JoinStrings(std::exchange(sent, {}), ' ');
  }

  CUserSet user;
  UserSetReplacement use{user};
  std::vector<std::string> sent;
  std::vector<SpeechWord> final_words;
  WordRoad road{[this](std::int32_t, std::string_view text) { sent.emplace_back(text); }};
};

TEST_F(SpokenWords, GoOutEarlyAndAreMended) {
  const struct {
    const char* results;
    const char* sent;
    int follow = 1;
    int rewritten = 5;
    bool are_captions = false;
  } cases[] = {
      {"we|we are there x|we are here", "we are there * here ^"},
      {"we are there x|we are here", "we are here ^", 2},
      {"he is not x|she is not here x|she is not here", "he is not here * * * * she is not here ^"},
      {"a b x|", "a b * *"},
      // The change is too far back: the words that were sent stay until the end, and the new ones
      // are added behind the last place where three words agree.
      {"a b c d e f g x|a n c d e f g h x|a n c d e f g h",
       "a b c d e f g h * * * * * * * n c d e f g h ^"},
      {"a b c d e f g x|a n c d e f g h", "a b c d e f g h ^", 1, 5, true},
      {"a b c d e f g x|a n o c d e f g h", "a b c d e f g h ^", 1, 0},
      {"a b c d e f g x|a n o p q r s t", "a b c d e f g t ^", 1, 0},
      {"10\\ten St.\\street .\\period \\x New_York", "ten St. .-period x New York ^"},
      // For each word that the translator has already got, one "*" takes it back.
      {"a 100\\one/hundred ? x|a b", "a one/hundred ? * * b ^"},
  };
  for (const auto& c : cases) {
    user.settings.translation.speech_words_held_back = c.follow;
    user.settings.translation.speech_words_rewritten = c.rewritten;
    EXPECT_EQ(Hear(c.results, kNoon, c.are_captions), c.sent) << c.results;
  }
}

TEST_F(SpokenWords, TypedOnesFallIntoTheirPlaceOnce) {
  for (const std::int32_t start : {kNoon, kDayMs - 500}) {
    road.InsertForcedEntry("Voss", start + 600);
    EXPECT_EQ(Hear("a b c x|a b c d", start), "a b Voss c d ^");
    EXPECT_EQ(Hear("e", SpeechTime(start + 5000)), "e ^");
  }
  // A typed word whose place is too far back comes late, but isn't lost.
  user.settings.translation.speech_words_rewritten = 0;
  road.OnPhraseHypothesis(Spoken("a b c d e f g h x", kNoon));
  road.InsertForcedEntry("Voss", kNoon + 400);
  EXPECT_EQ(Hear("a b c d e f g h"), "a b c d e f g h Voss ^");
  road.InsertForcedEntry("Lee", kNoon + 9000);
  road.OnQuietUntil(kNoon + 8000);
  EXPECT_THAT(sent, IsEmpty());
  road.OnQuietUntil(kNoon + 9100);
  EXPECT_THAT(sent, ElementsAre("Lee", "^"));
}

TEST_F(SpokenWords, AreFoundByTheTimesOfTheirStrokesAlsoAfterMidnight) {
  user.settings.translation.speech_real_times = true;
  constexpr std::int32_t kStart = kDayMs - 700;
  road.OnPhraseHypothesis(Spoken("at ten x", kStart + 20));
  road.InsertForcedEntry("Voss", 300);
  Hear("at ten a.m. sharp", kStart);
  SpeechIndex index;
  AlignFinalResult(index, final_words, "at ten a.m. sharp ", 100);
  const auto find = [&](int start, int end) { return FindDictatedRange(index, {start, end}); };
  EXPECT_EQ(find(kStart + 320, kStart + 321), (DictatedRange{100, 103}));
  EXPECT_EQ(find(kStart + 620, 201), (DictatedRange{103, 112}));
  EXPECT_EQ(find(kStart + 400, 0), (DictatedRange{103, 107}));
  EXPECT_EQ(find(300, 301), std::nullopt) << "typed, not said";
  EXPECT_EQ(find(500, 501), (DictatedRange{112})) << "the last word";
  EXPECT_EQ(find(600, SpokenRange::kToTheEnd), std::nullopt);
}

TEST(SpeechFile, OutlastsAFullDiskAndATornEnd) {
  TempFolder folder;
  const auto path = folder.Write("job.dra", "of an earlier job");
  EXPECT_FALSE(SpeechFile(path).Load());
  Utterance first = Spoken("we are there");
  first.readings = {{2, 1, "their"}, {0, 2, "wear"}};
  SpeechFile file(path);
  file.Add(first, Ramp(20000));
  SetFileFault([](auto, auto&) { return true; });
  EXPECT_FALSE(file.Write());
  SetFileFault({});
  file.Add(Spoken("yes"), Ramp(10000));
  EXPECT_FALSE(file.Correct({7, 15}, "of two utterances"));
  EXPECT_TRUE(file.Correct({7, 13}, "here"));
  file.Add(Spoken("torn"), Ramp(10000));
  ASSERT_TRUE(file.Save());
  EXPECT_EQ(folder.Read("job.dra.old"), "of an earlier job");
  std::filesystem::resize_file(path, std::filesystem::file_size(path) - 1);

  SpeechFile again(path);
  ASSERT_TRUE(again.Load());
  again.Add(Spoken("no"), Ramp(10000));
  ASSERT_TRUE(again.Save());
  SpeechFile last(path);
  ASSERT_TRUE(last.Load());
  EXPECT_THAT(last.text().GetChoices({7, 13}), ElementsAre("here", "there", "their"));
  EXPECT_THAT(last.text().GetChoices({0, 7}), ElementsAre("we are", "wear"));
  EXPECT_THAT(last.text().GetChoices({17}), ElementsAre("no"));
  const auto sound = OpenSpokenSound(path, last.text().FindSound({7, 17}));
  const Samples there = *sound->Read(kSpeechRate), yes = *sound->Read(kSpeechRate);
  EXPECT_EQ(there.front(), 870 * kSpeechSamplesPerMs);
  EXPECT_EQ(yes.back(), 9999);
  EXPECT_THAT(*sound->Read(kSpeechRate), IsEmpty());
}

TEST(SpeechFile, HoldsAnUtteranceWhileItIsSaid) {
  TempFolder folder;
  SpeechFile file(folder / "job.dra");
  const auto read_again = [&folder] {
    SpeechFile again(folder / "job.dra");
    EXPECT_TRUE(again.Load());
    return again.text().GetChoices({});
  };
  file.KeepSoFar(Spoken("we were"), Ramp(10000));
  EXPECT_THAT(read_again(), ElementsAre("we were"));
  file.KeepSoFar(Spoken("we were there"), Ramp(20000));
  file.Add(Spoken("we are there"), Ramp(20000));
  ASSERT_TRUE(file.Write());
  EXPECT_THAT(read_again(), ElementsAre("we are there"));
  file.KeepSoFar(Spoken("a cough"), Ramp(10000));
  ASSERT_TRUE(file.Write());
  EXPECT_THAT(read_again(), ElementsAre("we are there")) << "it was nothing in the end";
}

TEST(SpeechCorrections, ShortLinesArePassedOverAndTheLastOneTakesTheFileAlong) {
  TempFolder folder;
  const auto file = folder.Write("job.cor", "CAT\that\t1\t2\r\nshort\tline\n\n");
  ASSERT_TRUE(AppendSpeechCorrection(file, {"DOG", "a\tfog", {3, 4}}));
  EXPECT_EQ(folder.Read("job.cor"), "CAT\that\t1\t2\nDOG\ta fog\t3\t4\n");
  ASSERT_TRUE(WriteSpeechCorrections(file, {}));
  EXPECT_FALSE(std::filesystem::exists(file));
}

}  // namespace
}  // namespace quorvex
