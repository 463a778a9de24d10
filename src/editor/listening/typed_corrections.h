#pragma once

#include <optional>
#include <string>

#include "audio/speech/session/speech_corrections.h"
#include "document/model/doc_handle.h"
#include "editor/edit_observer.h"

namespace quorvex {

/// Finds out when the user edits a dictated word, which shows what was really said. The recogniser
/// is told once, when the cursor leaves the word.
class TypedCorrections final : public EditObserver {
 public:
  void OnTextChanged(EditSession& edit) override;
  void OnCursorMoved(EditSession& edit) override;
  void OnClosing(EditSession& edit) override;

 private:
  /// The word at the cursor, or the words of the block. They are found again by the characters
  /// around them, which stay while the words are edited.
  struct Words {
    const EditSession* edit = nullptr;
    CDocHandle before;
    CDocHandle after;
    SpeechCorrection said;
    bool is_changed = false;
  };

  static std::optional<Words> FindWords(EditSession& edit);
  static std::u16string ReadText(const Words& words);
  void Leave();

  std::optional<Words> words_;
  EditWatch watch_{*this};
};

}  // namespace quorvex
