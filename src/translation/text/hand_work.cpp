// Notes that are translated again: paragraphs begin where they did in an earlier transcript, also
// where somebody has cut or joined them by hand, and the same people speak in them.

#include <algorithm>
#include <optional>
#include <set>
#include <span>
#include <string>
#include <vector>

#include "core/text/chars.h"
#include "document/editing/index_marks.h"
#include "document/editing/letter_case.h"
#include "document/editing/paragraph_style.h"
#include "document/editing/split_join.h"
#include "document/editing/text_edit.h"
#include "document/model/formats.h"
#include "document/notes/entry_words.h"
#include "document/notes/moved_paragraphs.h"
#include "translation/text/state_of_text.h"
#include "translation/tran_info_parts.h"

namespace quorvex {
namespace {

constexpr int kNowhere = BegunParagraphs::kNone;

/// Mends the paragraphs of a new transcript one after the other.
class Repeater {
 public:
  /// `lines` gets the ids of what is put above the paragraphs.
  Repeater(CTranInfo& stage, const BegunParagraphs& earlier, std::set<int>& lines)
      : stage_(stage),
        document_(stage.position().GetDocument()),
        earlier_(earlier),
        lines_(lines) {}

  /// Joins parts of a paragraph, too, that were only cut off to take out what stood between them.
  void JoinCut() { joins_cut_ = true; }

  /// Gives the paragraph that is to be mended next. Null at the end.
  CParagraph* Mend(CParagraph& paragraph) {
    if (paragraph.IsPrintCommand()) return paragraph.Next();
    const std::vector<Piece> pieces = ReadPieces(paragraph);
    if (pieces.empty()) return paragraph.Next();
    if (is_begun_ && AwaitNextWord(paragraph, pieces)) return nullptr;
    const int number = pieces.front().paragraph;
    const Piece last = FindLast(paragraph.Previous());
    const int before = last.paragraph;
    const bool goes_on = number != kNowhere && number == before;
    const bool is_cut = std::ranges::count(cut_, paragraph.GetId()) > 0;
    const bool is_in_midst = goes_on && !is_cut;
    // Somebody has joined what the notes had parted, or has parted what they had joined.
    // What was said later there is only joined to this when it stands behind it again.
    const int order = pieces.front().order;
    const bool is_behind = order == kNowhere || last.order <= order;
    const bool is_joined = is_in_midst && !earlier_[number].is_given && is_behind;
    const bool is_there_again = pieces.front().given != last.given ||
                                (joins_cut_ && !FindFirstStrokes(paragraph).paragraph);
    if (is_joined && is_there_again && !IsDefinedLater(paragraph, pieces.front())) {
      return is_begun_ ? Await(FindSpeechEnd(*paragraph.Previous())) : Join(paragraph, pieces);
    }
    const bool is_begun_by_hand = number != kNowhere && earlier_[number].IsByHand() && !is_cut;
    if (is_begun_by_hand && FollowsBlock(paragraph, pieces.front())) {
      return Cut(paragraph, pieces.front());
    }
    const auto is_parted = [this](const Piece& one, const Piece& next) {
      return one.paragraph != next.paragraph && !earlier_[next.paragraph].is_given &&
             (one.given == next.given || earlier_[next.paragraph].is_chosen);
    };
    auto other = std::ranges::adjacent_find(pieces, is_parted);
    if (other != pieces.end()) ++other;
    CParagraph* const next = other == pieces.end() ? paragraph.Next() : Cut(paragraph, *other);
    MendMarksWithin(paragraph, {pieces.begin(), other});
    if (number == kNowhere || is_in_midst) return next;
    // A look that nobody has chosen is up to the entry that begins the same words now.
    const int like = earlier_[number].like_given;
    if (!earlier_[number].is_given || like != kNowhere) {
      const ParagraphAttributes attributes = paragraph.attributes();
      const std::u16string text = paragraph.GetText();
      const bool is_chosen = like == kNowhere || like != pieces.front().given;
      const bool is_mended = is_cut || is_chosen;
      if (is_mended && is_begun_) return Await({document_, paragraph});
      if (is_mended) MakeLike(paragraph, earlier_[number]);
      MendMark(paragraph, number);
      if (paragraph.attributes() != attributes || paragraph.GetText() != text) Correct(paragraph);
    }
    const bool follows_command = paragraph.Previous() && IsBegunByProgram(paragraph);
    if (number != before && !follows_command) InsertLines(paragraph, number, before);
    return next;
  }

