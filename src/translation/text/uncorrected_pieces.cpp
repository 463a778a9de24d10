#include "translation/text/uncorrected_pieces.h"

#include <algorithm>
#include <functional>
#include <iterator>
#include <ranges>
#include <utility>

#include "core/text/chars.h"
#include "core/time/clock.h"
#include "document/editing/typing_gap.h"
#include "document/model/paragraph_label.h"
#include "document/sharing/letters.h"
#include "realtime/air_lines.h"

namespace quorvex {

namespace {

/// The place of a text for a while in which nothing changes.
struct Place {
  explicit Place(const UnfinishedText::Text& text)
      : Place({text.first, text.FindLast()}, text.IsParagraph()) {}
  explicit Place(const Stretch& words, bool is_paragraph = false)
      : paragraph(words.start.GetParagraph()),
        first(words.start.index()),
        last(words.end.index()),
        is_paragraph(is_paragraph) {}

  bool Holds(const LivePiece& piece) const {
    if (piece.paragraph != &paragraph) return false;
    const bool is_between = piece.index >= first && piece.index <= last;
    return is_paragraph || (piece.kind == LivePiece::kCharacter && is_between && !IsSaid(piece));
  }
  /// An ending that was said goes to the word that they have.
  bool IsSaid(const LivePiece& piece) const {
    return is_sent && IsStrokeText(paragraph.GetRunAttributesAt(piece.index).type);
  }

