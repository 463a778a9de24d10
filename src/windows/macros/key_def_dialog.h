#pragma once

#include <optional>
#include <vector>

#include "settings/keys/key_tables.h"
#include "windows/kit/dialog_ext.h"

namespace quorvex {

/// The user's two key tables, beginning with the letterkeys while those are on. Every change takes
/// effect at once.
class CKeyDefDlg : public CDialogExt {
 public:
  explicit CKeyDefDlg(QWidget* parent = nullptr);

 private:
  KeyTable table() const;
  std::vector<Accelerator>& keys() const;
  /// The line that was current stays so, as far as the list still reaches.
  void FillList();
  /// Goes to the line of such an entry, if there is one.
  void Select(const Accelerator& entry);
  /// Of the current line's entry in the table.
  std::optional<std::size_t> CurrentPlace() const;
  CMacro* CurrentMacro() const;

  void Add();
  void Delete();
  void Modify();
  void Find();
  void EditMacro();
  void Print();

  std::vector<std::size_t> places_;  ///< of each line's entry
  std::uint16_t last_command_ = 0;
};

}  // namespace quorvex
