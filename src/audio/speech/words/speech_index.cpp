#include "audio/speech/words/speech_index.h"

#include <algorithm>
#include <limits>

#include "audio/speech/words/sequence_difference.h"
#include "core/text/chars.h"
#include "core/text/strings.h"

namespace quorvex {
namespace {

/// A time that is earlier than the one before it by more than this belongs to the next day. When it
/// is less, the clock was set back.
constexpr std::int32_t kClockChange = 2 * 60 * 60 * 1000;

std::int32_t NotLongBefore(std::int32_t time_of_day, std::int32_t earlier) {
  const std::int64_t behind = std::int64_t{earlier} - kClockChange - time_of_day;
  const std::int64_t days = behind > 0 ? (behind + kDayMs - 1) / kDayMs : 0;
  return static_cast<std::int32_t>(std::min<std::int64_t>(
      time_of_day + days * kDayMs, std::numeric_limits<std::int32_t>::max()));
}

void Append(SpeechIndex& index, SpeechIndexEntry entry) {
  if (!index.empty()) {
    const SpeechIndexEntry& last = index.back();
    if (entry.time != 0) entry.time = NotLongBefore(entry.time, last.time);
    if (entry.time < last.time) entry.time = last.time + 1;
    entry.position = std::max(entry.position, last.position);
  }
  index.push_back(entry);
}

/// Words and single marks, each with the blanks behind it.
std::vector<std::string> CutIntoTokens(std::string_view text) {
  std::vector<std::string> tokens;
  bool in_word = false;
  for (const char c : ToUpperCase(text)) {
    const bool goes_on = !tokens.empty() && (c == ' ' || (in_word && IsWordChar(c)));
    if (!goes_on) tokens.emplace_back();
    tokens.back() += c;
    in_word = IsWordChar(c);
  }
  return tokens;
}

/// The word as it would stand in the text: ".-period" is ".".
std::string TokenOf(const SpeechWord& word) {
  std::string token = ToUpperCase(word.written);
  if (token.size() < 2) return token;
  if (token[1] == '-' && (token[0] < 'A' || token[0] > 'Z')) return token.substr(0, 1);
  token.erase(token.find_last_not_of(" .") + 1);
  return token.erase(0, token.find_first_not_of(" ."));
}

/// Where each of the spoken words begins in the text, and then its end.
std::vector<std::int32_t> FindPositions(const std::vector<SpeechWord>& words,
                                        std::string_view text) {
  const std::vector<std::string> tokens = CutIntoTokens(text);
  Numbering<std::string> numbering;
  std::vector<int> of_tokens, of_words;
  for (const std::string& token : tokens) of_tokens.push_back(numbering.Of(TrimBlanks(token)));
  for (const SpeechWord& word : words) {
    if (word.forced == 0) of_words.push_back(numbering.Of(TokenOf(word)));
  }
  std::vector<DiffRun> runs;
  DiffSequences(of_tokens, of_words, runs);

  std::vector<std::int32_t> positions;
  auto token = tokens.begin();
  std::int32_t position = 0;
  std::int32_t unmatched = 0;  // where the tokens begin that no word has claimed
  for (const DiffRun& run : runs) {
    for (int i = 0; i < run.count; ++i) {
      const bool is_equal = run.op == DiffRun::kEqual;
      if (run.op != DiffRun::kRemove) positions.push_back(is_equal ? position : unmatched);
      if (run.op != DiffRun::kInsert) position += static_cast<std::int32_t>((token++)->size());
      if (is_equal) unmatched = position;
    }
  }
  positions.push_back(position);
  return positions;
}

}  // namespace

int FindSpeechIndex(const SpeechIndex& index, std::int32_t time_of_day) {
  if (index.empty()) return -1;
  const bool passes_midnight = index.back().time >= kDayMs;
  const std::int32_t time =
      passes_midnight ? NotLongBefore(time_of_day, index.front().time) : time_of_day;
  const auto found = std::ranges::lower_bound(index, time, {}, &SpeechIndexEntry::time);
  return found == index.end() ? -1 : static_cast<int>(found - index.begin());
}

std::optional<DictatedRange> FindDictatedRange(const SpeechIndex& index, SpokenRange range) {
  const int first = FindSpeechIndex(index, range.start);
  if (first == -1) return {};
  DictatedRange found{.start = index[first].position};
  const int behind = range.end == SpokenRange::kToTheEnd ? -1 : FindSpeechIndex(index, range.end);
  const int end = std::max(behind, first + 1);
  if (behind != -1 && end < std::ssize(index)) found.end = index[end].position;
  return found.start < found.end ? std::optional(found) : std::nullopt;
}

void AlignFinalResult(SpeechIndex& index, const std::vector<SpeechWord>& words,
                      std::string_view text, std::int32_t start) {
  const std::vector<std::int32_t> positions = FindPositions(words, text);
  auto position = positions.begin();
  for (const SpeechWord& word : words) {
    Append(index, {word.time, start + *position});
    // A typed word takes no room in the text.
    if (word.forced == 0) ++position;
  }
}

}  // namespace quorvex
