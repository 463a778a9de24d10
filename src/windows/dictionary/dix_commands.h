#pragma once

#include <functional>

#include "windows/dictionary/dix_child_frame.h"
#include "windows/frame/window_commands.h"

namespace quorvex {

/// Adds commands to all dictionary windows. After each command the current row is scrolled into
/// sight.
class DixCommands {
 public:
  using Added = WindowCommands<CDixChildFrame>::Added;

  explicit DixCommands(CMainFrame& frame) : windows_(frame, DocumentKind::kDictionary) {}
  Added On(int id, std::function<void(CDixView&)> run);
  /// Adds a command that is grey while no entry is marked.
  Added OnMarked(int id, std::function<void(CDixView&)> run);

 private:
  WindowCommands<CDixChildFrame> windows_;
};

/// Adds the windows of dictionaries with their bar and their commands.
void AddDictionaryWindows(CMainFrame& frame);

void AddEntryCommands(DixCommands& commands);
void AddFindCommands(DixCommands& commands);
void AddTransferCommands(DixCommands& commands);

}  // namespace quorvex
