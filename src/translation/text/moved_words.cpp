#include "translation/text/moved_words.h"

#include <algorithm>
#include <iterator>
#include <unordered_set>
#include <utility>
#include <vector>

#include "core/text/chars.h"
#include "document/editing/typing_gap.h"
#include "document/editing/unfinished_text.h"
#include "document/eng_doc.h"
#include "document/sharing/letters.h"
#include "realtime/air_lines.h"

namespace quorvex {

namespace {

/// Far more than anybody holds back and cuts out.
constexpr std::ptrdiff_t kMostGone = 1000;

}  // namespace

LetterIds MovedWords::ReadWaiting(const CDocHandle& sent) const {
  LetterIds waiting;
  for (const CParagraph* at = sent.paragraph(); at; at = at->Next()) {
    const int from = at == sent.paragraph() ? sent.GetCharIndex() + 1 : 0;
    if (!HoldsLiveText(*at, from, CParagraph::kEverything)) continue;
    const LetterIds ids = document_.Get<Letters>().Get(*at);
    std::size_t letter = CountLetters(at->GetText().substr(0, from));
    for (int i = at->text().SkipCodes(from); i < at->GetTextLength(); i = at->text().NextText(i)) {
      const LetterId id = ids[letter++];
      if (at->air().At(i) == AirMark::kOnAir && IsWordChar(at->GetCharAt(i))) waiting.push_back(id);
    }
  }
  return waiting;
}

void MovedWords::Note(const CDocHandle& sent) {
  waiting_ = ReadWaiting(sent);
  sent_.clear();
  if (!waiting_.empty()) {
    sent_ = document_.Get<Letters>().Get(sent.GetParagraph());
    sent_.resize(CountLetters(sent.GetParagraph().GetText().substr(0, sent.GetCharIndex() + 1)));
  }
  revision_ = document_.revision();
  end_ = {sent.GetParagraphId(), sent.index()};
  is_others_turn_ = true;
}

bool MovedWords::IsNoted(const CDocHandle& sent) const {
  return is_others_turn_ && revision_ == document_.revision() &&
         end_ == std::pair(sent.GetParagraphId(), sent.index());
}

void MovedWords::PassSent(CDocHandle& sent) const {
  const CodedText& text = sent.GetParagraph().text();
  const LetterIds ids = document_.Get<Letters>().Get(sent.GetParagraph());
  const std::unordered_set<LetterId> known(sent_.begin(), sent_.end());
  std::size_t letter = ids.size();
  for (int i = text.PreviousText(text.size()); i > sent.GetCharIndex(); i = text.PreviousText(i)) {
    const bool is_sent = known.contains(ids[--letter]) && IsWordChar(text.At(i));
    if (is_sent) return sent.SetCharIndex(i);
  }
}

std::vector<Stretch> MovedWords::TakeAbove(CDocHandle& sent) {
  const LetterIds noted = std::exchange(waiting_, {});
  const bool have_edited =
      std::exchange(is_others_turn_, false) && document_.revision() != revision_;
  if (!have_edited || (noted.empty() && gone_.empty())) return {};
  if (!noted.empty()) PassSent(sent);
  const LetterIds now = ReadWaiting(sent);
  const std::unordered_set<LetterId> waiting(now.begin(), now.end());
  std::ranges::copy(noted, std::back_inserter(gone_));
  std::erase_if(gone_, [&waiting](LetterId id) { return waiting.contains(id); });
  if (std::ssize(gone_) > kMostGone) gone_.erase(gone_.begin(), gone_.end() - kMostGone);
  if (gone_.empty()) return {};
  std::vector<Letters::Place> places = document_.Get<Letters>().FindMoved(gone_);
  LetterIds still_gone;
  for (std::size_t i = 0; i < places.size(); ++i) {
    if (!places[i].paragraph) still_gone.push_back(gone_[i]);
  }
  gone_ = std::move(still_gone);
  std::erase_if(places, [](const Letters::Place& place) { return !place.paragraph; });
  std::ranges::sort(places, [](const Letters::Place& a, const Letters::Place& b) {
    return a.paragraph == b.paragraph ? a.index < b.index : a.paragraph->IsBefore(*b.paragraph);
  });
  std::vector<Stretch> words;
  for (const auto& [paragraph, index] : places) {
    const CDocHandle letter(document_, *paragraph, index);
    if (!letter.IsAtOrBefore(sent)) continue;
    CDocHandle first(letter);
    while (IsWordChar(first.GetPreviousChar())) first = LetterBefore(first);
    if (!words.empty() && words.back().start == first) {
      words.back().end = letter;
    } else {
      words.push_back({first, letter});
    }
  }
  return words;
}

void MovedWords::Follow(CDocHandle& sent) {
  UnfinishedText& unfinished = document_.Get<UnfinishedText>();
  for (const auto& [first, last] : TakeAbove(sent)) {
    if (UnfinishedText::Text* const begun = unfinished.FindBegunAt(first)) {
      if (begun->last.IsBefore(last)) begun->last = last;
      continue;
    }
    // Strokes may have written it.
    unfinished.texts.push_back(
        {.first = first, .last = last, .user = {}, .is_finished = true, .mends_word = true});
    unfinished.begun.push_back(first);
  }
}

}  // namespace quorvex
