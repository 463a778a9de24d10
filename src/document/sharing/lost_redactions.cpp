#include "document/sharing/lost_redactions.h"

#include <algorithm>

#include "core/text/chars.h"
#include "core/time/clock.h"
#include "document/editing/text_edit.h"
#include "document/sharing/words_of_text.h"

namespace quorvex {

using namespace std::chrono_literals;

namespace {

/// Later, like words are taken to be others.
constexpr auto kLongest = 5min;
constexpr std::size_t kMost = 100;

}  // namespace

void LostRedactions::Add(std::u16string_view words) {
  if (!HasWord(words) || words.size() < 2) return;
  if (lost_.size() == kMost) lost_.erase(lost_.begin());
  lost_.push_back({ToLowerW(words), Clock::Get().Steady()});
}

void LostRedactions::OnChanged(const std::u16string& old_text, const std::u16string& new_text) {
  const WordsOfText before(ToLowerW(old_text));
  const std::vector<bool> redacted = ListRedacted(old_text);
  const std::vector<int> matches = MatchWords(before, WordsOfText(ToLowerW(new_text)));
  const auto is_lost = [&](int word) {
    const bool is_gone = matches[word] == -1 || !HasWord(before[word]);
    return is_gone && redacted[before.GetFirstLetter(word)];
  };
  for (int word = 0; word < before.count(); ++word) {
    const int first = word;
    while (word < before.count() && is_lost(word)) ++word;
    Add(before.Get(
        before.TrimToWords({before.GetFirstLetter(first), before.GetFirstLetter(word)})));
  }
}

bool LostRedactions::HideIn(CParagraph& paragraph, const std::u16string& old_text) {
  std::erase_if(lost_, [now = Clock::Get().Steady()](const Lost& each) {
    return now > each.time + kLongest;
  });
  if (lost_.empty()) return false;
  const WordsOfText before(ToLowerW(old_text));
  std::vector<TextStretch> found;
  const WordsOfText now(ToLowerW(paragraph.GetText()));
  for (const Lost& each : lost_) {
    // Whoever types the same words again does so letter by letter, and means others.
    const auto added = now.CountLetters() - before.CountLetters();
    if (added < std::ssize(each.words)) continue;
    std::ranges::move(FindNewWords(now, each.words, before), std::back_inserter(found));
  }
  // Codes are added, so the last place comes first.
  std::ranges::sort(found, std::ranges::greater(), &TextStretch::start);
  for (const TextStretch& each : found) {
    const TextStretch place = now.GetStretchOf(each);
    RedactText({document_, paragraph, place.start}, {document_, paragraph, place.end});
  }
  return !found.empty();
}

}  // namespace quorvex
