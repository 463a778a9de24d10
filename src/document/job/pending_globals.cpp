#include "document/job/pending_globals.h"

#include "command_ids.h"
#include "core/prompts.h"
#include "document/job/edit_time.h"
#include "string_ids/document.h"

namespace quorvex {

bool HasGlobalTask(const CEngDoc& document) {
  const PendingGlobals* const globals = document.Find<PendingGlobals>();
  return globals != nullptr && globals->task != nullptr;
}

void RunGlobalStep(CEngDoc& document) {
  if (!HasGlobalTask(document)) return;
  // The step may ask the user something. The task is taken out meanwhile, so that nobody can start
  // another step of it.
  std::unique_ptr<GlobalTask>& pending = document.Get<PendingGlobals>().task;
  std::unique_ptr<GlobalTask> task = std::move(pending);
  if (task->Step()) pending = std::move(task);
}

void WaitForGlobalTask(CEngDoc& document) {
  if (!HasGlobalTask(document)) return;
  const auto progress = StartProgress(cmd::kApplyGlobals, str::kApplyingGlobals);
  progress->SetRange(0, GetInfoLines(document));
  while (HasGlobalTask(document) &&
         progress->Advance(document.Get<PendingGlobals>().task->GetLine())) {
    RunGlobalStep(document);
  }
}

}  // namespace quorvex
