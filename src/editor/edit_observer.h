#pragma once

#include <functional>
#include <optional>
#include <string>

namespace quorvex {

class EditSession;

/// Takes part in editing, as audio, suggestions, macros and shared sessions do. A class overrides
/// the functions that it needs and has an EditWatch.
class EditObserver {
 public:
  virtual ~EditObserver() = default;

  // These are called for all observers at the end of a command.

  /// The command has changed the transcript.
  virtual void OnTextChanged(EditSession& /*edit*/) {}
  /// The cursor, the block or a mode may have changed. Called after every command.
  virtual void OnCursorMoved(EditSession& /*edit*/) {}
  /// The session ends, so observers must not keep positions in its document.
  virtual void OnClosing(EditSession& /*edit*/) {}

  // For these, the observers are asked one after the other until one has an answer.

  /// The text of the macro with this name, which the user has typed as a word.
  virtual std::optional<std::u16string> FindMacroText(std::u16string_view /*name*/) { return {}; }
  /// The user has typed a digit, or a shifted one, on a conflict to choose one of its texts. False
  /// if the character is to be typed.
  virtual bool PickConflictAlternative(EditSession& /*edit*/, char16_t /*key*/) { return false; }
  /// The user begins to type text and doesn't want to hear the recording meanwhile. False if none
  /// was playing.
  virtual bool PausePlayback(EditSession& /*edit*/) { return false; }
  /// The user has finished typing text and wants the recording to go on.
  virtual bool ResumePlayback(EditSession& /*edit*/) { return false; }
};

/// During its life, the observer hears of one session or, without `only`, of all.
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
