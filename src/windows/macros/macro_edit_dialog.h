#pragma once

#include "settings/keys/key_tables.h"
#include "windows/kit/dialog_ext.h"

namespace quorvex {

/// Edits a copy of a macro. The macro already has its command, so keys that the user assigns to it
/// work at once.
class CMacroEditDlg : public CDialogExt {
 public:
  explicit CMacroEditDlg(CMacro edited, QWidget* parent = nullptr);

  CMacro macro;  ///< the macro to edit; after OK with its changes

 protected:
  bool eventFilter(QObject* watched, QEvent* event) override;

 private:
  std::string TypedName() const;
  void ShowKeystrokes(int selected);
  void ShowShortcuts();
  void Insert(const MacroKey& key);
  void DeleteKeystroke();
  void AddCommand();
  void AssignShortcut();
  void DefineEntry();

  std::uint16_t last_command_ = 0;
};

}  // namespace quorvex
