#include "translation/text/moved_words.h"

#include <algorithm>
#include <iterator>
#include <ranges>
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
constexpr std::ptrdiff_t kMostGone = 5000;

/// Adds those of the letters that aren't among the others.
void AddOthers(const LetterIds& letters, const LetterIds& others, LetterIds& to) {
  const std::unordered_set<LetterId> known(others.begin(), others.end());
  std::ranges::copy_if(letters, std::back_inserter(to),
                       [&known](LetterId id) { return id != 0 && !known.contains(id); });
}

void MarkAsEarlier(CParagraph& paragraph, int index) {
  AirMarks earlier;
  earlier.ReplaceLive({}, 0, 0, u"x",
                      AirMark::kOnAirBefore.After(paragraph.air().At(index).switchings));
  paragraph.TakeAirMarks(earlier, 0, 1, index);
}

/// The marks behind a word go with it: nothing else brings them.
CDocHandle TakeInMarks(CDocHandle last, const CDocHandle& sent) {
  const CParagraph& paragraph = last.GetParagraph();
  for (int i = paragraph.text().NextText(last.index());
       i < paragraph.GetTextLength() && IsClosingPunctuation(paragraph.GetCharAt(i));
       i = paragraph.text().NextText(i)) {
    CDocHandle mark(last);
    mark.SetCharIndex(i);
    if (!mark.IsAtOrBefore(sent)) break;
    last = mark;
  }
  return last;
}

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

LetterIds MovedWords::ReadLetters(const UnfinishedText::Text& text) const {
  CDocHandle end(text.FindLast());
  end.SetCharIndex(end.index() + 1);
  return document_.Get<Letters>().Get({text.first, end});
}

LetterIds MovedWords::ReadLate(const CDocHandle& sent) const {
  LetterIds late;
  for (const UnfinishedText::Text& text : document_.Get<UnfinishedText>().texts) {
    if (text.IsGone() || text.may_be_sent || !text.first.IsAtOrBefore(sent)) continue;
    std::ranges::copy(ReadLetters(text), std::back_inserter(late));
  }
  return late;
}

/// The place of a late word that somebody has deleted is that of another one.
void MovedWords::LeaveDeletedLate() {
  std::unordered_set<LetterId> lacking(late_.begin(), late_.end());
  lacking.insert(waiting_.begin(), waiting_.end());
  std::erase_if(document_.Get<UnfinishedText>().texts, [&](const UnfinishedText::Text& text) {
    return text.IsGone() || (text.mends_word && !text.may_be_sent &&
                             std::ranges::none_of(ReadLetters(text), [&lacking](LetterId id) {
                               return lacking.contains(id);
                             }));
  });
}

void MovedWords::OnErased(const LivePieces& erased, const LivePieces& now) {
  LetterIds gone;
  for (const LivePiece& piece : erased) {
    if (piece.letter == 0 || piece.late || !IsWordChar(piece.character)) continue;
    if (document_.Get<Letters>().WasTakenAway(piece.letter)) gone.push_back(piece.letter);
  }
  if (!gone.empty()) AddOthers(gone, GetLetters(document_, now), gone_);
}

void MovedWords::Note(const CDocHandle& sent) {
  waiting_.clear();
  AddOthers(ReadWaiting(sent), returned_, waiting_);
  late_ = ReadLate(sent);
  revision_ = document_.revision();
  end_ = {sent.GetParagraphId(), sent.index()};
  is_others_turn_ = true;
}

bool MovedWords::IsNoted(const CDocHandle& sent) const {
  return is_others_turn_ && revision_ == document_.revision() &&
         end_ == std::pair(sent.GetParagraphId(), sent.index());
}

