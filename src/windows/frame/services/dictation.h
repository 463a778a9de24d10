#pragma once

#include <string>
#include <vector>

#include "dictionary/dix_entry.h"
#include "windows/frame/services/services.h"

namespace quorvex {

class CDocHandle;
class CEngDoc;

/// Speech recognition, for those who define entries.
class Dictation {
 public:
  /// Whether it is the writer at present, and ready.
  virtual bool IsInUse() const = 0;
  /// Whether it is the writer at present, and the transcript was dictated.
  virtual bool HasSpeechOf(const CEngDoc& transcript) const = 0;
  /// For Edit toggles. Switched on, dictation goes on in the speech file of the running job.
  virtual bool IsMicrophoneOn() const { return false; }
  virtual void SwitchMicrophone(bool /*on*/) {}
  /// Plays what was said between two places, if it was kept and the microphone is off.
  virtual void PlayDictation(const CDocHandle& start, const CDocHandle& end) = 0;
  /// What else it may have been, on the same terms.
  virtual std::vector<std::string> GetChoices(const CDocHandle& start, const CDocHandle& end) = 0;
  /// Learns those words of an entry of the text layout that it doesn't know.
  virtual void TrainMissingWords(const DixEntry& entry) = 0;

 protected:
  ~Dictation() = default;
};

}  // namespace quorvex
