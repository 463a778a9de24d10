#pragma once

#include <functional>
#include <list>
#include <string>
#include <vector>

#include "core/result.h"

namespace quorvex {

/// A step of the program's start, and how it is undone at the end.
struct Stage {
  std::string name;  ///< the name in the log
  std::function<Result()> start;
  std::function<Result()> undo;
  /// Whether the program has to stop if this step fails. Failures of other steps are reported, and
  /// the program runs without them.
  bool essential = false;
  std::string undo_name = {};  ///< the name in the log at the end; if empty, "End: " and `name`
  /// Returns stages that are known only after this one has run. They come directly after it.
  std::function<std::vector<Stage>()> followers = {};
};

/// Makes a stage's function from an action that can't fail.
std::function<Result()> Doing(std::function<void()> action);

/// Runs the steps of the program's start in order, and undoes them in reverse order.
class Stages {
 public:
  using Report = std::function<void(const Stage& stage, const std::string& reason)>;

  /// `report` is called for failures that have a reason. One without a reason has already been
  /// shown to the user.
  Stages(std::vector<Stage> stages, Report report)
      : stages_(stages.begin(), stages.end()), report_(std::move(report)) {}
  ~Stages() { End(); }
  Stages(const Stages&) = delete;
  Stages& operator=(const Stages&) = delete;

  /// Runs all stages. If an essential one fails, those that were started are undone and it returns
  /// false.
  bool Start();
  /// Undoes every stage that was started, even if undoing one of them fails.
  void End();

 private:
  Result Run(const Stage& stage, const std::function<Result()>& action) const;

  std::list<Stage> stages_;
  Report report_;
  std::vector<const Stage*> started_;
};

}  // namespace quorvex
