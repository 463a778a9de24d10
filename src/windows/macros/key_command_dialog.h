#pragma once

#include <vector>

#include "settings/keys/key_tables.h"
#include "windows/kit/dialog_ext.h"

namespace quorvex {

/// Asks for a keystroke, a command or both, and for the table that they belong to.
class CKeyCmdDlg : public CDialogExt {
 public:
  enum Option : unsigned {
    kKeystrokeOnly = 1,  ///< then the command may stay empty
    kTableFixed = 2,
    kCommandOnly = 4,
    kNoMacros = 8,
  };

  CKeyCmdDlg(unsigned options, const Accelerator& preset, KeyTable preset_table,
             QWidget* parent = nullptr);

  // The chosen entry, valid after OK.
  Accelerator entry;
  KeyTable table;

  void accept() override;

 protected:
  bool eventFilter(QObject* watched, QEvent* event) override;

 private:
  void FillCommands(bool with_macros);
  void FillOtherKeys();
  void SetKeystroke(const Accelerator& key);
  /// Takes a key as the keystroke. False for keys that operate the dialog itself.
  bool TakeKey(const QKeyEvent& event);

  std::vector<int> commands_;  ///< the command in each line of the list
};

}  // namespace quorvex
