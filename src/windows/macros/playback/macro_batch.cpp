#include "windows/macros/playback/macro_batch.h"

#include <QApplication>
#include <QPointer>
#include <utility>

#include "core/files/paths.h"
#include "core/prompts.h"
#include "core/text/strings.h"
#include "settings/user_set.h"
#include "string_ids/macros.h"
#include "windows/frame/command_router.h"
#include "windows/frame/main_frame.h"
#include "windows/frame/pump.h"
#include "windows/macros/playback/user_macros.h"

namespace quorvex {

MacroBatch::MacroBatch(CMainFrame& frame, KeyPlayback& playback, UserMacros& macros)
    : frame_(frame), playback_(playback), macros_(macros) {
  timer_.setInterval(std::chrono::milliseconds(20));
  timer_.callOnTimeout([this] { Look(); });
  QObject::connect(&playback, &KeyPlayback::Stopped, &timer_, [this] { is_stopped_ = true; });
  // When the user leaves the program, its transcripts are closed, which must not start the macro on
  // the next file. If the user decides to stay, the batch reports which files are left.
  QObject::connect(&frame, &CMainFrame::CloseRequested, &timer_, [this] { is_stopped_ = true; });
}

void MacroBatch::Start(int macro_command, std::vector<std::filesystem::path> files) {
  command_ = macro_command;
  files_ = std::move(files);
  current_.clear();
  is_stopped_ = false;
  timer_.start();
}

void MacroBatch::Look() {
  if (files_.empty()) return timer_.stop();
  const bool is_busy = !playback_.IsIdle() || frame_.router().IsRunning() || IsInTurn() ||
                       QApplication::activeModalWidget() != nullptr;
  if (is_busy) return;
  if (is_stopped_) return GiveUp();
  if (current_.empty()) {
    CloseTranscripts();
  } else if (!frame_.windows().FindByPath(current_).empty()) {
    return;
  }
  RunMacroOnNextFile();
}

void MacroBatch::CloseTranscripts() {
  const std::vector<ChildFrame*> all = frame_.windows().all();
  for (const auto& window : std::vector<QPointer<ChildFrame>>(all.begin(), all.end())) {
    if (window && window->transcript() && !window->isHidden()) window->CloseWindow();
  }
}

void MacroBatch::RunMacroOnNextFile() {
  const ChildFrame* window = frame_.windows().OpenDocumentFile(files_.back());
  const CMacro* macro = GetUserSet().FindMacroByCommand(command_);
  // If the transcript isn't in the active window, the macro's keys would go to another one.
  if (!macro || !window || window != frame_.windows().active()) return GiveUp();
  current_ = window->path();
  files_.pop_back();
  macros_.Play(*macro, KeyPlayback::Target::kThisProgram);
}

void MacroBatch::GiveUp() {
  std::vector<std::string> names;
  for (const auto& file : std::exchange(files_, {})) names.push_back(PathText(file.filename()));
  ShowAlert(str::kMacroBatchStopped, Buttons::kOk, JoinStrings(names, '\n'));
}

}  // namespace quorvex
