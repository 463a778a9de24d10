#pragma once

#include <QWidget>
#include <vector>

#include "windows/frame/status_panes.h"

class QBoxLayout;
class QLabel;

namespace quorvex {

/// The panes at the right of the status bar, with a message in front of them about what is in
/// trouble.
class StatusPaneRow : public QWidget {
 public:
  explicit StatusPaneRow(QWidget* parent = nullptr);

  void Add(StatusPaneSource source);
  /// What `can_be_put_away` goes with a click, until it is told anew.
  void AddTroubleReport(TroubleReport report, bool can_be_put_away);

  void Refresh();
  /// The message as last shown, with a line for each trouble.
  const QString& trouble() const { return trouble_; }

 protected:
  void changeEvent(QEvent* event) override;
  void mousePressEvent(QMouseEvent* event) override;

 private:
  struct Pane {
    StatusPaneSource source;
    QLabel* label;
  };
  struct Report {
    TroubleReport read;
    bool can_be_put_away;
  };

  void KeepWhole(const Pane& pane);
  void ShowTrouble();
  void KeepPutAway(const QStringList& lines);

  QBoxLayout* row_;
  QLabel* trouble_label_;
  QString trouble_;
  std::vector<Pane> panes_;
  std::vector<Report> reports_;
  QStringList put_away_;          ///< kept with the computer
  bool can_be_put_away_ = false;  ///< all of the message
};

}  // namespace quorvex
