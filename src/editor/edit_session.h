#pragma once

#include <deque>
#include <functional>
#include <memory>
#include <string>

#include "document/eng_doc.h"
#include "editor/blocks/text_block.h"
#include "editor/edit_undo.h"
#include "editor/edit_window.h"
#include "settings/user_set.h"

namespace quorvex {

/// What is being typed at the cursor.
struct TypingState {
  /// Letters were typed in front of letters: Return deletes what is left of the old word.
  bool in_word = false;
  /// The last key put a character in as it stands, and the cursor is still behind it.
  bool goes_on = false;
  /// Blanks that the last mark has brought along, and that the user may type all the same.
  int brought_blanks = 0;
  /// What is typed stands in front of a sentence, whose first word has lost its capital to it.
  bool took_capital = false;
  /// Nothing has been done since a character was typed.
  bool is_typist_here = false;
  std::u16string word;  ///< since the last separator; may turn out to be the name of a macro

  // "Type text": letters and digits are text, whatever they mean otherwise, until Return or Abort.
  // The user's letterkeys rest meanwhile.
  bool plain = false;
  bool playback_paused = false;
  /// The block is a correction that the program remembers: typing on replaces it.
  bool suggested = false;
  std::u16string replaced_word;
  std::u16string typed_word;
};

/// Editing one transcript at one cursor, with or without a window. A command is a function that
/// takes a session and does its work inside `Change`, `Move` or `Type`:
///
///   void DeleteToEndOfParagraph(EditSession& edit) {
///     edit.Change([&] { DeleteToParagraphEnd(edit.cursor); });
///   }
///
/// edit_commands.h has them by command id. A live translation writes at the end of the same
/// document meanwhile; positions and undo steps stay clear of it.
class EditSession {
 public:
  /// The cursor begins where editing was last done.
  explicit EditSession(CEngDoc& document, EditWindow& window = NoWindow(),
                       CUserSet& user = GetUserSet());
  /// Keeps the cursor's place in the transcript.
  ~EditSession();
  EditSession(const EditSession&) = delete;
  EditSession& operator=(const EditSession&) = delete;

  static EditWindow& NoWindow();

  CEngDoc& document() const { return cursor.GetDocument(); }
  CUserSet& user() const { return user_; }
  const EditSettings& settings() const { return user_.settings.edit; }
  EditWindow& window() const { return window_; }

  /// What a family of commands remembers between them, such as the last search: an object that
  /// lives as long as the session, made from it when first asked for.
  template <typename T>
  T& Get() {
    if (T* found = companions_.Find<T>()) return *found;
    return companions_.Add<T>(*this);
  }

  CDocHandle cursor;
  TextBlock block;
  /// The block follows the cursor.
  bool marking = false;
  /// A movement leaves the block as it is: Shift is held.
  bool keeps_block = false;
  TypingState typing;

  // Commands --------------------------------------------------------------------------------------
  //
  // Afterwards the cursor stands on a letter, a sentence has its capital, and windows and observers
  // have been told. A command inside another is only its work: many make one undo step and one
  // repaint. Ask the user before, never inside: live text would be written into the step.

  using Work = std::function<void()>;
  /// Ends typing and does the work as one undo step. The work sees the block; afterwards it is
  /// gone.
  void Change(const Work& work);
  /// Ends typing and does work that changes no text. The block follows the cursor while it is being
  /// marked, and goes otherwise.
  void Move(const Work& work);
  /// A key that is undone together with those typed before it.
  void Type(const Work& work);
  /// Tells windows and observers, for what leaves cursor and block alone: a mode was switched.
  void Show();

  /// Takes the last command back. False when there is none, or when it can't be taken back, which
  /// the user is told.
  bool Undo();

  // For the work of a command ---------------------------------------------------------------------

  /// Puts the cursor elsewhere. What it leaves behind goes to those who wait for it.
  void PlaceCursor(const CDocHandle& at);
  /// The cursor jumps to a place. Windows show it near their top when that is far away.
  void MoveCursorTo(const CDocHandle& at);
  void WishScroll(ScrollWish scroll) { scroll_ = scroll; }
  /// This stays marked when the command is over, as a word that was found does.
  void Select(const CDocHandle& anchor, const CDocHandle& moving_end);
  void ClearBlock();
  /// What is typed next is a step and a word of its own.
  void EndTyping();

  /// The last places from which the cursor jumped away, or where text was changed.
  void PushJumpHistory();
  bool GoToLastEditPoint();

  /// The column that movements by lines keep to, whatever shorter lines they cross.
  int GetColumn() const;
  void KeepColumn(int column);

 private:
  struct Column {
    int column = 0;
    int paragraph = 0;  ///< where the cursor was then
    int index = 0;
  };

  enum class Kind { kChange, kMove, kTyping };

  void Run(Kind kind, const Work& work);
  std::unique_ptr<UndoHistory::Recording> RecordUndo(Kind kind);
  void DropOfferedCorrection();
  void AfterCursorMove(Kind kind);
  bool IsBeingWritten() const;
  void CapitalizeAtCursor();

  CUserSet& user_;
  EditWindow& window_;
  bool in_command_ = false;
  bool has_selected_ = false;  ///< the command that runs
  std::deque<CDocHandle> jump_history_;
  Column column_;
  ScrollWish scroll_ = ScrollWish::kKeepInSight;
  std::uint64_t shown_revision_ = 0;
  Companions companions_;
};

}  // namespace quorvex
