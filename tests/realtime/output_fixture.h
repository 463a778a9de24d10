#pragma once

#include <chrono>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include <gmock/gmock.h>

#include "realtime/outputs.h"
#include "settings/user_set.h"
#include "support/fake_clock.h"
#include "support/scripted_prompts.h"

namespace quorvex {

using namespace std::chrono_literals;
using namespace std::string_literals;

/// The far end of an output, which exists only for a test.
struct TestReceiver {
  std::string name = "test";
  std::string received;
  std::string answers;  ///< what the receiver answers next
  bool reachable = true;
  bool takes_text = true;  ///< if false, all text has to wait
  /// If true, text gets no further than the line's own queue, which has little room.
  bool is_stalled = false;
  std::string in_line;
  bool is_silent = false;  ///< nobody knows whether it gets what was sent
  bool can_answer = false;
  bool is_refused = false;  ///< the user hasn't entered the session
  std::string lost;  ///< text that was sent but lost when the connection broke
  bool keeps_copy = false;
  std::string copy;  ///< for receivers that come later

  std::string Take() { return std::exchange(received, {}); }
};

/// The text on a terminal that has received this.
inline std::string ReadTerminal(std::string_view received) {
  std::string text;
  for (const char c : received) {
    if (c == '\b') {
      if (!text.empty()) text.pop_back();
    } else if (c != '\r') {
      text += c;
    }
  }
  return text;
}

/// What a terminal gets to erase so many characters.
inline std::string Erased(std::size_t characters) {
  std::string bytes;
  while (characters-- > 0) bytes += "\b \b";
  return bytes;
}

class TestLink : public OutputLink {
 public:
  explicit TestLink(std::shared_ptr<TestReceiver> receiver) : receiver_(std::move(receiver)) {}

  std::string receiver() const override { return receiver_->name; }
  ~TestLink() override {
    if (has_sent_) receiver_->in_line.clear();
  }
  void Pump(Time) override {
    if (receiver_->reachable && !receiver_->is_stalled) {
      Deliver(std::exchange(receiver_->in_line, {}));
    }
  }
  State state() const override {
    if (receiver_->is_refused) return State::kEnded;
    return receiver_->reachable ? State::kConnected : State::kConnecting;
  }
  bool TakesBytes() const override {
    return receiver_->reachable && receiver_->takes_text && receiver_->in_line.size() < 50;
  }
  bool Send(std::string_view bytes) override {
    if (!TakesBytes()) return false;
    has_sent_ = true;
    receiver_->in_line += bytes;
    if (!receiver_->is_stalled) Deliver(std::exchange(receiver_->in_line, {}));
    return true;
  }
  std::size_t waiting() const override { return receiver_->in_line.size(); }
  bool HasDelivered() const override { return !receiver_->is_silent; }
  bool KeepsCopy() const override { return receiver_->keeps_copy; }
  void Replace(std::size_t begin, std::string_view bytes) override {
    receiver_->copy.replace(begin, bytes.size(), bytes);
  }
  std::size_t TakeUndelivered() override {
    if (!receiver_->reachable) receiver_->lost += std::exchange(receiver_->in_line, {});
    return std::exchange(receiver_->lost, {}).size();
  }
  bool CanAnswer() const override { return receiver_->can_answer; }
  std::string Receive() override { return std::exchange(receiver_->answers, {}); }

 private:
  void Deliver(std::string_view bytes) {
    receiver_->received += bytes;
    receiver_->copy += bytes;
  }

  std::shared_ptr<TestReceiver> receiver_;
  bool has_sent_ = false;
};

/// Outputs that send to test receivers, with a clock that only tests move.
class Outputs : public testing::Test {
 protected:
  Outputs() {
    outputs.host().open_modem = [this](const OutputSettings& settings) {
      return std::make_unique<TestLink>(receivers.at(settings.device_id));
    };
  }

  /// Opens an output and returns the receiver at its other end.
  std::shared_ptr<TestReceiver> Add(int type,
                                    const std::function<void(OutputSettings&)>& change = {}) {
    OutputSettings settings;
    settings.output_type = type;
    settings.connection_type = kFirstModem;
    settings.device_id = static_cast<int>(receivers.size());
    if (change) change(settings);
    receivers.push_back(std::make_shared<TestReceiver>());
    outputs.CreateOutput(settings).Output(OutputEvent::kOpen, "job");
    return receivers.back();
  }

  void Say(OutputEvent event, const EventText& text = {}, const CDocHandle* at = nullptr) {
    outputs.BroadcastToOutputs(text, event, at);
  }
  void Text(const EventText& text) { Say(OutputEvent::kText, text); }

  void PassTime(std::chrono::milliseconds time) {
    for (; time > 0ms; time -= 10ms) {
      clock.Advance(10ms);
      outputs.Pump();
    }
  }

  FakeClock clock;
  ScriptedPrompts prompts;
  CUserSet user;
  UserSetReplacement use_user{user};
  std::vector<std::shared_ptr<TestReceiver>> receivers;
  RealtimeOutputs outputs{user};
};

}  // namespace quorvex
