#pragma once

#include <cstdint>
#include <span>

#include "audio/speech/recognizer/recognizer.h"

namespace quorvex {

/// Tells speech from the pauses between, by its loudness above the room's.
class UtteranceFinder {
 public:
  static constexpr int kFrameMs = 10;
  static constexpr int kFrameSamples = kFrameMs * kSpeechSamplesPerMs;

  /// Takes the next frame. True while an utterance goes on, its closing pause included.
  bool Hear(std::span<const std::int16_t> frame);
  /// Whether the last frame was loud, so that somebody may be in the midst of a word.
  bool IsInWord() const { return length_ > 0 && pause_ == 0; }

 private:
  double room_ = 100;  ///< the level of the pauses
  int length_ = 0;     ///< milliseconds of the utterance; 0 between two
  int pause_ = 0;
};

}  // namespace quorvex
