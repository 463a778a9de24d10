#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <deque>
#include <functional>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "core/text/chars.h"
#include "document/model/stretch.h"
#include "document/sharing/letter_place.h"
#include "realtime/receivers_letters.h"
#include "realtime/redacted_word.h"

namespace quorvex {

class HiddenText;

/// The words that an output has been given, and where they stand in the transcript. Receivers may
/// be away, and some get their last rows again: a word that is redacted meanwhile must not go out
/// any more.
class SaidWords {
 public:
  /// `letters`: those that the receiver has. All text here consists of them.
  explicit SaidWords(ShownLetters letters) : letters_(letters) {}

  /// Notes running text that goes out now: a word or a piece of one. `place` is where its first
  /// character stands; none when nobody knows. Returns its number, by which the queue knows it.
  int Add(std::u16string text, const std::optional<CDocHandle>& place);
  /// The same for a word that goes out again. Nothing of it is ever taken back.
  int AddAgain(std::u16string text, const std::optional<CDocHandle>& place);
  /// Notes what stands in front of a paragraph, such as "Q.", and where that begins.
  void AddHead(std::u16string text, const CDocHandle* place);
  void TakeBackHead(bool has_gone_out);
  /// To be called when the last character was taken back, and returns it. What comes next takes the
  /// place of a word that has gone. `erased`: how many the receiver has to erase for it, since some
  /// words have left otherwise than they were said.
  char16_t TakeBackCharacter(int& erased);
  /// The same if it's a blank. Returns whether it was.
  bool TakeBackBlank();
  /// For receivers that can't erase: whether they still show text at the end that was taken back.
  bool EndsInTakenBack() const { return FindTakenBack() < words_.size(); }
  /// The same: whether the mark of a word would stand behind another one there, or behind a name.
  bool TakesNoMark() const;
  /// How many characters of the text that comes next the receiver shows already. They count as said
  /// again.
  std::size_t TakeUp(std::u16string_view text, const std::optional<CDocHandle>& place);
  /// The same for text that the same strokes have written in another way, such as "3:30" for "three
  /// thirty". What the receiver shows stands for it from now on.
  std::size_t TakeUpRewritten(std::u16string_view text, const std::optional<CDocHandle>& place);
  /// Takes back what the receiver has of the word that goes on, and returns it with the blanks in
  /// front: the word is sent as a whole, so the place of its end moves to its start. Nothing when
  /// it has more letters than that.
  std::u16string TakeBackWordStart(int most_letters, std::optional<CDocHandle>& place);
  /// Whether the end of the last word was taken back, and not the rest.
  bool EndsInHalfWord() const { return FindHalfWord() > 0; }
  /// Takes back what is left of that word, and returns it with the blank in front. `place` is where
  /// it stands, if anybody knows.
  std::u16string TakeBackHalfWord(std::optional<CDocHandle>& place);
  /// Whether text without a blank would join the last word.
  bool IsInWord() const { return !ends_word_; }
  /// Whether text at a place does so. Others may stand between them that the receiver has missed.
  bool GoesOnAt(const std::optional<CDocHandle>& place) const;
  /// To be called when another word comes next, though no blank stands before it.
  void EndWord() { ends_word_ = true; }
  /// To be called when what has stood between the last word and the next was taken back.
  void GoOnWithWord() { ends_word_ = false; }
  /// Notes a record that goes out now: no running text, but it tells what stands in these places.
  /// Returns its number.
  int AddRecord(const std::vector<Stretch>& places);

  struct Word {
    int number;
    const CDocHandle* at;
  };
  /// The words from one number to another that stand in this transcript.
  std::vector<Word> FindWords(const CEngDoc& document, int first, int last) const;
  /// The first word or mark from this number on that stands in a transcript; the next number when
  /// there is none.
  int FindNextWord(int from) const;
  /// Where the last word was said that still stands in a transcript; null when there is none.
  const CDocHandle* FindLastPlace() const;
  /// Whether the transcript is still open in which words from this number on were said, or sent
  /// again as a correction.
  bool StandThere(int from) const;
  /// Whether nobody knows any more where a word stands, since its transcript was closed.
  bool IsGone(int number) const;
  /// Where the last paragraph begins, if it has no word yet; null otherwise.
  const CDocHandle* FindEmptyParagraph() const;
  /// Whether this is the number of text that was given to `Add`.
  bool IsRunningText(int number) const;
  /// Where the first word in these letters was said that still stands there, if they are the last
  /// ones. Null when a name comes before it, or nobody knows.
  const CDocHandle* FindStartOf(std::u16string_view letters) const;
  /// The number from which on the last words fill so many letters.
  int FindLastLetters(std::size_t count) const;
  /// The number of the last word or record.
  int last_number() const { return last_number_; }

