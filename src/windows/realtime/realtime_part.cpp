#include "windows/realtime/realtime_part.h"

#include "command_ids.h"
#include "document/eng_doc.h"
#include "realtime/outputs.h"
#include "settings/user_set.h"
#include "translation/session/session_start.h"
#include "translation/tran_thread.h"
#include "windows/frame/main_frame.h"
#include "windows/kit/qt_text.h"
#include "windows/realtime/output_stages.h"
#include "windows/realtime/prev_dlg.h"
#include "windows/realtime/status_display.h"

namespace quorvex {
namespace {

CPrevDlg::Live GetLive(const CMainFrame& frame) {
  const CEngDoc* document = frame.FindTranslatingDocument();
  const CTranThread* session = document ? GetTranslationSession(*document) : nullptr;
  if (!session) return {};
  return {.sends_output = session->IsSendingOutput(),
          .takes_external_text = session->writer() && session->writer()->previews_text()};
}

}  // namespace

void AddRealtimePart(CMainFrame& frame) {
  AddOutputStages(frame);
  AddStatusDisplay(frame);
  RealtimeOutputs& outputs = *frame.host().outputs();
  frame.AddTroubleReport([&outputs] { return ToQt(outputs.DescribeTrouble()); });
  frame.AddUtilityWindow(cmd::kCaptionPreview, [&frame, &outputs](QWidget* parent) {
    return new CPrevDlg(
        outputs, GetUserSet(), [&frame] { return GetLive(frame); }, parent);
  });
  outputs.host().show_preview = [&frame] {
    QWidget* preview = frame.GetUtilityWindow(cmd::kCaptionPreview, true);
    preview->setAttribute(Qt::WA_ShowWithoutActivating);
    preview->show();
  };
}

}  // namespace quorvex
