#pragma once

#include <filesystem>
#include <optional>
#include <string_view>

#include "document/model/doc_handle.h"

namespace quorvex {

/// How a window scrolls after the cursor has moved.
enum class ScrollWish {
  kKeepInSight,  ///< as little as it takes, with some lines below the cursor
  kNearTop,      ///< after a long jump: the cursor's line becomes the second one
  kToTop,        ///< the cursor's line becomes the first one
  kFollowEnd,    ///< stay at the end of the text, even while it grows
};

/// The window in which a session is edited. This class itself shows nothing, for sessions without a
/// window. Others that take part in editing are EditObservers.
class EditWindow {
 public:
  virtual ~EditWindow() = default;

  /// Called after every command, since the cursor or the block may have changed. The document tells
  /// all windows of changes of the text.
  virtual void ShowCursor(ScrollWish /*scroll*/) {}

  /// The first and the last line on the screen; none before anything has been shown.
  virtual std::optional<CDocHandle> GetFirstLine() { return {}; }
  virtual std::optional<CDocHandle> GetLastLine() { return {}; }
  /// How many double-spaced lines fit on the screen.
  virtual int CountLines() { return 20; }
  /// Whether the window hides the paragraph at the position, as it usually does with print
  /// commands.
  virtual bool IsHidden(const CDocHandle& at) { return at.IsPrintCommand(); }

  virtual void Beep() {}
  /// Shows a message until the cursor moves.
  virtual void ShowMessage(std::string_view /*text*/) {}
  /// Runs a command of the program after the present one.
  virtual void PostCommand(int /*id*/) {}
  /// Opens a document with the program that the system has for it. The user has agreed.
  virtual void OpenFile(const std::filesystem::path& /*file*/) {}
};

}  // namespace quorvex
