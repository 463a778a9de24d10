#pragma once

#include <filesystem>
#include <memory>

#include "jobs/start/translation_choice.h"
#include "translation/session/session_host.h"
#include "writers/writer.h"

namespace quorvex {

/// Writer and recording from the command for realtime on: the hearing may go on while the user is
/// asked what to do with a transcript that exists, or is told that its file is damaged, read-only
/// or on a full disk.
class EarlyStart {
 public:
  EarlyStart(const TranslationChoice& choice, SessionHost& host);
  ~EarlyStart();
  EarlyStart(const EarlyStart&) = delete;
  EarlyStart& operator=(const EarlyStart&) = delete;

  /// To be called as soon as the user hasn't cancelled.
  void Record();
  /// To be called when a new job has been chosen instead of the interrupted one with these notes.
  void LeaveInterrupted(const std::filesystem::path& notes);
  /// The session goes on from here. None when it has to open the writer itself.
  std::unique_ptr<CWriter> HandOver();

 private:
  const TranslationChoice& choice_;
  SessionHost& host_;
  std::unique_ptr<CWriter> writer_;
  bool is_needed_ = false;
  std::int64_t recorded_ms_ = 0;
  SessionRecorder* recorder_ = nullptr;  ///< while nobody else would end it
};

}  // namespace quorvex
