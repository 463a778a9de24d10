#pragma once

#include <optional>
#include <string>

#include "settings/values/font_entry.h"
#include "translation/briefs/brief_lists.h"
#include "windows/translation/pop_window.h"

namespace quorvex {

class AutoBriefs;
class CMainFrame;

/// Shows the briefs of the live transcript, over its window. The user can drag it away, and each
/// line has a menu.
class CPopBriefWnd : public CPopWnd {
  Q_OBJECT

 public:
  explicit CPopBriefWnd(CMainFrame& frame);

  /// Updates the window from the lists of briefs, the settings and the transcript's window. Quick
  /// if nothing has changed.
  void Refresh();

  /// The briefs, one in each line. They are kept up to date even if the user doesn't want the
  /// pop-up.
  const std::string& text() const { return shown_.text; }
  /// The briefs of the transcript that is being translated; null if there is none.
  AutoBriefs* FindBriefs() const;
  /// The strokes of the line for which the menu was opened; empty if it was for none.
  const std::string& chosen_key() const { return chosen_key_; }

 signals:
  /// The text or its font has changed.
  void BriefsChanged();

 protected:
  bool IsDragged() const override { return grab_point_.has_value(); }

  void mousePressEvent(QMouseEvent* event) override;
  void mouseMoveEvent(QMouseEvent* event) override;
  void mouseReleaseEvent(QMouseEvent* event) override;
  void contextMenuEvent(QContextMenuEvent* event) override;

 private:
  struct Content {
    const AutoBriefs* briefs = nullptr;
    int revision = 0;
    bool phonetic = false;
    FontEntry font;
    int width = 0;

    bool operator==(const Content&) const = default;
  };

  /// The corner of the live transcript's window in screen coordinates; nothing while the user works
  /// elsewhere.
  std::optional<QPoint> FindOrigin() const;

  CMainFrame& frame_;
  Content content_;
  BriefLists::Shown shown_;
  std::optional<QPoint> place_;  ///< empty while the window is hidden
  std::optional<QPoint> grab_point_;
  std::string chosen_key_;
};

}  // namespace quorvex
