#include "windows/writers/writers_part.h"

#include "settings/user_set.h"
#include "translation/session/stroke_trouble.h"
#include "translation/tran_thread.h"
#include "windows/frame/main_frame.h"
#include "windows/kit/qt_text.h"
#include "windows/writers/strokes/stroke_entry_service.h"
#include "writers/writer_options.h"

namespace quorvex {

void AddWritersPart(CMainFrame& frame) {
  OfferStrokeEntry(frame);
  QObject::connect(&frame, &CMainFrame::SettingsChanged, [] { ApplyPortSettings(GetUserSet()); });
  frame.AddTroubleReport([&frame] {
    const CEngDoc* const document = frame.FindTranslatingDocument();
    const CTranThread* const session = document ? GetTranslationSession(*document) : nullptr;
    return session ? ToQt(DescribeWriterTrouble(*session)) : QString();
  });
  frame.AddTroubleReport([] { return ToQt(DescribeNotesTrouble()); });
}

}  // namespace quorvex
