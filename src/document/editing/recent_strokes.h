#pragma once

#include <algorithm>
#include <chrono>
#include <deque>

#include "core/time/clock.h"
#include "document/eng_doc.h"

namespace quorvex {

/// When the strokes of the last seconds were written: `document.Get<RecentStrokes>()`. They tell a
/// reporter who types a word herself, writes on and comes back from a colleague who types while she
/// writes.
class RecentStrokes {
  using Moment = std::chrono::steady_clock::time_point;
  static constexpr std::chrono::seconds kKept{30};
  /// No hand comes from the keyboard to the writer, or back, in less time.
  static constexpr std::chrono::milliseconds kWay{300};
  /// Nor finds a key there.
  static constexpr std::chrono::milliseconds kSearch{400};
  /// Nobody who has been named takes so long to speak.
  static constexpr std::chrono::seconds kBreath{5};

 public:
  /// Whoever clicks on a word has aimed at it this long.
  static constexpr std::chrono::milliseconds kAim{400};

  explicit RecentStrokes(CEngDoc& /*document*/) {}

  void Add() {
    const Moment now = Clock::Get().Steady();
    while (!times_.empty() && now - times_.front() > kKept) times_.pop_front();
    times_.push_back(now);
  }
  /// A stroke runs a command or presses keys: whoever writes it knows those before it.
  void OnCommand() { command_ = Clock::Get().Steady(); }

  /// Whether somebody is writing, or was only just now.
  bool AreComing() const {
    return !times_.empty() && Clock::Get().Steady() - times_.back() < kKept;
  }
  /// Whether whoever has pressed a key at that moment, and presses the next one now, may have
  /// written strokes in between.
  bool MayBeOfTypist(Moment last_key) const {
    return MayFollow(last_key, kWay) && Clock::Get().Steady() - times_.back() >= kWay;
  }
  /// Whether the hand that has written the last stroke, and writes the next one now, may have
  /// pressed a key at that moment. To find one takes longer than the way alone.
  bool MayBeOfReporter(Moment key) const {
    return MayPrecede(key) && Clock::Get().Steady() - key >= kSearch;
  }
  /// Whether the hand that has written the last stroke may have pressed a key at that moment.
  bool MayPrecede(Moment key) const {
    // Whoever opens the job after a break has written long ago.
    const Moment last = times_.empty() ? Moment() : times_.back();
    return key - last >= kSearch;
  }
  /// How many were written since the user has given a command, and so lately that whoever presses a
  /// key now does so without having seen their text.
  int CountUnseen(Moment last_command) const {
    return CountSince(std::max(last_command, command_), kWay);
  }
  /// How many came since the user has aimed at a word that he clicks on now.
  int CountSinceAim() const { return CountSince(command_, kAim); }
  /// Whether a speaker who has no words yet may have been named only just now. By a command, a
  /// stroke means him.
  bool MayAwaitWords() const {
    return !times_.empty() && times_.back() > command_ &&
           Clock::Get().Steady() - times_.back() < kBreath;
  }
  /// Whether the first stroke behind a key came so late that the same hand may have written it.
  bool MayFollow(Moment last_key, std::chrono::milliseconds way) const {
    const auto first = std::ranges::upper_bound(times_, last_key);
    return first != times_.end() && *first - last_key >= way;
  }
  /// Whether it came so soon that another hand must have written it.
  bool IsOfOtherHand(Moment last_key) const {
    return std::ranges::upper_bound(times_, last_key) != times_.end() && !MayFollow(last_key, kWay);
  }

 private:
  int CountSince(Moment moment, std::chrono::milliseconds most) const {
    const Moment seen = std::max(moment, Clock::Get().Steady() - most);
    return static_cast<int>(times_.end() - std::ranges::upper_bound(times_, seen));
  }

  std::deque<Moment> times_;
  Moment command_;  ///< of the last stroke that ran one
};

}  // namespace quorvex
