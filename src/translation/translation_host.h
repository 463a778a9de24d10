#pragma once

#include <cstdint>
#include <filesystem>
#include <optional>
#include <string>
#include <string_view>

#include "core/steno/steno_outline.h"

namespace quorvex {

class CDocHandle;
class RealtimeOutputs;

/// What the translator asks of the program around it. Nothing here is called in the middle of a
/// pass but the first four; whatever may open a window, run a command or end the session waits in
/// a PassQueue until the pass is over. Questions and progress go through core/prompts.h. What a
/// host does not override is not there.
class TranslationHost {
 public:
  virtual ~TranslationHost() = default;

  /// Where live text goes; none without outputs.
  virtual RealtimeOutputs* outputs() { return nullptr; }
  /// Milliseconds of the recording now; 0 while nothing is recorded.
  virtual std::int32_t GetAudioTime() { return 0; }
  /// A French language module reads along: characters as they are written, 8 when one is taken back
  /// and 13 when an empty paragraph begins. `following` characters of the same text are in the
  /// transcript already.
  virtual void OnCharacterWritten(char /*character*/, int /*following*/) {}
  /// Whether "{|-}" may put a capital into typed text. Whoever writes it means the word that he has
  /// just typed, not one that was put in afterwards.
  virtual bool MayCapitalizeTypedText() const { return true; }

  /// Runs a command of the main window, as if it had been chosen from a menu.
  virtual void RunCommand(int /*command*/) {}
  virtual void RunMacro(std::string_view /*name*/) {}
  /// Types keys into the window that has the focus.
  virtual void TypeKeys(std::string_view /*keys*/) {}
  virtual void PlaySoundFile(const std::filesystem::path& /*file*/) {}
  /// Has the script list send the paragraph at the position, or its next item.
  virtual void SendScriptItem(const CDocHandle* /*at*/) {}
  /// Asks the user for strokes; nothing when she cancels.
  virtual std::optional<StenoOutline> AskForStrokes(StrokesWanted /*wanted*/) { return {}; }
  /// Shows the AutoBlocks that begin like the paragraph, a line for each; empty when there are
  /// none.
  virtual void ShowAutoBlocks(std::string_view /*lines*/) {}
};

}  // namespace quorvex
