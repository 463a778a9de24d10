#pragma once

#include <filesystem>
#include <optional>
#include <utility>
#include <vector>

#include "translation/globals/global.h"

namespace quorvex {

/// A global that was applied, with all it takes to go back.
class GlobalRequest {
 public:
  /// What the dictionary had for the key; without a text when the key was new.
  DixEntry entry;
  /// The places of a text global,
  std::shared_ptr<std::vector<ReplacedText>> replaced;
  /// and those of any other.
  std::shared_ptr<std::vector<ReplacedStrokes>> replaced_strokes;
  /// The transcript's speakers, if one of them was renamed with the global.
  std::optional<std::vector<SpeakerEntry>> speakers;

  void SetTexts(std::string_view old_text, std::string_view new_text);
  /// To be called before the global is applied: strokes behind the last one were written since.
  void NoteLastStroke(const CEngDoc& document);
  void SetDictionaryPath(std::filesystem::path path) { dictionary_ = std::move(path); }
  /// To be called for each dictionary that the job asks before that one, in their order, if it has
  /// got the new text, too. `before` is what it had for the key.
  void NoteEarlierDictionary(std::filesystem::path path, DixEntry before) {
    earlier_.emplace_back(std::move(path), std::move(before));
  }

  const std::string& old_text() const { return old_text_; }
  const std::string& new_text() const { return new_text_; }
  /// "STPHO = snow"
  std::string FormatForList() const;

  /// Puts the earlier entry back into the dictionary, and the transcript is as it was before. What
  /// has been corrected by hand since stays; what the strokes have written since gets the old text.
  void Unglobal(CEngDoc& document) const;

 private:
  void RestoreEntries() const;
  void RestoreTexts() const;
  void RestoreStrokes(CEngDoc& document) const;

  std::optional<ParagraphUnit> last_stroke_;  ///< none: there was no text yet
  std::string old_text_;
  std::string new_text_;
  std::filesystem::path dictionary_;  ///< empty: it was stored nowhere
  std::vector<std::pair<std::filesystem::path, DixEntry>> earlier_;
};

/// The globals of a transcript since it was opened, the oldest first:
/// `document.Get<AppliedGlobals>().requests`.
struct AppliedGlobals {
  explicit AppliedGlobals(CEngDoc&) {}
  std::vector<GlobalRequest> requests;
};

}  // namespace quorvex
