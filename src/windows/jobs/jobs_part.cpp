#include "windows/jobs/jobs_part.h"

#include <QPointer>

#include "command_ids.h"
#include "windows/frame/main_frame.h"
#include "windows/jobs/delivery/delivery_command.h"
#include "windows/jobs/manager/jobs_dialog.h"

namespace quorvex {
namespace {

/// The file manager's window. It is made when it is needed first, and only hidden afterwards.
struct FileManager {
  ~FileManager() { delete window; }

  QPointer<CJobsDlg> window;
};

void OnFileManagement(CMainFrame& frame, FileManager& manager) {
  if (!manager.window) manager.window = new CJobsDlg(frame);
  const ChildFrame* const active = frame.windows().active();
  manager.window->ShowFileManager(active ? active->path() : std::filesystem::path());
}

}  // namespace

void AddJobsPart(CMainFrame& frame) {
  auto& manager = frame.services().Keep<FileManager>();
  frame.commands().On(cmd::kFileManagement, [&] { OnFileManagement(frame, manager); });
  for (const CJobsDlg::Action& action : CJobsDlg::Actions()) {
    if (action.command == 0) continue;
    frame.commands()
        .On(action.command, [&] { manager.window->Run(action); })
        .WhyNot([&manager] {
          const bool is_shown = manager.window && manager.window->isVisible();
          return is_shown ? QString() : QObject::tr("The file manager isn't open.");
        })
        .ClosesWindows();
  }
  frame.commands().On(cmd::kDelivery, [&frame] { OnDelivery(frame); }).ClosesWindows();
}

}  // namespace quorvex
