// Receivers on the network that stall, go away and come back.

#include <thread>

#include <gmock/gmock.h>

#include "core/post.h"
#include "realtime/outputs.h"
#include "realtime/receivers.h"
#include "settings/user_set.h"

namespace quorvex {
namespace {

using namespace std::chrono_literals;
using testing::HasSubstr;

class TcpOutput : public testing::Test {
 protected:
  void Open(int type) {
    receiver.Start();
    outputs.CreateOutput({.output_type = type,
                          .connection_type = kTcp,
                          .port = receiver.port(),
                          .address = "127.0.0.1"});
    outputs.BroadcastToOutputs("job", OutputEvent::kOpen);
    outputs.BroadcastToOutputs({}, OutputEvent::kDocument);
  }
  void Text(std::string_view text) { outputs.BroadcastToOutputs(text, OutputEvent::kText); }

  /// Waits in real time. Connections go on working meanwhile, but outputs only if `pump` is true.
  template <class Done>
  bool WaitUntil(Done done, bool pump = true) {
    for (const auto end = std::chrono::steady_clock::now() + 60s; !done();) {
      if (std::chrono::steady_clock::now() > end) return false;
      Post::Get().Run();
      if (pump) outputs.Pump();
      std::this_thread::sleep_for(1ms);
    }
    return true;
  }
  bool WaitForText(std::string_view end) {
    return WaitUntil([&] {
      receiver.Read();
      return receiver.text.ends_with(end);
    });
  }
  bool WaitForTrouble(std::string_view words) {
    return WaitUntil([&] { return outputs.DescribeTrouble().find(words) != std::string::npos; });
  }

  /// Starts the receiver again and waits for the connection, without pumping the outputs.
  bool Restart() {
    receiver.text.clear();
    receiver.Start();
    return WaitUntil(
        [&] { return outputs.GetStates()[0].state == OutputStatus::State::kConnected; }, false);
  }

  CUserSet user;
  TcpReceiver receiver;
  RealtimeOutputs outputs{user};
};

TEST_F(TcpOutput, TextKeepsItsOrderOverARestart) {
  Open(kOutAnsi);
  Text("Start");
  ASSERT_TRUE(WaitForText("Start"));

  // This is more text than the receiver's computer buffers while nobody reads.
  std::string question;
  for (int i = 0; question.size() < 400'000; ++i) question += std::to_string(i) + ',';
  Text(question);
  ASSERT_TRUE(WaitForTrouble("No answer"));
  EXPECT_THAT(outputs.DescribeTrouble(), testing::MatchesRegex("ANSI: .* - 127.0.0.1:[0-9]+"));
  receiver.Stop();
  ASSERT_TRUE(WaitForTrouble("refused"));

  ASSERT_TRUE(Restart());
  Text(" answer");
  ASSERT_TRUE(WaitUntil([&] {
    receiver.Read();
    return receiver.text.find(question.substr(question.size() - 20)) != std::string::npos &&
           receiver.text.find(" answer") != std::string::npos;
  }));
  EXPECT_TRUE((question + " answer").ends_with(receiver.text));
  EXPECT_TRUE(WaitUntil([&] { return outputs.DescribeTrouble().empty(); }));
}

TEST_F(TcpOutput, ASilentReceiverGetsTheRestAlthoughTheProgramEnds) {
  Open(kOutAnsi);
  Text("Start");
  ASSERT_TRUE(WaitForText("Start"));
  Text(std::string(200'000, '-'));
  ASSERT_TRUE(WaitForTrouble("No answer"));
  Text(" the end");
  outputs.Close();
  outputs.HoldNothingBack();
  outputs.Pump();
  EXPECT_TRUE(WaitUntil(
      [&] {
        receiver.Read();
        return receiver.text.ends_with(" the end");
      },
      false));
}

/// Each has a receiver of its own, which the one before might still call.
class ReturningScreen : public TcpOutput, public testing::WithParamInterface<int> {};

TEST_P(ReturningScreen, GetsNoBacklogAndAnEncoderItsModeFirst) {
  Open(GetParam());
  Text("Start");
  ASSERT_TRUE(WaitForText("Start"));
  receiver.Stop();
  ASSERT_TRUE(WaitForTrouble("reached for"));
  for (const char* row : {"stale", "one", "two", "three"}) {
    outputs.BroadcastToOutputs({}, OutputEvent::kEndOfLine);
    Text(row);
  }

  ASSERT_TRUE(Restart());
  Text("!");
  Text("?");
  ASSERT_TRUE(WaitForText("three!?"));
  if (GetParam() == kOutCC) {
    EXPECT_THAT(receiver.text, testing::StartsWith("\3\0013\r"));
  }
  EXPECT_THAT(receiver.text, testing::Not(HasSubstr("stale")));
  EXPECT_EQ(receiver.text.find("one"), receiver.text.rfind("one"));
}

INSTANTIATE_TEST_SUITE_P(, ReturningScreen, testing::Values(kOutCC, kOutCO, kOutLC));

}  // namespace
}  // namespace quorvex
