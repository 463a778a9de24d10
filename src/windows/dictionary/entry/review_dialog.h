#pragma once

#include "dictionary/editing/key_review.h"
#include "windows/frame/services/entry_reviewer.h"
#include "windows/kit/dialog_ext.h"

namespace quorvex {

/// Shows what a key means in the dictionaries of a transcript, or without one in all the user's.
class CReviewDlg : public CDialogExt {
 public:
  CReviewDlg(CEngDoc* document, const DixEntry& entry, QWidget* parent = nullptr);

  bool IsEmpty() const { return review_.lines().empty(); }
  /// Of the chosen line, if there is one.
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
