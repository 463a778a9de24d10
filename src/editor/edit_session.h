#pragma once

#include <deque>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "document/editing/kept_places.h"
#include "document/eng_doc.h"
#include "document/sharing/letter_place.h"
#include "editor/blocks/text_block.h"
#include "editor/edit_undo.h"
#include "editor/edit_window.h"
#include "settings/user_set.h"

namespace quorvex {

class EditSession;

/// A paragraph that the user has begun between others, and which has become a by-line at once.
struct BegunByLine {
  int format = 0;  ///< that he has chosen
  std::optional<std::u16string> speaker;
  int paragraph = 0;  ///< the one in which the cursor was, by its id
  int index = 0;      ///< of the cursor in that; -1 if it was on the label
  int own = 0;        ///< the by-line itself
};

/// What the user is typing at the cursor.
struct TypingState {
  /// Letters were typed in front of an existing word or over it. Return deletes what is left of
  /// that.
  bool in_word = false;
  /// The last character was typed as it stands, without looking for its place, and the cursor is
  /// still behind it.
  bool goes_on = false;
  /// How many blanks the last punctuation mark has added. If the user types them too, they are
  /// skipped.
  int brought_blanks = 0;
  /// A word was deleted in front of a mark, and the blank before it, too. The word that is typed
  /// there next brings one back.
  bool lacks_blank = false;
  char16_t taken_mark = 0;  ///< of the sentence that this word was; 0: others are left of that
  /// Text is being typed in front of a sentence, whose first word has lost its capital because of
  /// that.
  bool took_capital = false;
  /// The last thing that the user did was to type a character or to erase one.
  bool is_typist_here = false;
  /// He has deleted words or begun a paragraph, and may think before he types a number there.
  bool awaits_words = false;
  /// Return was pressed behind a heading. What is typed next begins a line.
  bool begins_line = false;
  /// Return has begun a paragraph at the live end, in which nothing is typed yet.
  bool is_behind_return = false;
  /// Until the text is changed, there or elsewhere.
  std::optional<BegunByLine> by_line;
  std::u16string word;  ///< letters since the last separator; perhaps a macro's name
  /// The letter behind which the user has typed or deleted last.
  std::optional<LetterPlace> own_letter;
  /// Somebody else types in the same place.
  bool is_beside_others = false;
  /// The blank behind the cursor parts the user's word from one that somebody else types there.
  bool has_parted = false;
  /// What has to be done with that word before another command.
  void (*finish_word)(EditSession&) = nullptr;

  // "Type text" is on: until Return or Abort, letters and digits are typed as text, even if the
  // user's letterkeys give them another meaning.
  bool plain = false;
  bool playback_paused = false;
  /// A correction that the program offers in front of the word at the cursor. Windows show it
  /// there; it comes into the transcript when the user takes it, and goes with any other key.
  std::u16string offered;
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
class EditSession : private KeptPlaces::Window {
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

  /// Data that a group of commands keeps between them, such as the last search. The object is made
  /// when first asked for and lives as long as the session.
  template <typename T>
  T& Get() {
    if (T* found = companions_.Find<T>()) return *found;
    return companions_.Add<T>(*this);
  }

  CDocHandle cursor;
  TextBlock block;
  /// The block is being marked: it extends with every movement of the cursor.
  bool marking = false;
  /// Movements leave the block as it is, since Shift is held.
  bool keeps_block = false;
  TypingState typing;

  // Commands --------------------------------------------------------------------------------------
  //
  // At the end of a command the cursor is put on a letter, a sentence gets its capital, and windows
  // and observers are told. A command that another one calls only does its work, so that together
  // they are one undo step and one repaint. Ask the user before the command, never inside it: live
  // text that is written meanwhile would become a part of the undo step.

  using Work = std::function<void()>;
  /// Ends typing and does the work as one undo step. The work sees the block; afterwards it is
  /// gone.
  void Change(const Work& work);
  /// Ends typing and does work that changes no text. The block follows the cursor while it is being
  /// marked, and goes otherwise.
  void Move(const Work& work);
  /// Does the work of a typed key. Undo takes it back together with the keys before it.
  void Type(const Work& work);
  /// Tells windows and observers of a change that concerns neither cursor nor block, such as
  /// another mode.
  void Show();

  /// Says why a command does nothing. While strokes come, the window says it in passing: a box
  /// would take the next keys from whoever types at the live end.
  void Refuse(int reason, const std::u16string& extra = {});

  /// Takes the last command back. False when there is none, or when it can't be taken back, which
  /// the user is told.
  bool Undo();
  /// Pastes a passage where it was cut out: see UndoHistory::PutBack.
  bool PutBack(const std::string& passage);

  // Functions for the work of a command -----------------------------------------------------------

  /// Moves the cursor. Peers and outputs get the edits of the paragraph that it leaves.
  void PlaceCursor(const CDocHandle& at);
  /// Moves the cursor to a place that may be far away. Then windows show its line near their top.
  void MoveCursorTo(const CDocHandle& at);
  void WishScroll(ScrollWish scroll) { scroll_ = scroll; }
  /// Marks a block that stays after the command, such as a word that was found.
  void Select(const CDocHandle& anchor, const CDocHandle& moving_end);
  void ClearBlock();
  /// Deletes the block with its text, without asking.
  void EraseBlock();
  /// To be called before a key or click does something at the live end, as commands there do by
  /// itself: all that the user sees stands there. Words that still wait for others are written now.
  void TakeInWaitingWords();
  /// To be called when the user has gone somewhere by a click or a cursor key. At the live end he
  /// may be about to mend the last word, so the cursor stays behind that while others come.
  void RestAtLiveEnd();
  /// Takes a cursor that rests there along to the end as it is now.
  void GoOnToLiveEnd();
  bool IsResting() const { return cursor.stays_at_end(); }
  /// Makes what is typed next a new word and an undo step of its own.
  void EndTyping();
  /// For keys that take something away: if a correction is offered, they only decline that.
  bool DropOffer();

  /// Remember the last places from which the cursor has jumped or where text was changed, and go
  /// back to them.
  void PushJumpHistory();
  bool GoToLastEditPoint();

  /// The column in which the cursor stays when it moves by lines, even across shorter ones.
  int GetColumn() const;
  void KeepColumn(int column);

 private:
  struct Column {
    int column = 0;
    int paragraph = 0;  ///< place of the cursor for which the column was kept
    int index = 0;
  };

  enum class Kind { kChange, kMove, kTyping };

  std::vector<CDocHandle> GetPlaces() const override;
  void SetPlaces(const std::vector<CDocHandle>& places) override;
  void Run(Kind kind, const Work& work);
  std::unique_ptr<UndoHistory::Recording> RecordUndo(Kind kind);
  void AfterCursorMove(Kind kind);
  bool IsBeingWritten() const;
  void CapitalizeAtCursor();

  CUserSet& user_;
  EditWindow& window_;
  bool in_command_ = false;
  bool has_selected_ = false;  ///< by the command that is running
  std::deque<CDocHandle> jump_history_;
  Column column_;
  ScrollWish scroll_ = ScrollWish::kKeepInSight;
  std::uint64_t shown_revision_ = 0;
  Companions companions_;
};

}  // namespace quorvex
