#pragma once

#include "document/editing/edited_format.h"
#include "windows/settings/format/page_sketch.h"
#include "windows/settings/sheet_page.h"

namespace quorvex {

/// "Document": the page layout of the master format or of the active transcript. Every change is
/// stored at once.
class CUDocDlg : public SheetPage {
 public:
  explicit CUDocDlg(const SheetContext& context);

 private:
  void BindMeasures();
  void BindLinesAndFooter();
  PageMeasure ChosenMeasure() const;
  LengthUnit ChosenUnit() const;
  void ShowMeasure();
  void StoreMeasure(int twips);
  void ChangeLayout(const std::function<void(PageLayout&)>& change);
  void ShowWhatIsEdited();
  void CopyLayout();
  void ChooseMainFont();
  void MakeTextBox();
  void EditTimecodes();

  EditedFormat edited_;
  PageSketch* sketch_;
  std::string shown_footer_;  ///< the footer when the page was opened
};

}  // namespace quorvex
