#pragma once

#include <functional>
#include <vector>

#include "editor/spelling/error_list.h"
#include "windows/editor/spelling/checking_dialog.h"

namespace quorvex {

/// The list of all faults in a transcript or a block, which the user can work off in any order. The
/// window deletes itself when closed.
class CListSpellDlg : public CheckingDialog {
  Q_OBJECT

 public:
  explicit CListSpellDlg(CEngChildFrame& window);

  void reject() override;

 private:
  using Action = void (CListSpellDlg::*)(const ErrorRow&);

  void Act(Action action);
  void OnSelChangeErrors();
  /// Removes all rows for which `goes` returns true. The selection stays at its place in the list.
  void RemoveFromList(const std::function<bool(const ErrorRow&)>& goes);
  void RemoveAllOf(const ErrorRow& row);

  void Ignore(const ErrorRow& row);
  void Add(const ErrorRow& row);
  void Change(const ErrorRow& row);
  void ChangeAll(const ErrorRow& row);
  void Delete(const ErrorRow& row);
  void Global(const ErrorRow& row);
  void Suggest(const ErrorRow& row);
  void Define(const ErrorRow& row);
  void Correct(const ErrorRow& row, const SpellChoice& choice);

  std::vector<ErrorRow> rows_;
  std::optional<CDocHandle> marked_;  ///< the start of the block that marks the selected fault
};

}  // namespace quorvex
