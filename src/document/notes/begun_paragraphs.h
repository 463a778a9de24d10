#pragma once

#include <functional>
#include <map>
#include <memory>
#include <set>
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "document/eng_doc.h"
#include "document/model/stroke_order.h"
#include "document/notes/begun_paragraph.h"
#include "document/notes/chosen_texts.h"
#include "document/notes/included_texts.h"
#include "document/notes/kept_commands.h"

namespace quorvex {

/// Where the word begins that the letter belongs to, with what stands before it without a blank:
/// "$200", or a quotation mark.
int FindWordStart(const CodedText& text, int index);

/// The strokes whose entry begins with the paragraph, but for a mark that it has put before it. No
/// paragraph if there are none: the entry may have written words before.
StrokesOfParagraph FindFirstStrokes(const CParagraph& paragraph);

/// Whether the program has begun the paragraph without a stroke for it, as it does at the start of
/// a transcript and behind a page break. Whoever begins one by hand gives it another time.
bool IsBegunByProgram(const CParagraph& paragraph);

/// The paragraph of whoever speaks on in this one behind "(Pause.)" or the like, which others have
/// typed meanwhile and no notes bring back. The program has begun it then, with the time of a
/// stroke: who begins one by hand gives it another. Null where nobody does.
const CParagraph* FindSpeechBeforeAside(const CEngDoc& transcript, const CParagraph& paragraph);

/// Who speaks where, and whether he asks or answers. Notes don't tell that: what an entry means is
/// a matter of the day, and somebody may have mended wrong strokes, or have cut and joined
/// paragraphs by hand. So a transcript into which notes are translated again has it from its
/// forerunner: each word that stood there comes into the same paragraph as then. See
/// `RedactedStrokes` for what is redacted there.
class BegunParagraphs {
 public:
  static constexpr int kNone = -1;

  /// A word of an entry, which may have begun further paragraphs. Somebody may have cut or joined
  /// them.
  struct Word {
    std::u16string text = {};  ///< none where a paragraph begins
    int paragraph = kNone;
    char16_t mark = 0;  ///< as below
    int given = kNone;
  };

  /// Where the transcript has a stroke.
  struct Place {
    int paragraph = kNone;  ///< its number; none when whoever speaks there hasn't said it
    int order = kNone;      ///< how many strokes stand before it
    bool begins = false;    ///< the stroke has begun it
    bool has_word = false;  ///< and not only a mark, a paragraph, or a word that was deleted
    char16_t mark = 0;      ///< the one that the program has put before the word, if any
    bool keeps_mark = false;  ///< only since somebody had cut the paragraph there
    int given = kNone;      ///< the number of the paragraph into which the notes alone have put it
    bool was_beginning = false;    ///< the stroke has begun that
    std::vector<Word> words = {};  ///< if it is the entry's last stroke

    int GetLastParagraph() const { return words.empty() ? paragraph : words.back().paragraph; }
  };

  /// A paragraph that somebody has pasted while a machine wrote. All strokes come from that then.
  struct Pasted {
    std::u16string letters;  ///< of all words, without blanks
    int paragraph = kNone;
    int order = kNone;  ///< among the strokes
    char16_t mark = 0;  ///< before it
    /// Those that seem to have written it. If they have written something else, that was struck.
    std::vector<std::string> strokes = {};
    bool is_within = false;  ///< it stands in a paragraph that others have written
  };

  explicit BegunParagraphs(const CEngDoc& transcript);

  using Test = std::function<bool(const BegunParagraph&)>;
  /// The first one in the transcript. Null when there is none.
  const BegunParagraph* FindFirst(const Test& is_meant) const;
  /// Lets the entry that has begun these paragraphs do so again, though the dictionaries no longer
  /// have it.
  void Keep(const Test& is_meant, const BeginningEntry& entry);
  void Remove(const Test& is_meant);
  /// Tells what would have begun paragraphs where none are begun, by the identity of the first
  /// stroke: somebody has joined them to the one before, the entry came later, or whoever had one
  /// had said nothing there.
  void SetMissing(std::map<std::string, BeginningEntry> entries);
  /// Tells which strokes have lost their text (`FindDeletedSittings`) or were left out.
  void SetStruck(std::set<std::string> strokes) { struck_ = std::move(strokes); }
  const std::set<std::string>& struck() const { return struck_; }
  /// Tells which of the `notes` the job has got later than others that were written behind them.
  /// They stand behind these only for that reason, unless somebody has moved them since.
  void SetReadIn(const std::vector<std::string>& notes, const std::set<int>& read_in);
  const std::set<std::string>& read_in() const { return read_in_; }
  /// What somebody has put between the paragraphs.
  const KeptCommands& commands() const { return commands_; }
  /// What somebody has chosen for conflicts.
  void SetChosen(ChosenTexts chosen) { chosen_ = std::move(chosen); }
  const ChosenTexts& chosen() const { return chosen_; }
  /// The stored texts that stand there.
  void SetIncluded(std::shared_ptr<const IncludedTexts> texts) { included_ = std::move(texts); }
  std::shared_ptr<const IncludedTexts> included() const { return included_; }
  /// Gives pasted words the strokes that have written them, if the transcript lacks exactly these
  /// words at their old place. `written` are all strokes that have text, and `given` is as below.
  void TakePasted(const BegunParagraphs& given, std::set<std::string>& written);
  /// Finds out what is somebody's work: the notes alone have given the paragraphs of the
  /// other transcript.
  void CompareWith(const BegunParagraphs& given);
  /// Forgets what this stroke has begun if such a paragraph is among it.
  void Remove(const ParagraphUnit& stroke, const Test& is_meant);

  const BegunParagraph& operator[](int number) const { return all_[number]; }

  // For strokes in the new transcript, by their paragraph and their number there:

  /// Null when the earlier one lacks the stroke.
  const Place* FindPlace(const CParagraph& paragraph, int stroke) const;
  /// Whether somebody had begun another paragraph by hand between these strokes of the notes.
  bool WasCutBetween(const ParagraphUnit& stroke, const ParagraphUnit& next) const;
  /// The same for a stroke of the new transcript and the one before. Null if nobody had.
  const Place* FindCutBefore(const CParagraph& paragraph, int stroke) const;
  /// The paragraphs that a translation ending in this stroke has begun.
  std::span<const BegunParagraph> Find(const CParagraph& paragraph, int stroke) const;
  /// The kept entry for the strokes from this one on. `keys` may end before the entry's.
  const BeginningEntry* FindKept(const CParagraph& paragraph, int stroke,
                                 std::string_view keys) const;

 private:
  using Numbers = std::map<const CParagraph*, int>;

  void ReadWords(const CParagraph& paragraph, const Numbers& numbers);
  int FindBegunBehind(const Place& place, const std::string& stroke) const;
  bool IsCut(const Place& place, const Place& next) const;

  std::vector<BegunParagraph> all_;
  /// By the stroke's identity. Another day of the job may have the same stroke at the same time.
  std::map<std::string, std::vector<Place>> places_;
  std::vector<Pasted> pasted_;
  std::vector<BeginningEntry> kept_;
  std::map<std::string, BeginningEntry> missing_;
  std::set<std::string> struck_;
  std::set<std::string> read_in_;
  KeptCommands commands_;
  ChosenTexts chosen_;
  std::shared_ptr<const IncludedTexts> included_;
};

}  // namespace quorvex
