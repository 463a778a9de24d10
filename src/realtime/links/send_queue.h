#pragma once

#include <chrono>
#include <cstddef>
#include <deque>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "realtime/links/output_link.h"

namespace quorvex {

/// A talk with the receiver in the middle of the text. What comes after it waits until it is over.
class Exchange {
 public:
  using Time = std::chrono::steady_clock::time_point;

  virtual ~Exchange() = default;
  /// Goes on as far as it can now; true when it is over.
  virtual bool Advance(OutputLink& link, Time now) = 0;
};

/// What an output still has to send, with the waits that its receiver needs, in their order.
class SendQueue {
 public:
  using Time = std::chrono::steady_clock::time_point;
  using Duration = std::chrono::steady_clock::duration;

  void Add(std::string_view bytes);
  /// What follows is a word that leaves no sooner than `distance` after the one before it.
  void AddWordDistance(Duration distance);
  void AddPause(Duration pause);
  void AddExchange(std::unique_ptr<Exchange> exchange);
  /// Bytes that got lost on their way go out again before all others.
  void PutBack(std::string bytes);
  /// Changes the text that hasn't left yet, all in one piece, which keeps its length.
  void EditText(const std::function<void(std::string& text)>& edit);
  void Clear();
  /// Words need not keep their distance, as when nothing more will come.
  void SetHurry(bool hurry) { hurry_ = hurry; }

  /// Sends what may leave now. False when the link doesn't take any more for the moment.
  bool Pump(OutputLink& link, Time now);

  bool empty() const { return steps_.empty(); }
  std::size_t size() const { return size_; }  ///< in bytes

 private:
  struct Step {
    std::string bytes;
    Duration distance{};
    Duration pause{};
    std::unique_ptr<Exchange> exchange;

    bool IsText() const { return !bytes.empty(); }
  };

  std::deque<Step> steps_;
  std::size_t size_ = 0;
  std::optional<Time> last_word_;
  std::optional<Time> pause_end_;
  bool hurry_ = false;
};

}  // namespace quorvex
