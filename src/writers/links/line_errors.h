#pragma once

#include <string>

namespace quorvex {

/// How often a line's driver has met each kind of error since it was opened.
struct LineErrors {
  int breaks = 0;
  int framing = 0;
  int overruns = 0;
  int full_buffers = 0;
  int parity = 0;

  bool operator==(const LineErrors&) const = default;

  /// False when the driver doesn't count.
  static bool Read(int descriptor, LineErrors& errors);
};

/// A line for each kind that has grown since `before`.
std::string DescribeNewErrors(const LineErrors& before, const LineErrors& now);

}  // namespace quorvex
