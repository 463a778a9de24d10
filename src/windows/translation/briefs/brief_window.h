#pragma once

#include <optional>
#include <string>

#include "settings/values/font_entry.h"
#include "translation/briefs/brief_lists.h"
#include "windows/translation/pop_window.h"

namespace quorvex {

class AutoBriefs;
class CMainFrame;

/// The briefs of the live transcript, over its window. The user drags it out of his way, and has a
/// menu for each line.
class CPopBriefWnd : public CPopWnd {
  Q_OBJECT

 public:
  explicit CPopBriefWnd(CMainFrame& frame);

  /// Follows the lists, the settings and the transcript's window. Cheap while they stay.
  void Refresh();

  /// A line for each brief, also while the user wants no pop-up.
  const std::string& text() const { return shown_.text; }
  /// Those of the transcript that is being written; none without.
  AutoBriefs* FindBriefs() const;
  /// The strokes of the line that the menu was opened on; empty without one.
  const std::string& chosen_key() const { return chosen_key_; }

 signals:
  /// The text or the font is another.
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

  /// The corner of the live transcript's window on the screen, while the user works in it.
  std::optional<QPoint> FindOrigin() const;

  CMainFrame& frame_;
  Content content_;
  BriefLists::Shown shown_;
  std::optional<QPoint> place_;  ///< none: hidden
  std::optional<QPoint> grab_point_;
  std::string chosen_key_;
};

}  // namespace quorvex
