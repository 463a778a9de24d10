#include "writers/links/outbox.h"

#include <utility>

namespace quorvex {

void Outbox::Add(std::string packet, bool urgent) {
  if (!urgent) bulk_ += packet.size();
  (urgent ? urgent_ : others_).push_back({std::move(packet), urgent});
}

std::size_t Outbox::CountUrgent() const {
  std::size_t bytes = 0;
  for (const auto* lane : {&urgent_, &sent_}) {
    for (const Item& item : *lane) bytes += item.urgent ? item.packet.size() : 0;
  }
  return bytes;
}

std::string Outbox::Take() {
  std::string bytes;
  while (!urgent_.empty()) MoveToSent(urgent_, bytes);
  if (bytes.empty() && !others_.empty()) MoveToSent(others_, bytes);
  return bytes;
}

void Outbox::MoveToSent(std::deque<Item>& lane, std::string& bytes) {
  bytes += lane.front().packet;
  sent_.push_back(std::move(lane.front()));
  lane.pop_front();
}

void Outbox::Confirm(std::uint32_t count) {
  // Counts go round after 2^32; one from the past confirms nothing.
  const auto more = static_cast<std::int32_t>(count - confirmed_);
  for (std::int32_t i = 0; i < more && !sent_.empty(); ++i, ++confirmed_) {
    if (!sent_.front().urgent) bulk_ -= sent_.front().packet.size();
    sent_.pop_front();
  }
}

void Outbox::SendAgain(std::uint32_t count) {
  if (count != 0) Confirm(count);
  for (; !sent_.empty(); sent_.pop_back()) {
    Item& item = sent_.back();
    (item.urgent ? urgent_ : others_).push_front(std::move(item));
  }
  confirmed_ = count;
}

}  // namespace quorvex
