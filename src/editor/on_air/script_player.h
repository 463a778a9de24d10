#pragma once

#include <filesystem>
#include <string>

#include "editor/edit_session.h"
#include "realtime/scripts/script_captions.h"
#include "realtime/scripts/script_list.h"

namespace quorvex {

class CTranThread;

/// What scripts need of the program around them.
class ScriptHost {
 public:
  /// The translation that is running; none without one.
  virtual CTranThread* FindSession() = 0;
  /// Brings a transcript to the front. None when that failed, which the user has been told.
  virtual EditSession* ShowTranscript(const std::filesystem::path& file) = 0;
  virtual void PlaySoundFile(const std::filesystem::path& file) = 0;
  /// Opens a document with the program that the system has for it. The user has agreed.
  virtual void OpenFile(const std::filesystem::path& file) = 0;
  /// Entries or their selection may be others.
  virtual void OnListChanged() {}

 protected:
  ~ScriptHost() = default;
};

/// Sends prepared text at the moment it is spoken, a line of roll-up or a paragraph of pop-on
/// captions at a time, and puts it on record in the live transcript. At the end of a section it
/// goes on to the next one of its list.
///
/// A script may come from anybody. Reading it changes the style of captions and nothing else:
/// sounds and files are for the moment when the text below them is sent.
class ScriptPlayer {
 public:
  ScriptPlayer(RealtimeOutputs& outputs, ScriptHost& host)
      : outputs_(outputs), host_(host), captions_(outputs) {}

  ScriptList& list() { return list_; }

  // The list

  /// The section whose command the cursor is on. A name that is listed already gets a period more,
  /// in the transcript too.
  void AddItem(EditSession& edit);
  /// All sections of the transcript.
  void Import(EditSession& edit);
  /// Shows the selected section, with the cursor on the last command above its text.
  void OpenSelectedItem();
  /// Selects the section whose command the position is on.
  void FollowCursor(const CDocHandle& at);

  // Sending

  /// Sends the item at the cursor, or those of the block, and moves on to the next one.
  void SendScript(EditSession& edit);
  /// An item that belongs to no section: the list stays as it is.
  void SendCredit(const CDocHandle& at);

 private:
  ScriptCommand ParseItem(const CParagraph& paragraph);
  void AddSection(EditSession& edit, CParagraph& paragraph);
  void OpenSection(bool on_text);
  bool IsSwitchedOff() const;
  CDocHandle SendNextItem(const CDocHandle& at);
  void RunCommandsAbove(const CDocHandle& at);
  bool GoToNextSection(EditSession& edit, const CDocHandle& behind);
  bool PassCommands(CDocHandle& at);

  RealtimeOutputs& outputs_;
  ScriptHost& host_;
  ScriptCaptions captions_;
  ScriptList list_;
  CaptionMode style_ = kRollUp;
};

}  // namespace quorvex