  /// What is to leave in the place of a word, if somebody has deleted or corrected it since: as it
  /// reads now, or nothing. None when it stands there yet. `is_theirs` says whether the receiver is
  /// to have a character for it.
  using IsTheirs = std::function<bool(const CDocHandle& at)>;
  std::optional<std::u16string> FindChange(int number, const IsTheirs& is_theirs) const;
  /// To be called when so many characters have left for a word.
  void NoteLeft(int number, std::size_t characters);
  /// Has deleted words be hidden like redacted ones, from this number on.
  void HideDeleted(int from, const IsTheirs& is_theirs);

  /// Whether a word has come or its transcript has changed since the last look.
  bool MayHaveChanged() const;
  /// The words that were redacted since the last call, the last one first. `erases`: what was taken
  /// back has gone from the screen too. Words before the number `from` are left for another call,
  /// but for the last ones. `waiting`: the first word that hasn't left yet.
  std::vector<RedactedWord> TakeRedacted(bool erases, int from, int waiting);
  /// The records of which something was redacted since the last call: they mustn't go out.
  std::vector<int> TakeRedactedRecords(int from);
  /// Finds the places of words again that somebody has deleted and brought back, and that of one
  /// which is still to be said.
  void FindReturned(std::optional<LetterPlace>& waiting);
  /// Gives words their places again whose transcript was closed.
  void FindGone(const std::map<int, CDocHandle>& places);
  /// Forgets the words from this number on: they are said by somebody else.
  void ForgetFrom(int number);
  /// Forgets words before this number, but for the last ones, and the records between them.
  void Forget(int number);

 private:
  enum Look { kOpen, kSentAsMarks, kToBeHidden };
  enum Kind { kRunning, kAgain, kHead };
  struct Entry {
    int number;
    std::u16string text;
    std::optional<LetterPlace> place;
    std::size_t left;  ///< characters that weren't taken back
    bool begins_word;
    Kind kind = kRunning;
    Look look = kOpen;
    std::ptrdiff_t unsent = 0;  ///< of `left`; less than 0 when more has left
    bool is_deleted = false;
    StrokeRange strokes{};  ///< that have written it, in their paragraph
    ParagraphUnit last_stroke{};
    std::optional<std::u16string> shown{};  ///< what the receiver has in its place

    /// Whether what the receiver shows of it stands for the next entry, too.
    bool BelongsToNext() const { return kind == kRunning && text.empty(); }
    /// What is on a screen of it. `erases`: what was taken back has gone from there.
    std::u16string_view GetShown(bool erases) const {
      return shown ? *shown : std::u16string_view(text).substr(0, erases ? left : text.size());
    }

    bool IsTakenBack() const { return left < text.size(); }
    bool IsBlank() const { return std::ranges::all_of(text, IsSpaceOrLockspace); }
    bool StandsThere() const {
      return kind == kRunning && left > 0 && place && place->paragraph() != nullptr;
    }
  };

  Entry* FindLastSaid();
  std::size_t FindHalfWord() const;
  std::size_t FindTakenBack() const;
  std::size_t TakeUpFrom(std::size_t first, std::u16string_view text,
                         const std::optional<CDocHandle>& place);
  static bool IsWrittenAnew(const Entry& said, const CParagraph& paragraph);
  std::size_t FindLastOnes() const;
  struct Spot {
    std::vector<const Entry*> words{};
    std::optional<int> end{};  ///< where the next word stands in the paragraph
    bool is_last = true;       ///< nothing was said behind them
  };
  Spot FindSpot(std::size_t word) const;
  static bool WasEdited(const Entry& said, int begin, int end);
  Look LookUp(const Entry& entry, int next, const HiddenText& hidden) const;
  std::vector<std::u16string> GetReadings(std::size_t piece) const;
  std::u16string GetLettersBehind(std::size_t piece, bool erases, int from = 0) const;

  struct Place {
    CDocHandle start;
    StayingPosition end;

    bool IsHidden() const;
  };
  struct Record {
    int number;
    std::vector<Place> places;
  };

  ShownLetters letters_;
  std::deque<Entry> words_;
  std::deque<Record> records_;
  /// What the last look went by: of the last word, its transcript, and whether that hides anything.
  struct State {
    int number = 0;
    std::uint64_t revision = 0;
    bool hides = false;

    bool operator==(const State&) const = default;
  };
  State GetState() const;

  std::optional<CDocHandle> last_head_;
  State looked_at_;
  int last_number_ = 0;
  int returns_ = 0;  ///< up to the last look for words that have come back
  bool ends_word_ = true;
};

}  // namespace quorvex
