#pragma once

#include <optional>
#include <string>

#include "audio/speech/session/speech_corrections.h"
#include "document/model/doc_handle.h"
#include "editor/edit_observer.h"

namespace quorvex {

/// Whoever edits a dictated word shows what was really said. The recogniser is told once, when the
/// cursor leaves the word.
class TypedCorrections final : public EditObserver {
 public:
  void OnTextChanged(EditSession& edit) override;
  void OnCursorMoved(EditSession& edit) override;
  void OnClosing(EditSession& edit) override;

 private:
  /// The word at the cursor, or those of the block. The characters around them stay while they are
  /// edited, whatever becomes of them.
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
