#pragma once

#include <cstdint>
#include <optional>
#include <string_view>
#include <vector>

#include "audio/speech/session/dictated_text.h"
#include "audio/speech/words/speech_word.h"
#include "document/model/transcript_header.h"

namespace quorvex {

/// When a word was said, and where it stands in the dictated text of the speech file. Both ascend:
/// times after midnight go on beyond 24 hours.
using SpeechIndexEntry = TimePosition;
using SpeechIndex = std::vector<SpeechIndexEntry>;

/// Times of the day, in milliseconds: the words from `start` on that begin before `end`.
struct SpokenRange {
  static constexpr std::int32_t kToTheEnd = -1;
  std::int32_t start = 0;
  std::int32_t end = kToTheEnd;

  bool operator==(const SpokenRange&) const = default;
};

/// The first entry that isn't earlier; -1 when there is none.
int FindSpeechIndex(const SpeechIndex& index, std::int32_t time_of_day);
/// The dictated words of the range. There is at least one, unless all were said before the range.
std::optional<DictatedRange> FindDictatedRange(const SpeechIndex& index, SpokenRange range);

/// Adds an entry for each word of a final result, whose text stands at `start`.
void AlignFinalResult(SpeechIndex& index, const std::vector<SpeechWord>& words,
                      std::string_view text, std::int32_t start);

}  // namespace quorvex
