#include "windows/translation/translation_part.h"

#include <QTimer>

#include "command_ids.h"
#include "document/files/job_files.h"
#include "editor/speakers/unheard_words.h"
#include "string_ids/translation.h"
#include "translation/globals/colleagues_entries.h"
#include "translation/tran_thread.h"
#include "windows/frame/main_frame.h"
#include "windows/frame/pump.h"
#include "windows/kit/qt_text.h"
#include "windows/kit/window_prompts.h"
#include "windows/translation/briefs/briefs_part.h"
#include "windows/translation/last_input.h"
#include "windows/translation/start_translation.h"

namespace quorvex {
namespace {

/// Runs the translation once. Returns whether it has done anything: if not, the strokes that it
/// still holds are waiting for the next one.
bool TranslateSome(CEngDoc& document) {
  const auto state = [&document] {
    const CTranThread* session = GetTranslationSession(document);
    return std::pair(document.revision(), session ? session->pending().size() : -1);
  };
  const auto before = state();
  PumpTranslation(document);
  return state() != before;
}

void Translate(CEngDoc& document, Pump::Deadline end) {
  while (document.IsRealtimeAttached() && TranslateSome(document) &&
         Pump::Deadline::clock::now() < end) {
  }
}

/// The input mode of the translation in the active transcript, for the status bar; nothing if that
/// isn't being translated.
PaneState ReadInputMode(CMainFrame& frame) {
  const ChildFrame* window = frame.windows().active();
  const CEngDoc* document = window ? window->transcript() : nullptr;
  const CTranThread* session = document ? GetTranslationSession(*document) : nullptr;
  if (session == nullptr) return {};
  return {ResourceText(str::kInputModeStandard + static_cast<int>(session->stroke_mode()))};
}

/// Strokes in the notes may be missing from the transcript: after a crash, and when they were read
/// from a machine. This translates them when the job is opened, and the last words before a crash
/// also when it is read without a window. If realtime is continued in the job, it does that itself.
class MissingWords {
 public:
  explicit MissingWords(CMainFrame& frame) {
    const auto notes_of = [](const CEngDoc& document) { return GetNotesOfJob(document.GetPath()); };
    const auto finish = [=, &frame](CEngDoc& document, bool may_ask) {
      TranslateInterrupted(document, notes_of(document), frame.host());
      if (!frame.FindTranslatingDocument()) TranslateReadIn(document, frame.host(), may_ask);
    };
    QObject::connect(&frame.windows(), &DocumentWindows::Opened, &frame, [=, &frame](auto& window) {
      QTimer::singleShot(0, &window, [=, &frame, &window] {
        CEngDoc* const document = window.transcript();
        if (!document) return;  // it may be closed
        if (!frame.FindTranslatingDocument()) OfferColleaguesEntries(*document);
        finish(*document, true);
      });
    });
    DocumentHooks& hooks = DocumentRegistry::Get().hooks;
    hooks.write_last_words = [=](CEngDoc& document) { finish(document, false); };
    hooks.copy_with_last_words = [=, &frame](const CEngDoc& document) {
      return CopyWithLastWords(document, notes_of(document), frame.host());
    };
  }
  ~MissingWords() {
    DocumentHooks& hooks = DocumentRegistry::Get().hooks;
    hooks.write_last_words = nullptr;
    hooks.copy_with_last_words = nullptr;
  }
  MissingWords(const MissingWords&) = delete;
  MissingWords& operator=(const MissingWords&) = delete;
};

void AddCommands(CMainFrame& frame) {
  const auto needs_translation = [&frame] {
    return frame.IsTranslating() ? QString() : QObject::tr("Nothing is being translated.");
  };
  CommandTable& commands = frame.commands();
  commands.On(cmd::kTranslateNotes, [&frame] { StartTranslation(frame, {}, kAskHow); })
      .ClosesWindows();
  commands.On(cmd::kRealtime, [&frame] { StartTranslation(frame, {}, kOneButton); });
  commands.On(cmd::kForceTranslation, [&frame] { ForceTranslation(frame); })
      .WhyNot(needs_translation);
  commands.On(cmd::kStopTranslation, [&frame] { frame.StopTranslation(); })
      .WhyNot(needs_translation);
}

}  // namespace

void AddTranslationPart(CMainFrame& frame) {
  frame.services().Offer<LastInput>(frame.services().Keep<LastInput>());
  AddCommands(frame);
  frame.services().Keep<MissingWords>(frame);
  AddBriefsPart(frame);
  frame.AddStatusPane({StatusPane::kInputMode, ResourceText(str::kInputModeCorrection),
                       QObject::tr("Strokes write text (STD), press keys (KEY), correct (COR), "
                                   "spell (SPL) or stitch (STC)"),
                       [&frame] { return ReadInputMode(frame); }});
  frame.pump().AddTranscriptStep("Translating", Translate);
  frame.pump().AddTranscriptStep(
      "Names", [](CEngDoc& document, Pump::Deadline) { AskWhoSpokeUnheard(document); });
}

}  // namespace quorvex
