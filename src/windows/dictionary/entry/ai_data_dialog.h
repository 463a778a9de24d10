#pragma once

#include "dictionary/editing/ai_items.h"
#include "windows/kit/dialog_ext.h"

namespace quorvex {

/// Lists what a conflict has learned, to be added to, changed and locked.
class CConAIDlg : public CDialogExt {
 public:
  CConAIDlg(std::string conflict, std::string_view ai_data, QWidget* parent = nullptr);

  std::string GetAIData() const { return WriteAIItems(items_); }

 private:
  void FillList(int chosen);
  /// False when the user gave up; the item is as it was then.
  bool AskItem(AIItem& item);

  std::string conflict_;
  std::vector<AIItem> items_;
};

/// Picks a class of words: a special one, or any of the seven plain ones.
class CGramDlg : public CDialogExt {
 public:
  CGramDlg(int code, const QString& which_word, QWidget* parent = nullptr);

  int GetCode() const;
};

}  // namespace quorvex
