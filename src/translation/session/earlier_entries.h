#pragma once

#include <cstddef>
#include <map>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "dictionary/dix_entry.h"
#include "document/eng_doc.h"

namespace quorvex {

class CDixDoc;
struct BegunParagraph;
struct TranslatedEntry;

/// Behind which strokes an entry goes on in the transcript, by their identity. There may be a pause
/// that only a global has reached over.
std::set<std::string> ListStrokesWithinEntries(const CEngDoc& transcript);

/// The entries that have written a transcript, and the delete strokes and macros of `main`, if
/// there is one. Some entries have had several meanings in the course of a day.
class EarlierEntries {
 public:
  EarlierEntries(const CEngDoc& transcript, CDixDoc* main);

  /// Whether somebody has decided who is meant by the strokes that begin the paragraph.
  bool WereDecided(const BegunParagraph& paragraph) const;
  std::size_t CountMeanings() const;
  /// Puts those from before so many changes into a dictionary.
  void Store(CDixDoc& dictionary, std::size_t changes) const;
  /// What stands where a stroke still lacked its entry, by the stroke's identity.
  const std::map<std::string, std::string>& guesses() const { return guesses_; }

 private:
  using Meanings = std::vector<DixEntry>;

  void ReadKnown(const CEngDoc& transcript);
  void ReadFrom(const CEngDoc& transcript, CDixDoc& main);
  void ReadStrokes(const std::vector<ParagraphUnit>& strokes,
                   const std::vector<TranslatedEntry>& entries);
  void AddCommand(const ParagraphUnit& stroke, CDixDoc& main);
  void ReadGuesses(const CEngDoc& transcript);

  std::map<std::pair<LayoutId, std::string>, Meanings> entries_;  ///< by layout and keys
  std::size_t count_ = 1;
  std::map<std::string, std::string> guesses_;
};

}  // namespace quorvex
