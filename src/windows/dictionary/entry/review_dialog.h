#pragma once

#include "dictionary/editing/key_review.h"
#include "windows/frame/services/entry_reviewer.h"
#include "windows/kit/dialog_ext.h"

namespace quorvex {

/// Shows what an outline means in the dictionaries of a transcript or, without a transcript, in all
/// dictionaries of the user.
class CReviewDlg : public CDialogExt {
 public:
  CReviewDlg(CEngDoc* document, const DixEntry& entry, QWidget* parent = nullptr);

  bool IsEmpty() const { return review_.lines().empty(); }
  /// The text of the chosen line; nothing when no line is chosen.
  std::optional<std::string> GetChosenText() const;

 private:
  std::size_t ChosenLine() const;
  void LookIntoMain();
  void LookIntoJob(CEngDoc& document);
  void OnSearchAll();
  void FillList();

  KeyReview review_;
};

class DialogReviewer final : public EntryReviewer {
 public:
  std::optional<std::string> ReviewEntry(QWidget* parent, const DixEntry& entry,
                                         CEngDoc* document) override;
};

}  // namespace quorvex