  /// Where text begins that may still get another speaker or into another paragraph, in the one
  /// that is being written. That stays as it is until it's finished, since strokes go by it.
  std::optional<CDocHandle> FindUnsettled(CParagraph& paragraph) {
    is_begun_ = true;
    Mend(paragraph);
    return unsettled_;
  }

 private:
  /// The beginning of a paragraph, or what a translation has written in it.
  struct Piece {
    int index = -1;            ///< none of the beginning
    int paragraph = kNowhere;  ///< the earlier one to which it belongs
    int given = kNowhere;      ///< the one that the notes alone had given it
    bool is_known = true;
    char16_t mark = 0;
    int order = kNowhere;  ///< among the earlier strokes
    bool keeps_mark = false;

    bool IsWord() const { return index != -1; }
  };

  /// What stands before all strokes of a paragraph comes from the last one that `has_begun` it.
  std::vector<Piece> ReadWords(const EntryWords& entry, bool has_begun) const {
    const auto& [at, strokes] = entry.strokes;
    std::vector<Piece> pieces;
    for (const WrittenWord& word : entry.words) {
      pieces.push_back({.index = word.index, .is_known = false});
    }
    for (int k = 0; k < strokes.count && !pieces.empty() && !pieces.front().is_known; ++k) {
      const int n = has_begun ? entry.strokes.GetLast() - k : strokes.first + k;
      const BegunParagraphs::Place* const place = earlier_.FindPlace(*at, n);
      if (!place) continue;
      Piece& piece = pieces.front();
      piece.paragraph = place->paragraph;
      piece.given = place->given;
      piece.is_known = place->has_word && place->paragraph != kNowhere;
      piece.mark = place->mark;
      piece.order = place->order;
      piece.keeps_mark = place->keeps_mark;
    }
    const BegunParagraphs::Place* const last = earlier_.FindPlace(*at, entry.strokes.GetLast());
    if (!last) return pieces;
    const std::vector<int> pairs = PairWords(entry.words, last->words);
    for (std::size_t i = 1; i < pairs.size(); ++i) {
      pieces[i].given = pieces[i - 1].given;
      if (pairs[i] == -1) continue;
      const BegunParagraphs::Word& word = last->words[pairs[i]];
      pieces[i] = {pieces[i].index, word.paragraph, word.given, true, word.mark, last->order};
    }
    return pieces;
  }

  /// A word that had been deleted goes with those beside it.
  std::vector<Piece> ReadPieces(const CParagraph& paragraph) const {
    std::vector<Piece> pieces;
    const StrokesOfParagraph first = FindFirstStrokes(paragraph);
    for (const EntryWords& entry : ListEntryWords(paragraph)) {
      const std::vector<Piece> words = ReadWords(entry, entry.strokes == first);
      for (std::size_t i = 0; i < words.size(); ++i) {
        const bool is_there = words[i].IsWord() || words[i].is_known;
        if (is_there && entry.words[i].paragraph == &paragraph) pieces.push_back(words[i]);
      }
    }
    // Its label alone may have been a paragraph, or somebody has put other words behind it.
    const BegunParagraphs::Place* const begun =
        first.paragraph ? earlier_.FindPlace(*first.paragraph, first.GetLast()) : nullptr;
    // Not if somebody has made it another one's: then the old label isn't to come again.
    const auto needs_no_words = [](const BegunParagraph& each) {
      return !each.has_words && (!each.is_line || !each.label.empty() || each.goes_on);
    };
    const bool counts = begun && begun->paragraph != kNowhere &&
                        (begun->begins || begun->was_beginning) &&
                        (pieces.empty() || needs_no_words(earlier_[begun->paragraph]));
    if (counts)
      pieces.insert(pieces.begin(), {.paragraph = begun->paragraph,
                                     .given = begun->given,
                                     .mark = begun->mark,
                                     .order = begun->order});
    int next = kNowhere;
    for (auto piece = pieces.rbegin(); piece != pieces.rend(); ++piece) {
      if (piece->is_known) {
        next = piece->paragraph;
      } else {
        piece->is_known = next != kNowhere && piece->paragraph == next;
      }
    }
    int before = kNowhere;
    for (Piece& piece : pieces) {
      if (!piece.is_known) piece.paragraph = before != kNowhere ? before : next;
      before = piece.paragraph;
    }
    return pieces;
  }

