#pragma once

#include <QWidget>
#include <array>

#include "windows/frame/status_panes.h"

class QLabel;

namespace quorvex {

/// The fields at the right of the status bar. One that says no more than on or off has its name,
/// bright when it is on.
class StatusPaneRow : public QWidget {
 public:
  explicit StatusPaneRow(QWidget* parent = nullptr);

  void SetText(StatusPane pane, const QString& text);
  void SetOn(StatusPane pane, bool on);

 private:
  QLabel& Label(StatusPane pane) { return *labels_[static_cast<std::size_t>(pane)]; }

  std::array<QLabel*, kStatusPanes> labels_;
};

}  // namespace quorvex
