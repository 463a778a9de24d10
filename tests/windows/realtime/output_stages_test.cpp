#include "windows/realtime/output_stages.h"

#include "core/post.h"
#include "document/eng_doc.h"
#include "realtime/output_fixture.h"
#include "string_ids/realtime.h"

namespace quorvex {
namespace {

class LastWords : public Outputs {
 protected:
  /// Says a hundred words for somebody who reads 150 a minute, and ends the job.
  std::shared_ptr<TestReceiver> EndJob() {
    auto receiver = Add(kOutLaw, [](OutputSettings& output) { output.maximum_wpm = 150; });
    const CDocHandle at(document);
    Say(OutputEvent::kDocument, {}, &at);
    for (int i = 0; i < 100; ++i) Text(" word");
    outputs.CloseUntilReturn(false);
    return receiver;
  }
  /// Leaves the program, whose clock goes faster than the test.
  bool Leave() {
    return AwaitReaders(outputs, [this] {
      clock.Advance(100ms);
      return clock.Steady() >= called_off;
    });
  }
  static int CountWords(const TestReceiver& receiver) {
    int words = 0;
    for (std::size_t at = 0; (at = receiver.received.find("word", at)) != std::string::npos; ++at) {
      ++words;
    }
    return words;
  }

  CEngDoc document{user};
  std::chrono::steady_clock::time_point called_off = std::chrono::steady_clock::time_point::max();
};

TEST_F(LastWords, ComeAtTheirPaceWhenTheUserLeaves) {
  const auto receiver = EndJob();
  const auto begin = clock.Steady();
  EXPECT_TRUE(Leave());
  EXPECT_GE(clock.Steady() - begin, 39s);
  EXPECT_EQ(CountWords(*receiver), 100);
  EXPECT_TRUE(prompts.Asked().empty());
}

TEST_F(LastWords, MayBeHurriedOrKeepTheProgramOpen) {
  const auto receiver = EndJob();
  prompts.CancelProgressAfter(50);
  prompts.Answer(str::kHurryLastWords, {1, 0});
  EXPECT_FALSE(Leave());
  prompts.CancelProgressAfter(50);
  EXPECT_TRUE(Leave());
  EXPECT_NEAR(CountWords(*receiver), 25, 3);

  called_off = clock.Steady() + 5s;  // somebody has started the program once more
  EXPECT_FALSE(Leave());
  EXPECT_NEAR(CountWords(*receiver), 37, 3);
}

TEST_F(LastWords, AllGoOutOverASlowLineWhenTheProgramEnds) {
  const auto receiver = EndJob();
  receiver->is_stalled = true;
  bool is_over = false;
  const std::function<void()> transmit = [&] {
    receiver->received += receiver->in_line.substr(0, 2);
    receiver->in_line.erase(0, 2);
    if (!is_over) Post::Get().Send(transmit);
  };
  transmit();
  EndOutputs(outputs);
  is_over = true;
  Post::Get().Run();
  EXPECT_EQ(CountWords(*receiver), 100);
}

TEST_F(LastWords, AreNotForgottenWhenTheirReaderIsAway) {
  document.SetPath("/jobs/Smith.qvx");
  const auto receiver = EndJob();
  receiver->reachable = false;
  prompts.Answer(str::kLeaveReaders, {Answer::kNo, Answer::kYes});
  EXPECT_FALSE(Leave());
  EXPECT_TRUE(Leave());
  EXPECT_THAT(prompts.questions().back().extra,
              testing::MatchesRegex("Trellis/Mobile.* lacks the end of Smith\n"));
  receiver->reachable = true;
  EXPECT_TRUE(Leave());
  EXPECT_EQ(CountWords(*receiver), 100);
  EXPECT_EQ(prompts.questions().size(), 2);
}

TEST_F(LastWords, OutputsThatAreOffAloneStaySoForTheRestOfTheDay) {
  for (const int type : {kOutLaw, kOutLaw, kOutAnsi}) Add(type);
  for (const auto away : {1h, 24h}) {
    outputs[1].SetEnabled(false);
    EndOutputs(outputs);
    clock.Advance(away);
    for (const bool is_first_start : {true, false}) {
      outputs.Load(outputs.GetSettings());
      RecallSwitchedOff(outputs);
      const bool is_known = is_first_start && away == 1h;
      EXPECT_EQ(outputs[1].enabled(), !is_known);
      EXPECT_TRUE(outputs[0].enabled() && outputs[2].enabled());
    }
  }
}

}  // namespace
}  // namespace quorvex
