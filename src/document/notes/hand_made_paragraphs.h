#pragma once

#include <map>
#include <optional>
#include <set>
#include <span>
#include <string>
#include <vector>

#include "document/eng_doc.h"

namespace quorvex {

// Paragraphs that somebody has cut or joined by hand. Notes don't tell that, so a new translation
// has it from the earlier transcript.

/// The first stroke of the text if the paragraph begins amidst what strokes have written. An entry
/// that ends a sentence and begins a paragraph leaves one that looks the same.
std::optional<ParagraphUnit> FindStrokeOfCut(const CParagraph& paragraph);
/// The strokes of a paragraph's last word or mark, and all behind them.
std::vector<ParagraphUnit> ReadLastStrokes(const CParagraph& paragraph);

/// Strokes without words amidst a paragraph.
struct WordlessStrokes {
  /// What they have meant in the transcript. If that begins paragraphs, somebody has joined this
  /// one to the one before.
  std::set<std::string> entries;
  std::string mark;  ///< the entry for the mark by which the program has closed the one before
};

class JoinedParagraphs {
 public:
  explicit JoinedParagraphs(const CEngDoc& transcript);

  /// What is known of the strokes of one entry. No entries when they have words or begin
  /// paragraphs.
  WordlessStrokes Find(std::span<const ParagraphUnit> strokes) const;

 private:
  std::map<std::string, std::string> marks_;  ///< before each stroke without words, by its identity
  std::map<std::string, std::set<std::string>> entries_;  ///< by their keys
};

}  // namespace quorvex
