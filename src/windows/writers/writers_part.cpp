#include "windows/writers/writers_part.h"

#include <QApplication>
#include <cstdint>
#include <utility>

#include "settings/user_set.h"
#include "translation/session/stroke_trouble.h"
#include "translation/tran_thread.h"
#include "windows/frame/main_frame.h"
#include "windows/frame/notices.h"
#include "windows/frame/pump.h"
#include "windows/frame/services/macro_player.h"
#include "windows/kit/alert_text.h"
#include "windows/kit/qt_text.h"
#include "windows/writers/strokes/stroke_entry_service.h"
#include "writers/links/hooked_keyboard.h"
#include "writers/writer_options.h"
#include "writers/writer_questions.h"

namespace quorvex {
namespace {

const CTranThread* FindSession(const CMainFrame& frame) {
  const CEngDoc* const document = frame.FindTranslatingDocument();
  return document ? GetTranslationSession(*document) : nullptr;
}

/// Tells of strokes that a spare machine has brought along. Only the user knows whose they are.
void TellOfOlderStrokes(CMainFrame& frame) {
  const auto tell = [&frame, notices = Notices(frame), told = std::int64_t{0}]() mutable {
    const CTranThread* const session = FindSession(frame);
    const CWriter* const writer = session ? session->writer() : nullptr;
    const std::int64_t older = writer ? writer->older() : 0;
    if (std::exchange(told, older) >= older) return;
    notices.Show(
        0,
        ReadAlert("%s",
                  writer->options().name + " held " + DescribeStrokes(older) +
                      " when it was connected. What was written there is in the transcript, "
                      "but no realtime output has sent it.\n\nIf it belongs to this job, put the "
                      "cursor there: Retransmit text sends the paragraph to viewers, Send "
                      "script the line to captions and the CART window. If it is another "
                      "job's or practice, delete it."));
  };
  frame.pump().AddStep("older strokes", tell);
}

}  // namespace

void AddWritersPart(CMainFrame& frame) {
  OfferStrokeEntry(frame);
  SetCommandKeyHandler([](const PlayedKey& key) {
    // Return and similar keys of a steno machine work only in dialogs and menus. In a transcript,
    // hitting one beside the steno keys would break a paragraph in two.
    const bool is_asked = QApplication::activeModalWidget() || QApplication::activePopupWidget();
    if (key.modifiers == 0 && !is_asked) return;
    if (auto* const player = FindService<MacroPlayer>()) player->PressKey(key);
  });
  QObject::connect(&frame, &CMainFrame::SettingsChanged, [] { ApplyPortSettings(GetUserSet()); });
  for (const auto describe : {DescribeWriterTrouble, DescribeMissingSound}) {
    frame.AddTroubleReport([&frame, describe] {
      const CTranThread* const session = FindSession(frame);
      return session ? ToQt(describe(*session)) : QString();
    });
  }
  frame.AddTroubleReport([] { return ToQt(DescribeNotesTrouble()); });
  TellOfOlderStrokes(frame);
}

}  // namespace quorvex
