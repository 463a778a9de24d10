#pragma once

#include <filesystem>
#include <map>
#include <string>
#include <vector>

#include "dictionary/dix_entry.h"

namespace quorvex {

class CEngDoc;

/// What documents need that dictionaries lack, and where dictionaries get in each other's way.
/// Nothing that is read is changed.
struct VocabularyAnalysis {
  /// The new words, then recurring phrases, a line each; empty when the documents have no words.
  std::string word_list;
  /// Strokes that several dictionaries define, with their different texts: "sign | signing".
  std::vector<DixEntry> conflicts;
  /// Like the conflicts, only with more than one dictionary.
  std::map<std::string, std::vector<std::string>> keys_by_text;
  std::vector<std::filesystem::path> unread;
};

/// Documents are transcripts and ".txt" files. The first dictionary is the main one. When the user
/// cancels, the result is what was gathered by then.
VocabularyAnalysis AnalyzeVocabulary(const std::vector<std::filesystem::path>& documents,
                                     const std::vector<std::filesystem::path>& dictionaries);

/// Into an empty transcript, with strokes behind the steno, so that entries can be defined anew
/// from there.
void WriteConflicts(CEngDoc& transcript, const VocabularyAnalysis& analysis,
                    const std::vector<std::filesystem::path>& dictionaries);

}  // namespace quorvex
