#pragma once

#include <filesystem>
#include <functional>
#include <optional>

#include "dictionary/dix_registry.h"
#include "windows/frame/services/main_dictionary.h"

namespace quorvex {

class DocumentWindows;

/// What a user chose when asked to define strokes.
struct EntryChoice {
  DixEntry entry;
  int target = 0;  ///< see OpenTarget
  bool more_suggestions = false;
};

/// Holds the main dictionary open, and adds entries to it or to one of the user's others. Folders
/// above this one find it as a service of its own.
class UsersDictionary final : public MainDictionary {
 public:
  explicit UsersDictionary(DocumentWindows& windows) : windows_(windows) {}

  void OpenMainDictionary() override;
  void CloseMainDictionary() override;
  CDixDoc* document() const override { return dictionary_.get(); }
  void PropagateDictionaryEntry(DixEntry entry) override;

  /// Lets the user define strokes, in a dictionary of his choice.
  void AddEntry();
  bool CanAddEntry() const;
  /// The windows that AddEntry needs besides StrokeEntry.
  struct Dialogs {
    std::function<std::optional<EntryChoice>(DixEntry entry)> define;
    std::function<void(const DixEntry& entry, CDixDoc& dictionary)> suggest_more;
    std::function<void(const DixEntry& entry)> learn_words;  ///< for speech recognition
  };
  Dialogs dialogs;

 private:
  DixRegistry::Lease OpenFile(const std::filesystem::path& path) const;
  DixRegistry::Lease OpenTarget(int target) const;

  DocumentWindows& windows_;
  DixRegistry::Lease dictionary_;
};

}  // namespace quorvex
