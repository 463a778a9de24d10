#include "document/job/pending_globals.h"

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
  std::unique_ptr<GlobalTask>& task = document.Get<PendingGlobals>().task;
  if (!task->Step()) task.reset();
}

void WaitForGlobalTask(CEngDoc& document) {
  if (!HasGlobalTask(document)) return;
  constexpr int kCaption = 32958;
  const auto progress = StartProgress(kCaption, str::kApplyingGlobals);
  progress->SetRange(0, GetInfoLines(document));
  while (HasGlobalTask(document) &&
         progress->Advance(document.Get<PendingGlobals>().task->GetLine())) {
    RunGlobalStep(document);
  }
}

}  // namespace quorvex
