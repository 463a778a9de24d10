#include <filesystem>

#include <benchmark/benchmark.h>
#include <unistd.h>

#include "../tests/support/fake_sound.h"
#include "audio/playback/players.h"
#include "audio/recording/recorders.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;

constexpr int kRate = 44100;
const WaveFormat kFormat = WaveFormat::Plain(WaveFormat::kPcm, 16, 1, kRate);

struct Studio {
  Studio() { fs::create_directories(folder); }
  ~Studio() { fs::remove_all(folder); }

  fs::path folder = fs::temp_directory_path() / ("quorvex-audio-" + std::to_string(getpid()));
  FakeRoom room;
  AudioReports reports;
};

benchmark::Counter SecondsOfSound(double seconds) { return {seconds, benchmark::Counter::kIsRate}; }

/// Taking the audio stamp that every stroke gets. Should take less than a microsecond.
void NextAudioStamp(benchmark::State& state) {
  Studio studio;
  Recorders recorders(studio.room.Connect(), studio.reports);
  recorders.Start(studio.folder / "a.wav", {{}});
  for (auto _ : state) benchmark::DoNotOptimize(recorders.NextAudioStamp());
}
BENCHMARK(NextAudioStamp);

/// The whole way of the sound from the device to the file. To use at most 2 % of a core, it must
/// process 50 seconds of sound in a second.
void RecordEightChannels(benchmark::State& state) {
  Studio studio;
  const auto sound = studio.room.Connect();
  Timeline::Moment now = Timeline::Now();
  const auto timeline = std::make_shared<Timeline>(0, now);
  std::deque<CMCIRecorder> recorders;
  for (int i = 0; i < kAudioChannels; ++i) {
    recorders.emplace_back(i, ChannelFileName(studio.folder / "a.wav", i), kFormat, "", *sound,
                           studio.reports);
    recorders.back().StartCapture(timeline);
  }
  const std::string fragment = BytesOf(Ramp(kRate / 50));
  for (auto _ : state) {
    for (int i = 0; i < 5; ++i) {
      now += std::chrono::milliseconds(20);
      for (CMCIRecorder& recorder : recorders) recorder.OnInputBufferDone(fragment, now);
    }
    for (CMCIRecorder& recorder : recorders) recorder.Step(now);
  }
  state.counters["sound"] = SecondsOfSound(state.iterations() / 10.0);
}
BENCHMARK(RecordEightChannels)->Iterations(600)->MeasureProcessCPUTime();

/// The time from the command until the device gets sound, in a recording of eight hours. Should be
/// below 50 ms.
void StartPlayingInHourSeven(benchmark::State& state) {
  constexpr std::int64_t kHour = 3'600'000;
  Studio studio;
  const fs::path file = studio.folder / "a.wav";
  if (!WriteWave(file, {}, kFormat)) return state.SkipWithError("no file");
  fs::resize_file(file, kFormat.BytesOf(8 * kHour));
  studio.room.room = kRate / 2;
  Players players(studio.room.Connect(), studio.reports);
  std::int64_t start = 7 * kHour;
  for (auto _ : state) {
    start += 10'000;
    players.Play({[&file] { return std::optional(OpenSound(file)); }}, {start});
    while (players.GetPosition() == start) std::this_thread::yield();
  }
}
BENCHMARK(StartPlayingInHourSeven)->Iterations(200)->UseRealTime()->Unit(benchmark::kMillisecond);

/// Should process at least 50 seconds of sound in a second.
void ChangeSpeed(benchmark::State& state) {
  SpeedChanger changer(kRate, 1, static_cast<int>(state.range(0)));
  const Samples stretch = Ramp(kRate / 8);
  for (auto _ : state) benchmark::DoNotOptimize(changer.Process(stretch));
  state.counters["sound"] = SecondsOfSound(state.iterations() / 8.0);
}
BENCHMARK(ChangeSpeed)->Arg(60)->Arg(150)->Arg(300);

}  // namespace
}  // namespace quorvex
