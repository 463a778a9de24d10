#include "windows/layout/layout_part.h"

#include "command_ids.h"
#include "layout/exports/ascii_file.h"
#include "settings/user_set.h"
#include "windows/frame/main_frame.h"
#include "windows/kit/send_mail.h"
#include "windows/layout/ascii_dialog.h"

namespace quorvex {
namespace {

CEngDoc* ActiveTranscript(CMainFrame& frame) {
  const ChildFrame* window = frame.windows().active();
  return window ? window->transcript() : nullptr;
}

void CreateAscii(CEngDoc& document, QWidget* parent) {
  CUserSet& user = GetUserSet();
  CAsciiDlg dialog(user, GetAsciiPath(document, user), parent);
  if (!dialog.exec()) return;
  AsciiFileJob job = dialog.GetJob();
  if (dialog.WantsMail()) {
    job.send_mail = [](const std::vector<std::filesystem::path>& files) { SendMapiMail(files); };
  }
  WriteAsciiFile(document, user, job);
}

}  // namespace

void AddLayoutPart(CMainFrame& frame) {
  frame.commands()
      .On(cmd::kCreateAscii, [&frame] { CreateAscii(*ActiveTranscript(frame), &frame); })
      .WhyNot([&frame] {
        return ActiveTranscript(frame) ? QString() : QObject::tr("No transcript is open.");
      });
}

}  // namespace quorvex
