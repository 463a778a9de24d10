#pragma once

#include <optional>
#include <vector>

#include "settings/keys/key_tables.h"
#include "windows/kit/dialog_ext.h"

namespace quorvex {

/// Edits the user's two key tables. It begins with the letterkeys if they are on. Every change
/// takes effect at once.
class CKeyDefDlg : public CDialogExt {
 public:
  explicit CKeyDefDlg(QWidget* parent = nullptr);

 private:
  KeyTable table() const;
  std::vector<Accelerator>& keys() const;
  /// Fills the list anew. The same line stays the current one if there are still so many.
  void FillList();
  /// Selects the line of this entry, if there is one.
  void Select(const Accelerator& entry);
  /// The index in the key table of the entry in the current line.
  std::optional<std::size_t> CurrentPlace() const;
  CMacro* CurrentMacro() const;

  void Add();
  void Delete();
  void Modify();
  void Find();
  void EditMacro();
  void Print();

  std::vector<std::size_t> places_;  ///< the index in the key table of each line's entry
  std::uint16_t last_command_ = 0;
};

}  // namespace quorvex
