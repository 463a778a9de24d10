#pragma once

#include <vector>

#include "settings/keys/key_tables.h"
#include "windows/kit/dialog_ext.h"

namespace quorvex {

/// Edits the list of the user's macros. Every change takes effect at once, so Cancel doesn't undo
/// anything.
class CMacroListDlg : public CDialogExt {
 public:
  explicit CMacroListDlg(QWidget* parent = nullptr);

  /// Whether the dialog was closed by "Apply to..". The batch begins only when all other dialogs
  /// are closed, so the caller has to close too.
  bool has_started_batch() const { return has_started_batch_; }

  void accept() override;

 private:
  /// Fills the list, and selects the macro with this index in the user's list if there is one.
  void FillList(std::size_t marked = static_cast<std::size_t>(-1));
  std::vector<std::size_t> MarkedPlaces() const;
  std::vector<CMacro> MacrosAt(const std::vector<std::size_t>& places) const;
  /// Edits a macro. False when cancelled.
  bool EditAt(std::size_t place);

  void New();
  void Edit();
  void Delete();
  void Import();
  void Export();
  void Print();
  void ApplyToTranscripts();

  std::vector<CMacro>& macros_;
  std::vector<std::size_t> places_;  ///< the index of each line's macro in the user's list
  bool changed_ = false;
  bool has_started_batch_ = false;
};

}  // namespace quorvex
