#pragma once

#include <cstdint>
#include <limits>
#include <string>
#include <utility>
#include <vector>

#include "audio/speech/recognizer/recognizer.h"

namespace quorvex {

/// The words that begin in this stretch of the dictated text, from `start` up to but not including
/// `end`.
struct DictatedRange {
  std::int32_t start = 0;
  std::int32_t end = std::numeric_limits<std::int32_t>::max();

  bool operator==(const DictatedRange&) const = default;
};

/// Samples that follow each other in a speech file.
struct SpokenSound {
  std::int64_t offset = 0;  ///< in bytes
  std::int64_t samples = 0;
};

/// All that the recogniser has heard for one transcript, as one text with a blank behind each word.
/// A correction is a reading that goes before the others and moves nothing. So the positions that a
/// transcript has noted hold, whether it or the speech file was saved last.
class DictatedText {
 public:
  static constexpr std::size_t kMostChoices = 10;

  static std::string TextOf(const Utterance& utterance);
  std::int32_t length() const { return length_; }
  void Add(Utterance utterance, SpokenSound sound);
  /// The utterances that begin behind a position, each with its own.
  std::vector<std::pair<Utterance, std::int32_t>> ListBehind(std::int32_t position) const;

  /// What the words may have been, the likeliest first.
  std::vector<std::string> GetChoices(DictatedRange range) const;
  /// Notes that other words were said. False, and nothing changes, unless the range is of one
  /// utterance.
  bool Correct(DictatedRange range, const std::string& text);
  std::vector<SpokenSound> FindSound(DictatedRange range) const;

 private:
  struct Kept {
    Utterance utterance;
    SpokenSound sound;
    std::int32_t position = 0;
    std::size_t corrections = 0;  ///< how many of the first readings are the user's corrections
  };
  /// Words of one utterance.
  struct Words {
    std::size_t kept = 0;
    int first = 0;
    int end = 0;
  };

  std::vector<Words> FindWords(DictatedRange range) const;
  std::string Spell(const Words& words, const OtherReading* other = nullptr) const;

  std::vector<Kept> kept_;
  std::int32_t length_ = 0;
};

}  // namespace quorvex
