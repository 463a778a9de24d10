#pragma once

#include <array>
#include <string>

#include "core/numbers/number_rules.h"
#include "windows/kit/dialog_ext.h"

namespace quorvex {

/// The user's words and symbols for numbers. They take effect with OK.
class CNumVocDlg : public CDialogExt {
 public:
  explicit CNumVocDlg(QWidget* parent);

  void accept() override;

 private:
  void BindWords();
  void BindSymbol(int id, char& symbol);
  void BindCurrencies();
  void BindSuffixes();

  NumberRules& rules_;
  std::array<std::string, NumberRules::kWords> words_;
};

}  // namespace quorvex
