#pragma once

#include <optional>
#include <string_view>

#include "windows/kit/dialog_ext.h"

namespace quorvex {

class CCharGrid;

/// Lets the user pick a character that isn't on the keyboard.
class CCharsDlg : public CDialogExt {
 public:
  explicit CCharsDlg(std::string_view face, QWidget* parent = nullptr);

  /// The chosen character. OK can't be pressed before there is one.
  char16_t GetCharacter() const;

 protected:
  bool eventFilter(QObject* watched, QEvent* event) override;

 private:
  void ChooseFont();

  CCharGrid* grid_;
};

/// Returns the character; nothing when cancelled.
std::optional<char16_t> AskForSpecialChar(std::string_view face, QWidget* parent);

}  // namespace quorvex
