#pragma once

#include <filesystem>
#include <optional>
#include <string>

#include "editor/edit_session.h"
#include "realtime/scripts/script_captions.h"
#include "realtime/scripts/script_list.h"

namespace quorvex {

class CTranThread;

/// What scripts need from the rest of the program.
class ScriptHost {
 public:
  /// The running translation; null if there is none.
  virtual CTranThread* FindSession() = 0;
  /// Shows a transcript in front of the others. Null on failure, of which the user has been told.
  virtual EditSession* ShowTranscript(const std::filesystem::path& file) = 0;
  virtual void PlaySoundFile(const std::filesystem::path& file) = 0;
  /// Opens a document with the program that the system has for it. The user has agreed.
  virtual void OpenFile(const std::filesystem::path& file) = 0;
  /// The entries of the script list, or which one is selected, may have changed.
  virtual void OnListChanged() {}

 protected:
  ~ScriptHost() = default;
};

/// Sends prepared text while it is spoken: a line at a time for roll-up captions, a paragraph at a
/// time for pop-on ones. The text also goes into the live transcript. At the end of a section, the
/// next one in the list follows.
///
/// A script may come from anybody. Reading its commands only changes the style of captions; sounds
/// are played and files offered when the text below the command is sent.
class ScriptPlayer {
 public:
  ScriptPlayer(RealtimeOutputs& outputs, ScriptHost& host)
      : outputs_(outputs), host_(host), captions_(outputs) {}

  ScriptList& list() { return list_; }

  // The list of sections --------------------------------------------------------------------------

  /// Adds the section at whose command the cursor is. If its name is listed already, a period is
  /// added to it, in the transcript too.
  void AddItem(EditSession& edit);
  /// Adds all sections of the transcript.
  void Import(EditSession& edit);
  /// Shows the selected section, with the cursor on the last command above its text.
  void OpenSelectedItem();
  /// Selects the section whose command the position is on.
  void FollowCursor(const CDocHandle& at);

  // Sending ---------------------------------------------------------------------------------------

  /// Sends the line or paragraph at the cursor, or all of the block, and moves to the next one.
  /// At the end of the live transcript, it only sends at once what still waits there. `may_ask` is
  /// false when a stroke has asked for it: the next ones would answer.
  void SendScript(EditSession& edit, bool may_ask = true);
  /// Sends a line or paragraph that belongs to no section. The list doesn't change.
  void SendCredit(const CDocHandle& at);
  /// Whether nothing can be sent, since the user has switched output off.
  bool IsSwitchedOff() const;

 private:
  ScriptCommand ParseItem(const CParagraph& paragraph);
  void AddSection(EditSession& edit, CParagraph& paragraph);
  void OpenSection(bool on_text);
  CDocHandle SendNextItem(const CDocHandle& at, AirScope scope = AirScope::kEverything);
  void RunCommandsAbove(const CDocHandle& at);
  bool GoToNextSection(EditSession& edit, const CDocHandle& behind);
  bool PassCommands(CDocHandle& at);

  RealtimeOutputs& outputs_;
  ScriptHost& host_;
  ScriptCaptions captions_;
  ScriptList list_;
  CaptionMode style_ = kRollUp;
  /// Behind the last line of the live transcript that was sent once more.
  std::optional<CDocHandle> repeated_up_to_;
};

}  // namespace quorvex
