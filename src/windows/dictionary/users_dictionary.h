#pragma once

#include <filesystem>

#include "dictionary/dix_registry.h"
#include "windows/frame/services/main_dictionary.h"

namespace quorvex {

class DocumentWindows;

/// Keeps the user's main dictionary open.
class UsersDictionary final : public MainDictionary {
 public:
  explicit UsersDictionary(DocumentWindows& windows) : windows_(windows) {}

  void OpenMainDictionary() override;
  void CloseMainDictionary() override;
  CDixDoc* document() const override { return dictionary_.get(); }
  void PropagateDictionaryEntry(DixEntry entry) override;

 private:
  DixRegistry::Lease OpenFile(const std::filesystem::path& path) const;

  DocumentWindows& windows_;
  DixRegistry::Lease dictionary_;
};

}  // namespace quorvex
