#pragma once

#include <memory>

#include "core/steno/steno_outline.h"
#include "dictionary/editing/dictionary_build.h"
#include "windows/kit/dialog_ext.h"
#include "writers/writer.h"

namespace quorvex {

/// Asks for the strokes of one word after another and stores them as entries.
class CBuildDlg : public CDialogExt {
 public:
  /// `words` is the program's own list, in which the user's place is remembered. `writer` may be
  /// null.
  CBuildDlg(CDixDoc& dictionary, std::string words, std::unique_ptr<CWriter> writer,
            QWidget* parent = nullptr);
  ~CBuildDlg() override;

 private:
  void ConnectButtons();
  void ListenToWriter();
  void OnStroke(const StenoStroke& stroke);
  void ClearStrokes();
  void ShowWord();
  void AcceptSteno(const StenoOutline& outline);
  void Browse();

  CDixDoc& dictionary_;
  BuildList list_;
  bool is_own_list_ = true;
  std::unique_ptr<CWriter> writer_;
  std::string written_;  ///< the keys that have been written for this word
};

/// Runs the dialog. The user's writer is connected unless a translation is using it.
void BuildDictionary(CDixDoc& dictionary, QWidget* parent);

}  // namespace quorvex
