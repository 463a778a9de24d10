#include "audio/playback/mci_player.h"

#include <algorithm>

#include "string_ids/audio.h"

namespace quorvex {
namespace {

constexpr int kStretchesPerSecond = 8;
/// How many stretches of silence are skipped in one go. Between two goes Stop is heard.
constexpr int kMostStretchesAtOnce = 200;

// The numbers by which support knows what failed.
constexpr int kOpeningOutput = 13;
constexpr int kUsingOutput = 14;

}  // namespace

CMCIPlayer::CMCIPlayer(SoundOpener open, const PlayManner& manner,
                       std::optional<std::int64_t> beside, SoundSystem& sound,
                       AudioReports& reports)
    : open_(std::move(open)), manner_(manner), beside_(beside), sound_(sound), reports_(reports) {}

void CMCIPlayer::Prepare() {
  if (output_ || failed_) return;
  auto opened = open_();
  if (!opened) return;
  reader_ = std::move(*opened);
  if (!reader_) reports_.Tell(str::kMultimediaNotOpened);
  failed_ = !reader_ || !StartPlaying();
}

bool CMCIPlayer::StartPlaying() {
  const std::optional<std::int64_t> start = FindStartFrame();
  if (!start) return false;
  read_ = *start;
  reader_->Seek(read_);
  speed_.emplace(reader_->rate, reader_->channels, manner_.speed);
  marks_.push_back({0, read_});
  return OpenOutput();
}

/// The frame to begin with. The last strokes of a job can lie a little behind the end of its
/// recording, so a start behind the end goes back some seconds.
std::optional<std::int64_t> CMCIPlayer::FindStartFrame() {
  constexpr int kStepsBack = 5;
  constexpr int kSecondsBack = 5;
  const auto frame_at = [this](std::int64_t ms) {
    return std::max<std::int64_t>(ms, 0) * reader_->rate / 1000;
  };
  std::int64_t frame = frame_at(manner_.start);
  const std::int64_t frames = reader_->CountFrames().value_or(frame);
  if (frame > frames && beside_) {
    frame = frame_at(*beside_);
    if (frame > frames) return {};
  }
  for (int i = 0; i < kStepsBack && frame > frames; ++i) frame -= kSecondsBack * reader_->rate;
  if (frame <= frames) return std::max<std::int64_t>(frame, 0);
  reports_.Tell(str::kNoAudioAtTimecode);
  return 0;
}

bool CMCIPlayer::OpenOutput() {
  const std::string device =
      manner_.device < 0 ? std::string()
                         : DeviceName(sound_.ListOutputs(), manner_.device, manner_.loudspeakers);
  output_ = sound_.OpenOutput(device, reader_->rate, reader_->channels);
  if (!output_ && !device.empty())
    output_ = sound_.OpenOutput({}, reader_->rate, reader_->channels);
  if (!output_) TellOfDevice(kOpeningOutput);
  return output_ != nullptr;
}

void CMCIPlayer::TellOfDevice(int step) {
  if (!manner_.tells_of_device) return;
  reports_.Tell(str::kMultimediaError, "(" + std::to_string(step) + "/" +
                                           std::to_string(sound_.GetError()) + ")\n\n" +
                                           "There is no loudspeaker or headphone to play on.");
}

bool CMCIPlayer::FillPlayBuffers() {
  Prepare();
  if (!output_ || failed_) return !failed_;
  if (output_->IsLost()) {
    TellOfDevice(kUsingOutput);
    failed_ = true;
    return false;
  }
  for (int i = 0; i < kMostStretchesAtOnce && !data_ended_ && output_->HasRoom(); ++i) {
    if (!PlayStretch()) break;
  }
  return !data_ended_ || !output_->Drain();
}

bool CMCIPlayer::PlayStretch() {
  const std::optional<Samples> stretch = reader_->Read(reader_->rate / kStretchesPerSecond);
  if (!stretch) return false;
  data_ended_ = stretch->empty();
  if (data_ended_) {
    Write(speed_->Finish());
  } else if (!IsQuieterThan(*stretch, std::min(manner_.threshold, kHighestThreshold))) {
    marks_.push_back({written_, read_});
    Write(speed_->Process(*stretch));
  }
  read_ += std::ssize(*stretch) / reader_->channels;
  return true;
}

void CMCIPlayer::Write(const Samples& samples) {
  if (!samples.empty()) output_->Write(samples);
  written_ += std::ssize(samples) / reader_->channels;
}

std::int64_t CMCIPlayer::GetPosition() {
  if (!output_) return manner_.start;
  const std::int64_t heard = std::max<std::int64_t>(written_ - output_->CountQueuedFrames(), 0);
  while (marks_.size() > 1 && marks_[1].output <= heard) marks_.pop_front();
  const int speed = std::clamp(manner_.speed, kSlowestSpeed, kFastestSpeed);
  const std::int64_t since = (heard - marks_.front().output) * speed / kNormalSpeed;
  return (marks_.front().file + since) * 1000 / reader_->rate;
}

}  // namespace quorvex