/// Receivers keep what somebody deletes, so they have it when he brings it back. Live text goes on
/// behind that, unless they lack words or a label before it.
void MovedWords::PassReturned(CDocHandle& sent) {
  Letters& letters = document_.Get<Letters>();
  std::unordered_set<LetterId> lacking(gone_.begin(), gone_.end());
  lacking.insert(waiting_.begin(), waiting_.end());
  returned_.clear();
  const CParagraph* const first = sent.paragraph();
  bool lack_any = false;
  for (CParagraph* at = sent.paragraph(); at; at = at->Next()) {
    lack_any |= at != first;
    const int from = at == first ? sent.GetCharIndex() + 1 : 0;
    if (!HoldsLiveText(*at, from, CParagraph::kEverything)) continue;
    const LetterIds ids = letters.Get(*at);
    std::size_t letter = CountLetters(at->GetText().substr(0, from));
    bool is_sent = true;
    bool has_word = at == first;
    LetterIds blanks;  // they go with the word behind them, as does an opening mark
    for (int i = at->text().SkipCodes(from); i < at->GetTextLength(); i = at->text().NextText(i)) {
      const LetterId id = ids[letter++];
      if (at->air().At(i) != AirMark::kOnAir) continue;
      blanks.push_back(id);
      const bool is_in_word = IsWordChar(at->GetCharAt(i));
      if (IsSpaceOrLockspace(at->GetCharAt(i)) || !(has_word |= is_in_word)) continue;
      const LetterIds added = std::exchange(blanks, {});
      // Marks go with the word before them.
      is_sent = (is_sent || is_in_word) && !lacking.contains(id) && letters.WasTakenAway(id);
      lack_any |= !is_sent && is_in_word;
      if (is_sent && !lack_any && is_in_word) {
        sent.SetCharIndex(i);
        document_.AddCorrection(*at);  // viewers may have got the line without it meanwhile
      }
      if (is_sent && lack_any) std::ranges::copy(added, std::back_inserter(returned_));
    }
  }
}

void MovedWords::LeaveReturned(const CDocHandle& limit) {
  if (returned_.empty()) return;
  const std::vector<Letters::Place> places = document_.Get<Letters>().Find(returned_);
  LetterIds waiting;
  for (std::size_t i = 0; i < places.size(); ++i) {
    const auto& [paragraph, index] = places[i];
    if (!paragraph) continue;
    if (CDocHandle(document_, *paragraph, index).IsBefore(limit)) {
      MarkAsEarlier(*paragraph, index);
      document_.AddCorrection(*paragraph);  // viewers lack it there
    } else {
      waiting.push_back(returned_[i]);
    }
  }
  returned_ = std::move(waiting);
}

UnsentText MovedWords::ReadUnsent(const CDocHandle& sent) const {
  std::vector<std::pair<CParagraph*, AirMarks>> marks;
  for (const auto& [paragraph, index] : document_.Get<Letters>().Find(returned_)) {
    if (!paragraph) continue;
    if (marks.empty() || marks.back().first != paragraph) {
      marks.emplace_back(paragraph, paragraph->air());
    }
    MarkAsEarlier(*paragraph, index);
  }
  UnsentText unsent = ReadUnsentText(sent);
  for (auto& [paragraph, before] : std::views::reverse(marks)) {
    paragraph->SetAirMarks(std::move(before));
  }
  return unsent;
}

std::vector<Stretch> MovedWords::TakeAbove(CDocHandle& sent) {
  const LetterIds noted = std::exchange(waiting_, {});
  const bool have_edited = HaveOthersEdited();
  is_others_turn_ = false;
  if (!have_edited || (noted.empty() && gone_.empty())) return {};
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
  if (HaveOthersEdited()) {
    LeaveDeletedLate();
    std::erase_if(late_, [this](LetterId id) {
      return !document_.Get<Letters>().WasTakenAway(id);  // it still stands there
    });
    AddOthers(late_, ReadLate(sent), gone_);
    PassReturned(sent);
  }
  UnfinishedText& unfinished = document_.Get<UnfinishedText>();
  for (const auto& [first, letter] : TakeAbove(sent)) {
    const CDocHandle last = TakeInMarks(letter, sent);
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
