#include "audio/recording/recorders.h"

#include <algorithm>
#include <utility>

#include "audio/files/wave_head.h"
#include "core/log.h"
#include "string_ids/audio.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;

constexpr std::chrono::milliseconds kWriteInterval{100};

/// The place where the recording goes on: behind the longest channel, so that it is the same for
/// all.
std::int64_t FindEnd(const fs::path& first_file, int channels) {
  std::int64_t end = 0;
  for (int channel = 0; channel < channels; ++channel) {
    const auto head = ReadWaveHead(ChannelFileName(first_file, channel));
    if (!head || !head->format.IsPlain()) continue;
    end = std::max(end, head->format.MillisecondsOf(head->length));
  }
  return end;
}

}  // namespace

Recorders::Recorders(std::unique_ptr<SoundSystem> sound, AudioReports& reports)
    : sound_(std::move(sound)),
      reports_(reports),
      worker_(kWriteInterval, [this] { return Step(); }) {}

Recorders::~Recorders() {
  Stop();
  worker_.Send([this] { CloseStopped(true); });
}

void Recorders::Start(const fs::path& first_file, std::vector<AudioChannel> channels,
                      const DeviceNames& microphones, std::int64_t recorded_ms) {
  Stop();
  channel_count_ = std::clamp(static_cast<int>(channels.size()), 1, kAudioChannels);
  channels.resize(channel_count_);
  last_stamp_ = 0;
  refused_ = std::make_shared<std::atomic<bool>>(false);
  timeline_ =
      std::make_shared<Timeline>(std::max(FindEnd(first_file, channel_count_), recorded_ms));
  worker_.Send([this, first_file, channels, microphones, timeline = timeline_, refused = refused_] {
    CloseStopped(true);
    *refused = !Open(first_file, channels, microphones, timeline);
    WriteLog(*refused ? "Audio: there is no recording device." : "Audio: recording.");
    if (!*refused) return;
    reports_.Tell(str::kNoRecordingDevices);
    reports_.SetChannel(0, {}, "no sound is recorded, since there is no recording device");
  });
}

bool Recorders::Open(const fs::path& first_file, const std::vector<AudioChannel>& channels,
                     const DeviceNames& microphones, const std::shared_ptr<Timeline>& timeline) {
  const std::vector<SoundDevice> devices = sound_->ListInputs();
  if (devices.empty()) return false;
  bool hears = false;
  for (int i = 0; i < std::ssize(channels); ++i) {
    recorders_.push_back(std::make_unique<CMCIRecorder>(
        i, ChannelFileName(first_file, i),
        WaveFormat::FromSetting(channels[i].format).ForRecording(),
        DeviceName(devices, channels[i].device, microphones), *sound_, reports_));
    hears |= recorders_.back()->StartCapture(timeline);
  }
  if (!hears) recorders_.clear();
  return hears;
}

bool Recorders::Step() {
  for (const auto& recorder : recorders_) recorder->Step();
  for (const auto& recorder : stopped_) recorder->Step();
  CloseStopped(false);
  return !recorders_.empty() || !stopped_.empty();
}

void Recorders::CloseStopped(bool gives_up) {
  std::erase_if(stopped_, [gives_up](const auto& recorder) {
    if (!gives_up && !recorder->DescribeUnwritten().empty()) return false;
    recorder->StopRecording();
    return true;
  });
}

void Recorders::Pause(bool pause) {
  if (!IsRecording() || pause == IsPaused()) return;
  WriteLog(pause ? "Audio: paused." : "Audio: going on.");
  if (pause) return EndRun();
  timeline_ = std::make_shared<Timeline>(paused_at_);
  worker_.Send([this, timeline = timeline_] {
    for (const auto& recorder : recorders_) recorder->StartCapture(timeline);
  });
}

void Recorders::EndRun() {
  if (!timeline_) return;
  timeline_->End(Timeline::Now());
  paused_at_ = timeline_->At(timeline_->end());
  timeline_.reset();
  worker_.Send([this] {
    for (const auto& recorder : recorders_) recorder->StopCapture();
  });
}

void Recorders::Stop() {
  if (!refused_) return;
  EndRun();
  worker_.Send([this, refused = std::exchange(refused_, nullptr)] {
    if (*refused) reports_.SetChannel(0, {}, {});
    if (recorders_.empty()) return;
    stopped_ = std::exchange(recorders_, {});
    CloseStopped(false);
    if (!stopped_.empty())
      reports_.Tell(str::kAudioNotWritten, stopped_.front()->DescribeUnwritten());
    WriteLog("Audio: stopped.");
  });
}

std::future<void> Recorders::WhenDone() {
  const auto done = std::make_shared<std::promise<void>>();
  std::future<void> ready = done->get_future();
  worker_.Send([this, done] {
    CloseStopped(true);
    done->set_value();
  });
  return ready;
}

std::future<std::string> Recorders::FindUnwritten() {
  const auto found = std::make_shared<std::promise<std::string>>();
  std::future<std::string> reason = found->get_future();
  worker_.Send([this, found] {
    Step();  // there may be room by now
    std::string first;
    for (const auto* recorders : {&stopped_, &recorders_}) {
      for (const auto& recorder : *recorders) {
        if (first.empty()) first = recorder->DescribeUnwritten();
      }
    }
    found->set_value(first);
  });
  return reason;
}

std::int32_t Recorders::GetMilliseconds() const {
  if (!IsRecording()) return 0;
  const std::int64_t ms = timeline_ ? timeline_->At(Timeline::Now()) : paused_at_;
  return static_cast<std::int32_t>(std::clamp<std::int64_t>(ms, 0, INT32_MAX - 1));
}

std::int32_t Recorders::NextAudioStamp() {
  if (!IsRecording()) return 0;
  const std::int32_t stamp = GetMilliseconds();
  last_stamp_ = stamp < last_stamp_ ? last_stamp_ + 1 : stamp;
  return last_stamp_;
}

}  // namespace quorvex
