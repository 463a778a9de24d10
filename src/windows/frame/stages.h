#pragma once

#include <functional>
#include <list>
#include <string>
#include <vector>

#include "core/result.h"

namespace quorvex {

/// A step of the program's start, and what takes it back at the end.
struct Stage {
  std::string name;  ///< as the log has it
  std::function<Result()> start;
  std::function<Result()> undo;
  /// Without it there is nothing to go on with. Whatever else fails is told, and the program runs
  /// without it.
  bool essential = false;
  std::string undo_name = {};  ///< as the log has the end; without one, "End: " and the name
  /// Stages that are known only when this one has run, and that follow it at once.
  std::function<std::vector<Stage>()> followers = {};
};

/// For a start or an end that has no result of its own.
std::function<Result()> Doing(std::function<void()> action);

/// Starts the program step by step, and ends it the other way round.
class Stages {
 public:
  using Report = std::function<void(const Stage& stage, const std::string& reason)>;

  /// `report` gets failures that have something to say: one without a reason has been told already.
  Stages(std::vector<Stage> stages, Report report)
      : stages_(stages.begin(), stages.end()), report_(std::move(report)) {}
  /// Ends what was started.
  ~Stages() { End(); }
  Stages(const Stages&) = delete;
  Stages& operator=(const Stages&) = delete;

  /// False when an essential stage failed; what was started has ended then.
  bool Start();
  /// Every stage that was started is undone, whatever happens to the others.
  void End();

 private:
  Result Run(const Stage& stage, const std::function<Result()>& action) const;

  std::list<Stage> stages_;
  Report report_;
  std::vector<const Stage*> started_;
};

}  // namespace quorvex
