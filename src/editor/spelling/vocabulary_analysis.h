#pragma once

#include <filesystem>
#include <map>
#include <string>
#include <vector>

#include "dictionary/dix_entry.h"

namespace quorvex {

class CEngDoc;

/// The words of documents that dictionaries lack, and entries of dictionaries that contradict each
/// other. The documents and dictionaries aren't changed.
struct VocabularyAnalysis {
  /// New words and then recurring phrases, with one on each line. Empty when the documents have no
  /// words.
  std::string word_list;
  /// Strokes that several dictionaries define, with their different texts: "sign | signing".
  std::vector<DixEntry> conflicts;
  /// The keys that the dictionaries have for each text. Only made for more than one dictionary.
  std::map<std::string, std::vector<std::string>> keys_by_text;
  std::vector<std::filesystem::path> unread;
};

/// Analyzes documents, which are transcripts or ".txt" files. The first dictionary is the main one.
/// If the user cancels, the result has what was found by then.
VocabularyAnalysis AnalyzeVocabulary(const std::vector<std::filesystem::path>& documents,
                                     const std::vector<std::filesystem::path>& dictionaries);

/// Writes the conflicts into an empty transcript. Their strokes are stored with the text, so that
/// the user can define the entries anew from there.
void WriteConflicts(CEngDoc& transcript, const VocabularyAnalysis& analysis,
                    const std::vector<std::filesystem::path>& dictionaries);

}  // namespace quorvex
