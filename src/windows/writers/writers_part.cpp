#include "windows/writers/writers_part.h"

#include <QApplication>
#include <array>
#include <cstddef>
#include <cstdint>
#include <string>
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

constexpr char kHowToSend[] =
    "put the cursor there: Retransmit text sends the paragraph to viewers, Send script the line to "
    "captions and the CART window.";

std::string DescribeOlder(const std::string& writer, std::int64_t strokes) {
  return writer + " held " + DescribeStrokes(strokes) +
         " when it was connected. What was written there is in the transcript, but no realtime "
         "output has sent it.\n\nIf it belongs to this job, " +
         kHowToSend + " If it is another job's or practice, delete it.";
}

std::string DescribeUnsent(const std::string& writer, std::int64_t strokes) {
  return writer + " held " + DescribeStrokes(strokes) +
         " when it was connected again. Realtime output was switched meanwhile, so some may be off "
         "the record. What was written there is in the transcript, but only outputs that were on "
         "all the time have sent it.\n\nIf others may read it, " +
         kHowToSend;
}

/// Tells of strokes that a machine has brought along and that weren't sent to everybody: a spare
/// one had them already, or output was switched while the cable was out. Only the user knows whose
/// they are, and for whom.
void TellOfUnsentStrokes(CMainFrame& frame) {
  static constexpr auto kDescribe = std::to_array({DescribeOlder, DescribeUnsent});
  const auto tell = [&frame, notices = Notices(frame),
                     told = std::array<std::int64_t, kDescribe.size()>()]() mutable {
    const CTranThread* const session = FindSession(frame);
    const CWriter* const writer = session ? session->writer() : nullptr;
    const decltype(told) held = {writer ? writer->older() : 0,
                                 writer ? session->CountKeptOverSwitching() : 0};
    for (std::size_t kind = 0; kind < held.size(); ++kind) {
      if (std::exchange(told[kind], held[kind]) >= held[kind]) continue;
      notices.Show(static_cast<int>(kind),
                   ReadAlert("%s", kDescribe[kind](writer->options().name, held[kind])));
    }
  };
  frame.pump().AddStep("unsent strokes", tell);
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
  TellOfUnsentStrokes(frame);
}

}  // namespace quorvex
