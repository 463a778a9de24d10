#pragma once

#include "editor/paragraphs/index_item.h"
#include "windows/kit/dialog_ext.h"

namespace quorvex {

/// Asks for an item of the automatic index. It starts from the item at the cursor, or the block.
class CIndexDlg : public CDialogExt {
 public:
  CIndexDlg(const EditSession& edit, QWidget* parent);

  IndexItem item;

 private:
  void OfferWhatIsUsed(const CEngDoc& document);
  void BindFormat(const CEngDoc& document);
  void AddLocationColumn();

  /// Whether the location is the usual one, for a user who has chosen none yet. The first column
  /// that is added takes its place.
  bool is_place_proposed_ = false;
};

}  // namespace quorvex
