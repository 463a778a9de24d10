#pragma once

#include "dictionary/editing/ai_items.h"
#include "windows/kit/dialog_ext.h"

namespace quorvex {

/// Lists what a conflict has learned. The user can add to it, change it and lock it.
class CConAIDlg : public CDialogExt {
 public:
  CConAIDlg(std::string conflict, std::string_view ai_data, QWidget* parent = nullptr);

  std::string GetAIData() const { return WriteAIItems(items_); }

 private:
  void FillList(int chosen);
  /// Asks for the values of an item. When the user cancels, it returns false and the item is
  /// unchanged.
  bool AskItem(AIItem& item);

  std::string conflict_;
  std::vector<AIItem> items_;
};

/// Asks for a class of words: one of the special classes, or any combination of the seven plain
/// ones.
class CGramDlg : public CDialogExt {
 public:
  CGramDlg(int code, const QString& which_word, QWidget* parent = nullptr);

  int GetCode() const;
};

}  // namespace quorvex
