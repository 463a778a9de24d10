#pragma once

#include <filesystem>
#include <memory>
#include <vector>

#include "dictionary/dix_registry.h"
#include "dictionary/files/dix_journal.h"
#include "windows/frame/services/main_dictionary.h"

namespace quorvex {

class DocumentWindows;

/// Keeps the user's main dictionary open.
class UsersDictionary final : public MainDictionary {
 public:
  explicit UsersDictionary(DocumentWindows& windows) : windows_(windows) {}

  void OpenMainDictionary() override;
  void CloseMainDictionary() override;
  void CloseForReplacement() override;
  CDixDoc* document() const override { return dictionary_ ? dictionary_.get() : stand_in_.get(); }
  void PropagateDictionaryEntry(DixEntry entry) override;

 private:
  void OpenNamedDictionary();
  DixRegistry::Lease OpenFile(const std::filesystem::path& path) const;

  DocumentWindows& windows_;
  DixRegistry::Lease dictionary_;
  std::unique_ptr<CDixDoc> stand_in_;  ///< a copy in memory while the file is being replaced
  std::vector<DixChange> defined_meanwhile_;
};

}  // namespace quorvex
