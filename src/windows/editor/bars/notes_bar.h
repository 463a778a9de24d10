#pragma once

#include <QWidget>

#include "editor/bars/steno_lines.h"

namespace quorvex {

class CEngChildFrame;

/// At the right of the text: the strokes around the cursor, and what the dictionaries have for
/// them. Each window has it or not by itself; those of translations have a setting of their own.
class CTrackBar : public QWidget {
 public:
  explicit CTrackBar(CEngChildFrame& window);

  bool is_wanted() const { return is_wanted_; }
  /// With `keep_text_width` the zoom follows the room that the text has.
  void ToggleNoteBar(bool keep_text_width);
  int GetBarWidth() const;

  const std::vector<StrokeLine>& strokes() const { return strokes_; }
  const std::vector<EntryLine>& entries() const { return entries_; }
  int line_height() const { return QFontMetrics(steno_font_).height(); }

  /// The window says whether it has room for bars; this one shows only when it is wanted too.
  void setVisible(bool visible) override;

 protected:
  void paintEvent(QPaintEvent* event) override;
  void resizeEvent(QResizeEvent* event) override;
  void mousePressEvent(QMouseEvent* event) override;
  void contextMenuEvent(QContextMenuEvent* event) override;

 private:
  const ColorScheme& scheme() const;
  bool& setting() const;
  void TakeSettings();
  void FollowView();
  void Gather();
  void KeepTextWidth(int old_width, int new_width);
  int GetEntriesTop() const;
  void DrawStroke(QPainter& painter, const QRect& area, const StrokeLine& line,
                  const ColorScheme& colors) const;
  void OpenEntry(int dictionary);

  CEngChildFrame& window_;
  QFont steno_font_;
  std::vector<StrokeLine> strokes_;
  std::vector<EntryLine> entries_;
  DixEntry marked_;
  bool is_live_ = false;
  bool is_wanted_ = false;
  bool has_room_ = true;
  bool is_gathering_ = false;
  // Toggling twice gives the zoom back that rounding would lose.
  int wide_zoom_ = 0;
  int narrow_zoom_ = 0;
};

}  // namespace quorvex
