#include "writers/writer_exchange.h"

#include <mutex>
#include <utility>

namespace quorvex {
namespace {

std::mutex exchange_mutex;
std::optional<std::string> exchanged_writer;
std::optional<WriterPlace> left_place;

}  // namespace

/// One that is exchanged before it had the link hands on the place that was meant for it.
void BeginExchange(const std::string& writer) {
  const std::lock_guard lock(exchange_mutex);
  if (exchanged_writer != writer) left_place.reset();
  exchanged_writer = writer;
}

void EndExchange() {
  const std::lock_guard lock(exchange_mutex);
  exchanged_writer.reset();
  left_place.reset();
}

void LeavePlace(const std::string& writer, WriterPlace place) {
  const std::lock_guard lock(exchange_mutex);
  if (exchanged_writer == writer) left_place = std::move(place);
}

std::optional<WriterPlace> TakePlace(const std::string& writer) {
  const std::lock_guard lock(exchange_mutex);
  if (exchanged_writer != writer) return std::nullopt;
  exchanged_writer.reset();
  return std::exchange(left_place, std::nullopt);
}

}  // namespace quorvex
