#include "translation/globals/global_task.h"

#include "core/time/clock.h"
#include "document/editing/change_scope.h"
#include "document/eng_doc.h"
#include "document/files/saving.h"
#include "translation/session/session_start.h"
#include "translation/tran_thread.h"

namespace quorvex {

namespace {

/// Live text waits no longer than it does for the pump.
constexpr std::chrono::milliseconds kSlice{10};

void RunSlice(CEngDoc& document) {
  const ChangeBatch batch(document);
  const auto end = Clock::Get().Steady() + kSlice;
  while (HasGlobalTask(document) && Clock::Get().Steady() < end) RunGlobalStep(document);
}

void LetStrokesThrough(CEngDoc& document) {
  CTranThread* const session = GetTranslationSession(document);
  if (session && session->IsLive() && !session->IsBusy()) session->TranslateStroke();
}

}  // namespace

void CGlobalTask::AddGlobal(const CDocHandle& start, const GlobalRun& run) {
  CDocHandle from(start);
  if (run.both_ways) {
    from.SetBeforeParagraphStart();
    if (CParagraph* const previous = start.GetParagraph().Previous()) {
      GlobalRun unasked = run;
      unasked.prompt = nullptr;
      passes_.emplace_front(CDocHandle(start.GetDocument(), *previous, -1), std::move(unasked),
                            CGlobal::Direction::kBackward);
    }
  }
  passes_.emplace_front(from, run, CGlobal::Direction::kForward);
}

bool CGlobalTask::Step() {
  if (!passes_.empty()) RunGlobal(passes_.begin());
  return !passes_.empty();
}

int CGlobalTask::GetLine() const {
  return passes_.empty() ? 0 : passes_.front().position().GetAbsLine();
}

void CGlobalTask::RunGlobal(Passes::iterator pass) {
  if (!pass->RunStep()) passes_.erase(pass);
}

namespace {

void FinishGlobalTask(CEngDoc& document) {
  while (HasGlobalTask(document)) RunGlobalStep(document);
}

void RunToEnd(CEngDoc& document, std::unique_ptr<GlobalTask> work, bool asks) {
  document.Get<PendingGlobals>().task = std::move(work);
  const std::uint64_t revision = document.revision();
  while (HasGlobalTask(document)) {
    // Windows must go on showing live text under a question, which a batch would hold back.
    asks ? RunGlobalStep(document) : RunSlice(document);
    if (HasGlobalTask(document)) LetStrokesThrough(document);
  }
  if (document.revision() != revision) CheckAutoSave(document, true);
}

}  // namespace

void RunGlobalTask(const CDocHandle& start, const GlobalRun& run) {
  CEngDoc& document = start.GetDocument();
  FinishGlobalTask(document);
  if (run.outlines) {
    // Strokes that wait are reached first, while the translator still knows what it has written.
    ReachWaitingStrokes(document, *run.outlines);
    LetStrokesThrough(document);
  }
  auto added = std::make_unique<CGlobalTask>();
  added->AddGlobal(start, run);
  RunToEnd(document, std::move(added), run.prompt != nullptr);
}

void RunGlobalTask(CEngDoc& document, std::unique_ptr<GlobalTask> work) {
  FinishGlobalTask(document);
  RunToEnd(document, std::move(work), false);
}

void RunGlobalTask(CEngDoc& document, const GlobalRun& run) {
  RunGlobalTask(CDocHandle(document, document.GetFirstParagraph(), -1), run);
}

}  // namespace quorvex
