#pragma once

#include <chrono>
#include <cstddef>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <utility>

#include "realtime/links/output_link.h"
#include "realtime/links/send_queue.h"

namespace quorvex {

/// The way to one receiver: what is still to be sent, and the link that carries it. Nothing is lost
/// while the receiver is away.
class OutputWire {
 public:
  using Time = std::chrono::steady_clock::time_point;
  using Duration = std::chrono::steady_clock::duration;

  /// Called when the receiver has just been reached after being away so long. What it has missed is
  /// next in the queue, and none of it has left yet.
  using Reached = std::function<void(const OutputWire& wire, Duration absence)>;

  OutputWire(std::unique_ptr<OutputLink> link, Reached reached)
      : link_(std::move(link)), reached_(std::move(reached)) {}

  OutputLink& link() { return *link_; }
  const OutputLink& link() const { return *link_; }
  SendQueue& queue() { return queue_; }
  const SendQueue& queue() const { return queue_; }
  /// See `SendQueue`.
  void Hide(int word) { queue_.Hide(word, *link_); }
  void Drop(int record, const SendQueue::MakeBytes& make_empty) {
    queue_.Drop(record, *link_, make_empty);
  }
  /// What another wire still has to send goes this way.
  void TakeWaiting(OutputWire& earlier) {
    earlier.queue_.SendAgain(earlier.link_->TakeUndelivered());
    queue_.TakeWaiting(earlier.queue_);
  }
  /// The first word that the receiver may not have got yet; none when it has all.
  std::optional<int> GetNextUnconfirmedWord() const {
    return queue_.GetWordBehind(has_given_up_ ? queue_.sent() : CountDelivered());
  }
  /// To be called when the wire is to go though something is left: what its link has taken for
  /// nobody is in the queue again.
  void GiveUp();
  bool IsConnected() const { return link_->state() == OutputLink::State::kConnected; }
  /// Whether the receiver is away, or has taken nothing for a while of what there is.
  bool IsStuck(Time now) const;

  /// Lets the link do what is due, such as connecting.
  void Pump(Time now) { link_->Pump(now); }
  /// Sends what may leave now. A link may have come back at any moment, so this is also where that
  /// is noticed. `leaving`: see `SendQueue::Pump`.
  void SendOn(Time now, const std::function<void()>& leaving);

  /// To be called when nothing more will come. The wire is finished when everything has gone out,
  /// or when the receiver has taken nothing for ten seconds.
  void Finish(Time now) { finishing_since_ = now; }
  /// To be called behind `Finish` when the program ends.
  void HoldNothingBack() {
    queue_.Hurry();
    link_->HoldNothingBack();
  }
  /// To be called when more text comes after all.
  void GoOn() { finishing_since_.reset(); }
  bool IsFinishing() const { return finishing_since_.has_value(); }
  bool IsFinished(Time now) const;
  /// Whether the receiver was there at any time.
  bool WasReached() const { return was_connected_ || interruptions_ > 0; }

  /// What the user should know about the receiver; empty when all is well.
  std::string DescribeTrouble(Time now) const;
  std::size_t waiting() const { return queue_.size() + link_->CountUnconfirmed(); }
  int interruptions() const { return interruptions_; }

 private:
  void FollowConnection(Time now);
  std::size_t CountDelivered() const;

  std::unique_ptr<OutputLink> link_;
  Reached reached_;
  SendQueue queue_;
  int interruptions_ = 0;
  bool was_connected_ = false;
  std::optional<Time> away_since_;
  std::optional<Time> late_since_;       ///< connected, but not everything was taken since then
  std::optional<Time> finishing_since_;  ///< moves on while all is well
  Time moved_at_{};                      ///< when the receiver got something last
  std::size_t delivered_ = 0;
  bool has_given_up_ = false;
};

}  // namespace quorvex
