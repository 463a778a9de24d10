#include "realtime/relay/sent_strokes.h"

#include <cstddef>
#include <iterator>

namespace quorvex {

bool SentStrokes::Add(bool is_on) {
  constexpr std::ptrdiff_t kMostTakenBack = 1000;
  if (std::ssize(is_sent_) >= 2 * kMostTakenBack) {
    is_sent_.erase(is_sent_.begin(), is_sent_.end() - kMostTakenBack);
  }
  is_sent_.push_back(is_on);
  return is_on;
}

bool SentStrokes::TakeBack(bool is_on) {
  if (is_sent_.empty()) return is_on;
  const bool is_sent = is_sent_.back();
  is_sent_.pop_back();
  return is_sent;
}

}  // namespace quorvex
