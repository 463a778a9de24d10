#pragma once

#include <map>
#include <span>
#include <string>
#include <utility>
#include <vector>

#include "dictionary/dix_entry.h"
#include "document/eng_doc.h"
#include "translation/entries/entry_beginning.h"

namespace quorvex {

class BegunParagraphs;

struct Meaning : DixEntry {
  int since = 0;  ///< see `SourceEntry`
};

/// What strokes have meant in the course of a day, by layout and keys, in the order in which each
/// meaning was used first.
using MeaningsOfStrokes = std::map<std::pair<LayoutId, std::string>, std::vector<Meaning>>;

/// Finds out which entries have written the text of a transcript. To be asked from its beginning to
/// its end: where the text doesn't tell it, strokes mean what they meant before.
class EntryFinder {
 public:
  /// `paragraphs` are those of the transcript.
  EntryFinder(const CEngDoc& transcript, const BegunParagraphs& paragraphs,
              const MeaningsOfStrokes& meanings)
      : transcript_(transcript), paragraphs_(paragraphs), meanings_(meanings) {}

  /// The entry that the first of some strokes belong to. Null when the transcript doesn't know it.
  const DixEntry* Find(const CParagraph& paragraph, const StrokeRange& strokes);
  /// Whether the entry begins a paragraph, and hasn't written words before it.
  bool IsBeginning(const DixEntry& entry) { return Read(entry).is_paragraph; }
  /// Whether it puts in a stored text.
  bool IsInclusion(const DixEntry& entry) { return Read(entry).is_inclusion; }

 private:
  struct InForce {
    const DixEntry* last;
    std::size_t known = 1;  ///< how many meanings the strokes have had by then
  };

  std::span<const Meaning> FindKnownThen(const std::vector<Meaning>& meanings,
                                         const CParagraph& paragraph, int stroke);
  const EntryBeginning& Read(const DixEntry& entry);
  int Rate(const DixEntry& entry, const CParagraph& paragraph, int first_stroke);

  const CEngDoc& transcript_;
  const BegunParagraphs& paragraphs_;
  const MeaningsOfStrokes& meanings_;
  std::map<const DixEntry*, EntryBeginning> beginnings_;
  std::map<const std::vector<Meaning>*, InForce> in_force_;
};

}  // namespace quorvex
