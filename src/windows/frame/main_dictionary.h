#pragma once

#include <filesystem>
#include <functional>
#include <optional>

#include "dictionary/dix_registry.h"

namespace quorvex {

class ChildFrame;
class DocumentWindows;

/// What a user chose when asked to define strokes.
struct EntryChoice {
  DixEntry entry;
  int target = 0;  ///< see OpenTargetDictionary
  bool more_suggestions = false;
};

/// The user's main dictionary, which every translation searches after the job's. It is open as long
/// as the program runs, with a window or without.
class MainDictionary {
 public:
  explicit MainDictionary(DocumentWindows& windows) : windows_(windows) {}

  /// Opens the one that the settings name. When that is impossible the user can choose another;
  /// without any, only the job's dictionaries translate.
  void Open();
  void Close();
  CDixDoc* document() const { return dictionary_.get(); }

  /// Lets the user define strokes, in a dictionary of his choice.
  void AddEntry();
  /// The windows that AddEntry needs.
  struct Dialogs {
    std::function<std::optional<std::string>()> ask_for_strokes;
    std::function<std::optional<EntryChoice>(DixEntry entry)> define;
    std::function<void(const DixEntry& entry, CDixDoc& dictionary)> suggest_more;
    std::function<void(const DixEntry& entry)> learn_words;  ///< for speech recognition
  };
  Dialogs dialogs;

  /// Shows the strokes that the user points at in all dictionary windows, if he wants that.
  void PropagateEntry(DixEntry entry);

 private:
  DixRegistry::Lease OpenFile(const std::filesystem::path& path) const;
  DixRegistry::Lease OpenTarget(int target) const;

  DocumentWindows& windows_;
  DixRegistry::Lease dictionary_;
};

}  // namespace quorvex
