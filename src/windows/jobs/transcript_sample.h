#pragma once

#include <QFrame>

#include "windows/editor/eng_view.h"

namespace quorvex {

/// Shows a transcript that has no file as printed pages, above the documents of the main window,
/// while a dialog works on it. It doesn't take the keyboard, and must be destroyed before the
/// transcript.
class TranscriptSample : public QFrame {
  Q_OBJECT

 public:
  enum class Place { kEverywhere, kRightHalf };

  TranscriptSample(CEngDoc& document, int title, Place place);

  CEngView& view() { return *view_; }
  /// Sets the zoom in percent; 0 fits the page to the width.
  void SetZoom(int zoom);
  /// Makes the line of the position the first one shown.
  void ScrollTo(const CDocHandle& at);

 signals:
  void Resized();

 protected:
  bool eventFilter(QObject* watched, QEvent* event) override;

 private:
  void TakePlace();

  CEngView* view_;
  const Place place_;
};

}  // namespace quorvex
