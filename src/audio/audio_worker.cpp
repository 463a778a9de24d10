#include "audio/audio_worker.h"

#include <utility>

namespace quorvex {

AudioWorker::AudioWorker(std::chrono::milliseconds interval, std::function<bool()> step)
    : interval_(interval), step_(std::move(step)) {}

AudioWorker::~AudioWorker() {
  Send([this] { ends_ = true; });
  thread_.join();
}

void AudioWorker::Send(std::function<void()> command) {
  const std::lock_guard locked(mutex_);
  commands_.push_back(std::move(command));
  wake_.notify_one();
}

void AudioWorker::Run() {
  const auto has_command = [this] { return !commands_.empty(); };
  for (bool is_busy = false; !ends_; is_busy = step_()) {
    std::unique_lock locked(mutex_);
    if (is_busy) {
      wake_.wait_for(locked, interval_, has_command);
    } else {
      wake_.wait(locked, has_command);
    }
    const auto commands = std::exchange(commands_, {});
    locked.unlock();
    for (const auto& command : commands) command();
  }
}

}  // namespace quorvex
