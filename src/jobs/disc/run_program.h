#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

namespace quorvex {

struct ProgramOutput {
  bool succeeded = false;
  std::vector<std::string> lines;  ///< of both its channels
};

/// Gets every line as it comes, and an empty one now and then. False asks the program to end.
using LineWatch = std::function<bool(const std::string& line)>;

/// Runs a program of the system to its end, with no shell between. Nothing when it didn't start.
std::optional<ProgramOutput> RunProgram(std::vector<std::string> arguments,
                                        const LineWatch& watch = {});

}  // namespace quorvex
