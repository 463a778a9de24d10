#pragma once

#include <QBasicTimer>
#include <QWidget>
#include <functional>
#include <optional>

#include "realtime/captions/caption_screen.h"

class QPainter;

namespace quorvex {

class CUserSet;
class RealtimeOutputs;
struct FreePlace;

/// The window "Closed captioning preview", which shows what viewers of the first output see. It
/// never takes the keyboard, so typing always goes to the transcript.
class CPrevDlg : public QWidget {
 public:
  /// The state of the translation, as far as the preview shows it.
  struct Live {
    bool sends_output = true;
    bool takes_external_text = false;

    bool operator==(const Live&) const = default;
  };

  CPrevDlg(const RealtimeOutputs& outputs, CUserSet& user, std::function<Live()> get_live,
           QWidget* parent = nullptr);

  static constexpr int kLeastWidth = 240;
  /// Places the window where it opens until the user has moved it.
  void TakeFirstPlace(const FreePlace& place);

  QSize sizeHint() const override;

 protected:
  void paintEvent(QPaintEvent* event) override;
  void showEvent(QShowEvent* event) override;
  void hideEvent(QHideEvent* event) override;
  void moveEvent(QMoveEvent* event) override;
  void resizeEvent(QResizeEvent* event) override;
  void timerEvent(QTimerEvent* event) override;

 private:
  /// Everything that is visible in the window. When any of it changes, the window is painted anew.
  struct Seen {
    const CaptionScreen* screen = nullptr;
    unsigned revision = 0;
    Live live;

    bool operator==(const Seen&) const = default;
  };
  Seen Look() const;

  void PaintRow(QPainter& painter, const CaptionScreen::Row& row, int number) const;
  void PaintStatus(QPainter& painter, const CaptionScreen& screen) const;
  void PaintCenteredLine(QPainter& painter, const QString& text, int row) const;
  QRectF Cell(int column, int row) const;
  QFont CaptionFont() const;
  int CountColumns() const;
  void KeepPlace();

  const RealtimeOutputs& outputs_;
  CUserSet& user_;
  const std::function<Live()> get_live_;
  Seen seen_;
  QBasicTimer looking_;
  bool has_place_ = false;
};

}  // namespace quorvex
