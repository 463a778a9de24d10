#pragma once

#include <filesystem>
#include <optional>
#include <string_view>

#include "document/model/doc_handle.h"

namespace quorvex {

/// What a window does to show the cursor after it has moved.
enum class ScrollWish {
  kKeepInSight,  ///< as little as it takes, with some lines below the cursor
  kNearTop,      ///< the cursor has jumped far: its line becomes the second one
  kToTop,        ///< its line becomes the first one
  kFollowEnd,    ///< stay with the end of the text, also while it grows
};

/// The window that shows an edit session. This class itself is no window at all: a session works
/// without one. Whoever else has an interest in editing is an EditObserver.
class EditWindow {
 public:
  virtual ~EditWindow() = default;

  /// After every command: the cursor or the block may be elsewhere. Changes of the text reach all
  /// windows through the document.
  virtual void ShowCursor(ScrollWish /*scroll*/) {}

  /// The first and the last line on the screen; none before anything has been shown.
  virtual std::optional<CDocHandle> GetFirstLine() { return {}; }
  virtual std::optional<CDocHandle> GetLastLine() { return {}; }
  /// Double-spaced lines that a screen holds.
  virtual int CountLines() { return 20; }
  /// Whether the window doesn't show what stands at the position: as a rule, print commands.
  virtual bool IsHidden(const CDocHandle& at) { return at.IsPrintCommand(); }

  virtual void Beep() {}
  /// Until the cursor moves.
  virtual void ShowMessage(std::string_view /*text*/) {}
  /// Has a command of the program run when the present one is over.
  virtual void PostCommand(int /*id*/) {}
  /// Opens a document with the program that the system has for it. The user has agreed.
  virtual void OpenFile(const std::filesystem::path& /*file*/) {}
};

}  // namespace quorvex
