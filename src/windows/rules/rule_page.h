#pragma once

#include <string>
#include <string_view>

#include "windows/kit/dialog_ext.h"

namespace quorvex {

/// The base of dialogs that edit one line of a rule list. `Rule` reads and writes the line.
template <class Rule>
class RulePage : public CDialogExt {
 public:
  /// The edited line, valid after OK.
  std::string Line() const { return rule_.Line(); }

 protected:
  RulePage(int template_id, std::string_view line, QWidget* parent)
      : CDialogExt(template_id, parent), rule_(Rule::Read(line)) {}

  void AppendText(int id, const std::string& text) { SetText(id, GetText(id) + text); }

  Rule rule_;
};

}  // namespace quorvex
