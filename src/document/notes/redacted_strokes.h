#pragma once

#include <set>
#include <string>

#include "document/eng_doc.h"
#include "writers/notes/note_doc.h"

namespace quorvex {

/// Strokes whose words are redacted. Notes don't tell that, so a transcript into which they are
/// translated again has it from its forerunner, and redacts the words as it writes them. It keeps
/// the strokes until all notes have been translated.
class RedactedStrokes {
 public:
  /// Those that the transcript has from its forerunner.
  explicit RedactedStrokes(const CEngDoc& document);

  /// Adds what the transcript itself has redacted, and removes what is open there.
  void Follow(const CEngDoc& transcript);
  /// Lets the transcript hide the words, if the earlier one did, and keeps the strokes in it.
  void KeepIn(CEngDoc& document) const;

  bool IsEmpty() const { return strokes_.empty(); }
  bool Hold(const ParagraphUnit& stroke) const;
  /// Whether the notes have all of them with the same times, by which they are known, and nothing
  /// is redacted that no strokes have written.
  bool AreIn(const CNoteDoc& notes) const;
  /// Whether another version of the transcript shows none of them.
  bool AreHiddenIn(const CEngDoc& transcript) const;

 private:
  std::set<std::string> strokes_;
  bool hides_words_;
};

}  // namespace quorvex
