#pragma once

#include "editor/paragraph_styles.h"
#include "windows/kit/dialog_ext.h"

namespace quorvex {

/// Format, fonts, label and spacing of one paragraph.
class CPghChg : public CDialogExt {
 public:
  CPghChg(const CDocHandle& at, QWidget* parent);

  /// All values of the paragraph. Fonts and labels that the user adds are added to the document at
  /// once.
  ParagraphLook look;

 private:
  void LoadFormat();
  void ChooseFontFor(std::optional<int>& font);
  void ShowLook();

  CEngDoc& document_;
};

/// The names of all formats, in their order.
std::vector<std::string> GetFormatNames(const CEngDoc& document);

}  // namespace quorvex
