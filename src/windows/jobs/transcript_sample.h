#pragma once

#include <QFrame>

#include "windows/editor/eng_view.h"

namespace quorvex {

/// Shows a transcript that has no file as printed pages, above the documents of the main window,
/// while a dialog works on it. It takes no keys and goes before the transcript does.
class TranscriptSample : public QFrame {
  Q_OBJECT

 public:
  enum class Place { kEverywhere, kRightHalf };

  TranscriptSample(CEngDoc& document, int title, Place place);

  CEngView& view() { return *view_; }
  /// In percent; 0 fits the page's width.
  void SetZoom(int zoom);
  /// The line of the position becomes the first.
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
