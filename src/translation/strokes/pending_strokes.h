#pragma once

#include <cstdint>
#include <deque>
#include <string>
#include <vector>

#include "core/steno/steno.h"
#include "document/model/doc_handle.h"

namespace quorvex {

/// The strokes of a session that are not translated yet, oldest first. Every one is a unit of the
/// transcript's last paragraph from the moment it is recorded: of all strokes that the paragraph
/// counts, the pending ones are always the last.
class PendingStrokes {
 public:
  explicit PendingStrokes(CEngDoc& document) : document_(document) {}

  /// Why a stroke has no text.
  enum Mark : std::uint8_t { kCancelled = 1, kCommand = 2 };

  bool empty() const { return strokes_.empty(); }
  int size() const { return static_cast<int>(strokes_.size()); }
  const TimedStroke& operator[](int index) const { return strokes_[index].stroke; }
  /// The keys of consecutive strokes, as dictionaries have them; empty when there are fewer.
  std::string BuildStrokeKey(int first, int count) const;
  /// How many strokes the word has that begins at an index: more than one in the text layout only.
  int GetWordLength(int index) const;

  /// Puts a stroke on record in the transcript. `note` is its number in notes that may get marks.
  void RecordPendingStroke(TimedStroke stroke, int note = kNoNote);
  /// How many strokes have been recorded so far, translated ones included.
  int recorded() const { return recorded_; }
  /// Puts a stroke on record that runs a command and waits for no translation.
  void RecordCommand(TimedStroke stroke);
  /// Ends the last word: its last stroke says that it goes on, but nothing more has come.
  void EndWord();

  /// Takes the first strokes, which have been translated.
  std::vector<TimedStroke> Take(int count);
  /// The number in the notes of the first one; -1 if it isn't known.
  int GetFirstNote() const { return strokes_.empty() ? kNoNote : strokes_.front().note; }
  /// The numbers in the notes of those that were taken last.
  const std::vector<int>& notes_of_taken() const { return notes_of_taken_; }
  /// Takes the first strokes over into an earlier paragraph, whose last words go on with them.
  void MoveTo(CParagraph& earlier, int count);
  /// Takes over strokes whose text is held back and comes behind this paragraph's, or stands there
  /// already: others may have begun paragraphs between the strokes and this one.
  void BringHeld(int count);
  /// Marks strokes that have just been taken and give no text.
  void MarkPendingUnits(int count, Mark mark);
  /// Takes strokes out of those that wait, and marks them.
  void Discard(int first, int count, Mark mark);
  /// The places of some strokes among all that were recorded. Those that were taken last are in
  /// front of the first one.
  std::vector<int> FindPlaces(int first, int count) const;
  /// Lets strokes of these places wait again, behind the others. They were the last ones before
  /// they were cancelled. False when somebody has begun a paragraph since.
  bool BringBack(const std::vector<int>& places);
  /// Lets the first strokes of the last command wait again: its last one has been taken back.
  void TakeBackCommand(int strokes);
  /// Lets strokes that had been taken wait again, in front of the others. They are the last ones of
  /// the paragraph but for those that wait already. Returns how many wait again: fewer when
  /// somebody has put another paragraph behind some of them.
  int PutBack(int count);

  struct Range {
    int first = 0;
    int count = 0;  ///< 0: none
  };
  /// What the main dictionary makes of two delete strokes in a row.
  enum class DoubleDelete { kNoEntry, kIsDelete, kOtherEntry };
  /// The strokes that the first delete stroke takes out: the one before it and itself. None when
  /// the dictionary has to decide.
  Range FindCancelled(const std::string& delete_stroke, DoubleDelete twice) const;

 private:
  void Record(TimedStroke stroke, std::uint8_t mark);
  static constexpr int kNoNote = -1;
  struct Stroke {
    TimedStroke stroke;
    int repeats = 0;  ///< how many like it came directly before
    int note = kNoNote;
  };
  CParagraph& paragraph() const;
  /// The number in the paragraph of the first pending stroke.
  int FirstNumber() const;
  void SetMark(int stroke, int count, Mark mark);

  CEngDoc& document_;
  std::deque<Stroke> strokes_;
  std::vector<int> notes_of_taken_;
  int recorded_ = 0;
  StenoKeys last_recorded_;
  int repeats_ = 0;
};

/// Whether a stroke of the text layout goes on in the next one.
bool ContinuesWord(const TimedStroke& stroke);

}  // namespace quorvex
