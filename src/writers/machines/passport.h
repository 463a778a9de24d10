#pragma once

#include <cstdint>
#include <functional>
#include <limits>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "writers/machines/machine_writer.h"

namespace quorvex {

/// Passport and Passport Touch send each stroke as a numbered frame, "<12/S8T8A8>". Strokes are
/// taken in the order of their numbers, and those that went missing are asked for again. Later ones
/// wait for them only as long as the machine may still have them.
class CWriterPP : public MachineWriter {
 public:
  using MachineWriter::MachineWriter;
  ~CWriterPP() override { Close(); }

 protected:
  bool BeginRealtime() override;
  void Listen() override;
  void FetchLast() override;
  bool CanRepeat() const override { return next_stroke_.has_value(); }
  void OnLinkLost() override;

 private:
  void FindPlaceOfJob();
  std::optional<std::int64_t> FindPlaceOfOther();
  void FetchNew();
  void FindEnd(std::int64_t known);
  void AwaitAnswer(const std::function<bool()>& is_whole);
  bool Holds(std::int64_t stroke);
  std::optional<bool> HoldsAlready(std::int64_t stroke, std::int64_t known);
  bool HoldsNext();
  bool IsOnCable(std::int64_t next);
  void LookAtLink();
  bool WasLinkLate();
  void AwaitHurried();
  void TakeFrames();
  void AddCharacter(char character);
  void AddFrame(std::string_view frame);
  std::int64_t FindFirst(std::int64_t number);
  bool HasNewFile() const;
  void FollowFile();
  KeptStrokes Reader();
  void BeginRepeating(std::int64_t first, int count);
  std::vector<StenoKeys> Repeat(std::int64_t first, int count);
  std::optional<std::vector<StenoKeys>> ReadKept(std::int64_t first, int count);
  std::int64_t CountHeld(std::int64_t at_least);
  void NoteFirst(std::int64_t number);
  std::int64_t CountHeldAtFirst(std::int64_t held);
  void RequestStrokes();
  void AskForLast();
  void GoOnWithoutMissing();
  void QueueStrokes();

  std::string frame_;              ///< from its "<" on
  Time patience_ = kFrameSilence;  ///< for an answer
  Deadline asked_at_;
  Deadline answer_end_;  ///< of the last request for new strokes
  /// Told by the first frame, unless it is known before.
  std::optional<std::int64_t> next_stroke_;
  std::map<std::int64_t, StenoKeys> waiting_;  ///< have come, but not those before them
  int requests_ = 0;                           ///< for the missing ones, without an answer
  Deadline patience_end_;
  std::int64_t requested_end_ = 0;
  /// Frames from here on may still answer the request before the last.
  std::int64_t oldest_repeat_ = 0;
  int stale_frames_ = 0;
  std::int64_t newest_ = -1;  ///< the last frame that was no answer to `Repeat`
  std::map<std::int64_t, StenoKeys> repeated_;
  std::int64_t repeated_first_ = 0;
  std::int64_t repeated_end_ = 0;
  std::optional<std::int64_t> last_repeated_;  ///< ends the answer, where it stands
  bool is_repeating_ = false;
  Deadline late_end_;                 ///< until then the rest of that answer may come
  std::optional<std::int64_t> echo_;  ///< a stroke that only comes as an answer to `AskForLast`
  int echoes_ = 0;
  Deadline silence_end_;            ///< when the next frame may come from another machine
  bool is_behind_silence_ = false;  ///< a frame has come since
  std::optional<FirstLook> look_;   ///< when the port was opened first
  bool has_asked_ = false;          ///< a request has gone out over this link
  bool is_answered_ = false;        ///< and the last stroke, which ends the answer, has come
  bool is_heard_ = false;           ///< a frame has come since the last request for new ones
  bool is_silent_ = false;          ///< nobody has answered the last request
  /// The first frame of another machine, if nobody had asked for it. It was being written.
  std::optional<std::int64_t> heard_from_;
  int silences_ = 0;                ///< requests in a row to which nobody has said a word
  bool may_have_kept_ = true;       ///< strokes that nobody has heard, until it was asked
  bool begins_cut_ = false;         ///< the head of a frame is missing
  bool has_begun_ = false;          ///< a stroke has been taken
  bool is_behind_ = false;          ///< the machine seems to have more
  Deadline next_request_;
  std::optional<Deadline> first_answer_end_;  ///< until then come strokes that it has kept
  /// These and later ones have been written since the port was opened.
  std::int64_t first_live_ = std::numeric_limits<std::int64_t>::max();
};

}  // namespace quorvex
