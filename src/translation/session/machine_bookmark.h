#pragma once

#include <chrono>
#include <cstdint>
#include <filesystem>
#include <memory>
#include <optional>
#include <string>

namespace quorvex {

class CNoteDoc;
class CUserSet;
class CWriter;

/// Remembers, on this computer, which of a machine's kept strokes a job's notes end with, so that
/// the next session finds what was written since. Strokes that follow an interrupted job belong to
/// that job, or to the new one with which the reporter goes on.
class MachineBookmark {
 public:
  /// To be called before the session opens its writer, which goes on from there. `is_interrupted`
  /// says whether the job is one that goes on after a crash, and `waited` how long a session that
  /// runs already has been without a writer.
  static void HandOver(CUserSet& user, bool is_interrupted, const CNoteDoc& notes,
                       std::optional<std::chrono::seconds> waited = {});

  /// Where the notes of the writer's present job end in it: for the transcript, which may go on as
  /// a copy on another computer.
  static std::string DescribePlace(const CUserSet& user, const CWriter& writer);
  /// Whether an interrupted job with that place in its transcript is a copy: this computer has
  /// never written these notes, or has gone on with them since.
  static bool IsOfCopy(CUserSet& user, const std::string& place, const CNoteDoc& notes);
  /// To be called before `HandOver` for such a copy, which goes on as it would where it was
  /// interrupted. False when nobody knows whose the machine's next strokes are.
  static bool TakeOver(CUserSet& user, const std::string& place, const CNoteDoc& notes);

  /// To be called before each stroke is taken from the writer: keeps which of its strokes is next.
  /// True when that follows none that has come, as behind an exchange of machines.
  bool Follow(CUserSet& user, const CWriter& writer, const CNoteDoc& notes);

  /// Keeps from which stroke on the machine's strokes are wanted, before the first of them comes:
  /// the program may die while the user is asked something. To be called when the writer tells of
  /// news; `Follow` does it itself.
  static void KeepAwaited(CUserSet& user, const CWriter& writer);
  /// To be called when the user has called the session off. What was written since the command is
  /// for the one that begins next, if that is soon. If much has come behind it, the user is asked.
  /// An interrupted job keeps what it had before.
  static void LeaveAwaited(CUserSet& user, const CWriter& writer);
  /// To be called when nobody wants them any more.
  static void ForgetAwaited(CUserSet& user, const std::string& writer);

  /// Whether the first stroke of a sitting was written directly behind the sitting before it, or
  /// behind other jobs that followed that. None when the writer doesn't count its strokes.
  std::optional<bool> FollowsLastSitting(const CWriter& writer) const;

  /// Where the notes have the writer's next stroke already, if it was asked for strokes that an
  /// earlier sitting has noted, or the one that is so many further on.
  std::optional<int> FindRepeated(const CWriter& writer, std::int64_t ahead = 0) const;

  /// To be called when a stroke has come from the writer and isn't in the notes yet. Strokes that
  /// other machines have kept since their last one in these notes no longer belong to this job.
  void EndOthers(CUserSet& user, const CWriter& writer, const CNoteDoc& notes);

  /// To be called when the session has ended in order: what is written from now on is for no job.
  void End(CUserSet& user, const CNoteDoc& notes);

 private:
  std::string writer_;        ///< whose mark was written last
  std::string written_;       ///< that mark; the same as long as notes and machine count alike
  std::string followed_;      ///< the present writer, which may not count its strokes
  std::int64_t machine_ = 0;  ///< before this session, stroke 0 of the notes was this one of it,
  int first_noted_ = 0;       ///< which holds for the notes from here
  int end_noted_ = 0;         ///< to here
  bool follows_ = false;      ///< see `FollowsLastSitting`
  bool is_sole_ = false;      ///< no other writer has an open mark in these notes
  bool has_strokes_ = false;  ///< some have come in this session
};

/// For strokes that belong to no job: lessons, a try of the writer. A job that was interrupted
/// before may go on in the machine; a new one doesn't begin with these strokes.
std::unique_ptr<CWriter> CreatePracticeWriter(CUserSet& user);

}  // namespace quorvex
