#pragma once

#include <list>

#include "document/job/pending_globals.h"
#include "translation/globals/global.h"

namespace quorvex {

/// The passes that are under way in a transcript.
class CGlobalTask final : public GlobalTask {
 public:
  /// Every paragraph is visited once, also by a global that goes both ways.
  void AddGlobal(const CDocHandle& start, const GlobalRun& run);

  bool Step() override;
  int GetLine() const override;

 private:
  using Passes = std::list<CGlobal>;

  void RunGlobal(Passes::iterator pass);

  Passes passes_;  ///< the newest first
};

/// Applies a global from a place on. Strokes that arrive meanwhile are translated in time. Nothing
/// is recorded for Undo, so this is no work for inside an editor's command.
///
///   RunGlobalTask(cursor, StenoGlobal(entry));
///   RunGlobalTask(cursor, TextGlobal(u"recieve", u"receive"));
void RunGlobalTask(const CDocHandle& start, const GlobalRun& run);

/// Any other work of that kind.
void RunGlobalTask(CEngDoc& document, std::unique_ptr<GlobalTask> work);

/// Applies a global all through a transcript.
void RunGlobalTask(CEngDoc& document, const GlobalRun& run);

}  // namespace quorvex
