#include "translation/globals/rewriting.h"

#include <algorithm>
#include <limits>
#include <ranges>

#include "core/language/sentence_end.h"
#include "core/text/chars.h"
#include "document/eng_doc.h"
#include "document/job/day_on_air.h"
#include "document/job/marks_of_strokes.h"
#include "document/job/source_entries.h"
#include "document/model/paragraph_label.h"
#include "document/model/stroke_identity.h"
#include "settings/user_set.h"
#include "translation/entries/entry_beginning.h"
#include "translation/entries/entry_command.h"
#include "translation/globals/written_words.h"
#include "translation/session/closing_block.h"
#include "translation/session/live_state.h"
#include "translation/session/session_start.h"
#include "translation/tran_thread.h"

namespace quorvex {

namespace {

ParagraphUnit StrokeAt(const StrokeSpan& strokes, int number) {
  const CParagraph* paragraph = strokes.paragraph;
  number += strokes.first;
  while (number >= paragraph->CountEntries() && paragraph->Next()) {
    number -= paragraph->CountEntries();
    paragraph = paragraph->Next();
  }
  return paragraph->GetStrokeUnit(number);
}

/// How many translations are written along with some strokes.
struct Reach {
  int fewest_before = 6;  ///< more of them up to a paragraph's beginning
  int behind = 8;
  bool as_it_stands = false;  ///< takes their text as it stands where no entry gives it
};

/// What the next session goes on with when none is running.
struct NextSession {
  explicit NextSession(CEngDoc& document) : end(document) { end.MoveToDocumentEnd(); }

  LiveState state;
  CDocHandle end;
  EntryHistory history{end};
};

/// The translations around some strokes, as far as they may touch each other.
class Neighbourhood {
 public:
  Neighbourhood(CEngDoc& document, const DictionarySearch& search, const Rewriting& rewriting,
                Reach reach);

  /// Finds out what the text was written from. False when the output stage can't write it.
  bool Reconstruct(bool takes_words_as_they_stand);
  /// Whether entries have written the text of the strokes.
  bool IsAsWritten() const;
  /// What the strokes were translated to. Nothing when that isn't theirs alone.
  std::vector<WrittenPiece> GetPieces() const;

  /// Writes all with the new pieces. False when the text that follows would have to change, too.
  bool WriteAnew(const std::vector<WrittenPiece>& pieces);
  /// Whether all that the new pieces change lies within reach.
  bool KeepsContext() const { return !new_->HasChangedContext(); }
  /// Whether the words that follow still stand for themselves: numbers may have become one.
  bool KeepsNextWords() const { return FindEnd(new_->Read()) != -1; }
  KeptText ReplaceText();
  /// Gives a session that goes on behind the words the state that follows from the new text.
  std::optional<KeptText::States> TellTranslator();
  /// Lets the session know how the new text is taken back.
  void PassEntriesOn() const;
  /// Keeps all that for the next session when none is running. False when one is.
  bool KeepForNextSession() const;

  Translation FindFirst() const { return TranslationOfStroke(paragraph_, begin_ + target_.first); }
  Translation FindLast() const {
    return TranslationOfStroke(paragraph_, begin_ + target_.last - 1);
  }

 private:
  /// Translations that are only written to see whether they come out alike.
  static constexpr std::size_t kLookahead = 2;

  void ReadActual(const Translation& begin, const std::optional<Translation>& end);
  void ReadMarked();
  void FindBlock();
  void ReadWords(const Rewriting& rewriting);
  void ReadHeldStrokes();
  void ReadAirMarks();
  Translation FindKnownState(const Translation& begin, bool may_go_back);
  bool IsNearLiveEnd(const Translation& translation) const;
  int CountStrokesFrom(const Translation& translation) const;
  template <typename Use>
  void ForEachPiece(const WrittenWords& words, int stroke, Use use) const;
  bool IsTarget(int stroke) const { return stroke >= target_.first && stroke < target_.last; }
  bool IsTranscriptNamedByHand() const;
  std::unique_ptr<ScratchTranscript> Write(const std::vector<WrittenPiece>* pieces) const;
  std::vector<std::pair<std::size_t, int>> FindDifferences(const Excerpt& written) const;
  void FindModes();
  bool ClearImpossible();
  bool ReadsTheSame();
  void ClearSuspects();
  bool ReproducesState() const;
  int FindEnd(const Excerpt& excerpt) const;
  bool MayChangeClosingMark() const;
  bool IsOtherSpeaking() const;
  void TakeHeader();
  int FindInDocument(int new_paragraph) const;
  void FindNextSession();
  /// Of whoever goes on behind the words; null when nobody knows more than the text shows.
  EntryHistory* GetHistory() const;
  TranState* GetNextState() const;
  void PassLaterEntriesOn(EntryHistory& history) const;
  TextBounds BoundsOf(CellRange cells) const;

