#include "realtime/links/output_wire.h"

#include <algorithm>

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

void OutputWire::FollowConnection(Time now) {
  queue_.SendAgain(link_->TakeUndelivered());  // nobody else may ask for it later
  const bool was_connected = std::exchange(was_connected_, IsConnected());
  if (!was_connected_) {
    if (was_connected) ++interruptions_;
    if (!away_since_) away_since_ = now;
    return;
  }
  if (was_connected) return;
  const Duration absence = now - std::exchange(away_since_, std::nullopt).value_or(now);
  reached_(*this, absence);
}

void OutputWire::SendOn(Time now, const std::function<void()>& leaving) {
  FollowConnection(now);
  const bool took_all = !was_connected_ || queue_.Pump(*link_, now, leaving);
  // What a link has is lost when the program dies, so it keeps nothing until the next call.
  if (was_connected_ && link_->waiting() > 0) link_->Pump(now);
  const bool is_mute = was_connected_ && !link_->DescribeFailure().empty();
  if (!took_all || is_mute || link_->waiting() > 0) {
    if (!late_since_) late_since_ = now;
  } else {
    late_since_.reset();
  }
  const std::size_t before = std::exchange(delivered_, CountDelivered());
  const bool has_moved = delivered_ != before;
  if (has_moved) moved_at_ = now;
  const bool gives_time = IsConnected() && queue_.IsGivingTime();
  if (finishing_since_ && (has_moved || gives_time)) finishing_since_ = now;
}

std::size_t OutputWire::CountDelivered() const {
  return queue_.sent() - std::min(queue_.sent(), link_->CountUnconfirmed());
}

void OutputWire::GiveUp() {
  queue_.SendAgain(link_->CountUnconfirmed());
  link_->TakeUndelivered();  // they were among those
  has_given_up_ = true;
}

bool OutputWire::IsStuck(Time now) const {
  if (!IsConnected()) return true;
  return late_since_ && now - std::max(*late_since_, moved_at_) > kWorthMentioning;
}

bool OutputWire::IsFinished(Time now) const {
  if (!finishing_since_) return false;
  if (queue_.empty() && link_->CountUnconfirmed() == 0) return true;
  const bool given_up =
      now - *finishing_since_ > kGivenUp || link_->state() == OutputLink::State::kEnded;
  if (given_up) {
    WriteLog("Output to " + link_->receiver() + ": closed, " + IntToString(waiting()) +
             " bytes could not be sent");
  }
  return given_up;
}

std::string OutputWire::DescribeTrouble(Time now) const {
  const auto has_lasted = [now](const std::optional<Time>& since) {
    return since && now - *since > kWorthMentioning;
  };
  std::string trouble;
  if (has_lasted(away_since_)) {
    trouble = "Can't be reached for " + Seconds(now - *away_since_);
  } else if (away_since_ && interruptions_ > 0) {
    trouble = "Connection lost";
  } else if (has_lasted(late_since_)) {
    trouble = "Text is late by " + Seconds(now - *late_since_);
  }
  const std::string reason = link_->DescribeFailure();
  return trouble.empty() || reason.empty() ? trouble : trouble + " (" + reason + ")";
}

}  // namespace quorvex
