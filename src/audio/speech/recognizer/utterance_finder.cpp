#include "audio/speech/recognizer/utterance_finder.h"

#include <algorithm>
#include <cmath>

namespace quorvex {
namespace {

constexpr double kQuietestRoom = 30;
constexpr double kRoomRise = 1.003;  ///< in a frame; it falls at once
constexpr double kSpeechAboveRoom = 3;

/// The milliseconds of pause that end an utterance of this length. Words are final only when their
/// utterance is over, so the longer it lasts, the shorter a pause ends it.
int PauseThatEnds(int length) {
  constexpr struct {
    int up_to;
    int pause;
  } kMilliseconds[] = {{10'000, 500}, {18'000, 150}, {40'000, 70}};
  for (const auto& [up_to, pause] : kMilliseconds) {
    if (length < up_to) return pause;
  }
  return 0;
}

/// How loud the frame is, without the constant that a cheap microphone adds to every sample.
double LevelOf(std::span<const std::int16_t> frame) {
  double sum = 0, squares = 0;
  for (const double sample : frame) sum += sample, squares += sample * sample;
  const double mean = sum / frame.size();
  return std::sqrt(std::max(squares / frame.size() - mean * mean, 0.0));
}

}  // namespace

bool UtteranceFinder::Hear(std::span<const std::int16_t> frame) {
  const double level = LevelOf(frame);
  const bool is_loud = level > room_ * kSpeechAboveRoom;
  room_ = std::max(std::min(room_ * kRoomRise, level), kQuietestRoom);
  if (length_ == 0 && !is_loud) return false;
  length_ += kFrameMs;
  pause_ = is_loud ? 0 : pause_ + kFrameMs;
  if (pause_ >= PauseThatEnds(length_)) length_ = 0;
  return length_ > 0;
}

}  // namespace quorvex
