#pragma once

#include <filesystem>
#include <optional>
#include <string>

#include "document/model/doc_handle.h"

namespace quorvex {

/// What a window does to show the cursor after it has moved.
enum class ScrollWish {
  kKeepInSight,  ///< as little as it takes, with some lines below the cursor
  kNearTop,      ///< the cursor has jumped far: its line becomes the second one
  kToTop,        ///< its line becomes the first one
  kFollowEnd,    ///< stay with the end of the text, also while it grows
};

/// The window around an edit session. What it doesn't override is not there: a session works
/// without any window.
class EditHost {
 public:
  virtual ~EditHost() = default;

  /// After every command: the cursor or the block may be elsewhere. Changes of the text reach all
  /// windows through the document.
  virtual void OnCursorMoved(ScrollWish /*scroll*/) {}

  // What can be seen. The session asks when a command depends on it.

  /// The first and the last line on the screen; none before anything has been shown.
  virtual std::optional<CDocHandle> GetFirstLine() { return {}; }
  virtual std::optional<CDocHandle> GetLastLine() { return {}; }
  /// Double-spaced lines that a screen holds.
  virtual int CountLines() { return 20; }
  /// Print commands are in the text without being shown, as a rule.
  virtual bool IsHidden(const CDocHandle& at) { return at.IsPrintCommand(); }

  // What happens around the text.

  virtual void Beep() {}
  /// Opens a document with the program that the system has for it. The user has agreed.
  virtual void OpenFile(const std::filesystem::path& /*file*/) {}
  /// The text of a macro that a typed word names; none when it names none.
  virtual std::optional<std::u16string> FindMacroText(std::u16string_view /*name*/) { return {}; }
  /// A digit, or a shifted one, was typed on a conflict: it chooses a text. False: it is typed.
  virtual bool PickConflictAlternative(char16_t /*key*/) { return false; }
  /// Stops a recording that plays. False when none did.
  virtual bool PausePlayback() { return false; }
  virtual void ResumePlayback() {}
};

}  // namespace quorvex
