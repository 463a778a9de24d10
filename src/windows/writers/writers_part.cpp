#include "windows/writers/writers_part.h"

#include <QApplication>

#include "settings/user_set.h"
#include "translation/session/stroke_trouble.h"
#include "translation/tran_thread.h"
#include "windows/frame/main_frame.h"
#include "windows/frame/services/macro_player.h"
#include "windows/kit/qt_text.h"
#include "windows/writers/strokes/stroke_entry_service.h"
#include "writers/links/hooked_keyboard.h"
#include "writers/writer_options.h"

namespace quorvex {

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
      const CEngDoc* const document = frame.FindTranslatingDocument();
      const CTranThread* const session = document ? GetTranslationSession(*document) : nullptr;
      return session ? ToQt(describe(*session)) : QString();
    });
  }
  frame.AddTroubleReport([] { return ToQt(DescribeNotesTrouble()); });
}

}  // namespace quorvex
