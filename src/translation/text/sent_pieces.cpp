#include "translation/text/sent_pieces.h"

#include <algorithm>
#include <functional>
#include <iterator>
#include <map>
#include <utility>

#include "core/text/chars.h"
#include "realtime/air_lines.h"
#include "translation/text/new_reading.h"

namespace quorvex {

namespace {

bool HasPlace(const LivePiece& piece) {
  return !piece.late && (piece.IsLetter() || piece.kind == LivePiece::kParagraphBreak);
}

/// The place of a paragraph stays in front of it, whatever is written at its start.
int GetPlace(const LivePiece& piece) {
  return piece.kind == LivePiece::kParagraphBreak ? -1 : piece.index;
}

bool IsMark(const LivePiece& piece) { return piece.IsLetter() && !IsWordChar(piece.character); }

bool IsFound(const ShownPiece& piece) { return piece.sent_before.has_value(); }

}  // namespace

bool IsStillThere(const CParagraph* paragraph, const CDocHandle& writing) {
  const CParagraph* at = writing.paragraph();
  while (at && at != paragraph) at = at->Previous();
  return at != nullptr;
}

std::size_t KeepWholeWords(const ShownPieces& shown, std::size_t kept) {
  if (kept >= shown.size()) return kept;
  for (std::size_t first = kept + 1; first-- > 0;) {
    if (IsFound(shown[first])) return first;
  }
  return kept;  // it was sent before anything that is known
}

void SentPieces::Add(std::span<const LivePiece> pieces) {
  constexpr std::size_t kMostPieces = 2000;
  Insert(pieces_.size(), pieces);
  if (pieces_.size() > 2 * kMostPieces) pieces_.erase(pieces_.begin(), pieces_.end() - kMostPieces);
}

bool SentPieces::MayEndInWord(const CParagraph& paragraph, int first, int end) const {
  // Strokes may have written it anew, which moves its place.
  auto piece = pieces_.rbegin();
  int left = end;
  while (left > first && piece != pieces_.rend()) {
    const int before = paragraph.text().PreviousText(left);
    if (ToLowerChar(piece->sent.character) != ToLowerChar(paragraph.GetCharAt(before))) break;
    left = before;
    ++piece;
  }
  if (left <= first) return true;
  const auto last = std::ranges::find_if(pieces_.rbegin(), pieces_.rend(), [](const Piece& piece) {
    return piece.place || piece.sent.late || !piece.sent.IsLetter();
  });
  if (last == pieces_.rend()) return true;
  if (last->sent.late) return false;
  // The place of a word that is gone is behind the one before it.
  return !last->place || last->place->paragraph() != &paragraph || last->place->index() < end;
}

std::size_t SentPieces::CountAtEnd(std::span<const LivePiece> word) const {
  if (word.empty() || DoAllStay()) return 0;
  const CDocHandle start(writing_.GetDocument(), *word.front().paragraph, GetPlace(word.front()));
  const auto first = std::ranges::find_if(
      pieces_.rbegin(), pieces_.rend(),
      [&start](const Piece& piece) { return piece.place && *piece.place == start; });
  if (first == pieces_.rend()) return 0;
  const std::span shown(std::prev(first.base()), pieces_.end());
  const bool goes_on =
      shown.size() <= word.size() &&
      std::equal(shown.begin(), shown.end(), word.begin(),
                 [](const Piece& old, const LivePiece& letter) { return letter.MayBe(old.sent); });
  return goes_on ? shown.size() : 0;
}

void SentPieces::Insert(std::size_t at, std::span<const LivePiece> pieces) {
  std::vector<Piece> added;
  bool is_in_word = false;
  for (const LivePiece& piece : pieces) {
    Piece& sent = added.emplace_back(piece);
    // Late text has no place, so the mark behind it needs one of its own.
    const bool was_in_word = std::exchange(is_in_word, piece.IsLetter() && !piece.late);
    if (!HasPlace(piece) || (is_in_word && was_in_word)) continue;
    sent.place =
        std::make_unique<CDocHandle>(writing_.GetDocument(), *piece.paragraph, GetPlace(piece));
  }
  pieces_.insert(pieces_.begin() + static_cast<std::ptrdiff_t>(at),
                 std::make_move_iterator(added.begin()), std::make_move_iterator(added.end()));
}

ShownPieces SentPieces::Find(const LiveLine& from, const LivePieces& pieces,
                             ShownPieces behind) const {
  // The place of a word that somebody has deleted is that of the next one, so the last one counts.
  std::map<std::pair<const CParagraph*, int>, std::size_t> places;
  for (std::size_t i = pieces_.size(); i-- > 0;) {
    const CDocHandle* const place = pieces_[i].place.get();
    if (!place) continue;
    if (from.IsBehind(place->GetParagraph(), std::max(place->index(), 0))) break;
    places.emplace(std::pair(place->paragraph(), place->index()), i);
  }
  ShownPieces shown;
  std::optional<std::size_t> next;
  for (const LivePiece& piece : pieces) {
    const auto own =
        HasPlace(piece) ? places.find({piece.paragraph, GetPlace(piece)}) : places.end();
    const std::optional before = own != places.end() ? std::optional(own->second) : next;
    const bool is_in_word = own == places.end() && piece.IsLetter();
    const bool goes_whole =
        is_in_word && before && *before < pieces_.size() && pieces_[*before].stays;
    shown.push_back({piece, goes_whole ? std::nullopt : before});
    const bool is_there = before && *before < pieces_.size() && piece.MayBe(pieces_[*before].sent);
    next = is_there ? std::optional(*before + 1) : std::nullopt;
    if (own == places.end() || own->second == 0) continue;
    // Lines may have been broken otherwise.
    std::size_t gap = shown.size() - 1, sent_gap = own->second;
    while (gap > 0 && shown[gap - 1].IsBetweenWords()) --gap;
    while (sent_gap > 0 && pieces_[sent_gap - 1].sent.IsBetweenWords()) --sent_gap;
    if (gap < shown.size() - 1) shown[gap].sent_before = sent_gap;
  }
  if (!behind.empty() && !behind.front().sent_before) behind.front().sent_before = next;
  std::ranges::move(behind, std::back_inserter(shown));
  // A global may have put a label above words that were sent before it.
  for (std::size_t i = shown.size(); i-- > 1;) {
    const auto word = shown[i].sent_before;
    auto& label = shown[i - 1];
    if (label.kind != LivePiece::kCharacter && word)
      label.sent_before = std::min(label.sent_before, word);
  }
  // A mark stands behind all that was sent of its word, whatever word that was.
  for (std::size_t i = shown.size(); i-- > 0;) {
    if (IsFound(shown[i]) || !IsMark(shown[i])) continue;
    std::size_t word = i;
    while (word > 0 && !IsFound(shown[word]) && shown[word].kind == LivePiece::kCharacter) --word;
    if (!IsFound(shown[word]) || !shown[word].IsLetter()) continue;  // it was sent before
    std::optional end(pieces_.size());
    if (i + 1 < shown.size()) end = shown[i + 1].sent_before;
    while (end && *end > 0 && IsMark(pieces_[*end - 1].sent)) --*end;
    shown[i].sent_before = end;
  }
  return shown;
}

LivePieces SentPieces::TakeBehind(const ShownPieces& shown, std::size_t kept) {
  if (kept >= shown.size()) return {};
  // It may have been sent before anything that is known here. What waited at a crash goes on in the
  // line that an earlier session has begun, which stays.
  const auto is_of_earlier_line = [this](const ShownPiece& piece) {
    const bool begins_paragraph =
        piece.kind == LivePiece::kParagraphBreak || piece.kind == LivePiece::kHead;
    return begins_paragraph && !IsFound(piece) && IsStillThere(piece.paragraph, writing_) &&
           HasEarlierText(*piece.paragraph, 0, piece.index);
  };
  const auto unknown = std::find_if_not(shown.begin() + static_cast<std::ptrdiff_t>(kept),
                                        shown.end(), is_of_earlier_line);
  const auto first = std::find_if(unknown, shown.end(), IsFound);
  LivePieces taken(unknown, first);
  if (first == shown.end()) {
    Clear();
    return taken;
  }
  const auto cut = pieces_.begin() + static_cast<std::ptrdiff_t>(*first->sent_before);
  std::transform(std::find_if_not(cut, pieces_.end(), std::mem_fn(&Piece::stays)), pieces_.end(),
                 std::back_inserter(taken), [](Piece& piece) { return std::move(piece.sent); });
  pieces_.erase(cut, pieces_.end());
  return taken;
}

void SentPieces::LetStay() {
  for (Piece& piece : pieces_) piece.stays = true;
}

void SentPieces::PassOn(const NewReading& reading) {
  if (!reading.HasTranslations()) return;  // they keep a word that somebody has deleted
  std::optional<int> last;
  bool is_in_word = false;
  for (Piece& piece : pieces_) {
    if (piece.place) is_in_word = reading.Holds(*piece.place);
    if (is_in_word) piece.sent.letter = 0;  // it stands for others now
    if (!piece.place || !reading.Holds(*piece.place)) continue;
    const std::optional<int> now = reading.FindStart(piece.place->index());
    if (!now || now == last) {
      piece.place.reset();
    } else {
      piece.place->SetIndex(*now);
      last = now;
    }
  }
}

void SentPieces::OnResent(CParagraph& paragraph) {
  if (!HasAllParagraphs()) return Clear();
  const auto is_old = [&](const Piece& piece) { return piece.sent.paragraph == &paragraph; };
  // A global may have begun it in the midst of what they had.
  const auto first = std::ranges::find_if(pieces_, [&](const Piece& piece) {
    return is_old(piece) || paragraph.IsBefore(*piece.sent.paragraph);
  });
  if (first == pieces_.end() || (first == pieces_.begin() && !is_old(*first))) return;
  if (paragraph.GetTextLength() > kTooLong) return Clear();
  const auto at = static_cast<std::size_t>(first - pieces_.begin());
  std::erase_if(pieces_, is_old);
  Insert(at, ReadLivePieces(writing_.GetDocument(), {&paragraph, 0}, paragraph));
}

/// Whether the paragraphs that receivers show are all still there: joining removes one.
bool SentPieces::HasAllParagraphs() const {
  std::size_t rest = pieces_.size();
  for (const CParagraph* at = writing_.paragraph(); at && rest > 0; at = at->Previous()) {
    while (rest > 0 && pieces_[rest - 1].sent.paragraph == at) --rest;
  }
  return rest == 0;
}

}  // namespace quorvex
