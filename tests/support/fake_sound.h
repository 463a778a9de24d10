#pragma once

#include <atomic>
#include <chrono>
#include <mutex>
#include <thread>

#include "audio/devices/sound_system.h"
#include "audio/files/wave_appender.h"

namespace quorvex {

/// A room with a microphone that hears what a test says, and a loudspeaker that accepts as much
/// sound as the test allows.
struct FakeRoom {
  std::atomic<bool> plugged = true;
  std::atomic<std::size_t> room = SIZE_MAX;  ///< samples that one playback may take

  Samples Heard() {
    const std::lock_guard locked(mutex_);
    return heard_;
  }
  /// Feeds the microphone that was opened last, if it is still open.
  void Say(const Samples& samples) {
    const std::lock_guard locked(mutex_);
    if (input_)
      input_->listener({reinterpret_cast<const char*>(samples.data()), samples.size() * 2});
  }
  std::unique_ptr<SoundSystem> Connect() { return std::make_unique<System>(*this); }

 private:
  struct Input : SoundInput {
    Input(FakeRoom& room, SoundSystem::Listener listener) : room(room), listener(listener) {
      const std::lock_guard locked(room.mutex_);
      room.input_ = this;
    }
    ~Input() override {
      const std::lock_guard locked(room.mutex_);
      if (room.input_ == this) room.input_ = nullptr;
    }
    bool IsLost() override { return !room.plugged; }
    std::string GetDeviceName() override { return "microphone"; }
    FakeRoom& room;
    SoundSystem::Listener listener;
  };
  struct Output : SoundOutput {
    explicit Output(FakeRoom& room) : room(room) {
      const std::lock_guard locked(room.mutex_);
      room.heard_.clear();
    }
    bool IsLost() override { return !room.plugged; }
    bool HasRoom() override { return written < room.room; }
    void Write(std::span<const std::int16_t> samples) override {
      const std::lock_guard locked(room.mutex_);
      room.heard_.insert(room.heard_.end(), samples.begin(), samples.end());
      written += samples.size();
    }
    std::int64_t CountQueuedFrames() override { return 0; }
    bool Drain() override { return true; }
    FakeRoom& room;
    std::size_t written = 0;
  };
  struct System : SoundSystem {
    explicit System(FakeRoom& room) : room(room) {}
    std::vector<SoundDevice> ListInputs() override { return {{"microphone", "Microphone"}}; }
    std::vector<SoundDevice> ListOutputs() override { return {}; }
    std::unique_ptr<SoundInput> OpenInput(const std::string&, const WaveFormat&,
                                          Listener listener) override {
      return room.plugged ? std::make_unique<Input>(room, listener) : nullptr;
    }
    std::unique_ptr<SoundOutput> OpenOutput(const std::string&, int, int) override {
      return room.plugged ? std::make_unique<Output>(room) : nullptr;
    }
    int GetError() override { return 0; }
    FakeRoom& room;
  };

  std::mutex mutex_;
  Samples heard_;
  Input* input_ = nullptr;
};

/// Waits for the condition. Returns false if that takes more than a minute.
inline bool Eventually(const std::function<bool()>& condition) {
  const auto end = std::chrono::steady_clock::now() + std::chrono::minutes(1);
  while (!condition()) {
    if (std::chrono::steady_clock::now() > end) return false;
    std::this_thread::sleep_for(std::chrono::milliseconds(2));
  }
  return true;
}

/// A format with one sample for each millisecond.
inline const WaveFormat kMillisecondFormat = WaveFormat::Plain(WaveFormat::kPcm, 16, 1, 1000);

inline std::string BytesOf(const Samples& samples) {
  return {reinterpret_cast<const char*>(samples.data()), samples.size() * 2};
}

inline Result WriteWave(const std::filesystem::path& path, const Samples& samples,
                        const WaveFormat& format = kMillisecondFormat) {
  WaveAppender file(path, format);
  file.Add(BytesOf(samples));
  return file.Finish();
}

/// Samples that hold their own position, so that tests see which part they have.
inline Samples Ramp(int count) {
  Samples samples(count);
  for (int i = 0; i < count; ++i) samples[i] = static_cast<std::int16_t>(i);
  return samples;
}

}  // namespace quorvex
