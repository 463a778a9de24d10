#include "realtime/links/send_queue.h"

#include <utility>

namespace quorvex {

namespace {

/// Links take a piece whole or not at all.
constexpr std::size_t kLargePiece = 256 * 1024;

}  // namespace

void SendQueue::Add(std::string_view bytes) {
  if (bytes.empty()) return;
  size_ += bytes.size();
  if (!steps_.empty() && steps_.back().IsText() && steps_.back().bytes.size() < kLargePiece) {
    steps_.back().bytes += bytes;
  } else {
    steps_.emplace_back().bytes = bytes;
  }
}

void SendQueue::AddWordDistance(Duration distance) { steps_.emplace_back().distance = distance; }

void SendQueue::AddPause(Duration pause) { steps_.emplace_back().pause = pause; }

void SendQueue::AddExchange(std::unique_ptr<Exchange> exchange) {
  steps_.emplace_back().exchange = std::move(exchange);
}

void SendQueue::PutBack(std::string bytes) {
  if (bytes.empty()) return;
  size_ += bytes.size();
  steps_.emplace_front().bytes = std::move(bytes);
}

void SendQueue::EditText(const std::function<void(std::string& text)>& edit) {
  std::string text;
  for (const Step& step : steps_) text += step.bytes;
  edit(text);
  std::size_t from = 0;
  for (Step& step : steps_) {
    step.bytes.assign(text, from, step.bytes.size());
    from += step.bytes.size();
  }
}

void SendQueue::Clear() {
  steps_.clear();
  size_ = 0;
  pause_end_.reset();
}

bool SendQueue::Pump(OutputLink& link, Time now) {
  for (; !steps_.empty(); steps_.pop_front()) {
    Step& step = steps_.front();
    if (step.IsText()) {
      if (!link.Send(step.bytes)) return false;
      size_ -= step.bytes.size();
    } else if (step.exchange) {
      if (!step.exchange->Advance(link, now)) return true;
    } else if (step.pause > Duration::zero()) {
      if (!pause_end_) pause_end_ = now + step.pause;
      if (now < *pause_end_) return true;
      pause_end_.reset();
    } else {
      if (last_word_ && !hurry_ && now < *last_word_ + step.distance) return true;
      last_word_ = now;
    }
  }
  return true;
}

}  // namespace quorvex
