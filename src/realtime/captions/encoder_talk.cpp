#include "realtime/captions/encoder_talk.h"

#include <utility>

namespace quorvex {

namespace {

using namespace std::chrono_literals;

constexpr auto kAnswerTime = 100ms;

bool IsAnswer(std::string_view bytes) { return bytes.find('*') != bytes.npos; }

class RepeatedCommandExchange : public Exchange {
 public:
  using AnswerTest = bool (*)(std::string_view bytes);

  RepeatedCommandExchange(std::string command, int most_often, AnswerTest is_answer,
                          std::function<void(bool)> on_end)
      : command_(std::move(command)),
        most_often_(most_often),
        is_answer_(is_answer),
        on_end_(std::move(on_end)) {}

  bool Advance(OutputLink& link, Time now) override {
    const bool answered = is_answer_(link.Receive()) && sent_ > 0;
    if (!answered && now < next_) return false;
    if (answered || sent_ == most_often_) {
      on_end_(answered);
      return true;
    }
    if (!link.Send(command_)) return false;
    ++sent_;
    next_ = now + kAnswerTime;
    return false;
  }

 private:
  const std::string command_;
  const int most_often_;
  const AnswerTest is_answer_;
  const std::function<void(bool)> on_end_;
  int sent_ = 0;
  Time next_{};
};

class EchoedCommandExchange : public Exchange {
 public:
  EchoedCommandExchange(std::string command, std::function<void(bool)> on_end)
      : command_(std::move(command)), on_end_(std::move(on_end)) {}

  bool Advance(OutputLink& link, Time now) override {
    const std::string received = link.Receive();
    if (step_ == Step::kBegin) return Send(link, command_, Step::kWaitForAnswer, now, kAnswerTime);
    answered_ |= IsAnswer(received);

    if (step_ == Step::kWaitForEcho) {
      // Whatever came back, the encoder has the first character and waits for the rest.
      if (!received.empty()) {
        return Send(link, command_.substr(1), Step::kWaitForAnswer, now, kAnswerTime);
      }
      if (now < until_) return false;
      step_ = Step::kWaitForAnswer;
    }
    if (!answered_ && now < until_) return false;
    if (answered_ || attempts_ == kMostOften) {
      on_end_(answered_);
      return true;
    }
    ++attempts_;
    return Send(link, command_.substr(0, 1), Step::kWaitForEcho, now, kEchoTime);
  }

 private:
  enum class Step { kBegin, kWaitForAnswer, kWaitForEcho };

  static constexpr int kMostOften = 4;
  static constexpr auto kEchoTime = 400ms;

  bool Send(OutputLink& link, const std::string& bytes, Step next, Time now, Time::duration wait) {
    if (!link.Send(bytes)) return false;
    step_ = next;
    until_ = now + wait;
    return false;
  }

  const std::string command_;
  const std::function<void(bool)> on_end_;
  Step step_ = Step::kBegin;
  int attempts_ = 0;
  bool answered_ = false;
  Time until_{};
};

}  // namespace

std::unique_ptr<Exchange> RepeatedCommand(std::string command, std::function<void(bool)> on_end) {
  constexpr int kMostOften = 12;
  return std::make_unique<RepeatedCommandExchange>(std::move(command), kMostOften, IsAnswer,
                                                   std::move(on_end));
}

std::unique_ptr<Exchange> AcknowledgedCommand(std::string command,
                                              std::function<void(bool)> on_end) {
  constexpr int kMostOften = 11;
  return std::make_unique<RepeatedCommandExchange>(
      std::move(command), kMostOften, [](std::string_view bytes) { return !bytes.empty(); },
      std::move(on_end));
}

std::unique_ptr<Exchange> EchoedCommand(std::string command, std::function<void(bool)> on_end) {
  return std::make_unique<EchoedCommandExchange>(std::move(command), std::move(on_end));
}

}  // namespace quorvex