  CParagraph& paragraph;
  int first, last;
  bool is_paragraph;
  bool is_sent = false;  ///< what stood there before somebody has changed it
};

/// Whether it has a word in front of it, or codes between the two.
bool EndsWord(const LivePiece& mark) {
  const CodedText& text = mark.paragraph->text();
  const int last = text.PreviousText(mark.index);
  return last != -1 && IsWordChar(text.At(last));
}

/// Lets the mark come with the word in front of it, if that waits.
void LeaveMarkToWord(const LivePiece& mark, int word, std::vector<UnfinishedText::Text>& texts) {
  for (UnfinishedText::Text& text : texts) {
    const bool is_its_word = Place(text).Holds({LivePiece::kCharacter, mark.paragraph, word});
    if (is_its_word) text.last.SetCharIndex(mark.index);
  }
}

/// What they get in front of a character without a break; -1 when that is nothing.
int FindShownBefore(const CParagraph& paragraph, int index) {
  const int before = paragraph.text().PreviousText(index);
  return before != -1 && paragraph.air().At(before) == AirMark::kOffAir ? -1 : before;
}

/// Whether it's a word's first letter, with a blank or nothing in front of it.
bool BeginsWord(const LivePiece& piece) {
  if (!IsWordChar(piece.character)) return false;
  const int before = FindShownBefore(*piece.paragraph, piece.index);
  return before == -1 || IsSpaceOrLockspace(piece.paragraph->GetCharAt(before));
}

/// Whether the next words belong to a translation whose first ones have gone out.
bool GoesOnWithOutline(std::span<const LivePiece> live) {
  const auto word = std::ranges::find_if(live, &LivePiece::IsLetter);
  if (word == live.end() || word->paragraph != live.front().paragraph) return false;
  const CParagraph& paragraph = *word->paragraph;
  const int last = paragraph.text().PreviousText(live.front().index);
  return last != -1 &&
         paragraph.GetRunAttributesAt(last).type ==
             paragraph.GetRunAttributesAt(word->index).type &&
         paragraph.GetStrokeNumberAt(last) == paragraph.GetStrokeNumberAt(word->index);
}

/// Headings, parentheticals and the like that somebody is typing, and those right above and below
/// them. They go out together: the by-line of a heading belongs below it.
std::vector<const CParagraph*> FindUnfinishedAsides(
    const std::vector<UnfinishedText::Text>& texts) {
  std::vector<const CParagraph*> unfinished, finished;
  for (const UnfinishedText::Text& text : texts) {
    if (text.IsParagraph())
      (text.IsInWork() ? unfinished : finished).push_back(text.first.paragraph());
  }
  for (std::size_t i = 0; i < unfinished.size(); ++i) {
    const CParagraph& at = *unfinished[i];
    for (const CParagraph* const beside : {at.Previous(), at.Next()}) {
      if (std::erase(finished, beside) > 0) unfinished.push_back(beside);
    }
  }
  return unfinished;
}

/// `line`: the paragraph that receivers have on their last line. Behind another one words begin a
/// line of their own, under the label of whoever they belong to.
LivePieces ReadPieces(const CEngDoc& document, const Place& place, const CParagraph* line) {
  LivePieces pieces = ReadPiecesOnAir(document, place.paragraph);
  std::erase_if(pieces, [&place](const LivePiece& piece) { return !place.Holds(piece); });
  if (place.is_paragraph || pieces.empty()) return pieces;
  LivePieces before{{LivePiece::kCharacter, &place.paragraph, place.first, u' '}};
  if (&place.paragraph != line) {
    const CParagraph* const speech = FindSpeech(document, place.paragraph);
    before = ReadBeginning(document, place.paragraph, 0,
                           MakeHead(document, speech ? *speech : place.paragraph));
  }
  pieces.insert(pieces.begin(), before.begin(), before.end());
  return pieces;
}

}  // namespace

void UncorrectedPieces::LeaveCorrections(const CDocHandle& sent) {
  for (UnfinishedText::Text& text : document_.Get<UnfinishedText>().texts) {
    const bool is_off_air = text.mark == AirMark::kOffAir;
    // What stands before it may be taken back.
    if (text.may_be_sent && text.first.IsAtOrBefore(sent) && !is_off_air) continue;
    // Whoever corrects words while others speak is too late to stand behind these.
    const bool is_late = !text.user.empty() && HasShownBehind(text.first);
    const bool is_correction = is_off_air || is_late;
    if (!is_correction || !(IsLeft(text.first) || KeepDeletedWordAt(text.first))) continue;
    text.may_be_sent = true;
    CDocHandle end(text.FindLast());
    end.SetCharIndex(end.index() + 1);
    for (const LetterId id : document_.Get<Letters>().Get({text.first, end})) left_.Add(id);
  }
}

/// Whether the letter was typed in place of a word that they keep.
bool UncorrectedPieces::IsLeft(const CDocHandle& letter) const {
  const CDocHandle end(document_, letter.GetParagraph(), letter.index() + 1);
  const LetterIds ids = document_.Get<Letters>().Get({letter, end});
  return !ids.empty() && left_.Holds(ids.front());  // it may be gone
}

/// Whether they show a word that stands behind this place.
bool UncorrectedPieces::HasShownBehind(const CDocHandle& place) const {
  return std::ranges::any_of(pieces_, [&place](const Piece& piece) {
    return piece.place && piece.place->paragraph() && IsWordChar(piece.sent.character) &&
           piece.sent.kind == LivePiece::kCharacter && place.IsBefore(*piece.place);
  });
}

/// Whether they show a word that somebody has deleted between the last one before this place and
/// the next one.
bool UncorrectedPieces::KeepDeletedWordAt(const CDocHandle& place) const {
  Letters& letters = document_.Get<Letters>();
  LetterIds ids;
  for (const Piece& piece : pieces_) {
    if (piece.sent.letter != 0 && IsWordChar(piece.sent.character))
      ids.push_back(piece.sent.letter);
  }
  const std::vector<Letters::Place> places = letters.Find(ids);
  bool is_deleted = false;
  for (std::size_t i = places.size(); i-- > 0;) {
    const auto& [paragraph, index] = places[i];
    if (!paragraph) {
      is_deleted |= letters.WasTakenAway(ids[i]);
    } else if (CDocHandle(document_, *paragraph, index).IsBefore(place)) {
      break;
    } else {
      is_deleted = false;
    }
  }
  return is_deleted;
}

LivePieces UncorrectedPieces::PassOver(std::span<const LivePiece> live, const CDocHandle& sent) {
  std::vector<UnfinishedText::Text>& texts = document_.Get<UnfinishedText>().texts;
  std::erase_if(texts, std::mem_fn(&UnfinishedText::Text::IsGone));
  LeaveCorrections(sent);
  const auto unfinished = FindUnfinishedAsides(texts);
  std::vector<Place> waiting;
  std::erase_if(texts, [&](const UnfinishedText::Text& text) {
    Place place(text);
    const bool is_sent = text.first.IsAtOrBefore(sent);
    if (text.may_be_sent && (is_sent || IsLeft(text.first))) {
      place.is_sent = true;
      const bool is_in_work = text.IsInWork();
      if (is_in_work || !is_sent) waiting.push_back(place);
      return !is_in_work;
    }
    // Nor does the end of a text go out whose beginning was passed over.
    const bool others_speak = !live.empty() && live.back().paragraph != &place.paragraph;
    const bool waits = text.first.IsAtOrBefore(sent) || text.IsInWork(others_speak) ||
                       std::ranges::find(unfinished, text.first.paragraph()) != unfinished.end();
    if (waits) waiting.push_back(place);
    return !waits &&
           std::ranges::any_of(live, [&](const LivePiece& piece) { return place.Holds(piece); });
  });
  for (UnfinishedText::Text& text : texts) {
    const Place place(text);
    const bool waits =
        !text.first.IsAtOrBefore(sent) &&
        std::ranges::any_of(live, [&](const LivePiece& piece) { return place.Holds(piece); });
    text.may_be_sent &= !waits;
  }
  const auto waits = [&waiting](const LivePiece& piece) {
    return std::ranges::any_of(waiting, [&](const Place& place) { return place.Holds(piece); });
  };
  LivePieces finished;
  bool has_gap = false;
  const bool lacks_mark = std::exchange(lacks_mark_, false);
  for (const LivePiece& piece : live) {
    if (lacks_mark && &piece == &live.front() && IsMarkOfWord(piece.character)) continue;
    // Lines break behind a blank: where that waits, it's the text that goes on in the next line.
    const bool breaks_text =
        has_gap && piece.BeginsLaterLine() && (finished.empty() || !finished.back().IsBlank());
    if (breaks_text || waits(piece)) {
      has_gap = true;
    } else if (!has_gap || !piece.IsBlank() || finished.empty() || finished.back().IsLetter()) {
      // One of the blanks beside the text is enough.
      const bool ends_text =
          piece.kind == LivePiece::kParagraphBreak || IsMarkOfWord(piece.character);
      while (has_gap && ends_text && !finished.empty() && finished.back().IsBlank())
        finished.pop_back();
      // The mark of a sentence whose only word waits would stand alone, and one behind a word that
      // somebody has changed may be there already.
      const LivePiece* const before = finished.empty() ? GetLast() : &finished.back();
      const int word = piece.paragraph->text().PreviousText(piece.index);
      const bool ends_other_word = before && !IsWordChar(before->character) &&
                                   (IsWordChar(piece.paragraph->GetCharAt(piece.index - 1)) ||
                                    waits({LivePiece::kCharacter, piece.paragraph, word}) ||
                                    (IsClosingPunctuation(before->character) && EndsWord(piece)));
      if (IsMarkOfWord(piece.character) && ends_other_word) {
        LeaveMarkToWord(piece, word, texts);
        continue;
      }
      finished.push_back(piece);
      has_gap &= piece.IsBlank();
    }
  }
  while (has_gap && !finished.empty() && finished.back().IsBlank()) finished.pop_back();
  return finished;
}

void UncorrectedPieces::AddWordStart(LivePieces& live) const {
  const auto letter = std::ranges::find_if(live, &LivePiece::IsLetter);
  if (letter == live.end() || !IsWordChar(letter->character)) return;
  CParagraph& paragraph = *letter->paragraph;
  const int last = FindShownBefore(paragraph, letter->index);
  const bool is_typed_before = std::ranges::any_of(
      document_.Get<UnfinishedText>().texts, [&](const UnfinishedText::Text& text) {
        return !text.mends_word && text.first.paragraph() == &paragraph &&
               text.first.index() <= last && text.FindLast().index() >= letter->index &&
               text.IsInWork();
      });
  if (is_typed_before) {  // somebody puts another word there, whose blank is still to come
    if (!EndInBlank()) live.insert(letter, {LivePiece::kCharacter, &paragraph, last, u' '});
    return;
  }
  int start = letter->index;
  for (int at = last; at != -1 && IsWordChar(paragraph.GetCharAt(at));
       at = FindShownBefore(paragraph, at)) {
    start = at;
  }
  if (start < letter->index && IsLeft({document_, paragraph, start})) {
    // The rest of the word is for whoever has its beginning.
    const auto end = std::find_if_not(
        letter, live.end(), [](const LivePiece& piece) { return IsWordChar(piece.character); });
    live.erase(letter, end);
    return;
  }
  const bool is_known = start == letter->index || (!HasEarlierText(paragraph, last, last + 1) &&
                                                   MayEndInWord(paragraph, start, letter->index));
  if (is_known) return;
  const Stretch lacking{{document_, paragraph, start}, {document_, paragraph, last}};
  const LivePieces pieces = ReadPieces(document_, Place(lacking), &paragraph);
  live.insert(letter, pieces.begin(), pieces.end());
}

bool UncorrectedPieces::HasUnfinished(const CParagraph& paragraph) const {
  return std::ranges::any_of(
      document_.Get<UnfinishedText>().texts,
      [&](const UnfinishedText::Text& text) { return text.first.paragraph() == &paragraph; });
}

LivePieces UncorrectedPieces::AddFinished(std::span<const LivePiece> live, const CDocHandle& sent) {
  LivePieces finished = PassOver(live, sent);
  AddWordStart(finished);
  LivePieces arranged;
  const bool goes_on = !live.empty() && live.front().kind != LivePiece::kParagraphBreak;
  const CParagraph* line = goes_on ? live.front().paragraph : sent.paragraph();
  const auto is_waiting = [&sent](const auto& text) {
    return text.first.IsAtOrBefore(sent) && !text.may_be_sent;
  };
  if (goes_on) {
    const bool begins_word = live.front().IsBlank() && !GoesOnWithOutline(live);
    const int before = line->text().PreviousText(live.front().index);
    Take(
        [&](const auto& text) {
          return is_waiting(text) && !text.IsInWork() && text.first.paragraph() == line &&
                 !text.IsParagraph() && (begins_word || text.FindLast().index() == before);
        },
        line, arranged);
  }
  const auto next = std::ranges::find(finished, LivePiece::kParagraphBreak, &LivePiece::kind);
  std::move(finished.begin(), next, std::back_inserter(arranged));
  if (next != finished.end()) {
    const auto unfinished = FindUnfinishedAsides(document_.Get<UnfinishedText>().texts);
    // Who goes on without a label would seem to be the speaker of these words.
    const bool has_label =
        !GetLabelText(document_, FindLabelOnAir(document_, *next->paragraph)).empty();
    const auto may_precede = [&](const auto& text) {
      CParagraph& paragraph = text.first.GetParagraph();
      return has_label || &paragraph == line || text.IsParagraph() ||
             !FindSpeech(document_, paragraph);
    };
    Take(
        [&](const auto& text) {
          return is_waiting(text) && !text.IsInWork(true) && may_precede(text) &&
                 std::ranges::find(unfinished, text.first.paragraph()) == unfinished.end();
        },
        line, arranged);
  }
  std::move(next, finished.end(), std::back_inserter(arranged));
  // Where a paragraph's first word waits, the next one follows the head.
  bool follows_head = GetLast() && GetLast()->kind == LivePiece::kHead;
  std::erase_if(arranged, [&](const LivePiece& piece) {
    const bool is_gap = follows_head && piece.IsBlank() && HasUnfinished(*piece.paragraph);
    if (!is_gap) follows_head = piece.kind == LivePiece::kHead;
    return is_gap;
  });
  // They keep a word that somebody has deleted in front of the next one, but may lack its blank.
  const bool follows_text =
      GetLast() && GetLast()->IsLetter() && !IsSpaceOrLockspace(GetLast()->character);
  const bool is_named = NameOtherSpeaker(arranged);
  if (!is_named && follows_text && !arranged.empty() && BeginsWord(arranged.front())) {
    LivePiece blank = arranged.front();
    blank.character = u' ';
    arranged.insert(arranged.begin(), std::move(blank));
  }
  // Its paragraph may have been begun before what somebody has deleted there.
  if (follows_text && !arranged.empty() && arranged.front().kind == LivePiece::kHead) {
    const LivePiece& head = arranged.front();
    const LivePieces beginning = ReadBeginning(document_, *head.paragraph, head.index, head.text);
    arranged.insert(arranged.begin(), beginning.front());
  }
  AddNamed(arranged);
  return arranged;
}

/// The label may have gone with what somebody has deleted above it, or a global has put it above
/// words that they have already. Returns whether the next word begins a line under it.
bool UncorrectedPieces::NameOtherSpeaker(LivePieces& pieces) const {
  const auto end = std::ranges::find(pieces, LivePiece::kParagraphBreak, &LivePiece::kind);
  const auto word = std::find_if(pieces.begin(), end, [&](const LivePiece& piece) {
    if (!piece.IsLetter()) return false;
    return &piece == &pieces.front() ? BeginsWord(piece) : std::prev(&piece)->IsBetweenWords();
  });
  const auto head = std::ranges::find(pieces_.rbegin(), pieces_.rend(), LivePiece::kHead,
                                      [](const Piece& piece) { return piece.sent.kind; });
  if (word == end || head == pieces_.rend() || head->sent.paragraph == word->paragraph)
    return false;
  // A caption that was full may have parted his words since.
  if (head->sent.paragraph == FindSpeech(document_, *word->paragraph)) return false;
  const std::u16string name = MakeHead(document_, FindLabelOnAir(document_, *word->paragraph));
  if (name == head->sent.text) return false;
  const LivePieces beginning = ReadBeginning(document_, *word->paragraph, word->index, name);
  auto first = word;
  while (first != pieces.begin() && std::prev(first)->IsBetweenWords()) --first;
  pieces.insert(pieces.erase(first, word), beginning.begin(), beginning.end());
  return true;
}

LivePieces UncorrectedPieces::AddWaiting(const CDocHandle& sent, bool is_over) {
  LeaveCorrections(sent);
  std::erase_if(document_.Get<UnfinishedText>().texts, [is_over](const UnfinishedText::Text& text) {
    return text.IsGone() || (is_over && text.may_be_sent);
  });
  LivePieces pieces;
  const auto is_due = [&](const UnfinishedText::Text& text) {
    return text.first.IsAtOrBefore(sent) &&
           (is_over || (!text.may_be_sent && !text.IsInWork(true)));
  };
  Take(is_due, sent.paragraph(), pieces);
  AddNamed(pieces);
  return pieces;
}

LivePieces UncorrectedPieces::AddAgain(const Stretch& words, const CDocHandle& sent) {
  LivePieces pieces, again = ReadPieces(document_, Place(words), sent.paragraph());
  const auto word = std::ranges::find_if(again, &LivePiece::IsLetter);
  if (const std::size_t shown = CountAtEnd({word, again.end()}); shown > 0) {
    pieces.assign(word + static_cast<std::ptrdiff_t>(shown), again.end());
  } else if (!again.empty()) {
    AddLate(std::move(again), {words.start, words.end}, pieces);
  }
  AddNamed(pieces);
  return pieces;
}

void UncorrectedPieces::AddNamed(LivePieces& pieces) {
  const LetterIds letters = GetLetters(document_, pieces);
  for (std::size_t i = 0; i < pieces.size(); ++i) pieces[i].letter = letters[i];
  Add(pieces);
}

void UncorrectedPieces::FindReturned() {
  Letters& letters = document_.Get<Letters>();
  LetterIds ids;
  std::vector<std::size_t> returned;
  for (std::size_t i = 0; i < pieces_.size(); ++i) {
    const LetterId id = pieces_[i].sent.letter;
    if (!pieces_[i].place || id == 0 || !letters.WasTakenAway(id)) continue;
    ids.push_back(id);
    returned.push_back(i);
  }
  if (ids.empty()) return;
  const std::vector<Letters::Place> places = letters.Find(ids);
  const CDocHandle* before = nullptr;
  std::size_t next = 0;
  for (std::size_t i = 0; i < pieces_.size(); ++i) {
    Piece& piece = pieces_[i];
    if (!piece.place || piece.sent.kind != LivePiece::kCharacter) continue;
    if (next < returned.size() && returned[next] == i) {
      const auto& [paragraph, index] = places[next++];
      if (!paragraph) continue;
      const CDocHandle now(document_, *paragraph, index);
      if (before && now.IsBefore(*before)) continue;  // somebody has put it above
      *piece.place = now;
      // The break in front of its paragraph.
      for (std::size_t at = i; at-- > 0 && pieces_[at].sent.kind != LivePiece::kCharacter;) {
        if (pieces_[at].sent.kind != LivePiece::kParagraphBreak) continue;
        if (pieces_[at].place) pieces_[at].place->MoveTo(*paragraph, -1);
      }
    }
    before = piece.place.get();
  }
}

void UncorrectedPieces::AddLate(LivePieces late, const UnfinishedText::Text& text,
                                LivePieces& pieces) const {
  // They may still have the blank before a word that was taken back, and need none behind a label.
  const LivePiece* const before = pieces.empty() ? GetLast() : &pieces.back();
  const bool has_gap = before && (before->IsBlank() || before->kind == LivePiece::kHead);
  if (has_gap && late.front().IsBlank()) late.erase(late.begin());
  const auto owner = std::make_shared<const UnfinishedText::Text>(text);
  for (LivePiece& piece : late) piece.late = owner;
  std::ranges::move(late, std::back_inserter(pieces));
}

void UncorrectedPieces::Take(const IsDue& is_due, const CParagraph* line, LivePieces& pieces) {
  std::vector<UnfinishedText::Text>& texts = document_.Get<UnfinishedText>().texts;
  for (std::size_t i = 0; i < texts.size();) {
    if (!is_due(texts[i])) {
      ++i;
      continue;
    }
    const UnfinishedText::Text text = texts[i];
    texts.erase(texts.begin() + static_cast<std::ptrdiff_t>(i));
    if (text.IsParagraph()) {  // whoever has typed in it
      std::erase_if(texts, [&text](const UnfinishedText::Text& other) {
        return other.first.paragraph() == text.first.paragraph();
      });
      i = 0;
    }
    LivePieces late = ReadPieces(document_, Place(text), line);
    if (late.empty()) continue;
    line = text.first.paragraph();
    AddLate(std::move(late), text, pieces);
  }
}

std::size_t UncorrectedPieces::FindFirstToGo(const ShownPieces& shown, std::size_t kept) const {
  std::size_t first = pieces_.size();
  for (std::size_t i = kept; i < shown.size(); ++i) {
    if (shown[i].IsLetter()) first = std::min(first, shown[i].sent_before.value_or(0));
  }
  Letters& letters = document_.Get<Letters>();
  while (first > 0 && !letters.WasTakenAway(pieces_[first - 1].sent.letter)) --first;
  return first;
}

LivePieces UncorrectedPieces::TakeBehind(const ShownPieces& shown, std::size_t kept) {
  ShownPieces later(shown);
  const std::size_t first = FindFirstToGo(shown, kept);
  for (ShownPiece& piece : later | std::views::drop(kept)) {
    if (first > 0) piece.sent_before = std::max(piece.sent_before.value_or(0), first);
  }
  const bool takes_mark = kept < shown.size() && IsMarkOfWord(shown[kept].character);
  LivePieces taken = SentPieces::TakeBehind(later, kept);
  lacks_mark_ = takes_mark && !taken.empty() && taken.front().kind == LivePiece::kParagraphBreak;
  UnfinishedText& unfinished = document_.Get<UnfinishedText>();
  LetterIds late;
  for (const LivePiece& piece : taken) late.push_back(piece.late ? piece.letter : 0);
  const bool is_any = std::ranges::any_of(late, [](LetterId id) { return id != 0; });
  const std::vector<Letters::Place> places =
      is_any ? document_.Get<Letters>().Find(late) : std::vector<Letters::Place>(late.size());
  std::ptrdiff_t place = 0;
  for (std::size_t i = 0; i < taken.size(); ++i) {
    if (!places[i].paragraph) {
      taken[i].late.reset();  // somebody has deleted it
    } else if (!unfinished.FindBegunAt(taken[i].late->first)) {
      unfinished.texts.insert(unfinished.texts.begin() + place++, *taken[i].late);
    }
  }
  return taken;
}

std::vector<WaitingText> ReadWaitingText(const CDocHandle& sent) {
  std::vector<WaitingText> waiting;
  for (const UnfinishedText::Text& text : sent.GetDocument().Get<UnfinishedText>().texts) {
    const bool waits = !text.IsGone() && !text.may_be_sent && text.mark != AirMark::kOffAir;
    if (!waits || !text.first.IsAtOrBefore(sent)) continue;
    const CParagraph& paragraph = text.first.GetParagraph();
    const auto count_to = [&paragraph](int index) {
      return static_cast<int>(paragraph.GetPlainText(0, index).size());
    };
    const HeldParagraph::Word place{0, count_to(text.first.index()),
                                    count_to(text.FindLast().index()) + 1};
    const int time = TimeBytesToMs(paragraph.GetTimeStamp().time);
    waiting.push_back({paragraph.GetId(), {time, paragraph.GetPlainText(), {place}}});
  }
  return waiting;
}

void RecallWaitingText(CEngDoc& document, const std::vector<WaitingText>& waiting) {
  std::vector<UnfinishedText::Text>& texts = document.Get<UnfinishedText>().texts;
  texts.clear();
  if (waiting.empty()) return;
  CDocHandle end(document);
  end.MoveToDocumentEnd();
  const AirMarksAside aside(document);
  for (const auto& [paragraph, place] : waiting) {
    std::optional<CDocHandle> first =
        MarkHeldWords(document, {.paragraphs = {{paragraph, place}}}, end);
    if (!first) continue;
    document.AddCorrection(first->GetParagraph());  // viewers may lack it as well
    do {
      first->SetIndex(first->GetParagraph().text().NextText(first->index()));
    } while (first->GetChar() == u' ');
    const CParagraph& found = first->GetParagraph();
    CDocHandle last(*first);
    for (int i = first->index(); found.air().At(i) == AirMark::kOnAir; i = found.text().NextText(i))
      last.SetCharIndex(i);
    const bool mends_word = !IsTypedText(first->GetTextType());
    texts.push_back({*first, last, {}, {}, true, mends_word});
    texts.back().last = texts.back().FindLast();
  }
}

}  // namespace quorvex
