#pragma once

#include <filesystem>
#include <optional>
#include <string>

#include "translation/entries/tran_entry.h"

namespace quorvex {

class CTranInfo;
struct TranState;

/// What helps along while a transcript is written: grammar of French and Italian, suggestions of
/// briefs, AutoBlocks. The output stage calls these in the middle of a pass, so nothing here may
/// ask the user; such things go into CTranInfo::after_pass. What an aid does not override isn't
/// there.
class TranslationAids {
 public:
  virtual ~TranslationAids() = default;

  /// Makes a unit agree with the words before it. `state` is the output stage's.
  virtual void ApplyGrammar(CTranEntry& /*unit*/, TranState& /*state*/) {}

  /// Called when a unit has been written at the stage's position.
  virtual void OnWritten(CTranInfo& /*stage*/) {}
  /// Called when a delete stroke has taken back what was written there.
  virtual void OnTakenBack(CTranInfo& /*stage*/) {}
  /// `command` is one of kUndoBrief to kReplaceBrief, except kSendScript.
  virtual void RunBriefCommand(CTranInfo& /*stage*/, TranCode /*command*/) {}
  /// Name of the AutoBlock that was offered under this number.
  virtual std::optional<std::string> GetAutoBlock(int /*number*/) { return {}; }
  /// To be called when a number was written for which there is no AutoBlock.
  virtual void MissAutoBlock(const std::string& /*number*/) {}
  /// To be called when a transcript is put in as its file has it now.
  virtual void NoteInclusion(const std::filesystem::path& /*file*/) {}
  /// To be called when a transcript that was to be put in can't be read.
  virtual void MissInclusion(const std::string& /*name*/) {}
};

}  // namespace quorvex
