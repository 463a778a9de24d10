#pragma once

#include <future>
#include <optional>
#include <vector>

#include "core/result.h"
#include "document/model/doc_handle.h"

namespace quorvex {

class SessionHost;

/// Cuts a live transcript into files by the clock ("DivInterval"), for those who work on it while
/// it is still being written: the text since the last division, its part of the recording and the
/// job's first dictionary, in the folder DIVISION. The files are written on threads of their own.
class Division {
 public:
  Division(CEngDoc& document, SessionHost& host) : document_(document), host_(host) {}
  Division(const Division&) = delete;
  Division& operator=(const Division&) = delete;

  /// The first division begins now, where the job goes on. After a crash it begins where the last
  /// one has ended or, when there was none, with the job.
  void Start(const CDocHandle& end, bool after_crash);
  bool IsOn() const { return start_.has_value(); }
  /// To be called all the time: writes the division when its time is over. `end` is how far the
  /// text is final.
  void Check(const CDocHandle& end);
  /// Writes the last division, whatever the clock says, and waits for its files.
  void Finish(const CDocHandle& end);

  /// To be called before text is written at `end`. A division that begins there would be pushed
  /// behind the new text, so it begins a word earlier.
  void StayBefore(const CDocHandle& end);

 private:
  void Write(const CDocHandle& end);
  void MoveOn(const CDocHandle& end);
  void RememberStart();
  void TellOfTrouble(bool wait);

  CEngDoc& document_;
  SessionHost& host_;
  std::optional<CDocHandle> start_;
  int minute_ = 0;  ///< the minute of the day in which the division began
  std::vector<std::future<Result>> writing_;
};

}  // namespace quorvex
