#pragma once

#include <functional>
#include <vector>

#include "editor/spelling/error_list.h"
#include "windows/editor/spelling/checking_dialog.h"

namespace quorvex {

/// All faults of a view's transcript or block, to be worked off in any order. Deletes itself when
/// closed.
class CListSpellDlg : public CheckingDialog {
  Q_OBJECT

 public:
  explicit CListSpellDlg(CEngChildFrame& window);

  void reject() override;

 private:
  using Action = void (CListSpellDlg::*)(const ErrorRow&);

  void Act(Action action);
  void OnSelChangeErrors();
  /// Selects what comes to stand at the same place.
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
  std::optional<CDocHandle> marked_;  ///< where the block of the selected row begins
};

}  // namespace quorvex
