#pragma once

#include <map>
#include <optional>

#include "settings/values/input_choices.h"
#include "windows/kit/dialog_ext.h"

namespace quorvex {

class CStenoKeyLayoutDlg;
class CUserSet;

/// "Steno key map": which steno key is written by each key of an extended keyboard. Changes to the
/// map take effect at once, and stay however the dialog ends.
class CKeyMapDlg : public CDialogExt {
 public:
  explicit CKeyMapDlg(CUserSet& user, QWidget* parent = nullptr);

 protected:
  void showEvent(QShowEvent* event) override;

 private:
  QString CharacterOf(int bit) const;
  void AddCharacterButtons();
  void AddPreset(int button, KeyMapPreset preset);
  void PickPhysicalKey();
  void MapTo(int bit);
  void Refresh();

  TranslationSettings& settings_;
  const std::string characters_;             ///< a character for each bit
  std::map<int, QAbstractButton*> buttons_;  ///< the button for each bit
  std::optional<int> physical_key_;
  CStenoKeyLayoutDlg* keyboard_;
};

}  // namespace quorvex
