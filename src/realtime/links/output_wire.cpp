#include "realtime/links/output_wire.h"

#include "core/log.h"
#include "core/text/strings.h"

namespace quorvex {

namespace {

using namespace std::chrono_literals;

constexpr auto kWorthMentioning = 3s;
constexpr auto kGivenUp = 10s;

std::string Seconds(OutputWire::Duration duration) {
  return IntToString(std::chrono::duration_cast<std::chrono::seconds>(duration).count()) +
         " seconds";
}

}  // namespace

std::optional<OutputWire::Duration> OutputWire::Connect(Time now) {
  link_->Pump(now);
  const bool was_connected = std::exchange(was_connected_, IsConnected());
  if (!was_connected_) {
    if (was_connected) ++interruptions_;
    if (!away_since_) away_since_ = now;
    return std::nullopt;
  }
  queue_.PutBack(link_->TakeUndelivered());
  if (was_connected) return std::nullopt;
  return now - std::exchange(away_since_, std::nullopt).value_or(now);
}

void OutputWire::SendOn(Time now) {
  const bool took_all = !IsConnected() || queue_.Pump(*link_, now);
  if (!took_all || link_->waiting() > 0) {
    if (!late_since_) late_since_ = now;
  } else {
    late_since_.reset();
  }
  if (finishing_since_ && waiting() < left_) finishing_since_ = now;
  left_ = waiting();
}

void OutputWire::Finish(Time now) {
  queue_.SetHurry(true);
  finishing_since_ = now;
}

void OutputWire::GoOn() {
  queue_.SetHurry(false);
  finishing_since_.reset();
}

bool OutputWire::IsFinished(Time now) const {
  if (!finishing_since_) return false;
  if (queue_.empty() && link_->waiting() == 0) return true;
  const bool given_up =
      now - *finishing_since_ > kGivenUp || link_->state() == OutputLink::State::kEnded;
  if (given_up) {
    WriteLog("Output to " + link_->receiver() + ": closed, " + IntToString(waiting()) +
             " bytes could not be sent");
  }
  return given_up;
}

std::string OutputWire::DescribeTrouble(Time now) const {
  if (away_since_ && now - *away_since_ > kWorthMentioning) {
    return "Can't be reached for " + Seconds(now - *away_since_);
  }
  if (late_since_ && now - *late_since_ > kWorthMentioning) {
    return "Text is late by " + Seconds(now - *late_since_);
  }
  return {};
}

}  // namespace quorvex
