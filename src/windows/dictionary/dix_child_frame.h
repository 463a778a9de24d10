#pragma once

#include "windows/dictionary/dix_view.h"
#include "windows/frame/child_frame.h"

namespace quorvex {

/// The window of a dictionary. The main dictionary stays open when its last window closes, since
/// the program holds it.
class CDixChildFrame : public ChildFrame {
  Q_OBJECT

 public:
  explicit CDixChildFrame(DocumentLease document);
  ~CDixChildFrame() override;

  /// Must not be called after the signal Closing: the view is gone then.
  CDixView& view() const { return *view_; }
  DixList& list() const { return view_->list(); }

  void SelectEntry(const DixEntry& entry, std::string_view text) override;

 protected:
  void showEvent(QShowEvent* event) override;
  bool MayClose() override;
  void ReleaseDocument() override;

 private:
  void OnUpdatePositionPane();

  CDixView* view_;
  bool was_shown_ = false;
};

}  // namespace quorvex
