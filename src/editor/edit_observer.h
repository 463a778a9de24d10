#pragma once

#include <functional>
#include <optional>
#include <string>

namespace quorvex {

class EditSession;

/// Audio, suggestions, macros and shared sessions take part in editing through this. Each overrides
/// what concerns it and keeps an EditWatch.
class EditObserver {
 public:
  virtual ~EditObserver() = default;

  // All observers hear these, once a command is over.

  /// The command has changed the transcript.
  virtual void OnTextChanged(EditSession& /*edit*/) {}
  /// After every command: the cursor, the block or a mode may be another.
  virtual void OnCursorMoved(EditSession& /*edit*/) {}
  /// Positions in the session's document are to be let go of now.
  virtual void OnClosing(EditSession& /*edit*/) {}

  // The first observer that answers these has the word.

  /// The text of a macro that a typed word names.
  virtual std::optional<std::u16string> FindMacroText(std::u16string_view /*name*/) { return {}; }
  /// A digit, or a shifted one, was typed on a conflict: it chooses a text. False: it is typed.
  virtual bool PickConflictAlternative(EditSession& /*edit*/, char16_t /*key*/) { return false; }
  /// Type text begins, and the user wants silence for it. False when nothing played.
  virtual bool PausePlayback(EditSession& /*edit*/) { return false; }
  /// Type text is over, and the user wants to hear on.
  virtual bool ResumePlayback(EditSession& /*edit*/) { return false; }
};

/// As long as this lives, the observer hears of one session, or of all that there are or will be.
class EditWatch {
 public:
  explicit EditWatch(EditObserver& observer, const EditSession* only = nullptr);
  ~EditWatch();
  EditWatch(const EditWatch&) = delete;
  EditWatch& operator=(const EditWatch&) = delete;

  /// Asks the observers of a session, the oldest first, until one answers true.
  static bool Ask(const EditSession& edit, const std::function<bool(EditObserver&)>& question);
  static void Tell(EditSession& edit, void (EditObserver::*news)(EditSession&));

 private:
  EditObserver& observer_;
  const EditSession* const only_;
};

}  // namespace quorvex
