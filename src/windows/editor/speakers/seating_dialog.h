#pragma once

#include <optional>

#include "editor/speakers/speaker_slots.h"
#include "windows/kit/dialog_ext.h"

namespace quorvex {

class CEngDoc;
class CMainFrame;

/// The speakers and microphones of the active transcript as boxes that are dragged to their seats.
class CSeatingDlg : public CDialogExt {
 public:
  CSeatingDlg(CMainFrame& frame, QWidget* parent);

  void RefreshIfDocumentChanged();
  /// The boxes of all speakers in pixels of the chart; empty for a speaker without a name.
  std::vector<QRect> GetBoxes() const;

 protected:
  bool eventFilter(QObject* watched, QEvent* event) override;
  void showEvent(QShowEvent* event) override;
  void timerEvent(QTimerEvent* event) override;

 private:
  struct Drag {
    int slot;
    QPoint grip;  ///< where the mouse holds the box, from the box's corner
  };

  CEngDoc* FindDocument() const;
  double zoom() const;
  void OnPaint();
  void Press(const QPoint& point);
  void DragTo(const QPoint& point);
  void Release();

  CMainFrame& frame_;
  QWidget& chart_;
  SpeakerList shown_;
  std::optional<Drag> drag_;
};

}  // namespace quorvex
