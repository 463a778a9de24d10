#pragma once

#include <filesystem>

#include "dictionary/list/dix_cells.h"
#include "dictionary/list/dix_list.h"
#include "windows/kit/row_table.h"

namespace quorvex {

/// The table of a dictionary window. What is listed, current and marked is said by `list()`; who
/// changes that calls ShowCurrentRow afterwards.
class CDixView : public RowTable, private DixObserver {
  Q_OBJECT

 public:
  explicit CDixView(CDixDoc& dictionary);
  ~CDixView() override;

  DixList& list() { return list_; }
  CDixDoc& dictionary() const { return list_.dictionary(); }

  void ShowCurrentRow();
  void MoveCursor(DixList::Move move, bool extend);
  /// Both bring the row near the top. The second acts only while the rows are sorted by text.
  void SelectEntry(const DixEntry& entry);
  void SelectEntryByText(std::string_view text);
  /// Takes font and colours from the settings.
  void ApplySettings();

  /// The column at each place, from the left.
  ColumnNumbers GetColumnOrder() const;
  void SaveColumnWidths() const;
  /// For the next window: widths that nobody has chosen aren't kept.
  void KeepColumns();

  /// Which suggestions suit the rows at hand.
  enum SuggestionMode {
    kNoRows = 1,
    kOneRow = 2,
    kMarkedRows = 3,
    kFilterChoices = 13,
    kOneFilteredRow = 258,
  };
  SuggestionMode SuggestionContext() const;
  /// Acts on the code of a word item.
  void OnSuggestionPicked(int code);

  std::filesystem::path transfer_file;  ///< that entries were last written to

 signals:
  /// The current entry, the marks or the rows may be others now.
  void SelectionChanged();
  /// The suggestion list is to offer kFilterChoices.
  void FilterChoicesWanted();
  void PropertiesWanted();
  void MenuWanted(const QPoint& screen_place);

 protected:
  void keyPressEvent(QKeyEvent* event) override;
  void mousePressEvent(QMouseEvent* event) override;
  void mouseMoveEvent(QMouseEvent* event) override;
  void mouseReleaseEvent(QMouseEvent*) override {}
  void mouseDoubleClickEvent(QMouseEvent* event) override;
  void contextMenuEvent(QContextMenuEvent* event) override;
  void resizeEvent(QResizeEvent* event) override;
  void focusInEvent(QFocusEvent* event) override;

 private:
  void OnDictionaryChanged() override;
  QString OnGetDispInfo(int row, int column) const;
  void OnColumnClick(int column);
  void RestoreColumns();
  void FitTextColumn();
  void UpdateColumnHeaders();
  void UpdateSelectionInfo();
  void ShowCurrentNearTop();
  DixList::Screen GetScreen() const;
  /// Of the entry that the user sees there; -1 below the last.
  int RowUnder(const QMouseEvent& event) const;

  DixList list_;
  bool fits_columns_ = false;  ///< no width has been chosen
  std::uint64_t shown_revision_ = 0;
  quint64 pressed_at_ = 0;  ///< the time of the last click
};

}  // namespace quorvex
