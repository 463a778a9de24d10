#pragma once

#include <QWidget>

#include "editor/bars/steno_lines.h"

namespace quorvex {

class CEngChildFrame;

/// The bar at the right of the text: the strokes around the cursor, and the entries that the
/// dictionaries have for them. Each window switches it on or off by itself; windows of translations
/// have a setting of their own for it.
class CTrackBar : public QWidget {
 public:
  explicit CTrackBar(CEngChildFrame& window);

  bool is_wanted() const { return is_wanted_; }
  /// Shows or hides the bar. With `keep_text_width`, the zoom changes so that the same text fits
  /// beside it.
  void ToggleNoteBar(bool keep_text_width);
  int GetBarWidth() const;

  const std::vector<StrokeLine>& strokes() const { return strokes_; }
  const std::vector<EntryLine>& entries() const { return entries_; }
  int line_height() const { return QFontMetrics(steno_font_).height(); }

  /// Called by the window, which decides whether there is room for bars. The bar is shown only if
  /// it is wanted too.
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
  // The zoom with and without the bar. Calculating it anew each time would add up rounding errors.
  int wide_zoom_ = 0;
  int narrow_zoom_ = 0;
};

}  // namespace quorvex
