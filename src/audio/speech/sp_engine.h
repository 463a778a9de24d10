#pragma once

#include <atomic>

namespace quorvex {

/// The state of speech recognition, for all who ask before they do work for it. Everything is false
/// until an engine has been started.
class CSpEngine {
 public:
  bool IsEngineReady() const { return engineReady; }
  bool IsSpeakerLoaded() const { return speakerLoaded; }
  bool IsDictating() const { return dictating; }
  bool IsMicrophoneOn() const { return microphoneOn; }
  bool IsSpeechAudioPlaying() const { return audioPlaying; }

  // Set on the engine's thread, and read on any.
  std::atomic<bool> engineReady = false;
  std::atomic<bool> speakerLoaded = false;
  std::atomic<bool> dictating = false;
  std::atomic<bool> microphoneOn = false;
  std::atomic<bool> audioPlaying = false;
};

/// The program's one engine; null unless speech is the user's writer.
CSpEngine* GetSpeechEngine();

}  // namespace quorvex
