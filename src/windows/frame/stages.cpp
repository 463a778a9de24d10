#include "windows/frame/stages.h"

#include <exception>

#include "core/log.h"

namespace quorvex {

bool Stages::Start() {
  for (const Stage& stage : stages_) {
    WriteLog(stage.name);
    if (Run(stage, stage.start)) {
      started_.push_back(&stage);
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
    WriteLog("End: " + stage.name);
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
