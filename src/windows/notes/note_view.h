#pragma once

#include <QAbstractScrollArea>

#include "document/notes/notes_dictionary.h"
#include "writers/notes/note_tape.h"

namespace quorvex {

/// Shows steno notes, a stroke to a line: its keys, its times, and how it reads or translates.
class CNoteView : public QAbstractScrollArea {
  Q_OBJECT

 public:
  explicit CNoteView(CNoteDoc& notes);

  /// Who changes it calls Refresh.
  NoteTape& tape() { return tape_; }
  /// After the tape, its notes or the settings have changed.
  void Refresh();
  /// Goes to the next place of the tape's search, or says that there is none.
  void FindStenoOrSay(bool forward);
  /// To be called before the notes go.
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
  int wheel_turn_ = 0;  ///< what is not a whole notch yet
  bool was_painted_ = false;
  bool is_released_ = false;
};

/// The dictionaries that the program has open just now.
NotesDictionary MakeNotesDictionary();

}  // namespace quorvex
