#include "document/notes/lost_words.h"

#include <cstdint>
#include <set>
#include <string_view>
#include <unordered_map>
#include <utility>

#include "core/text/chars.h"
#include "document/eng_doc.h"
#include "document/model/stroke_identity.h"
#include "document/model/stroke_order.h"

namespace quorvex {
namespace {

struct Word {
  std::u16string text;  ///< the first letter is small
  bool has_capital = false;
  bool begins_sentence = false;  ///< its capital goes with the mark before it

  bool IsSame(const Word& other) const {
    return begins_sentence || other.begins_sentence || has_capital == other.has_capital;
  }
};

/// The words of a transcript, but for those of strokes that aren't in `notes`, without the marks of
/// the program.
std::vector<Word> ListWords(const CEngDoc& document, const std::set<std::string>& notes) {
  std::vector<Word> words;
  for (const CParagraph* at = &document.GetFirstParagraph(); at; at = at->Next()) {
    const auto is_of_others = [&](int index) {
      const StrokeRange strokes = at->GetStrokeNumberAt(index);
      return strokes.count > 0 && strokes.end() <= at->CountEntries() &&
             IsWrittenWord(*at, index) &&
             !notes.contains(IdentifyStroke(at->GetStrokeUnit(strokes.first)));
    };
    const CodedText& text = at->text();
    bool begins_sentence = true;
    for (int i = text.SkipCodes(0); i < text.size(); i = text.NextText(i)) {
      std::u16string word;
      char16_t last = 0;
      const int start = i;
      for (; i < text.size() && text.At(i) > u' ' && !IsSpaceOrLockspace(text.At(i));
           i = text.NextText(i)) {
        last = text.At(i);
        const bool ends_sentence = IsOneOf(last, u".?!");
        const bool is_typed = IsTypedText(at->GetRunAttributesAt(i).type);
        if (!ends_sentence || is_typed) word += last;
        // Where paragraphs were joined, or somebody has typed, there may be no blank.
        const int next = text.NextText(i);
        if (!ends_sentence || next >= text.size()) continue;
        const char16_t first = text.At(next);
        const bool begins_word = ToLowerChar(first) != first || IsDigitChar(first) ||
                                 first == u',' ||
                                 IsTypedText(at->GetRunAttributesAt(next).type) != is_typed;
        if (begins_word) break;
      }
      if (last == 0) continue;
      const bool is_first = std::exchange(begins_sentence, IsOneOf(last, u".?!"));
      const bool is_mark = word.find_first_not_of(u".?!") == word.npos;
      if (is_mark || is_of_others(start)) continue;
      const char16_t first = std::exchange(word.front(), ToLowerChar(word.front()));
      const bool has_capital = first != word.front();
      words.push_back({std::move(word), has_capital, is_first});
    }
  }
  return words;
}

}  // namespace

/// The longest row of words that both have in the same order is found for 64 of them at a time.
int CountLostWords(const CEngDoc& transcript, const CEngDoc& again,
                   const std::vector<std::string>& notes) {
  constexpr std::size_t kBits = 64;
  const std::set<std::string> noted(notes.begin(), notes.end());
  const std::vector<Word> words = ListWords(transcript, noted);
  std::unordered_map<std::u16string_view, std::vector<std::size_t>> places;
  for (std::size_t i = 0; i < words.size(); ++i) places[words[i].text].push_back(i);
  // A word is unset once it ends the best row of its length.
  std::vector<std::uint64_t> open(words.size() / kBits + 1, ~std::uint64_t{0});
  std::vector<std::uint64_t> same(open.size());
  for (const Word& word : ListWords(again, noted)) {
    const auto found = places.find(word.text);
    if (found == places.end()) continue;
    for (const std::size_t place : found->second) {
      if (word.IsSame(words[place])) same[place / kBits] |= std::uint64_t{1} << place % kBits;
    }
    std::uint64_t carry = 0;
    for (std::size_t i = 0; i < open.size(); ++i) {
      const std::uint64_t ends = open[i] & std::exchange(same[i], 0);
      const std::uint64_t sum = open[i] + ends;
      const std::uint64_t all = sum + carry;
      carry = sum < open[i] || all < sum ? 1 : 0;
      open[i] = all | (open[i] - ends);
    }
  }
  int lost = 0;
  for (std::size_t i = 0; i < words.size(); ++i) lost += open[i / kBits] >> i % kBits & 1;
  return lost;
}

}  // namespace quorvex
