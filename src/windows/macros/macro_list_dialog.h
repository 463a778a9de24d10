#pragma once

#include <vector>

#include "settings/keys/key_tables.h"
#include "windows/kit/dialog_ext.h"

namespace quorvex {

/// The user's macros. Every change takes effect at once, and Cancel doesn't undo it.
class CMacroListDlg : public CDialogExt {
 public:
  explicit CMacroListDlg(QWidget* parent = nullptr);

  /// Whether it has ended by "Apply to..": the batch waits for all other dialogs to end.
  bool has_started_batch() const { return has_started_batch_; }

  void accept() override;

 private:
  /// Marks the macro at this place of the user's list, if there is one.
  void FillList(std::size_t marked = static_cast<std::size_t>(-1));
  std::vector<std::size_t> MarkedPlaces() const;
  std::vector<CMacro> MacrosAt(const std::vector<std::size_t>& places) const;
  /// False when the user gave up.
  bool EditAt(std::size_t place);

  void New();
  void Edit();
  void Delete();
  void Import();
  void Export();
  void Print();
  void ApplyToTranscripts();

  std::vector<CMacro>& macros_;
  std::vector<std::size_t> places_;  ///< of each line's macro
  bool changed_ = false;
  bool has_started_batch_ = false;
};

}  // namespace quorvex
