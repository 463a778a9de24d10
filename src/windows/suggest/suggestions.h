#pragma once

#include <QObject>
#include <QTimer>

#include "editor/edit_observer.h"
#include "editor/suggest/cursor_suggestions.h"
#include "suggest/list/fixed_menus.h"
#include "windows/suggest/suggestion_display.h"

namespace quorvex {

class CEngChildFrame;
class ChildFrame;
class CMainFrame;
class CNoteChildFrame;
struct Accelerator;

/// Keeps the list of suggestions up to date for the active window, and carries out the one that is
/// picked.
///
/// The list of a transcript is emptied whenever the cursor moves, and made anew when the user
/// pauses, or presses a digit behind a move. So a digit never picks from the list of another place,
/// and in the midst of changing text it is just typed. A sub-list stays until the user does
/// something else.
class Suggestions : public QObject, private EditObserver {
 public:
  explicit Suggestions(CMainFrame& frame);

  /// Carries out the suggestion with this digit. False when the list has none.
  bool SelectSuggestionByDigit(char digit);

 private:
  /// The cursor's place with the text around it, on which a transcript's list depends. Live text
  /// that is written elsewhere doesn't change it.
  struct Place {
    const EditSession* edit = nullptr;
    int paragraph = 0;
    int index = 0;
    std::u16string before = {};  ///< text before the cursor
    std::u16string behind = {};

    static Place Of(const EditSession& edit);
    bool IsSamePosition(const Place& other) const;
    /// Whether the list made for this place still fits `now`: the position is the same, and at most
    /// words have been added further on, which no item of the list is about.
    bool IsStillAt(const Place& now) const;
  };

  // From EditObserver:
  void OnTextChanged(EditSession& edit) override;
  void OnCursorMoved(EditSession& edit) override;
  bool PickConflictAlternative(EditSession& edit, char16_t key) override;

  template <class Window>
  Window* Active() const;

  void Watch(ChildFrame& window);
  void NoteCommand(int command);
  bool TakeDigitKey(const Accelerator& key);
  bool DigitKeysActive() const;
  bool IsTypingOn() const;
  bool IsNumberMarked() const;

  void Refresh();
  void FollowCursor();
  void BuildAtCursor();
  void BuildForNotes(CNoteChildFrame& window);
  void ShowMenu(SuggestionContext context, UntranAnalyzer* analyzer = nullptr);
  void Show();

  void OnSuggestionItem(CEngChildFrame& window, const SuggestionItem& item, char digit);
  void OnSuggestionItem(CNoteChildFrame& window, const SuggestionItem& item);

  CMainFrame& frame_;
  SuggestionList list_;
  SuggestionDisplay display_;
  QTimer pause_;
  Place place_;
  Place changed_;                ///< where the user was when he last changed the text
  bool shows_sub_list_ = false;  ///< whether the list is a sub-list for the cursor's place
  RecentWork recent_;
  EditWatch watch_{*this};
};

}  // namespace quorvex
