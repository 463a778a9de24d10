#pragma once

#include <filesystem>
#include <set>
#include <string>
#include <vector>

#include "document/eng_doc.h"
#include "writers/notes/note_doc.h"

namespace quorvex {

/// Strokes whose words are redacted. Notes don't tell that, so a transcript into which they are
/// translated again has it from its forerunner, and redacts the words as it writes them. It keeps
/// the strokes until all notes have been translated, and those of redacted words that are deleted.
class RedactedStrokes {
 public:
  /// Those that the transcript keeps.
  explicit RedactedStrokes(const CEngDoc& document);

  /// To be called before redacted text is deleted. The notes still have its strokes.
  static void KeepDeleted(const CDocHandle& start, const CDocHandle& end);
  /// To be called when all notes have been translated: the transcript keeps only the strokes whose
  /// redacted words it lacks.
  static void ForgetWritten(CEngDoc& document);
  /// Whether the translation at the position has lost redacted words, and nothing is left of it but
  /// these strokes.
  static bool AreOfDeleted(const CDocHandle& at, const StrokeRange& strokes);

  /// Adds what the transcript itself has redacted, and removes what is open there.
  void Follow(const CEngDoc& transcript);
  /// Adds strokes that somebody has put into the notes within a redacted passage: those that the
  /// transcripts lack, with redacted ones on both sides.
  void AddInserted(const std::filesystem::path& notes);
  /// Leaves out all strokes that these notes lack: they hold a part of another job's.
  void LimitTo(const std::vector<TimedStroke>& notes);
  /// Lets the transcript hide the words, if the earlier one did, and adds the strokes to those that
  /// it keeps.
  void KeepIn(CEngDoc& document) const;

  /// Redacts the words of these strokes in a transcript where they are open.
  void RedactIn(CEngDoc& transcript) const;

  void Add(const ParagraphUnit& stroke);
  bool IsEmpty() const { return strokes_.empty(); }
  bool Hold(const ParagraphUnit& stroke) const;
  /// Whether the notes have all of them with the same times, by which they are known, and nothing
  /// is redacted that no strokes have written.
  bool AreIn(const CNoteDoc& notes) const;
  /// Whether another version of the transcript shows none of them.
  bool AreHiddenIn(const CEngDoc& transcript) const;

 private:
  RedactedStrokes() = default;
  void Follow(const CParagraph& first, const CParagraph& last);

  std::set<std::string> strokes_;
  std::set<std::string> open_;  ///< those of the transcripts that are followed
  bool hides_words_ = false;
};

/// For each stroke of the paragraph that has been translated, whether any of its words are left.
std::vector<bool> FindStrokesWithText(const CParagraph& paragraph);
/// Whether strokes have written any of its words. What somebody types at a stroke's place stays
/// with that stroke.
bool HasWordsOfStrokes(const CParagraph& paragraph);
bool HasWordsOfStrokes(const CEngDoc& transcript);

}  // namespace quorvex
