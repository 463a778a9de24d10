#include "document/sharing/lost_redactions.h"

#include <algorithm>
#include <iterator>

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

/// The stretches of words that have come to a text.
std::vector<TextStretch> FindPassages(const WordsOfText& now, const WordsOfText& before) {
  std::vector<TextStretch> passages;
  const std::vector<bool> is_old = FindOldWords(now, before);
  for (int from = 0, to = 0; from < now.count(); from = to + 1) {
    for (to = from; to < now.count() && !is_old[to];) ++to;
    if (!HasWord(now.Get(from, to))) continue;
    passages.push_back(now.TrimToWords({now.GetFirstLetter(from), now.GetFirstLetter(to)}));
  }
  return passages;
}

int CountWords(const WordsOfText& text) {
  int words = 0;
  for (int word = 0; word < text.count(); ++word) words += HasWord(text[word]);
  return words;
}

/// The letters of a passage that are redacted in a text, if most words of one are from the other.
std::vector<TextStretch> FindRedacted(const std::u16string& text, const WordsOfText& passage) {
  const WordsOfText source(ToLowerW(text));
  const std::vector<bool> redacted = ListRedacted(text);
  const std::vector<int> matches = MatchWords(source, passage);
  int common = 0;
  std::vector<TextStretch> found;
  for (int word = 0; word < source.count(); ++word) {
    if (matches[word] == -1 || !HasWord(source[word])) continue;
    ++common;
    const int start = passage.GetFirstLetter(matches[word]);
    const int end = passage.GetFirstLetter(matches[word] + 1);
    if (redacted[source.GetFirstLetter(word)]) found.push_back({start, end});
  }
  const int most = std::min(CountWords(source), CountWords(passage));
  return common * 2 >= most ? found : std::vector<TextStretch>();
}

/// Redacts letters of the text that begins at an index. False if all of them are redacted already.
bool Hide(CEngDoc& document, CParagraph& paragraph, int index, const WordsOfText& text,
          std::vector<TextStretch> letters) {
  const auto is_hidden = [&](const TextStretch& each) {
    const auto [start, end] = text.GetStretchOf(each);
    return paragraph.GetRunAttributesAt(index + start).type == kRedactedText &&
           paragraph.GetRunAttributesAt(index + end - 1).type == kRedactedText;
  };
  std::erase_if(letters, is_hidden);
  // Codes are added, so the last place comes first.
  std::ranges::sort(letters, std::ranges::greater(), &TextStretch::start);
  for (const TextStretch& each : letters) {
    const auto [start, end] = text.GetStretchOf(each);
    RedactText({document, paragraph, index + start}, {document, paragraph, index + end});
  }
  return !letters.empty();
}

}  // namespace

void LostRedactions::Add(std::u16string_view words) {
  if (!HasWord(words) || words.size() < 2) return;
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

void LostRedactions::ForgetOld() {
  const auto forget = [now = Clock::Get().Steady()](auto& list) {
    std::erase_if(list, [now](const auto& each) { return now > each.time + kLongest; });
    if (list.size() > kMost) list.erase(list.begin(), list.end() - kMost);
  };
  forget(lost_);
  forget(passages_);
}

bool LostRedactions::HideInMoved(const std::u16string& text, std::uint64_t known) {
  ForgetOld();
  bool hides = false;
  for (const Passage& each : passages_) {
    if (each.revision <= known) continue;
    for (CParagraph* part = each.first.paragraph(); part; part = part->Next()) {
      const bool is_last = part == each.last.paragraph();
      const int start = part == each.first.paragraph() ? std::max(each.first.index(), 0) : 0;
      const int end = is_last ? each.last.index() + 1 : part->GetTextLength();
      const WordsOfText passage(ToLowerW(part->GetText().substr(start, std::max(end - start, 0))));
      const std::vector<TextStretch> found = FindRedacted(text, passage);
      hides |= Hide(document_, *part, start, passage, found);
      if (is_last) break;
    }
  }
  return hides;
}

bool LostRedactions::HideIn(CParagraph& paragraph, const std::u16string& old_text) {
  const WordsOfText now(ToLowerW(paragraph.GetText()));
  const WordsOfText before(ToLowerW(old_text));
  // Whoever types the same words again does so letter by letter, and means others.
  const int added = now.CountLetters() - before.CountLetters();
  if (added < 2) return false;
  ForgetOld();
  std::vector<TextStretch> found;
  for (const Lost& each : lost_) {
    if (added < std::ssize(each.words)) continue;
    std::ranges::move(FindNewWords(now, each.words, before), std::back_inserter(found));
  }
  for (const TextStretch& come : FindPassages(now, before)) {
    if (added < come.end - come.start) continue;
    const auto [start, end] = now.GetStretchOf(come);
    passages_.push_back({{document_, paragraph, start},
                         {document_, paragraph, end - 1},
                         document_.revision(),
                         Clock::Get().Steady()});
  }
  return Hide(document_, paragraph, 0, now, std::move(found));
}

}  // namespace quorvex
