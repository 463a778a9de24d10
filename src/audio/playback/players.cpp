#include "audio/playback/players.h"

namespace quorvex {
namespace {

constexpr std::chrono::milliseconds kFillInterval{20};

}  // namespace

Players::Players(std::unique_ptr<SoundSystem> sound, AudioReports& reports)
    : sound_(std::move(sound)),
      reports_(reports),
      worker_(kFillInterval, [this] { return Step(); }) {}

void Players::Play(std::vector<SoundOpener> sounds, const PlayManner& manner) {
  Stop();
  progress_ = std::make_shared<Progress>();
  progress_->position = manner.start;
  worker_.Send([this, sounds = std::move(sounds), manner, progress = progress_] {
    if (!progress->plays) return;
    running_ = progress;
    std::optional<std::int64_t> beside;
    for (const SoundOpener& open : sounds) {
      players_.push_back(std::make_unique<CMCIPlayer>(open, manner, beside, *sound_, reports_));
      players_.back()->Prepare();
      if (!beside) beside = players_.front()->GetPosition();
    }
  });
}

void Players::Stop() {
  if (!IsPlaying()) return;
  progress_->plays = false;
  worker_.Send([this] { players_.clear(); });
}

bool Players::Step() {
  if (!running_) return false;
  std::erase_if(players_, [](const auto& player) { return !player->FillPlayBuffers(); });
  if (!players_.empty()) {
    running_->position = players_.front()->GetPosition();
    return true;
  }
  running_->plays = false;
  running_.reset();
  return false;
}

std::optional<std::int64_t> Players::GetPosition() const {
  if (!progress_) return {};
  return progress_->position.load();
}

}  // namespace quorvex
