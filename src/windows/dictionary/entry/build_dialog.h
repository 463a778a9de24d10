#pragma once

#include <memory>

#include "core/steno/steno_outline.h"
#include "dictionary/editing/dictionary_build.h"
#include "windows/kit/dialog_ext.h"
#include "writers/writer.h"

namespace quorvex {

/// Asks for the strokes of one word after the other, and stores them.
class CBuildDlg : public CDialogExt {
 public:
  /// `words` is the program's own list, in which the place is remembered. There may be no writer.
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
  std::string written_;  ///< keys
};

/// Runs the dialog with the user's writer, unless a translation has that.
void BuildDictionary(CDixDoc& dictionary, QWidget* parent);

}  // namespace quorvex
