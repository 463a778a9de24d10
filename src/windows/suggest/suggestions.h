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

/// Keeps the list of suggestions fit for the active window, and carries out what is picked.
///
/// A transcript's list is emptied whenever its cursor moves, and made when the user has paused: a
/// digit in the midst of typing is typed, and none picks from a list for another place. A sub-list
/// stays until the user does something else.
class Suggestions : public QObject, private EditObserver {
 public:
  explicit Suggestions(CMainFrame& frame);

  /// False when the list has no such item.
  bool SelectSuggestionByDigit(char digit);

 private:
  /// What a transcript's list depends on. Live text elsewhere leaves it as it is.
  struct Place {
    const EditSession* edit = nullptr;
    int paragraph = 0;
    int index = 0;
    std::u16string before = {};  ///< the cursor
    std::u16string behind = {};

    static Place Of(const EditSession& edit);
    bool IsSamePosition(const Place& other) const;
    /// Whether only words have been added that don't touch those at the cursor.
    bool IsStillAt(const Place& now) const;
  };

  // EditObserver
  void OnCursorMoved(EditSession& edit) override;
  bool PickConflictAlternative(EditSession& edit, char16_t key) override;

  template <class Window>
  Window* Active() const;

  void Watch(ChildFrame& window);
  void NoteCommand(int command);
  bool TakeDigitKey(const Accelerator& key);
  bool DigitKeysActive() const;
  bool IsTypingOn() const;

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
  bool shows_sub_list_ = false;  ///< at a transcript's cursor
  RecentWork recent_;
  EditWatch watch_{*this};
};

}  // namespace quorvex