  CEngDoc& document_;
  const DictionarySearch& search_;
  CParagraph* context_ = nullptr;  ///< the paragraph that the excerpt begins in; none: all of it
  int context_index_ = 0;
  bool begins_with_inclusion_ = false;  ///< its text stands before the transcript's first stroke
  CParagraph* paragraph_;               ///< from which strokes are counted,
  int begin_ = 0;                       ///< and how many of them stand before the excerpt
  WritingModes modes_;                  ///< in force there
  std::optional<TranState> state_;  ///< of the session when it stood there, if it remembers that
  bool reaches_end_ = false;
  Excerpt actual_;
  int block_cells_ = 0;  ///< those of the closing block, which also marks the end of the testimony
  EndOfTestimony end_of_testimony_;  ///< before that, as the new pieces leave it
  std::vector<WrittenWords> words_;
  CellRange target_;                 ///< strokes, counted from the excerpt's beginning
  int strokes_seen_ = 0;             ///< how many stand before the lookahead
  CTranThread* session_ = nullptr;   ///< the one that goes on behind the words
  std::unique_ptr<NextSession> next_;  ///< when none is running
  bool is_state_known_ = false;      ///< the session is in the very state that the words lead to
  std::vector<ParagraphUnit> held_;  ///< strokes that it holds back
  std::vector<AirMark> air_marks_;   ///< with which all these strokes were written
  int later_strokes_ = 0;            ///< those of entries behind the changed text, or all
  std::unique_ptr<ScratchTranscript> old_;
  std::unique_ptr<ScratchTranscript> new_;
};

Neighbourhood::Neighbourhood(CEngDoc& document, const DictionarySearch& search,
                             const Rewriting& rewriting, Reach reach)
    : document_(document), search_(search), paragraph_(&document.GetFirstParagraph()) {
  const int most_before = 10 * reach.fewest_before;
  const StrokeSpan& strokes = rewriting.strokes;
  const Translation first = TranslationOfStroke(strokes.paragraph, strokes.first);
  Translation begin = first;
  // Another paragraph takes the place of one that has no text yet, and has to be written with it.
  const auto follows_text = [&begin] {
    return begin.BeginsParagraph() || !begin.paragraph->GetPlainText(0, begin.start).empty();
  };
  for (int i = 0;; ++i) {
    const bool is_far = i >= most_before || (i >= reach.fewest_before && begin.BeginsParagraph());
    const std::optional<Translation> previous = PreviousTranslation(begin);
    if ((is_far && follows_text()) || !previous) break;
    begin = *previous;
  }
  if (begin != first && IsInclusion(document, begin)) begin = *NextTranslation(begin);
  std::optional<Translation> end =
      NextTranslation(TranslationOfStroke(strokes.paragraph, strokes.first + strokes.count - 1));
  for (int i = 0; i < reach.behind && end; ++i) end = NextTranslation(*end);
  if (end && reach.behind >= Reach().behind && IsNearLiveEnd(*end)) end.reset();
  reaches_end_ = !end;
  if (reaches_end_) FindNextSession();
  if (reaches_end_) begin = FindKnownState(begin, reach.fewest_before == Reach().fewest_before);
  ReadActual(begin, end);
  if (reaches_end_) ReadHeldStrokes();
  if (reaches_end_ && !session_ && !reach.as_it_stands) FindBlock();

  for (const CParagraph* each = paragraph_; each != strokes.paragraph; each = each->Next()) {
    target_.first += each->CountEntries();
  }
  target_.first += strokes.first - begin_;
  target_.last = target_.first + strokes.count;
  ReadWords(rewriting);
  ReadAirMarks();
}

/// Whether the reporter may soon take back words from there on. Their entries are then written anew
/// as well: a session can only take back exactly what it remembers without a gap.
bool Neighbourhood::IsNearLiveEnd(const Translation& translation) const {
  const bool may_go_on =
      document_.IsRealtimeAttached() || !document_.GetInfoString(DocInfoKey::kLiveState).empty();
  return may_go_on && CountStrokesFrom(translation) <= kMostTakenBack;
}

/// Over a break, the transcript keeps what the next session goes on with.
void Neighbourhood::FindNextSession() {
  if (GetTranslationSession(document_)) return;
  std::optional<LiveState> state = FindLiveState(document_);
  if (!state || !FitsTextEnd(*state, document_)) return;
  next_ = std::make_unique<NextSession>(document_);
  next_->history.Recall(std::move(state->last));
  next_->state = std::move(*state);
  is_state_known_ = true;
}

EntryHistory* Neighbourhood::GetHistory() const {
  CTranThread* const session = GetTranslationSession(document_);
  if (session) return &session->stage().history();
  return next_ ? &next_->history : nullptr;
}

TranState* Neighbourhood::GetNextState() const {
  if (session_) return &session_->stage().EditState();
  return next_ ? &next_->state.text : nullptr;
}

/// The session remembers some places, from where everything is sure to come out as it did. Returns
/// the translation itself when it knows none.
Translation Neighbourhood::FindKnownState(const Translation& begin, bool may_go_back) {
  constexpr int kFarthest = 60;
  CTranThread* const session = GetTranslationSession(document_);
  const EntryHistory* const history = GetHistory();
  if (!history || (session && !session->IsRunning())) return begin;
  int strokes = CountStrokesFrom(begin);
  std::optional<Translation> earlier = begin;
  for (int i = 0; earlier && i < (may_go_back ? kFarthest : 1); ++i) {
    const TranState* const state = history->FindStateBefore(strokes);
    if (state && (i == 0 || !IsInclusion(document_, *earlier))) {
      state_ = *state;
      return *earlier;
    }
    earlier = PreviousTranslation(*earlier);
    if (earlier) strokes += earlier->strokes.count;
  }
  return begin;
}

/// How many strokes the session has translated from there on.
int Neighbourhood::CountStrokesFrom(const Translation& translation) const {
  const int before =
      CountStrokesUpTo(translation.paragraph->Previous()) + translation.strokes.first;
  const CTranThread* const session = GetTranslationSession(document_);
  const int pending = session ? session->pending().size() : 0;
  return CountStrokesUpTo(&document_.GetLastParagraph()) - pending - before;
}

void Neighbourhood::ReadActual(const Translation& begin, const std::optional<Translation>& end) {
  const bool is_inclusion = IsInclusion(document_, begin);
  if (const auto previous = is_inclusion ? PreviousTranslation(begin) : std::nullopt) {
    // What its stroke has put in stands before that.
    const CDocHandle end_before = StretchOf(document_, *previous, *previous).end;
    context_ = end_before.paragraph();
    context_index_ = end_before.index();
  } else if (!begin.BeginsParagraph()) {
    context_ = begin.paragraph;
    context_index_ = begin.start;
  } else if (begin.paragraph->Previous()) {
    context_ = begin.paragraph->Previous();
    context_index_ = context_->GetTextLength();
  }
  const bool is_beginning =
      context_ && !context_->Previous() && context_->GetStrokes() == 0 &&
      context_->GetPlainText(0, context_index_).find_first_not_of(u' ') == std::u16string::npos;
  begins_with_inclusion_ = is_inclusion && !PreviousTranslation(begin);
  if (is_beginning || begins_with_inclusion_) context_ = nullptr;

  const CParagraph* last = &document_.GetLastParagraph();
  if (end) last = end->BeginsParagraph() ? end->paragraph->Previous() : end->paragraph;
  const int to = end && !end->BeginsParagraph() ? end->start : last->GetTextLength();
  int from = -1;
  if (context_) {
    from = FindWordEnd(context_->text(), context_index_);
    paragraph_ = context_;
    begin_ = context_->GetStrokeNumberAt(from - 1).end();
  }
  actual_ = ReadExcerpt(*paragraph_, from, *last, to);
  ReadMarked();
}

/// Words that a proofreader has marked are read as their strokes wrote them.
void Neighbourhood::ReadMarked() {
  std::optional<MarkedWords> marked;
  for (Cell& cell : actual_) {
    if (cell.strokes > 0) {
      const int start = cell.kind == Cell::kParagraph ? -1 : cell.start;
      const auto words = FindTranslation(*cell.paragraph, start);
      marked = words ? FindMarkedWords(document_, *words) : std::nullopt;
    } else if (cell.kind != Cell::kLetter || (marked && cell.start >= marked->end)) {
      marked.reset();
    } else if (marked && cell.run.type == kEditedText) {
      cell.run.type = marked->type;
      cell.is_marked = true;
    }
  }
}

/// The closing block is written anew, too, since the mark before it depends on the last words.
void Neighbourhood::FindBlock() {
  const std::optional<CDocHandle> start = FindClosingBlock(document_);
  if (!start) return;
  const auto is_before = [&start](const Cell& cell) {
    return cell.paragraph == start->paragraph() &&
           (cell.kind != Cell::kLetter || cell.start < start->index());
  };
  const auto block = std::find_if(actual_.rbegin() + 1, actual_.rend(), is_before).base();
  const auto has_strokes = [](const Cell& cell) { return cell.strokes > 0; };
  if (block == actual_.begin() || std::any_of(block, actual_.end(), has_strokes)) return;
  block_cells_ = static_cast<int>(actual_.end() - block) - 1;
}

void Neighbourhood::ReadWords(const Rewriting& rewriting) {
  const CParagraph* paragraph = paragraph_;
  int next = begin_;
  const auto take = [&](int count) {
    std::vector<ParagraphUnit> taken;
    while (count > 0 && paragraph) {
      if (next < paragraph->CountEntries()) {
        taken.push_back(paragraph->GetStrokeUnit(next++));
        --count;
      } else {
        paragraph = paragraph->Next();
        next = 0;
      }
    }
    return taken;
  };
  DixEntry outline;
  for (int i = 0; i < rewriting.strokes.count; ++i) {
    outline.AppendStroke(StrokeAt(rewriting.strokes, i).ToStroke().stroke);
  }
  const int count = static_cast<int>(actual_.size()) - 1 - block_cells_;
  for (int i = 0; i < count;) {
    int end = i + 1;
    while (end < count && actual_[end].strokes == 0) ++end;
    if (actual_[i].strokes > 0) {
      std::vector<ParagraphUnit> taken = take(actual_[i].strokes);
      // Somebody else's file may count more strokes in the text than it holds.
      if (taken.empty()) return words_.clear();
      words_.emplace_back(actual_, CellRange{i, end}, std::move(taken));
      // A global goes forward: what stands before this place has been replaced already.
      const int replaced = std::max(target_.first - strokes_seen_, 0);
      words_.back().ExpectUntouched({outline.key, static_cast<std::size_t>(replaced)});
      // What it has put in stands before the excerpt.
      const bool has_text_before =
          context_ && i == 1 && IsInclusion(document_, TranslationOfStroke(paragraph_, begin_));
      if (has_text_before) words_.back().ForgetEntries();
      strokes_seen_ += actual_[i].strokes;
      words_.back().TryAgain(document_, search_);
    }
    i = end;
  }
  for (std::size_t i = 0; i < kLookahead && !reaches_end_ && i < words_.size(); ++i) {
    strokes_seen_ -= static_cast<int>(words_[words_.size() - 1 - i].strokes().size());
  }
}

void Neighbourhood::ReadHeldStrokes() {
  CTranThread* const session = GetTranslationSession(document_);
  if (!session || !session->IsRunning()) return;
  session_ = session;
  is_state_known_ = true;
  const CParagraph& last = document_.GetLastParagraph();
  const int end = last.CountEntries() - session->pending().size();
  for (int i = std::max(end - session->stage().GetHeldStrokes(), 0); i < end; ++i) {
    held_.push_back(last.GetStrokeUnit(i));
  }
}

/// No number goes on for others than those who have its beginning, whenever its words are written.
void Neighbourhood::ReadAirMarks() {
  const StrokeMarks changes = GetAllChangesOfAirMark(document_);
  const auto find_first = [&] { return FindWrittenMark(*paragraph_, begin_, changes); };
  // Only a session remembers the marks. Elsewhere it's enough to know where they change.
  bool is_known = session_ && !changes.empty();
  AirMark mark = is_known ? find_first() : document_.GetAirMark();
  const auto read = [&](const ParagraphUnit& stroke) {
    const auto change = changes.find(IdentifyStroke(stroke));
    if (change != changes.end()) {
      if (!std::exchange(is_known, true)) std::ranges::fill(air_marks_, find_first());
      mark = change->second;
    }
    air_marks_.push_back(mark);
  };
  for (const WrittenWords& words : words_) std::ranges::for_each(words.strokes(), read);
  std::ranges::for_each(held_, read);
  const CTranEntry* const waiting = session_ ? session_->stage().state().LastWaiting() : nullptr;
  if (!waiting) return;
  // It may have gone out before a break.
  for (AirMark& each : air_marks_ | std::views::reverse) {
    if ((each < AirMark::kOnAir) != (waiting->air_mark < AirMark::kOnAir)) break;
    each = waiting->air_mark;
  }
}

/// Visits the pieces of some words, and tells of each whether it belongs to the strokes that are to
/// be changed.
template <typename Use>
void Neighbourhood::ForEachPiece(const WrittenWords& words, int stroke, Use use) const {
  bool is_target = IsTarget(stroke);
  for (const WrittenPiece& piece : words.GetPieces(document_, search_)) {
    if (piece.CountStrokes() > 0) is_target = IsTarget(stroke);
    use(piece, is_target && !piece.by_hand, stroke);
    stroke += piece.CountStrokes();
  }
}

/// Whether somebody has said by hand who speaks in the transcript's first paragraph.
bool Neighbourhood::IsTranscriptNamedByHand() const {
  const ParagraphAttributes& first = actual_[0].attributes;
  if (context_ || first.strokes > 0 || words_[0].cells().first != 1) return false;
  if (first.label == 0 && first.format == document_.user().settings.document.default_pgh) {
    return false;
  }
  // A stroke may have begun it behind those of words that somebody has deleted.
  for (const WrittenWords& words : words_) {
    const std::vector<WrittenPiece> pieces = words.GetPieces(document_, search_);
    const auto begins_paragraph = [this](const WrittenPiece& piece) {
      return ReadBeginning(document_, piece.entry.text).is_paragraph;
    };
    if (pieces.empty() || std::ranges::any_of(pieces, begins_paragraph)) return false;
    if (words.words_end() > words.cells().first + 1) break;
  }
  return true;
}

std::unique_ptr<ScratchTranscript> Neighbourhood::Write(
    const std::vector<WrittenPiece>* pieces) const {
  auto scratch = std::make_unique<ScratchTranscript>(document_, context_, context_index_, modes_,
                                                     state_ ? &*state_ : nullptr);
  const int first = words_[0].cells().first;
  if (!context_ && first > 1 && !begins_with_inclusion_) {
    // Text that somebody has typed before the first stroke.
    scratch->Write({.kind = WrittenPiece::kText,
                    .letters = Excerpt(actual_.begin() + 1, actual_.begin() + first)});
  }
  // A paragraph that somebody has begun or changed by hand stays what it is, whatever the strokes
  // before its first word begin there.
  std::optional<WrittenPiece> by_hand;
  const WrittenWords* begun_by = nullptr;
  const auto begin_by_hand = [&] {
    if (!by_hand) return;
    scratch->Write(*by_hand);
    by_hand.reset();
  };
  const auto write_entry = [&](const WrittenPiece& piece, int at) {
    if (at < std::ssize(air_marks_)) scratch->SetAirMark(air_marks_[at]);
    scratch->Write(piece);
  };
  const auto write = [&](WrittenPiece piece, int at, bool may_begin) {
    EntryBeginning beginning;
    if (by_hand && may_begin) {
      const std::string rest = WithoutParagraphs(document_, piece.entry.text, true);
      const bool begins_others = WithoutParagraphs(document_, rest) != rest;
      // The first of several paragraphs is the one that he has changed.
      if (begins_others) piece.entry.text = rest;
      beginning = ReadBeginning(document_, piece.entry.text);
      by_hand->is_begun = by_hand->is_begun && beginning.is_paragraph;
    }
    if (!beginning.is_paragraph) begin_by_hand();
    write_entry(piece, at);
    if (beginning.has_word) begin_by_hand();
  };
  if (IsTranscriptNamedByHand()) {
    scratch->BeginAnew();
    by_hand = WrittenPiece{.kind = WrittenPiece::kParagraph,
                           .attributes = actual_[0].attributes,
                           .by_hand = true,
                           .is_begun = true};
  }
  std::size_t recorded = 0;
  int stroke = 0;
  int next_recorded = 0;
  for (const WrittenWords& words : words_) {
    const int end = stroke + static_cast<int>(words.strokes().size());
    // All strokes of an entry are on record before it is written.
    const int needed = pieces && IsTarget(end - 1) ? target_.last : end;
    while (recorded < words_.size() && next_recorded < needed) {
      const std::vector<ParagraphUnit>& strokes = words_[recorded++].strokes();
      scratch->AddStrokes(strokes);
      next_recorded += static_cast<int>(strokes.size());
    }
    ForEachPiece(words, stroke, [&](const WrittenPiece& piece, bool is_target, int at) {
      // Words stay in the heading that somebody has made of their paragraph, but not in a text that
      // was put in.
      if (!scratch->state().previous.IsInclusion()) {
        scratch->EditState().aside = scratch->document().GetLastParagraph().GetId();
      }
      if (piece.by_hand && piece.kind == WrittenPiece::kParagraph) {
        begin_by_hand();
        by_hand = piece;
        begun_by = &words;
        return;
      }
      if (!pieces || !is_target) return write(piece, at, begun_by == &words);
      if (at != target_.first || piece.CountStrokes() == 0) return;
      const bool is_joined = words.IsJoined();
      for (const WrittenPiece& each : is_joined ? words.Join(document_, *pieces) : *pieces) {
        write(each, at, true);
        at += each.CountStrokes();
      }
    });
    stroke = end;
  }
  begin_by_hand();
  if (session_ && is_state_known_) {
    scratch->AddStrokes(held_);
    for (const TranslatedEntry& entry : ReadWrittenStrokes(document_, search_, held_)) {
      write_entry({.entry = entry}, stroke);
      stroke += entry.strokes;
    }
  } else {
    scratch->Flush();
  }
  if (block_cells_ > 0) {
    const std::string& block = document_.user().settings.translation.final_block;
    scratch->WriteClosingBlock({.text = "{/\"" + NameInCommand(block) + "/?INC}"});
  }
  scratch->PartDeletedWords();
  return scratch;
}

bool Neighbourhood::Reconstruct(bool takes_words_as_they_stand) {
  constexpr int kMostGuesses = 10;
  bool blames_all = true;
  for (int i = 0; i <= kMostGuesses && !words_.empty(); ++i) {
    // Words may only come out otherwise because of the first one that does.
    if (i == kMostGuesses && std::exchange(blames_all, false)) {
      ClearImpossible();
      i = 1;
    }
    if (i == kMostGuesses && !takes_words_as_they_stand) return false;
    if (i == kMostGuesses) {
      for (WrittenWords& words : words_) words.TakeAsItStands();
    }
    old_ = Write(nullptr);
    const auto differences = FindDifferences(old_->Read());
    if (differences.empty() && ReproducesState()) {
      ClearSuspects();
      return true;
    }
    // Only the state differs: the session was made to write what would have waited for the next
    // word. No guess was wrong.
    if (differences.empty()) {
      is_state_known_ = false;
      --i;
      continue;
    }
    // Or it would have begun a paragraph.
    if (i == 0 && state_ && is_state_known_ && session_ && !session_->stage().IsHolding()) {
      is_state_known_ = false;
      old_ = Write(nullptr);
      if (FindDifferences(old_->Read()).empty()) continue;
      is_state_known_ = true;
    }
    if (i == 0 && state_) {
      const auto is_replaced = [this](const auto& difference) {
        return words_[difference.first].TakeAsReplaced();
      };
      if (std::ranges::none_of(differences, is_replaced)) {
        // Somebody has changed the text there since.
        state_.reset();
        ClearImpossible();
      }
      --i;
      continue;
    }
    if (i == 0 && ClearImpossible()) {
      --i;
      continue;
    }
    if (i == 0 && !differences.empty()) {
      FindModes();
      if (modes_ != WritingModes()) continue;
    }
    std::size_t has_new_guess = words_.size();
    for (const auto& [word, same] : differences) {
      if (word == has_new_guess) continue;
      const WrittenWords& words = words_[word];
      const bool is_next_to_blame =
          words.cells().first + same >= words.words_end() && word + 1 < words_.size();
      if (is_next_to_blame && words_[word + 1].TryNext()) {
        has_new_guess = word + 1;
      } else {
        words_[word].TryNext();
      }
      if (!blames_all) break;
    }
  }
  return false;
}

/// Deleted words would be blamed on their neighbours. False when there was no such guess.
bool Neighbourhood::ClearImpossible() {
  bool has_changed = false;
  for (WrittenWords& words : words_) has_changed |= words.TryAgain(document_, search_);
  return has_changed;
}

/// Whether the words as they are guessed now still give what stands there.
bool Neighbourhood::ReadsTheSame() {
  std::unique_ptr<ScratchTranscript> again = Write(nullptr);
  std::swap(old_, again);
  if (FindDifferences(old_->Read()).empty() && ReproducesState()) return true;
  std::swap(old_, again);
  return false;
}

/// A word may have been suspected for what a neighbour was written from, and capitals may have
/// seemed to be on while the guesses were still wrong.
void Neighbourhood::ClearSuspects() {
  const CapitalsMode capitals = std::exchange(modes_.capitals, CapitalsMode::kNormal);
  if (capitals != modes_.capitals && !ReadsTheSame()) modes_.capitals = capitals;
  for (WrittenWords& words : words_) {
    if (words.IsAsWritten()) continue;
    const WrittenWords guess = words;
    words.TryAgain(document_, search_);
    while (words.IsLikelierThan(guess) && !ReadsTheSame()) words.TryNext();
  }
}

bool Neighbourhood::ReproducesState() const {
  if (!is_state_known_) return true;
  TranState state = *GetNextState();
  state.last_text_time = old_->state().last_text_time;
  state.aside = old_->state().aside;  // a paragraph, which has another number in each transcript
  return state == old_->state();
}

/// Whether strokes have written what stands there. The mark that has closed a paragraph may be that
/// of what it was before somebody has changed it.
bool IsAlike(const Cell& here, const Cell& written) {
  const auto is_mark = [](const Cell& cell) {
    return cell.kind == Cell::kLetter && cell.run.type == kAutoText && IsOneOf(cell.letter, u".?");
  };
  return here.ReadsLike(written) || (is_mark(here) && is_mark(written));
}

/// The words that don't come out as they stand, each with the number of its cells that do.
std::vector<std::pair<std::size_t, int>> Neighbourhood::FindDifferences(
    const Excerpt& written) const {
  std::vector<std::pair<std::size_t, int>> differences;
  const int first = words_[0].cells().first;
  const bool begins_alike =
      FindStroke(written, 0) == first &&
      std::equal(actual_.begin(), actual_.begin() + first, written.begin(),
                 [](const Cell& here, const Cell& there) { return here.ReadsLike(there); });
  if (!begins_alike) differences.emplace_back(0, 0);
  int stroke = 0;
  for (std::size_t i = 0; i < words_.size() && stroke < strokes_seen_; ++i) {
    const CellRange here = words_[i].cells();
    const int next = stroke + static_cast<int>(words_[i].strokes().size());
    CellRange there{FindStroke(written, stroke), FindStroke(written, next)};
    if (i + 1 == words_.size()) there.last -= block_cells_;
    stroke = next;
    int same = 0;
    if (there.first != -1 && there.last >= there.first) {
      const int length = std::min(here.last - here.first, there.last - there.first);
      while (same < length && IsAlike(actual_[here.first + same], written[there.first + same])) {
        ++same;
      }
      if (same == here.last - here.first && same == there.last - there.first) continue;
    }
    if (i > 0 || begins_alike) differences.emplace_back(i, same);
  }
  return differences;
}

/// Guesses which modes had been switched on before the first of these words. They hold for all of
/// them: where others come out as they stand without a mode, somebody has changed a few by hand.
void Neighbourhood::FindModes() {
  using Difference = std::pair<std::size_t, int>;
  const std::vector<Difference> usual = FindDifferences(old_->Read());
  std::size_t fewest = usual.size();
  WritingModes best = modes_;
  constexpr WritingModes kModes[] = {{.capitals = CapitalsMode::kCapitalized},
                                     {.capitals = CapitalsMode::kAllCaps},
                                     {.redact = true},
                                     {CapitalsMode::kCapitalized, true},
                                     {CapitalsMode::kAllCaps, true}};
  for (const WritingModes modes : kModes) {
    modes_ = modes;
    const std::vector<Difference> differences = FindDifferences(Write(nullptr)->Read());
    // One word alone may be a name that this dictionary writes small.
    const std::size_t explained = modes.capitals == CapitalsMode::kNormal ? 1 : 2;
    if (differences.size() + explained > fewest) continue;
    if (!std::ranges::includes(usual, differences, {}, &Difference::first, &Difference::first)) {
      continue;
    }
    fewest = differences.size();
    best = modes;
  }
  modes_ = best;
}

bool Neighbourhood::IsAsWritten() const {
  int stroke = 0;
  for (const WrittenWords& words : words_) {
    const int end = stroke + static_cast<int>(words.strokes().size());
    if (stroke < target_.last && end > target_.first && !words.IsAsWritten()) return false;
    stroke = end;
  }
  return true;
}

std::vector<WrittenPiece> Neighbourhood::GetPieces() const {
  std::vector<WrittenPiece> pieces;
  int stroke = 0;
  int found = 0;
  for (const WrittenWords& words : words_) {
    ForEachPiece(words, stroke, [&](const WrittenPiece& piece, bool is_target, int) {
      if (!is_target) return;
      found += piece.CountStrokes();
      pieces.push_back(piece);
    });
    stroke += static_cast<int>(words.strokes().size());
  }
  if (found != target_.last - target_.first) pieces.clear();
  return pieces;
}

/// The cell at which the lookahead begins.
int Neighbourhood::FindEnd(const Excerpt& excerpt) const {
  return reaches_end_ ? static_cast<int>(excerpt.size()) - 1 : FindStroke(excerpt, strokes_seen_);
}

/// The mark at the end of the paragraph, which may stand far behind these words, depends on its
/// kind and on whether it is short.
bool Neighbourhood::MayChangeClosingMark() const {
  const CParagraph& old_last = old_->document().GetLastParagraph();
  const CParagraph& new_last = new_->document().GetLastParagraph();
  if (old_last.GetFormat() != new_last.GetFormat()) return true;
  const CParagraph& paragraph = *actual_.back().paragraph;
  const int end = paragraph.GetTextLength();
  const bool has_mark = paragraph.GetRunAttributesAt(end - 1).type == kAutoText;
  const std::size_t length = paragraph.GetPlainText(0, end - has_mark).size();
  const std::size_t new_length =
      length + new_last.GetPlainText().size() - old_last.GetPlainText().size();
  return IsShortParagraph(length) != IsShortParagraph(new_length);
}

/// Whoever speaks next begins a paragraph of his own if it is somebody else than before.
bool Neighbourhood::IsOtherSpeaking() const {
  const auto read_label = [](const CEngDoc& document) {
    return GetLabelText(document, document.GetLastParagraph());
  };
  return read_label(old_->document()) != read_label(new_->document());
}

bool Neighbourhood::WriteAnew(const std::vector<WrittenPiece>& pieces) {
  if (const int block = std::exchange(block_cells_, 0); block > 0) {
    end_of_testimony_ = FindEndOfTestimony(Write(&pieces)->document());
    block_cells_ = block;
  }
  new_ = Write(&pieces);
  if (reaches_end_) return true;
  if (!IsSameState(old_->state(), new_->state()) || IsOtherSpeaking()) return false;
  if (MayChangeClosingMark()) return false;
  const Excerpt was = old_->Read();
  const Excerpt is = new_->Read();
  const int was_end = FindEnd(was);
  const int is_end = FindEnd(is);
  return was_end != -1 && is_end != -1 &&
         std::equal(was.begin() + was_end, was.end(), is.begin() + is_end, is.end());
}

/// Takes over labels, fonts, formats and speakers that the new entries have named first.
void Neighbourhood::TakeHeader() {
  const TranscriptHeader& was = old_->document().header();
  const TranscriptHeader& is = new_->document().header();
  const TranscriptHeader& now = document_.header();
  if (is.labels.size() > now.labels.size()) document_.EditHeaderKeepingLayout().labels = is.labels;
  if (is.fonts.size() > now.fonts.size()) document_.EditHeaderKeepingLayout().fonts = is.fonts;
  if (is.formats.size() > now.formats.size())
    document_.EditHeaderKeepingLayout().formats = is.formats;
  if (is.speakers != was.speakers) document_.EditHeaderKeepingLayout().speakers = is.speakers;
}

/// Between which strokes these cells stand: the last one before them and the next one behind.
TextBounds Neighbourhood::BoundsOf(CellRange cells) const {
  TextBounds bounds{-1, -1, cells.first == 0};
  int stroke = 0;
  for (int i = 0; i < static_cast<int>(actual_.size()) && bounds.to < 0; ++i) {
    if (actual_[i].strokes > 0 && i < cells.first) bounds.from = stroke;
    if (i >= cells.last && (actual_[i].strokes > 0 || actual_[i].kind == Cell::kEnd)) {
      bounds.to = stroke;
    }
    stroke += actual_[i].strokes;
  }
  return bounds.MovedBy(-target_.first);
}

/// Replaces what differs, and returns the text there as it was and as it is.
KeptText Neighbourhood::ReplaceText() {
  const Excerpt was = old_->Read();
  const Excerpt is = new_->Read();
  const int was_end = FindEnd(was);
  const int is_end = FindEnd(is);
  int first = 0;
  while (first < was_end && first < is_end && was[first] == is[first]) ++first;
  if (first == was_end && first == is_end) {
    later_strokes_ = std::numeric_limits<int>::max();
    return {};
  }
  TakeHeader();
  int same = 0;
  while (same < std::min(was_end, is_end) - std::max(first, 1) &&
         was[was_end - 1 - same] == is[is_end - 1 - same]) {
    ++same;
  }
  // Nothing is left of the mark on a word that is mended.
  const int mended = FindStroke(actual_, target_.last);
  for (int i = FindStroke(actual_, target_.first); i != -1 && i < mended; ++i) {
    if (!actual_[i].is_marked) continue;
    first = std::min(first, i);
    same = std::min(same, was_end - 1 - i);
  }
  if (session_ || next_) {
    later_strokes_ = GetHistory()->CountStrokesBehind(PlaceOf(document_, actual_, was_end - same));
  }
  KeptText text{.bounds = BoundsOf({first, was_end - same})};
  const int first_stroke = CountStrokesUpTo(paragraph_->Previous()) + begin_ + target_.first;
  const TextBounds bounds = text.bounds.MovedBy(first_stroke);
  text.before = ReadText(document_, bounds);
  ParagraphAttributes beginning = is[0].attributes;
  if (beginning.time == was[0].attributes.time) beginning.time = actual_[0].attributes.time;
  const bool begins_anew = first == 0;
  first = std::max(first, 1);
  ReplaceCells(document_, actual_, {first, was_end - same}, is, {first, is_end - same},
               begins_anew ? &beginning : nullptr);
  text.after = ReadText(document_, bounds);
  if (block_cells_ > 0) {
    end_of_testimony_.paragraph = FindInDocument(end_of_testimony_.paragraph);
    RememberClosingBlock(document_, end_of_testimony_);
  }
  if (reaches_end_) text.all_strokes = CountStrokesUpTo(&document_.GetLastParagraph());
  return text;
}

/// Changes a state of the session as the same place of the excerpt has changed.
void CarryChanges(const TranState& from, const TranState& to, TranState& state) {
  using S = TranState;
  const auto carry = [&](auto... members) {
    ((from.*members != to.*members ? void(state.*members = to.*members) : void()), ...);
  };
  carry(&S::previous, &S::sentence_begins, &S::capitals, &S::glue, &S::redact, &S::next_format,
        &S::after_colloquy, &S::speaker_seen, &S::question_examiner, &S::answer_examiner,
        &S::closing_mark, &S::sentence, &S::number_style, &S::grammar, &S::topic, &S::question,
        &S::date, &S::guessed_paragraph);
}

int CountStrokesOf(const std::vector<EntryHistory::KeptEntry>& entries) {
  int strokes = 0;
  for (const EntryHistory::KeptEntry& kept : entries) strokes += kept.entry.strokes;
  return strokes;
}

/// The state before the entry that wrote the first of the last strokes; null when none began there.
const TranState* FindStateBefore(const std::vector<EntryHistory::KeptEntry>& entries, int strokes) {
  for (const EntryHistory::KeptEntry& kept : std::views::reverse(entries)) {
    strokes -= kept.entry.strokes;
    if (strokes == 0 && kept.entry.strokes > 0) return &kept.entry.before;
  }
  return nullptr;
}

/// The number of the document's paragraph that one of the excerpt's has become; 0 if it is none.
int Neighbourhood::FindInDocument(int new_paragraph) const {
  const CParagraph* there = &new_->document().GetLastParagraph();
  const CParagraph* here = &document_.GetLastParagraph();
  while (there && here && there->GetId() != new_paragraph) {
    there = there->Previous();
    here = here->Previous();
  }
  return there && here ? here->GetId() : 0;
}

/// The session keeps what it knows of the entries behind the changed text, whose states change with
/// that.
void Neighbourhood::PassLaterEntriesOn(EntryHistory& history) const {
  const std::vector<EntryHistory::KeptEntry> was = old_->GetEntries();
  const std::vector<EntryHistory::KeptEntry> is = new_->GetEntries();
  history.KeepLast(later_strokes_);
  std::vector<EntryHistory::KeptEntry> later = history.GetLast(later_strokes_);
  int strokes = 0;
  auto first = later.end();
  for (; first != later.begin(); --first) {
    EntryHistory::Entry& entry = std::prev(first)->entry;
    const int all = strokes + entry.strokes;
    const TranState* const from = all > 0 ? FindStateBefore(was, all) : &old_->state();
    const TranState* const to = all > 0 ? FindStateBefore(is, all) : &new_->state();
    if (!from || !to) break;
    CarryChanges(*from, *to, entry.before);
    if (const int aside = FindInDocument(to->aside)) entry.before.aside = aside;
    strokes = all;
  }
  later.erase(later.begin(), first);
  if (!IsSameState(old_->state(), new_->state())) history.KeepLast(strokes);
  if (strokes > 0) history.ReplaceLast(strokes, std::move(later));
}

void Neighbourhood::PassEntriesOn() const {
  EntryHistory* const history = GetHistory();
  if (!history) return;
  CTranThread* const session = GetTranslationSession(document_);
  const int pending = session ? session->pending().size() : 0;
  const int strokes = CountStrokesUpTo(&document_.GetLastParagraph()) - pending -
                      CountStrokesUpTo(paragraph_->Previous()) - begin_;
  if (!reaches_end_) {
    history->KeepLast(strokes - strokes_seen_);
    return;
  }
  std::vector<EntryHistory::KeptEntry> entries = new_->GetEntries();
  const bool is_holding = session && session->stage().IsHolding();
  if (state_ && !entries.empty() && (is_state_known_ || !is_holding)) {
    for (EntryHistory::KeptEntry& kept : entries) {
      kept.entry.before.aside = FindInDocument(kept.entry.before.aside);
      if (session && !session->stage().IsCounting()) kept.entry.counts.clear();
    }
    // Only the last of many entries are known.
    const int known = CountStrokesOf(entries);
    if (known < strokes) history->KeepLast(known);
    history->ReplaceLast(known, std::move(entries));
  } else {
    PassLaterEntriesOn(*history);
  }
}

std::optional<KeptText::States> Neighbourhood::TellTranslator() {
  // Where the last words themselves have changed, the text tells how it goes on, unless all is
  // known.
  if (next_ && !is_state_known_ && !FitsTextEnd(next_->state, document_)) next_.reset();
  if (!session_ && !next_) return {};
  TranState& state = *GetNextState();
  const TranState before = state;
  // The text of a comment or a heading may follow, which stands in another paragraph now.
  const bool is_in_aside = new_->state().aside == new_->document().GetLastParagraph().GetId();
  const int aside = is_in_aside ? document_.GetLastParagraph().GetId() : state.aside;
  if (is_state_known_) state = new_->state();
  state.aside = aside;
  if (is_state_known_) return KeptText::States{before, state};
  CarryChanges(old_->state(), new_->state(), state);
  return KeptText::States{before, state};
}

/// Words that only the end has written: they would have waited for the next one.
std::optional<FlushedWords> FindFlushedWords(const std::vector<EntryHistory::KeptEntry>& entries) {
  if (entries.empty() || entries.back().entry.strokes > 0) return {};
  const TranState& before = entries.back().entry.before;
  if (!before.LastWaiting()) return {};
  return FlushedWords{before.CountWaitingStrokes(), before.held.IsNumber()};
}

bool Neighbourhood::KeepForNextSession() const {
  if (!next_) return false;
  LiveState& state = next_->state;
  state.last = next_->history.GetLast(kMostTakenBack);
  // What somebody has typed behind them since stays his.
  if (is_state_known_ && state.last_words == old_->ReadEnd()) {
    state.early = FindFlushedWords(new_->GetEntries());
    state.last_words = new_->ReadEnd();
    state.speakers = ReadLastSpeakers(document_);
  }
  KeepLiveState(document_, state);
  return true;
}

}  // namespace

namespace {

/// Whether something that strokes have written there is redacted.
bool HoldsRedacted(const WrittenPiece& piece) {
  if (piece.kind == WrittenPiece::kEntry) return piece.entry.text_type == kRedactedText;
  return !piece.by_hand && std::ranges::any_of(piece.letters, [](const Cell& cell) {
    return cell.run.type == kRedactedText && !cell.IsBlank();
  });
}

/// The new pieces with the times of their strokes, and redacted if anything of the old text was.
std::vector<WrittenPiece> Prepare(const Rewriting& rewriting,
                                  const std::vector<WrittenPiece>& before) {
  const bool is_redacted = std::ranges::any_of(before, HoldsRedacted);
  std::vector<WrittenPiece> pieces = rewriting.pieces;
  int next = 0;
  for (WrittenPiece& piece : pieces) {
    next += piece.CountStrokes();
    const ParagraphUnit last = StrokeAt(rewriting.strokes, std::max(next - 1, 0));
    piece.entry.time = {last.time, last.milliseconds};
    if (is_redacted) piece.entry.text_type = kRedactedText;
  }
  return pieces;
}

void NoteEntries(CEngDoc& document, const Rewriting& rewriting) {
  int next = 0;
  for (const WrittenPiece& piece : rewriting.pieces) {
    DixEntry outline;
    for (int i = 0; i < piece.CountStrokes(); ++i) {
      outline.AppendStroke(StrokeAt(rewriting.strokes, next++).ToStroke().stroke);
    }
    const bool is_entry = piece.kind == WrittenPiece::kEntry && !piece.by_hand;
    if (!is_entry || piece.entry.text_type != kPlainText) continue;
    document.Get<SourceEntries>().Add(
        {outline.GetLayout(), outline.key, piece.entry.text, piece.entry.conflict_data});
  }
}

}  // namespace

std::optional<Rewritten> Rewrite(CEngDoc& document, const Rewriting& rewriting) {
  constexpr int kLastReach = 512;
  const DictionarySearch search(document, [main = FindMainDictionary()] { return main; });
  // Where somebody has changed the text around it, the word is written with less and less of that.
  constexpr Reach kCloser[] = {{1, 4}, {0, 3}, {0, 2}, {6, 8, true}, {0, 3, true}, {0, 2, true}};
  const Reach* closer = std::begin(kCloser);
  for (Reach reach;;) {
    Neighbourhood around(document, search, rewriting, reach);
    std::vector<WrittenPiece> before;
    if (around.Reconstruct(reach.as_it_stands)) before = around.GetPieces();
    const bool is_known = !before.empty();
    if (is_known && rewriting.only_as_written && !around.IsAsWritten()) return {};
    if (is_known && rewriting.only_reads) {
      return Rewritten{around.FindFirst(), around.FindLast(), std::move(before), {}};
    }
    const bool ends_alike = !is_known || around.WriteAnew(Prepare(rewriting, before));
    if (!ends_alike && closer == std::begin(kCloser) && reach.behind < kLastReach) {
      reach.behind *= 4;
      continue;
    }
    if (!is_known || !around.KeepsContext() || !around.KeepsNextWords()) {
      if (closer == std::end(kCloser)) return {};
      reach = *closer++;
      continue;
    }
    NoteEntries(document, rewriting);
    const auto before_change = KeptText::ForNextSession::Read(document);
    KeptText text = around.ReplaceText();
    text.states = around.TellTranslator();
    around.PassEntriesOn();
    if (around.KeepForNextSession()) {
      text.for_next_session = {before_change, KeptText::ForNextSession::Read(document)};
    }
    return Rewritten{around.FindFirst(), around.FindLast(), std::move(before), std::move(text)};
  }
}

}  // namespace quorvex
