#pragma once

#include <chrono>

#include "writers/writer.h"

namespace quorvex {

/// Strokes that are written on another copy of the program. Over a serial line they come as records
/// of 16 bytes, a "~" and then what a `TimedStroke` holds from its layout on. Over a network the
/// translation session takes them from `host_link`.
class CWriterRS : public CWriter {
 public:
  using CWriter::CWriter;
  ~CWriterRS() override { StopReaderThread(); }

  void Open(bool resume = false) override;
  std::chrono::milliseconds Poll() override;

 protected:
  void DecodeBuffer() override;

 private:
  void AddRecord(std::string record);

  std::chrono::steady_clock::time_point last_byte_;
  std::optional<StrokeTime> last_time_;  ///< by the sender's clock
  std::int32_t last_milliseconds_ = 0;
};

}  // namespace quorvex
