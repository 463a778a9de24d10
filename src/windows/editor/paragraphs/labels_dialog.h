#pragma once

#include <optional>

#include "editor/paragraphs/label_draft.h"
#include "windows/kit/dialog_ext.h"

namespace quorvex {

class CEngDoc;

/// Chooses the label of a paragraph or a format, and edits the list of labels.
///
///   CLabelsDlg dialog(labels, format.name, format.label, this);
///   dialog.AllowDeleting(formats);
///   if (RunDialog(dialog)) format.label = dialog.Apply(labels, &formats);
class CLabelsDlg : public CDialogExt {
 public:
  CLabelsDlg(const std::vector<std::u16string>& labels, const AnyText& owner, int selected,
             QWidget* parent);

  /// Allows deleting, which makes sense for the user's own labels. A label that one of the formats
  /// uses can't be deleted.
  void AllowDeleting(const std::vector<PghFormatData>& formats);
  /// Call after OK: changes the list of labels and returns the number of the chosen label.
  int Apply(std::vector<std::u16string>& labels,
            std::vector<PghFormatData>* formats = nullptr) const;

 private:
  void Fill(int selected);
  std::u16string GetChosenText() const;
  void AskForLabel(bool is_new);
  void Delete();

  LabelDraft draft_;
  std::vector<PghFormatData> formats_;
};

/// Lets the user choose a label from those of a transcript, whose list changes with OK. Nothing
/// when cancelled.
std::optional<int> ChooseDocumentLabel(QWidget* parent, CEngDoc& document, const AnyText& owner,
                                       int label);

}  // namespace quorvex
