#pragma once

#include <string>
#include <string_view>

#include "windows/kit/dialog_ext.h"

namespace quorvex {

/// Asks for one line of text.
class CAskForDlg : public CDialogExt {
 public:
  /// The prompt is string `prompt_id` with `extra` behind it. If the prompt is "Password:", the
  /// typed text is hidden.
  explicit CAskForDlg(int prompt_id, std::string_view extra = {}, QWidget* parent = nullptr);
  explicit CAskForDlg(const std::string& prompt, QWidget* parent = nullptr);

  /// The text to begin with; after OK the typed text.
  std::string text;
  /// Whether the text is a name in the form of PathText.
  bool is_name = false;

  void accept() override;
  void setVisible(bool visible) override;

 private:
  int field_;
};

}  // namespace quorvex
