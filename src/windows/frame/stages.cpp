#include "windows/frame/stages.h"

#include <exception>

#include "core/log.h"

namespace quorvex {

std::function<Result()> Doing(std::function<void()> action) {
  return [action = std::move(action)] {
    action();
    return Result::Ok();
  };
}

bool Stages::Start() {
  for (auto place = stages_.begin(); place != stages_.end(); ++place) {
    const Stage& stage = *place;
    WriteLog(stage.name);
    if (!stage.start || Run(stage, stage.start)) {
      started_.push_back(&stage);
      if (!stage.followers) continue;
      const std::vector<Stage> followers = stage.followers();
      stages_.insert(std::next(place), followers.begin(), followers.end());
    } else if (stage.essential) {
      End();
      return false;
    }
  }
  return true;
}

void Stages::End() {
  while (!started_.empty()) {
    const Stage& stage = *started_.back();
    started_.pop_back();
    if (!stage.undo) continue;
    WriteLog(stage.undo_name.empty() ? "End: " + stage.name : stage.undo_name);
    (void)Run(stage, stage.undo);
  }
}

Result Stages::Run(const Stage& stage, const std::function<Result()>& action) const {
  Result result = Result::Ok();
  try {
    result = action();
  } catch (const std::exception& error) {
    result = Result::Failure(error.what());
  }
  if (result) return result;
  WriteLog(stage.name + " failed. " + result.reason());
  if (!result.reason().empty()) report_(stage, result.reason());
  return result;
}

}  // namespace quorvex
