#pragma once

#include <string>
#include <vector>

#include "dictionary/dix_entry.h"
#include "windows/frame/services/services.h"

namespace quorvex {

class CDocHandle;
class CEngDoc;

/// Speech recognition, for dialogs that define entries and for commands that play what was said.
class Dictation {
 public:
  /// Whether speech is the user's writer now, and ready.
  virtual bool IsInUse() const = 0;
  /// Whether speech is the user's writer now, and this transcript was dictated.
  virtual bool HasSpeechOf(const CEngDoc& transcript) const = 0;
  /// The microphone switch of "Edit toggles". When it is switched on, dictation goes on in the
  /// speech file of the running job.
  virtual bool IsMicrophoneOn() const { return false; }
  virtual void SwitchMicrophone(bool /*on*/) {}
  /// Plays what was said between two places, if it was kept and the microphone is off.
  virtual void PlayDictation(const CDocHandle& start, const CDocHandle& end) = 0;
  /// What else the recogniser could have understood between two places, if the sound was kept and
  /// the microphone is off.
  virtual std::vector<std::string> GetChoices(const CDocHandle& start, const CDocHandle& end) = 0;
  /// Teaches the recogniser those words of an entry that it doesn't know. The entry must have the
  /// text layout.
  virtual void TrainMissingWords(const DixEntry& entry) = 0;

 protected:
  ~Dictation() = default;
};

}  // namespace quorvex
