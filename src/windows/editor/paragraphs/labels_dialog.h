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

  /// For the user's own labels. One that a format has is refused.
  void AllowDeleting(const std::vector<PghFormatData>& formats);
  /// After OK: changes the list, and returns the number of the chosen label.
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

/// The same with a transcript's labels, which OK changes. Nothing when cancelled.
std::optional<int> ChooseDocumentLabel(QWidget* parent, CEngDoc& document, const AnyText& owner,
                                       int label);

}  // namespace quorvex
