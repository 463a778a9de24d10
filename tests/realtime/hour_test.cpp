#include <algorithm>
#include <random>
#include <thread>

#include "core/log.h"
#include "core/post.h"
#include "realtime/caption_recorder.h"
#include "realtime/output_fixture.h"
#include "realtime/receivers.h"
#include "support/temp_folder.h"
#include "writers/links/port_log.h"

namespace quorvex {
namespace {

using E = OutputEvent;

/// Sends an hour of live text to ten receivers, some of which fail now and then.
class HourOfText : public Outputs {
 protected:
  HourOfText() {
    OpenLog(folder / "log.txt");
    SetPortLog(true);
    for (int i = 0; i < 4; ++i) {
      serial.push_back(std::make_unique<SerialReceiver>(30 + i));
      outputs.CreateOutput({.output_type = i == kSilent ? kOutCC : kOutAnsi, .port = 30 + i});
    }
    for (int i = 4; i < 8; ++i) {
      tcp.push_back(std::make_unique<TcpReceiver>());
      if (i != kLate) tcp.back()->Start();
      OutputSettings settings{.output_type = kOutAnsi, .connection_type = kTcp};
      settings.address = "127.0.0.1";
      settings.port = tcp.back()->port();
      if (i == kRestarting) {
        settings.login_name = "steno";
        settings.login_password = "S3cret!";
      }
      outputs.CreateOutput(settings);
    }
    for (const char* share : {"first", "second"}) {
      std::filesystem::create_directory(folder / share);
      OutputSettings settings{.output_type = kOutAnsi, .connection_type = kSharedFile};
      settings.address = (folder / share / "rt.txt").string();
      outputs.CreateOutput(settings);
    }
  }
  ~HourOfText() override {
    SetPortLog(false);
    CloseLog();
  }

  enum { kSlow = 2, kSilent = 3, kLate = 5, kRestarting = 6 };

  void Step(std::chrono::milliseconds time) {
    clock.Advance(time);
    Post::Get().Run();
    outputs.Pump();
    const bool has_a_moment = elapsed.count() / 1000 % 60 == 30;
    serial[kSlow]->SetReady(has_a_moment || hurry);
    for (const auto& receiver : serial) receiver->Read();
    for (const auto& receiver : tcp) receiver->Read();
    elapsed += time;
    television.Take(elapsed.count(), std::exchange(serial[kSilent]->text, {}));
  }

  /// Runs in real time until the condition is true. Returns false if that takes too long.
  bool WaitFor(const std::function<bool()>& happened) {
    for (int i = 0; i < 20'000 && !happened(); ++i) {
      Step(1ms);
      std::this_thread::sleep_for(1ms);
    }
    return happened();
  }

  void WriteWords(int count) {
    constexpr const char* kWords[] = {"yes", "the", "witness", "said", "that", "it", "was", "dark"};
    for (int i = 0; i < count; ++i) {
      std::string word = kWords[random() % std::size(kWords)];
      if (line.size() + word.size() > 30) {
        written += line + "\r\n";
        line.clear();
        Say(E::kEndOfLine);
      }
      if (!line.empty()) word.insert(0, " ");
      if (random() % 20 == 0) {
        Text(word + "x");
        Say(E::kBackspace);
      } else {
        Text(word);
      }
      line += word;
      Step(300ms);
    }
  }
  std::string AsWritten() const { return written + line; }

  /// The outputs that report trouble. Links run in real time while the test's clock hardly moves,
  /// so this first waits until they have sent everything. Otherwise they would seem to be late.
  std::vector<int> InTrouble() {
    std::vector<OutputStatus> states;
    WaitFor([&] {
      states = outputs.GetStates();
      return std::none_of(states.begin(), states.end(), [&](const OutputStatus& status) {
        const bool is_slow = &status == &states[kSlow];
        return status.state == OutputStatus::State::kConnected && status.waiting > 0 && !is_slow;
      });
    });
    Step(1ms);  // they notice that they are in time again
    states = outputs.GetStates();
    std::vector<int> troubled;
    for (std::size_t i = 0; i < states.size(); ++i) {
      if (!states[i].trouble.empty()) troubled.push_back(static_cast<int>(i));
    }
    return troubled;
  }

  TempFolder folder;
  std::vector<std::unique_ptr<SerialReceiver>> serial;
  std::vector<std::unique_ptr<TcpReceiver>> tcp;
  CaptionRecorder television{CaptionRecorder::Field::kFirst};
  std::mt19937 random{1};
  std::chrono::milliseconds elapsed{};
  std::string written;
  std::string line;
  bool hurry = false;
};

TEST_F(HourOfText, ReachesEveryReceiver) {
  TcpReceiver& late = *tcp[kLate - 4];
  TcpReceiver& restarting = *tcp[kRestarting - 4];
  const std::string login = "steno\rS3cret!\r";
  Say(E::kOpen, "trial");
  Say(E::kDocument);
  ASSERT_TRUE(WaitFor([&] { return restarting.text == login; }));

  WriteWords(1000);  // at 200 words a minute
  EXPECT_THAT(InTrouble(), testing::ElementsAre(kSlow, kSilent, kLate));
  late.Start();
  ASSERT_TRUE(WaitFor([&] { return late.callers() > 0; }));
  WriteWords(5000);
  EXPECT_THAT(InTrouble(), testing::ElementsAre(kSlow, kSilent));

  ASSERT_TRUE(WaitFor([&] { return AsShown(restarting.text) == login + AsWritten(); }));
  restarting.Stop();
  restarting.text.erase(0, login.size());
  const std::size_t before = restarting.text.size();
  WriteWords(1000);
  EXPECT_THAT(InTrouble(), testing::ElementsAre(kSlow, kSilent, kRestarting));
  restarting.Start();
  ASSERT_TRUE(WaitFor([&] { return restarting.text.size() > before; }));
  EXPECT_EQ(restarting.text.substr(before, login.size()), login);
  restarting.text.erase(before, login.size());
  WriteWords(5000);

  hurry = true;
  const std::string text = AsWritten();
  for (int i = 0; i < 10; ++i) {
    SCOPED_TRACE(i);
    const auto received = [&] {
      if (i < 4) return serial[i]->text;
      if (i < 8) return tcp[i - 4]->text;
      return folder.Read(i == 8 ? "first/trial.txt" : "second/trial.txt");
    };
    if (i == kSilent) continue;
    EXPECT_TRUE(WaitFor([&] { return AsShown(received()) == text; }));
  }
  Say(E::kClearScreen);
  outputs.Close();
  EXPECT_TRUE(WaitFor([&] { return outputs.IsClosed(); }));

  const auto screens = television.Watch(folder.path());
  ASSERT_FALSE(screens.empty());
  EXPECT_TRUE(screens.back().ends_with("|" + line)) << screens.back();

  const std::string log = folder.Read("log.txt");
  EXPECT_THAT(log, testing::HasSubstr("Can't be reached"));
  EXPECT_THAT(log, testing::Not(testing::HasSubstr("S3cret!")));
  EXPECT_THAT(log, testing::Not(testing::HasSubstr(HexBytes("S3cret!"))));
  EXPECT_THAT(log, testing::Not(testing::HasSubstr("witness")));
}

}  // namespace
}  // namespace quorvex
