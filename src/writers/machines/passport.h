#pragma once

#include "writers/machines/machine_writer.h"

namespace quorvex {

/// Passport and Passport Touch send each stroke as a numbered frame, "<12/S8T8A8>". Strokes are
/// taken in the order of their numbers, and those that went missing are asked for again.
class CWriterPP : public MachineWriter {
 public:
  using MachineWriter::MachineWriter;
  ~CWriterPP() override { Close(); }

 protected:
  bool BeginRealtime() override;
  void Listen() override;
  void FetchLast() override;
  bool CanRepeat() const override { return next_stroke_.has_value(); }
  void OnLinkLost() override { frame_.clear(); }

 private:
  void AddCharacter(char character);
  void AddFrame(std::string_view frame);
  void RequestStrokes();
  void FollowNewFile(int first_stroke);

  std::string frame_;                        ///< from its "<" on
  std::optional<std::int64_t> next_stroke_;  ///< the first frame tells, unless the user has
  std::int64_t requested_end_ = 0;
  std::int64_t oldest_repeat_ = 0;  ///< the request before the last may still be answered
  int stale_frames_ = 0;
  bool is_behind_ = false;  ///< the machine seems to have more
  Deadline next_request_;
};

}  // namespace quorvex