  /// The earlier paragraph to which the end of this one belongs.
  Piece FindLast(const CParagraph* paragraph) const {
    for (; paragraph && !paragraph->IsPrintCommand(); paragraph = paragraph->Previous()) {
      const std::vector<Piece> pieces = ReadPieces(*paragraph);
      if (!pieces.empty()) return pieces.back();
    }
    return {};
  }

  /// Whether the stroke before the paragraph's first word had no entry that began one there. Who
  /// has joined its steno to what was said before couldn't know that somebody else speaks.
  bool IsDefinedLater(const CParagraph& paragraph, const Piece& first) const {
    const CParagraph* at = &paragraph;
    const int word = first.IsWord() ? paragraph.GetStrokeNumberAt(first.index).first : 0;
    int strokes = std::max(word, paragraph.GetStrokes());
    while (strokes == 0 && (at = at->Previous())) strokes = at->CountEntries();
    const BegunParagraphs::Place* const place = at ? earlier_.FindPlace(*at, strokes - 1) : nullptr;
    return place && place->has_word && place->given == first.given && !place->was_beginning;
  }

  /// Whether a block stands before a paragraph's first word, such as a title page.
  static bool FollowsBlock(const CParagraph& paragraph, const Piece& first) {
    for (int i = paragraph.text().SkipCodes(0); i < first.index; i = paragraph.text().NextText(i)) {
      const bool is_of_block = paragraph.GetStrokeNumberAt(i).count == 0;
      if (is_of_block && IsLetter(paragraph.GetCharAt(i))) return true;
    }
    return false;
  }

  CParagraph* Join(CParagraph& paragraph, const std::vector<Piece>& pieces) {
    CParagraph& previous = *paragraph.Previous();
    const auto word = std::ranges::find_if(pieces, &Piece::IsWord);
    if (word != pieces.end()) EndLike(previous, word->mark);
    CDocHandle at(document_, paragraph);
    JoinWithPreviousParagraph(at);
    JoinWords(at);
    Correct(previous);
    return &previous;
  }

  /// To be called for what has changed: viewers may have it as it was.
  void Correct(const CParagraph& paragraph) {
    if (stage_.HasOutputs()) document_.AddCorrection(paragraph);
  }

  /// Behind the last letter: the mark at the end may still change.
  CDocHandle FindSpeechEnd(CParagraph& paragraph) const {
    CDocHandle end(document_, paragraph, paragraph.GetTextLength());
    while (!end.IsAtParagraphTextStart() && !IsLetter(end.GetPreviousChar())) end.MoveChars(-1);
    return end;
  }

  /// What follows a word that somebody had deleted tells whose it was. False if the paragraph
  /// begins with others.
  bool AwaitNextWord(CParagraph& paragraph, const std::vector<Piece>& pieces) {
    auto first = pieces.end();
    while (first != pieces.begin() && !std::prev(first)->is_known &&
           std::prev(first)->given != kNowhere) {
      --first;
    }
    if (first == pieces.end()) return false;
    Await({document_, paragraph, FindWordStart(paragraph.text(), first->index)});
    return first == pieces.begin();
  }

  CParagraph* Await(const CDocHandle& at) {
    if (!unsettled_ || at.IsBefore(*unsettled_)) unsettled_ = at;
    return nullptr;
  }

