#include "realtime/links/send_queue.h"

#include <algorithm>
#include <utility>

#include "realtime/redacted_word.h"

namespace quorvex {

namespace {

/// How many of the sent bytes are kept: more than systems hold for a connection that may break.
constexpr std::size_t kKept = 4 << 20;

/// Longer text is sent in pieces, since links take a piece whole or not at all.
constexpr std::size_t kLargePiece = 256 * 1024;

}  // namespace

void SendQueue::Add(std::string_view bytes, int word) {
  if (bytes.empty()) return;
  const std::size_t begin = sent_end_ + size_;
  if (word != 0) words_.push_back({begin, begin + bytes.size(), word});
  size_ += bytes.size();
  const bool joins = !steps_.empty() && steps_.back().IsText() && !steps_.back().is_complete;
  if (joins && steps_.back().bytes.size() < kLargePiece) {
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

void SendQueue::SendAgain(std::size_t count) {
  count = std::min(count, sent_.size());
  if (count == 0) return;
  Step& lost = steps_.emplace_front();
  lost.bytes = sent_.substr(sent_.size() - count);
  lost.is_complete = true;
  sent_.resize(sent_.size() - count);
  sent_end_ -= count;
  size_ += count;
}

void SendQueue::Hide(int word) {
  for (auto at = std::ranges::lower_bound(words_, word, {}, &Word::number);
       at != words_.end() && at->number == word; ++at) {
    std::size_t place = sent_end_ - sent_.size();
    const auto hide_in = [&place, at](std::string& bytes) {
      const std::size_t end = place + bytes.size();
      const std::size_t from = std::clamp(at->begin, place, end) - place;
      const std::size_t to = std::clamp(at->end, place, end) - place;
      std::fill(bytes.data() + from, bytes.data() + to, ' ');
      place = end;
    };
    hide_in(sent_);
    for (Step& step : steps_) hide_in(step.bytes);
  }
}

void SendQueue::HideInSentRows(std::string_view word) { HideWord(sent_, word); }

std::optional<int> SendQueue::GetNextWord() const {
  const auto next = std::ranges::upper_bound(words_, sent_end_, {}, &Word::end);
  return next == words_.end() ? std::nullopt : std::optional(next->number);
}

void SendQueue::NoteSent(std::string_view bytes) {
  size_ -= bytes.size();
  sent_end_ += bytes.size();
  sent_ += bytes;
  if (sent_.size() > 2 * kKept) sent_.erase(0, sent_.size() - kKept);
  while (!words_.empty() && words_.front().end <= sent_end_ - sent_.size()) words_.pop_front();
}

void SendQueue::Clear() {
  steps_.clear();
  size_ = rows_end_ = 0;
  while (!words_.empty() && words_.back().end > sent_end_) words_.pop_back();
  pause_end_.reset();
}

bool SendQueue::Pump(OutputLink& link, Time now) {
  for (; !steps_.empty(); steps_.pop_front()) {
    Step& step = steps_.front();
    if (step.IsText()) {
      if (!link.Send(step.bytes)) return false;
      NoteSent(step.bytes);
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
