#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "core/result.h"

namespace quorvex {

/// Dictation is heard and kept as one channel of 16 bits.
inline constexpr int kSpeechRate = 16000;
inline constexpr int kSpeechSamplesPerMs = kSpeechRate / 1000;

struct HeardWord {
  /// In the user's code page; "WRITTEN\SPOKEN" where the two forms differ.
  std::string text;
  std::int32_t start = 0;  ///< milliseconds into the utterance
  std::int32_t end = 0;

  bool operator==(const HeardWord&) const = default;
};

/// What some words of an utterance may have been instead.
struct OtherReading {
  int first = 0;
  int count = 1;
  std::string text;

  bool operator==(const OtherReading&) const = default;
};

/// What was said between two pauses.
struct Utterance {
  std::int32_t time = 0;  ///< of the day, in milliseconds, at which its sound begins
  std::vector<HeardWord> words;
  std::vector<OtherReading> readings = {};  ///< the likeliest first
};

/// Turns sound into words. It is used on the speech thread only, and may take its time.
class Recognizer {
 public:
  virtual ~Recognizer() = default;

  /// Nothing else is called before this has worked.
  virtual Result Load(bool formats_numbers) = 0;
  /// From now on nothing that is said is taken as a command to the recogniser itself.
  virtual void UseDictationMode() {}

  virtual void BeginUtterance() = 0;
  /// Returns the words of the utterance so far; any of them may still change.
  virtual std::vector<HeardWord> Hear(std::span<const std::int16_t> sound) = 0;
  virtual Utterance EndUtterance() = 0;
  /// Whether some of the utterance that has just ended went unheard.
  virtual bool HasFailed() const { return false; }

  virtual bool Knows(const std::string& word) = 0;
  /// Learns words that it doesn't know, between two utterances. False when it finds no way to say
  /// one of them.
  virtual bool Learn(const std::vector<std::string>& words) = 0;
};

}  // namespace quorvex