  CParagraph* Cut(CParagraph& paragraph, const Piece& piece) {
    CDocHandle at(document_, paragraph, FindWordStart(paragraph.text(), piece.index));
    if (is_begun_) return Await(at);
    SplitParagraph(at);
    EndLike(paragraph, piece.mark);
    at.SkipToTextChar();
    if (piece.mark != 0) CapitalizeChar(at);
    cut_.push_back(at.GetParagraphId());
    Correct(paragraph);
    Correct(at.GetParagraph());
    return &at.GetParagraph();
  }

  /// Ends the paragraph's text with the mark that the program had put there.
  void EndLike(CParagraph& paragraph, char16_t mark) {
    CDocHandle at(document_, paragraph, paragraph.GetTextLength());
    while (!at.IsAtParagraphTextStart() && IsSpaceOrLockspace(at.GetPreviousChar())) {
      at.MoveChars(-1);
      DeleteChars(at, 1);
    }
    if (at.IsAtParagraphTextStart()) return;
    CDocHandle last(at);
    last.MoveChars(-1);
    if (last.GetTextType() == kAutoText && last.GetChar() != mark) DeleteChars(last, 1);
    if (mark != 0) CloseSentence(last, mark);
  }

  /// Where somebody has cut a paragraph and joined it again, the mark of its first part is left.
  void MendMarksWithin(CParagraph& paragraph, std::span<const Piece> pieces) {
    for (std::size_t i = pieces.size(); i-- > 1;) {
      const bool is_within = pieces[i].paragraph == pieces[i - 1].paragraph && pieces[i].IsWord();
      if (!is_within || !pieces[i].keeps_mark) continue;
      if (CParagraph* const rest = Cut(paragraph, pieces[i])) Join(*rest, {pieces[i]});
    }
  }

  /// The strokes of the next speaker have ended a paragraph as the question or answer for which
  /// they took it, before it was made what it is.
  void MendMark(CParagraph& paragraph, int number) {
    if (!paragraph.Next() || paragraph.Next()->IsPrintCommand()) return;
    // What is an answer now doesn't end as the question did that it was.
    const int format = earlier_[number].format;
    if (format != BegunParagraph::kAsWritten && format != paragraph.GetFormat()) return;
    const std::vector<Piece> pieces = ReadPieces(*paragraph.Next());
    if (pieces.empty() || pieces.front().paragraph == number) return;
    const char16_t mark = pieces.front().mark;
    // A heading that somebody has made of it takes none, nor does what he has cut through.
    if (mark != 0 || earlier_[number].ends_open || !HoldsTestimony(document_, paragraph)) {
      EndLike(paragraph, mark);
    }
  }

  void MakeLike(CParagraph& paragraph, const BegunParagraph& earlier) {
    if (earlier.is_given || earlier.format == BegunParagraph::kAsWritten) return;
    CDocHandle at(document_, paragraph);
    const std::string examiner = ReadByLine(document_, paragraph);
    // Where it names nobody, it may go on for whoever is named above it.
    const bool is_unnamed = earlier.label.empty();
    if (is_unnamed || paragraph.GetFormat() != earlier.format) ApplyFormat(at, earlier.format);
    if (!is_unnamed && at.GetLabelText() != earlier.label) SetSpeakerLabel(at, earlier.label);
    CapitalizeSentenceStart(at);
    // Whoever is named there by hand is also in the by-lines that follow for the same one.
    const std::string now = ReadByLine(document_, paragraph);
    if (examiner.empty() || now.empty()) return;
    stage_.FollowCorrections({.examiner = examiner}, {.examiner = now});
  }

