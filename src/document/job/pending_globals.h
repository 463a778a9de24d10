#pragma once

#include <memory>

#include "document/eng_doc.h"

namespace quorvex {

/// Replacements that are still to be made all through a transcript. The translation engine
/// implements it.
class GlobalTask {
 public:
  virtual ~GlobalTask() = default;
  /// Makes the next replacement. False when there are no more.
  virtual bool Step() = 0;
  /// The line that the work has reached.
  virtual int GetLine() const = 0;
};

/// The document's task: `document.Get<PendingGlobals>().task`.
struct PendingGlobals {
  explicit PendingGlobals(CEngDoc&) {}
  std::unique_ptr<GlobalTask> task;
};

bool HasGlobalTask(const CEngDoc& document);
/// Does one step of the document's task. The task is deleted when it is finished.
void RunGlobalStep(CEngDoc& document);
/// Works until the task is finished or the user cancels. After a cancel it goes on later.
void WaitForGlobalTask(CEngDoc& document);

}  // namespace quorvex
