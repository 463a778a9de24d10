#pragma once

#include <QWidget>
#include <chrono>

#include "windows/frame/services/info_display.h"

namespace quorvex {

class CMainFrame;

/// The bar at the left of the main window: suggestions, briefs, statistics and messages, and at the
/// bottom what is being recorded. Its right edge and the top of the levels can be dragged.
class CInfoBar : public QWidget, public InfoDisplay {
 public:
  explicit CInfoBar(CMainFrame& frame);

  void CreateFonts();

  void ShowSuggestions(const QString& caption, std::vector<Suggestion> rows,
                       std::function<void(int row)> pick) override;
  void ShowBriefs(const QString& lines, const QFont& font) override;
  void ShowStatistics(const QString& lines) override { Replace(statistics_, lines); }
  void ShowSessions(const QString& lines) override { Replace(sessions_, lines); }
  void ShowLevels(std::vector<Channel> channels) override;
  int CountTraceColumns() const override;
  bool IsShown() const override { return !isHidden(); }
  QRect GetPlace() const override {
    return isVisible() ? QRect(mapToGlobal(QPoint()), size()) : QRect();
  }
  QFont GetFont() const override { return font_; }

  /// The area of a suggestion; empty when it isn't shown.
  QRect GetRowArea(int row) const;

 protected:
  void paintEvent(QPaintEvent* event) override;
  void mousePressEvent(QMouseEvent* event) override;
  void mouseDoubleClickEvent(QMouseEvent* event) override;
  void mouseMoveEvent(QMouseEvent* event) override;
  void mouseReleaseEvent(QMouseEvent* event) override;
  void contextMenuEvent(QContextMenuEvent* event) override;

 private:
  enum class Edge { kNone, kRight, kLevels };

  void Replace(QString& section, const QString& lines);
  int CountRows() const;
  int GetRowHeight() const;
  QRect GetCaptionArea() const;
  QFont GetBoldFont() const;
  QRect GetLevelArea() const;
  Edge FindEdge(const QPoint& point) const;
  void OpenWorkingDictionary();

  // These draw a section at the top of `room` and take its height off `room`.
  void DrawSuggestions(QPainter& painter, QRect& room) const;
  void DrawBriefs(QPainter& painter, QRect& room) const;
  void DrawLevels(QPainter& painter) const;

  CMainFrame& frame_;
  QFont font_;
  QString caption_;
  std::vector<Suggestion> rows_;
  std::function<void(int)> pick_;
  int gone_rows_bottom_ = 0;  ///< of the last list that went away, and when it did
  std::chrono::steady_clock::time_point gone_at_;
  QString briefs_;
  QFont brief_font_;
  QString statistics_;
  QString sessions_;
  std::vector<Channel> channels_;
  Edge dragged_ = Edge::kNone;
};

/// Adds the bar to the main window, with its command and its service.
void AddInfoBar(CMainFrame& frame);

}  // namespace quorvex
