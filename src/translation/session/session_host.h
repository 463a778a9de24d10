#pragma once

#include <cstdint>
#include <filesystem>
#include <memory>

#include "translation/translation_host.h"
#include "writers/writer.h"
#include "writers/writer_factory.h"

namespace quorvex {

class CDixDoc;
class CEngDoc;
class CTranThread;

/// The recorder of the courtroom's audio, as a translation uses it. Nothing here waits for it.
class SessionRecorder {
 public:
  virtual bool IsRecording() const = 0;
  virtual bool IsPaused() const = 0;
  /// Records behind what the file holds, and behind as much as the job has recorded elsewhere.
  virtual void StartRecording(const std::filesystem::path& file, std::int64_t recorded_ms) = 0;
  virtual void PauseRecording(bool pause) = 0;
  /// Ends recording and playback.
  virtual void StopRecording() = 0;
  virtual void StopPlayback() = 0;
  /// What the file holds, in milliseconds.
  virtual std::int32_t GetRecordedMilliseconds() const = 0;
  /// The file of the first channel, which is still being written.
  virtual std::filesystem::path GetRecordingName() const = 0;

 protected:
  ~SessionRecorder() = default;
};

/// The controls of a notes file that is played as if it were being written now.
class ReplayControl {
 public:
  /// Whether the next stroke may come now. A request for a single stroke is used up by asking.
  virtual bool TakeTurn() = 0;
  virtual bool IsStopped() const = 0;

 protected:
  ~ReplayControl() = default;
};

/// Speech recognition, when that is the writer.
class SpeechInput {
 public:
  /// `transcript` is missing in a lesson, which has none.
  virtual void BeginSession(const std::filesystem::path& speech_file,
                            CEngDoc* transcript = nullptr) = 0;
  /// Returns when every word that was said has reached the writer.
  virtual void EndSession() = 0;
  /// The same, but goes on listening. False when nobody dictates.
  virtual bool FinishPhrase() = 0;
  /// Gives strokes before the position their times, which dictation knows late.
  virtual void FixZeroTimecodes(const CDocHandle& at) = 0;

 protected:
  ~SpeechInput() = default;
};

/// What a translation session asks of the program around it, besides what its output stage does.
class SessionHost : public TranslationHost {
 public:
  /// The reporter's own dictionary.
  virtual CDixDoc* main_dictionary() { return nullptr; }
  virtual std::unique_ptr<CWriter> MakeWriter(CUserSet& user, bool resume) {
    return CreateWriter(user, WriterMode::kRealtime, resume);
  }
  virtual SessionRecorder* recorder() { return nullptr; }
  virtual ReplayControl* replay() { return nullptr; }
  virtual SpeechInput* speech() { return nullptr; }
  /// Whether typed keys reach the text of a transcript now, and no dialog, field or other program.
  virtual bool TypesIntoTranscript() const { return false; }
  /// Whether the keys of a macro are still being played. It may switch output off, so the text of
  /// the next stroke comes behind them.
  virtual bool IsPlayingKeys() const { return false; }
  /// Keeps the computer and its screen from going to sleep for now.
  virtual void KeepAwake() {}

  /// Shows the list of the transcript's speakers, for names that are still missing. May wait for
  /// the user.
  virtual void EditSpeakers(CEngDoc& /*document*/) {}
  /// Called when the session is ready, and when it has ended: windows that show it follow.
  virtual void OnSessionStarted(CTranThread& /*session*/) {}
  virtual void OnSessionEnded(CTranThread& /*session*/) {}
};

}  // namespace quorvex
