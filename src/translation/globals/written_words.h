#pragma once

#include <string>
#include <vector>

#include "translation/globals/scratch_transcript.h"
#include "translation/strokes/longest_match.h"

namespace quorvex {

/// What strokes are translated to now, one entry after the other.
std::vector<TranslatedEntry> TranslateStrokes(CEngDoc& document, const DictionarySearch& search,
                                              const std::vector<ParagraphUnit>& strokes);

/// What they were translated to when they were written, as far as the transcript knows.
std::vector<TranslatedEntry> ReadWrittenStrokes(CEngDoc& document, const DictionarySearch& search,
                                                const std::vector<ParagraphUnit>& strokes);
/// What strokes are translated to now, for an outline that nobody has written here.
std::vector<TranslatedEntry> TranslateOutline(CEngDoc& document, const DixEntry& outline);
/// The dictionary that the user writes with, if it is open.
CDixDoc* FindMainDictionary();

struct SourceEntry;
class SourceEntries;

/// Strokes of a translation that a global has still to come to.
struct UntouchedStrokes {
  std::string outline;    ///< which it replaces
  std::size_t first = 0;  ///< of them
};

/// One translation as it stands in a transcript, and what it was written from. The transcript's
/// list of entries tells that, unless the file is an older one or somebody has picked the words.
/// Then it has to be guessed: the next guess is tried while one doesn't give the same text.
class WrittenWords {
 public:
  /// `cells`: from the one that the translation begins with up to the next translation.
  WrittenWords(const Excerpt& excerpt, CellRange cells, std::vector<ParagraphUnit> strokes);

  /// To be called when a global hasn't come to these strokes yet. They are then likely to have been
  /// other entries, and hidden text of theirs to be steno.
  void ExpectUntouched(UntouchedStrokes strokes);
  /// Takes the entry that the transcript has known last after all: an earlier global has written
  /// it, or this one, which has moved the word and meets it again. False when it was taken already.
  bool TakeAsReplaced();

  /// To be called when the words that stand here aren't what their entry writes.
  void ForgetEntries();

  std::vector<WrittenPiece> GetPieces(CEngDoc& document, const DictionarySearch& search) const;
  /// Goes on to the next guess. False when there is none.
  bool TryNext();
  void TakeAsItStands() { guess_ = guesses_.size() - 1; }
  /// Goes back to the first guess that can be right: no known word was written for strokes that no
  /// dictionary has, and none where there is no word, unless somebody has deleted it. False when
  /// that is the present one.
  bool TryAgain(CEngDoc& document, const DictionarySearch& search);

  /// Whether this is the likelier one of two guesses at the same words.
  bool IsLikelierThan(const WrittenWords& other) const { return guess_ < other.guess_; }

  const CellRange& cells() const { return cells_; }
  const std::vector<ParagraphUnit>& strokes() const { return strokes_; }
  /// The index behind the last letter that isn't a blank.
  int words_end() const { return words_end_; }
  /// Whether somebody has joined the paragraph that they have begun to the one before.
  bool IsJoined() const { return guesses_[guess_].is_other_paragraph && !BeginsParagraph(); }
  /// The entries as they are written there then.
  std::vector<WrittenPiece> Join(CEngDoc& document, std::vector<WrittenPiece> entries) const;
  /// Whether an entry has written the words, as opposed to somebody's choice or correction.
  bool IsAsWritten() const { return guesses_[guess_].source < Source::kChoice; }

 private:
  enum class Source { kDictionaries, kNoDictionary, kChoice, kWords, kAsItStands };
  struct Guess {
    Source source;
    bool is_hidden = false;           ///< by hand, as opposed to a redaction that was in force
    bool is_joined_by_other = false;  ///< the word before it wants no blank
    bool is_untouched = false;        ///< by the global
    bool is_other_paragraph = false;  ///< somebody has changed what they have begun,
    bool is_cut_behind = false;       ///< or has begun another paragraph behind them
    std::size_t earlier = 0;          ///< how many versions of the entries ago
    std::size_t choice = 0;           ///< of the texts of a conflict, the likeliest first
  };

  bool BeginsParagraph() const { return At(cells_.first).kind == Cell::kParagraph; }
  const SourceEntry* FindSpelled(const SourceEntries& written) const;
  TranslatedEntry NewEntry(std::string text) const;
  bool AddChoice(std::vector<TranslatedEntry> entries, std::vector<WrittenPiece>& pieces) const;
  bool IsGuessedBreak(int index) const;
  int FindMarkBefore(int paragraph) const;
  int FindOwnBlanksEnd() const;
  void AddWords(CEngDoc& document, std::vector<WrittenPiece>& pieces) const;
  void AddAsItStands(CellRange cells, int strokes, std::vector<WrittenPiece>& pieces) const;
  bool IsOnlyTypedBehind() const;
  void AddTypedText(std::vector<WrittenPiece>& pieces) const;
  bool IsParagraphAsWritten(const CEngDoc& document, const std::vector<WrittenPiece>& pieces) const;
  void MendParagraph(CEngDoc& document, std::vector<WrittenPiece>& pieces) const;
  WrittenPiece ParagraphAt(int index) const;
  std::string DescribeParagraph(const CEngDoc& document) const;
  std::string DescribeWords() const;
  const Cell& At(int index) const { return (*excerpt_)[static_cast<std::size_t>(index)]; }

  const Excerpt* excerpt_;
  CellRange cells_;
  std::vector<ParagraphUnit> strokes_;
  int words_end_ = 0;
  int own_end_ = 0;  ///< of the letters that strokes have written
  int type_ = kPlainText;
  UntouchedStrokes untouched_;
  std::vector<Guess> guesses_;
  std::size_t guess_ = 0;
};

}  // namespace quorvex
