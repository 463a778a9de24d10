#include <benchmark/benchmark.h>

#include "realtime/outputs.h"
#include "settings/user_set.h"

namespace quorvex {
namespace {

/// Takes everything at once, as a fast receiver does.
class NullLink : public OutputLink {
 public:
  std::string receiver() const override { return "nobody"; }
  void Pump(Time) override {}
  State state() const override { return State::kConnected; }
  bool Send(std::string_view bytes) override {
    benchmark::DoNotOptimize(bytes.data());
    return true;
  }
};

/// From an event to the bytes that its link gets; one word is one event.
void EventToBytes(benchmark::State& state) {
  CUserSet user;
  RealtimeOutputs outputs(user);
  outputs.host().open_modem = [](const OutputSettings&) { return std::make_unique<NullLink>(); };
  outputs.CreateOutput(
      {.output_type = static_cast<int>(state.range(0)), .connection_type = kFirstModem});
  outputs.BroadcastToOutputs("job", OutputEvent::kOpen);
  outputs.BroadcastToOutputs("", OutputEvent::kDocument);
  int events = 0;
  for (auto _ : state) {
    outputs.BroadcastToOutputs(" testimony", OutputEvent::kText);
    if (++events % 8 == 0) outputs.BroadcastToOutputs("", OutputEvent::kEndOfLine);
  }
  state.SetItemsProcessed(events);
}
BENCHMARK(EventToBytes)->ArgName("type")->Arg(kOutLaw)->Arg(kOutAnsi)->Arg(kOutCC);

}  // namespace
}  // namespace quorvex
