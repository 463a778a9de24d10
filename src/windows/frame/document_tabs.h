#pragma once

#include <QString>
#include <QTabBar>
#include <vector>

#include "windows/frame/child_frame.h"

namespace quorvex {

class DocumentWindows;

/// A tab for every visible document window. The tabs are hidden when there are fewer than two, or
/// when the user doesn't want them.
class DocumentTabs : public QTabBar {
  Q_OBJECT

 public:
  DocumentTabs(DocumentWindows& windows, QWidget* parent);

  void Refresh();

 protected:
  void contextMenuEvent(QContextMenuEvent* event) override;

 private:
  struct Tab {
    ChildFrame* frame;
    DocumentKind kind;
    std::filesystem::path path;
    QString name;
  };

  QString FreeName(const ChildFrame& frame) const;

  DocumentWindows& windows_;
  std::vector<Tab> tabs_;
  bool refreshing_ = false;
};

}  // namespace quorvex
