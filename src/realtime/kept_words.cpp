#include "realtime/kept_words.h"

#include <algorithm>
#include <limits>
#include <utility>

#include "core/files/paths.h"
#include "core/time/clock.h"
#include "document/eng_doc.h"
#include "document/job/day_on_air.h"

namespace quorvex {

namespace {

/// So many of the last paragraphs are looked at each time.
constexpr int kLastParagraphs = 8;

/// The text of a paragraph, and the words that were said of it. A word may go on in text that was
/// written while output was off: that is no part of it. All that somebody has typed in its place is
/// one word.
HeldParagraph ReadParagraph(const CParagraph& paragraph, std::vector<SaidWords::Word> said) {
  std::ranges::stable_sort(said, {}, [](const SaidWords::Word& word) { return word.at->index(); });
  HeldParagraph held{.time = TimeBytesToMs(paragraph.GetTimeStamp().time)};
  auto next = said.begin();
  bool is_in_word = false, is_typed = false;
  bool is_on_air = false;  // that word, whatever session has written its ending
  for (int i = 0; i < paragraph.GetTextLength(); ++i) {
    const char16_t unit = paragraph.GetCharAt(i);
    if (!IsText(unit)) continue;
    const int at = static_cast<int>(held.text.size());
    is_typed &= IsTypedText(paragraph.GetRunAttributesAt(i).type);
    is_in_word &= (unit != u' ' || is_typed) && paragraph.air().IsKnownAt(i) == is_on_air;
    for (; unit != u' ' && next != said.end() && next->at->index() <= i; ++next) {
      int number = next->number;
      if (!held.words.empty() && held.words.back().begin == at) {
        number = std::max(number, held.words.back().number);  // said again, as in a caption
        held.words.pop_back();
      }
      held.words.push_back({number, at, at});
      is_on_air = paragraph.air().IsKnownAt(i);
      is_in_word = true;
      is_typed = IsTypedText(paragraph.GetRunAttributesAt(i).type);
    }
    held.text += unit;
    if (is_in_word) held.words.back().end = at + 1;
  }
  return held;
}

template <class Values>
int CountSame(const Values& before, const Values& now) {
  return static_cast<int>(std::ranges::mismatch(before, now).in1 - before.begin());
}

}  // namespace

/// The paragraph with this id, if it is still there.
const CParagraph* KeptWords::FindParagraph(int id) const {
  const CParagraph* const paragraph = paragraphs_.at(id).place.paragraph();
  return paragraph && paragraph->GetId() == id ? paragraph : nullptr;
}

void KeptWords::Note(const SaidWords::Word& word) {
  CParagraph& paragraph = word.at->GetParagraph();
  const int id = paragraph.GetId();
  const StayingPosition place(*word.at);
  Known& known = paragraphs_.try_emplace(id, place, word.number, word.number).first->second;
  if (known.place.paragraph() != &paragraph) known.place = place;
  known.first = std::min(known.first, word.number);
  known.last = std::max(known.last, word.number);
  changed_.insert(id);
}

void KeptWords::FindChanges(const SaidWords& said, HeldChange now, const CEngDoc* document,
                            const CDocHandle* waiting, bool looks_at_all,
                            std::vector<HeldChange>& changes) {
  if (document && (document_ != document || transcript_ != document->GetPath())) {
    *this = {};
    document_ = document;
    transcript_ = document->GetPath();
    now.transcript = DescribeDayOnAir() + ' ' + PathText(GetPathOnAir(*document));
  }
  const int before = std::exchange(from_, now.from);
  const bool had_head = std::exchange(has_head_, now.has_head);
  if (!now.transcript.empty() || before != from_ || had_head != has_head_) changes.push_back(now);
  now.transcript.clear();
  // An output that is closed only knows its words by their numbers.
  const bool has_waited = paragraphs_.contains(waits_in_) && FindParagraph(waits_in_);
  if (!document && has_waited) document = document_;
  if (!document) return;

  const auto find_words = [&](int first, int last) {
    std::vector<SaidWords::Word> words = said.FindWords(*document, first, last);
    if (waiting) words.push_back({said.last_number() + 1, waiting});
    return words;
  };
  // What has gone may come back, since a connection has broken.
  const int first = from_ < before ? from_ : std::max(from_, next_);
  next_ = said.last_number() + 1;
  for (const SaidWords::Word& word : find_words(first, said.last_number())) Note(word);
  // What waited elsewhere has been said since, and what waits now may have its number.
  const int waits_in = waiting ? waiting->GetParagraphId() : 0;
  const int waited_in = std::exchange(waits_in_, waits_in);
  if (waited_in != waits_in && paragraphs_.contains(waited_in)) changed_.insert(waited_in);

  int left = looks_at_all ? std::numeric_limits<int>::max() : kLastParagraphs;
  for (auto at = paragraphs_.rbegin(); at != paragraphs_.rend() && left > 0; ++at, --left) {
    const auto& [id, known] = *at;
    if (FindParagraph(id) && known.place.GetParagraph().revision() == known.revision) continue;
    changed_.insert(id);
    // Its words may stand in another one by now.
    for (const SaidWords::Word& word : said.FindWords(*document, known.first, known.last))
      Note(word);
  }

  for (const int id : std::exchange(changed_, {})) {
    HeldParagraph held;
    Known& known = paragraphs_.at(id);
    if (const CParagraph* const paragraph = FindParagraph(id)) {
      std::vector<SaidWords::Word> words = find_words(known.first, known.last);
      std::erase_if(words, [&](const auto& word) { return word.at->paragraph() != paragraph; });
      held = ReadParagraph(*paragraph, words);
      known.revision = paragraph->revision();
    }
    now.paragraph = id;
    now.same_text = CountSame(known.held.text, held.text);
    // The halves of a character stay together.
    while (now.same_text > 0 && (held.text[now.same_text - 1] & 0xFC00) == 0xD800) --now.same_text;
    now.same_words = CountSame(known.held.words, held.words);
    now.rest = {held.time,
                held.text.substr(now.same_text),
                {held.words.begin() + now.same_words, held.words.end()}};
    const bool is_same = held.time == known.held.time &&
                         now.same_text == std::ssize(known.held.text) && now.rest.text.empty() &&
                         now.same_words == std::ssize(known.held.words) && now.rest.words.empty();
    known.held = std::move(held);
    if (is_same) continue;
    changes.push_back(now);
  }
  if (looks_at_all) {
    std::erase_if(paragraphs_, [&](const auto& known) { return known.second.last < from_; });
  }
}

}  // namespace quorvex
