#pragma once

#include <filesystem>
#include <vector>

#include "translation/globals/global.h"

namespace quorvex {

/// A global that was applied, with all it takes to go back.
class GlobalRequest {
 public:
  /// What the dictionary had for the key; without a text when the key was new.
  DixEntry entry;
  /// The places of a text global.
  std::shared_ptr<std::vector<ReplacedText>> replaced;

  void SetTexts(std::string_view old_text, std::string_view new_text);
  /// Untranslates and conflicts among the marked text come back as what they were.
  void KeepKindsOfText(const Stretch& marked);
  void SetDictionaryPath(std::filesystem::path path) { dictionary_ = std::move(path); }

  const std::string& old_text() const { return old_.text; }
  /// "STPHO = snow"
  std::string FormatForList() const;

  /// Puts the earlier entry back into the dictionary, and the old text into the whole transcript.
  void Unglobal(CEngDoc& document) const;

 private:
  void RestoreEntry() const;
  void RestoreTexts() const;

  Replacement old_;
  std::string new_text_;
  std::filesystem::path dictionary_;  ///< empty: it was stored nowhere
};

/// The globals of a transcript since it was opened, the oldest first:
/// `document.Get<AppliedGlobals>().requests`.
struct AppliedGlobals {
  explicit AppliedGlobals(CEngDoc&) {}
  std::vector<GlobalRequest> requests;
};

}  // namespace quorvex
