#include "editor/spelling/job_words.h"

#include <algorithm>
#include <vector>

#include "core/text/code_page.h"
#include "document/job/job_dictionaries.h"
#include "editor/edit_session.h"
#include "spelling/compound_words.h"

namespace quorvex {

const std::unordered_set<std::u16string>& JobWords::Find(EditSession& edit) {
  CDixDoc* const dictionary =
      edit.settings().use_job_dic ? OpenJobDictionary(edit.document(), 0, kOnlyLoaded) : nullptr;
  const std::uint64_t revision = dictionary != nullptr ? dictionary->store().revision() : 0;
  if (dictionary == dictionary_ && revision == revision_) return words_;
  dictionary_ = dictionary;
  revision_ = revision;
  words_.clear();
  if (dictionary == nullptr) return words_;
  const std::vector<DixEntry> entries = dictionary->store().Snapshot();
  if (entries.size() >= kLargeJobDictionary) return words_;
  for (const DixEntry& entry : entries) {
    for (const std::string& word : SplitIntoWords(entry.text)) {
      for (const std::string& piece : SplitCompound(word)) words_.insert(StdStringToWString(piece));
    }
  }
  return words_;
}

}  // namespace quorvex
