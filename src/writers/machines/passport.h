#pragma once

#include <map>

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
  void OnLinkLost() override {
    frame_.clear();
    has_asked_ = false;
  }

 private:
  void FetchNew();
  bool Holds(std::int64_t stroke);
  void BeginWithLive(std::int64_t last_answer);
  void LookAtLink();
  bool WasLinkLate();
  void TakeFrames();
  void AddCharacter(char character);
  void AddFrame(std::string_view frame);
  std::int64_t FindFirst(std::int64_t number);
  bool FollowsNewFile(std::int64_t number);
  void RequestStrokes();
  void GoOnWithoutMissing();
  void QueueStrokes();

  std::string frame_;  ///< from its "<" on
  /// Told by the first frame, unless it is known before.
  std::optional<std::int64_t> next_stroke_;
  std::map<std::int64_t, StenoKeys> waiting_;  ///< have come, but not those before them
  int requests_ = 0;                           ///< for the missing ones, without an answer
  Deadline patience_end_;
  std::int64_t requested_end_ = 0;
  /// Frames from here on may still answer the request before the last.
  std::int64_t oldest_repeat_ = 0;
  int stale_frames_ = 0;
  std::optional<FirstLook> look_;  ///< when the port was opened first
  bool has_asked_ = false;         ///< a request has gone out over this link
  bool begins_cut_ = false;        ///< the head of a frame is missing
  bool has_begun_ = false;         ///< a stroke has been taken
  bool is_behind_ = false;         ///< the machine seems to have more
  Deadline next_request_;
  std::optional<Deadline> first_answer_end_;  ///< until then come strokes that it has kept
};

}  // namespace quorvex
