#pragma once

#include <optional>

#include "windows/kit/dialog_ext.h"
#include "writers/strokes/stroke_sequence.h"

namespace quorvex {

class CStenoKeyLayoutDlg;

/// Lets the user enter strokes, beginning with `preset`: by typing their letters, by clicking the
/// keyboard below, or on the machine, which types letters in key mode. Nothing when cancelled. The
/// result may be empty, and may have another layout than `preset`.
std::optional<StenoOutline> AskForStrokes(QWidget* parent, const StenoOutline& preset,
                                          StrokesWanted wanted = StrokesWanted::kAny);
/// As above, beginning without strokes in the user's layout.
std::optional<StenoOutline> AskForStrokes(QWidget* parent,
                                          StrokesWanted wanted = StrokesWanted::kAny);

/// The dialog of AskForStrokes. It is used for all layouts that have keys.
class CEnterStenoDlg : public CDialogExt {
 public:
  CEnterStenoDlg(const StenoOutline& preset, StrokesWanted wanted, QWidget* parent);

  StenoOutline GetOutline() const { return sequence_.GetOutline(); }

  void accept() override;
  void done(int result) override;

 protected:
  bool eventFilter(QObject* watched, QEvent* event) override;
  void showEvent(QShowEvent* event) override;

 private:
  void FillLayouts();
  void ConnectButtons();
  void OpenKeyboard();
  void ShowCurrentStroke();
  void RefreshStrokeList();

  /// Takes a key as steno. False for keys that operate the dialog, such as Enter and Tab.
  bool OnKey(const QKeyEvent& event);
  void OnNextStroke();
  void OnInsertStroke();
  void OnLayoutChanged();
  void OnKeyboardKey();

  StrokeSequence sequence_;
  const bool single_stroke_;
  CStenoKeyLayoutDlg* keyboard_;
  bool keyboard_opened_ = false;
};

}  // namespace quorvex
