#include <chrono>
#include <thread>

#include <benchmark/benchmark.h>

#include "core/post.h"
#include "writers/links/packet_link.h"
#include "writers/writer.h"

namespace quorvex {
namespace {

/// Takes a stroke from the queue. The time must not depend on how many strokes are waiting behind
/// it.
void TakeStroke(benchmark::State& state) {
  CWriter writer;
  const StenoKeys keys{{1}};
  for (int i = 0; i < state.range(0); ++i) writer.AddStroke(keys, {}, 0);
  TimedStroke stroke;
  for (auto _ : state) {
    writer.GetStroke(stroke);
    writer.AddStroke(keys, stroke.time, 0);
  }
  state.SetItemsProcessed(state.iterations());
}
BENCHMARK(TakeStroke)->Arg(10)->Arg(1'000)->Arg(100'000);

/// Two stations send packets to each other as fast as the other one takes them.
void ExchangePackets(benchmark::State& state) {
  CEdSocket here, there;
  std::int64_t sent = 0, received = 0;
  const auto count = [&](int, const std::string&) { ++received; };
  here.SetHandler(count);
  there.SetHandler(count);
  if (!there.Listen("", 0)) return state.SkipWithError("no port");
  here.Connect("127.0.0.1", there.port());
  while (!here.IsConnected() || !there.IsConnected()) Post::Get().Run();

  const std::string stroke(16, 'x');
  for (auto _ : state) {
    here.SendCommand(CEdSocket::kStroke, stroke);
    there.SendCommand(CEdSocket::kStroke, stroke);
    sent += 2;
    while (sent - received > 100) Post::Get().Run();
  }
  while (received < sent) Post::Get().Run();
  state.SetItemsProcessed(received);
}
BENCHMARK(ExchangePackets)->UseRealTime();

}  // namespace
}  // namespace quorvex
