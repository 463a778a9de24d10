#pragma once

#include <optional>

#include "windows/frame/child_frame.h"
#include "windows/notes/split_notes.h"

namespace quorvex {

/// The window of steno notes. While notes are being written, it shows new strokes as they come.
class CNoteChildFrame : public ChildFrame {
  Q_OBJECT

 public:
  explicit CNoteChildFrame(DocumentLease document);

  /// The view that has the keyboard, or had it last.
  CNoteView& view() const { return views_->active(); }
  SplitNotes& views() const { return *views_; }
  /// The marked strokes as an entry without text.
  DixEntry BuildMarkedEntry() const;
  void Refresh();

 signals:
  /// The cursor, the marked strokes or the search may have changed.
  void PlaceChanged();

 protected:
  bool MayClose() override;
  void ReleaseDocument() override;
  void showEvent(QShowEvent* event) override;

 private:
  void FollowNotes();
  void ShowPlace();
  void ShowStrokeInDictionaries();

  SplitNotes* views_;
  unsigned shown_revision_ = 0;
  std::optional<int> stroke_in_dictionaries_;
  bool was_shown_ = false;
};

}  // namespace quorvex