  /// Brings back lines such as "BY MR. FOX:" that somebody has put before the paragraph, and a "Q."
  /// for what goes on in it. The one `before` is there.
  void InsertLines(CParagraph& paragraph, int number, int before) {
    int first = number;
    const auto is_line = [](const BegunParagraph& each) {
      const bool names_next = each.goes_on && each.format != BegunParagraph::kAsWritten;
      return each.is_line && !each.is_given &&
             (names_next || (each.IsByHand() && !each.label.empty()));
    };
    while (first > 0 && first - 1 != before && is_line(earlier_[first - 1])) --first;
    const CParagraph* const above = paragraph.Previous();
    const bool are_there = above && above->GetStrokes() == 0 && above->GetPlainText().empty();
    if (are_there || first == number) return;
    if (is_begun_) {
      Await({document_, paragraph});
      return;
    }
    for (; first < number; ++first) {
      CDocHandle at(document_, paragraph);
      MakeParagraphAbove(at);
      lines_.insert(at.GetParagraphId());
      MakeLike(at.GetParagraph(), earlier_[first]);
    }
  }

  CTranInfo& stage_;
  CEngDoc& document_;
  const BegunParagraphs& earlier_;
  std::set<int>& lines_;
  bool joins_cut_ = false;
  bool is_begun_ = false;                ///< for a paragraph that is still being written
  std::optional<CDocHandle> unsettled_;  ///< its text from here on
  std::vector<int> cut_;  ///< the ids of paragraphs that were cut off, and stay so
};

}  // namespace

/// What the entry for the next strokes has begun in an earlier translation.
std::span<const BegunParagraph> CTranInfo::FindEarlierParagraphs(int count) const {
  if (!earlier_paragraphs_ || count == 0) return {};
  return earlier_paragraphs_->Find(at_.GetParagraph(), FindNextStroke() + count - 1);
}

/// Which text of the conflict somebody has chosen for the next strokes there; 0 if nobody has.
int CTranInfo::FindEarlierChoice(const TranslatedEntry& entry) const {
  const bool may_be_chosen = earlier_paragraphs_ && entry.strokes > 0 &&
                             entry.text_type != kUntranslated && entry.text.starts_with('\\');
  if (!may_be_chosen) return 0;
  const CParagraph& paragraph = at_.GetParagraph();
  const int next = FindNextStroke();
  return earlier_paragraphs_->chosen().Find(
      paragraph.GetStrokeUnit(next), CountStrokesBefore(paragraph) + paragraph.FindEntryStart(next),
      entry.text);
}

bool CTranInfo::IsCutOff() const {
  return parts_->writer.history().FindLeftParagraph() != nullptr ||
         (earlier_paragraphs_ &&
          earlier_paragraphs_->FindCutBefore(at_.GetParagraph(), FindNextStroke()));
}

const BeginningEntry* CTranInfo::FindKeptEntry(std::string_view keys) const {
  if (!earlier_paragraphs_) return nullptr;
  return earlier_paragraphs_->FindKept(at_.GetParagraph(), FindNextStroke(), keys);
}

/// Not from its end, from where new text would push the position into the next one.
void CTranInfo::RepeatFromLastParagraph() {
  repeated_.MoveTo(at_.GetDocument().GetLastParagraph(), -1);
}

void CTranInfo::RepeatParagraphs(bool to_end) {
  if (!earlier_paragraphs_) return;
  // A delete stroke may have taken its paragraph back into the one before.
  CParagraph* at = repeated_.paragraph();
  Repeater repeater(*this, *earlier_paragraphs_, parts_->lines);
  parts_->unsettled.reset();
  parts_->writer.history().KeepThrough([&] {
    while (at && (to_end || at->Next())) at = repeater.Mend(*at);
    if (at && sending_output_) parts_->unsettled = repeater.FindUnsettled(*at);
  });
  RepeatFromLastParagraph();
}

void CTranInfo::RepeatMoves() {
  CEngDoc& document = at_.GetDocument();
  if (!earlier_paragraphs_ || !MoveParagraphsAgain(document, *earlier_paragraphs_, parts_->lines)) {
    return;
  }
  // What stood between two parts of an answer no longer keeps them from being one.
  Repeater repeater(*this, *earlier_paragraphs_, parts_->lines);
  repeater.JoinCut();
  for (CParagraph* at = &document.GetFirstParagraph(); at;) at = repeater.Mend(*at);
  at_.MoveToDocumentEnd();
  GoOnWithText();
}

}  // namespace quorvex
