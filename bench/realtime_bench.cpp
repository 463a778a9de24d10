#include <benchmark/benchmark.h>

#include "realtime/outputs.h"
#include "settings/user_set.h"

namespace quorvex {
namespace {

/// A link to a receiver that takes everything at once.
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

/// The time from an event, which is one word, until the link gets its bytes.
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
