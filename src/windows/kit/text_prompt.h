#pragma once

#include <string>
#include <string_view>

#include "windows/kit/dialog_ext.h"

namespace quorvex {

/// Asks for one line of text.
class CAskForDlg : public CDialogExt {
 public:
  /// The prompt is string `prompt_id` with `extra` behind it. "Password:" hides what is typed.
  explicit CAskForDlg(int prompt_id, std::string_view extra = {}, QWidget* parent = nullptr);
  explicit CAskForDlg(const std::string& prompt, QWidget* parent = nullptr);

  /// What the field shows at first, and after OK what the user typed.
  std::string text;
  /// The text is a name as PathText writes it.
  bool is_name = false;

  void accept() override;
  void setVisible(bool visible) override;

 private:
  int field_;
};

}  // namespace quorvex
