#pragma once

#include <deque>
#include <memory>
#include <string>

#include "document/eng_doc.h"
#include "editor/blocks/text_block.h"
#include "editor/edit_host.h"
#include "editor/edit_undo.h"
#include "settings/user_set.h"

namespace quorvex {

/// What is being typed at the cursor.
struct TypingState {
  /// Letters were typed in front of letters: Return deletes what is left of the old word.
  bool in_word = false;
  std::u16string word;  ///< since the last separator; may turn out to be the name of a macro

  // "Type text": letters and digits are text, whatever they mean otherwise, until Return or Abort.
  bool plain = false;
  bool letterkeys_before = false;
  bool playback_paused = false;
  /// The block is a correction that the program remembers: typing on replaces it.
  bool suggested = false;
  std::u16string replaced_word;
  std::u16string typed_word;
};

/// Editing one transcript at one cursor, with or without a window. Commands are functions that take
/// a session:
///
///   typed_text.h       characters, and marks that find their place
///   cursor_moves.h     by character, word, line, sentence, paragraph, page
///   marking.h          blocks
///   deleting.h         Return, Backspace and whatever removes text
///   sentence_marks.h   marks at the end of a sentence, lockspace, tab, literal text
///   typing_modes.h     Type text, Letterkeys, Abort
///   paragraph_styles.h
///   clipboard_block.h  Copy, Cut, Paste
///   block_files.h      blocks in files
///   edit_commands.h    all of them by command id
///
/// Each command that changes text is one undo step. A live translation writes at the end of the
/// same document meanwhile; positions and steps stay clear of it.
class EditSession {
 public:
  /// The cursor begins where editing was last done.
  explicit EditSession(CEngDoc& document, EditHost& host, CUserSet& user = GetUserSet());
  /// Keeps the cursor's place in the transcript.
  ~EditSession();
  EditSession(const EditSession&) = delete;
  EditSession& operator=(const EditSession&) = delete;

  CEngDoc& document() const { return cursor.GetDocument(); }
  CUserSet& user() const { return user_; }
  const EditSettings& settings() const { return user_.settings.edit; }
  EditHost& host() const { return host_; }

  CDocHandle cursor;
  TextBlock block;
  /// The block follows the cursor.
  bool marking = false;
  /// A movement leaves the block as it is: Shift is held.
  bool keeps_block = false;
  TypingState typing;

  /// Changes belong to an undo step as long as the answer lives. Ask the user before, not
  /// meanwhile.
  [[nodiscard]] std::unique_ptr<UndoHistory::Recording> RecordUndo(
      UndoHistory::Step step = UndoHistory::Step::kNew);
  /// Takes the last command back. False when there is nothing to undo.
  bool Undo();

  /// Puts the cursor elsewhere. What it leaves behind goes to those who wait for it.
  void PlaceCursor(const CDocHandle& at);
  /// The cursor jumps to a place. Windows show it near their top when that is far away.
  void MoveCursorTo(const CDocHandle& at);
  /// Every command ends with this: the cursor goes onto a letter, a sentence gets its capital, the
  /// block follows or vanishes, windows are told.
  void AfterCursorMove(ScrollWish scroll = ScrollWish::kKeepInSight);

  /// What is typed next is a step of its own.
  void EndTyping();
  /// A movement begins: typing ends, and a correction that was only offered goes.
  void BeginMove();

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

  bool IsBeingWritten() const;
  void CapitalizeAtCursor();
  void Show(ScrollWish scroll);

  CUserSet& user_;
  EditHost& host_;
  std::deque<CDocHandle> jump_history_;
  Column column_;
  ScrollWish scroll_ = ScrollWish::kKeepInSight;
  std::uint64_t shown_revision_ = 0;
};

}  // namespace quorvex
