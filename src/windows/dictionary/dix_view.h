#pragma once

#include <filesystem>

#include "dictionary/list/dix_cells.h"
#include "dictionary/list/dix_list.h"
#include "windows/kit/row_table.h"

namespace quorvex {

/// The table of a dictionary window. `list()` holds what is listed, current and marked; whoever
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
  /// These make an entry the current one and scroll it near the top. SelectEntryByText works only
  /// while the rows are sorted by text.
  void SelectEntry(const DixEntry& entry);
  void SelectEntryByText(std::string_view text);
  /// Takes font and colours from the settings.
  void ApplySettings();

  /// The number of the column at each place, from left to right.
  ColumnNumbers GetColumnOrder() const;
  void SaveColumnWidths() const;
  /// Keeps the columns for the next window. Widths that the user hasn't chosen aren't kept.
  void KeepColumns();

  /// Tells the suggestion list what to offer for the current rows.
  enum SuggestionMode {
    kNoRows = 1,
    kOneRow = 2,
    kMarkedRows = 3,
    kFilterChoices = 13,
    kOneFilteredRow = 258,
  };
  SuggestionMode SuggestionContext() const;
  /// Carries out a suggestion that isn't a command, by its code.
  void OnSuggestionPicked(int code);

  std::filesystem::path transfer_file;  ///< the file that entries were last written to

 signals:
  /// The current entry, the marked rows or the list of rows may have changed.
  void SelectionChanged();
  /// Asks for a suggestion list with kFilterChoices.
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
  /// The row of the entry that the user sees under the mouse; -1 below the last row.
  int RowUnder(const QMouseEvent& event) const;

  DixList list_;
  bool fits_columns_ = false;  ///< columns fit the window until the user chooses a width
  std::uint64_t shown_revision_ = 0;
  quint64 pressed_at_ = 0;  ///< when the mouse was pressed last
};

}  // namespace quorvex
