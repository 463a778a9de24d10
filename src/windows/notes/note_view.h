#pragma once

#include <QAbstractScrollArea>

#include "document/notes/notes_dictionary.h"
#include "writers/notes/note_tape.h"

namespace quorvex {

/// Shows steno notes, one stroke in each line: its keys, its times, and how it reads or what it
/// translates to.
class CNoteView : public QAbstractScrollArea {
  Q_OBJECT

 public:
  explicit CNoteView(CNoteDoc& notes);

  /// The state of the view. Call Refresh after changing it.
  NoteTape& tape() { return tape_; }
  /// Shows the notes anew. Call it after the tape, its notes or the settings have changed.
  void Refresh();
  /// Goes to the next place that the tape's search finds. If there is none, the user is told.
  void FindStenoOrSay(bool forward);
  /// Must be called before the notes are closed.
  void ReleaseDocument() { is_released_ = true; }

 signals:
  void PlaceChanged();
  void GotKeyboard();
  void CommandWanted(int command);
  void MenuWanted(const QPoint& screen_place);

 protected:
  void paintEvent(QPaintEvent* event) override;
  void resizeEvent(QResizeEvent* event) override;
  void scrollContentsBy(int dx, int dy) override;
  void focusInEvent(QFocusEvent* event) override;
  void keyPressEvent(QKeyEvent* event) override;
  void mousePressEvent(QMouseEvent* event) override;
  void mouseMoveEvent(QMouseEvent* event) override;
  void wheelEvent(QWheelEvent* event) override;
  void contextMenuEvent(QContextMenuEvent* event) override;

 private:
  int LineHeight() const;
  void PutCursorAt(int y);
  void FindUsersStroke(const std::string& keys);

  NoteTape tape_;
  int wheel_turn_ = 0;  ///< what the wheel has turned since the last whole notch
  bool was_painted_ = false;
  bool is_released_ = false;
};

/// Gives the translations of strokes by the dictionaries that are open now.
NotesDictionary MakeNotesDictionary();

}  // namespace quorvex
