#include "windows/editor/editor_part.h"

#include "command_ids.h"
#include "core/prompts.h"
#include "document/document_registry.h"
#include "document/files/saving.h"
#include "document/job/pending_globals.h"
#include "editor/table_steps.h"
#include "editor/typing/live_typing.h"
#include "translation/tran_thread.h"
#include "windows/editor/box_line_edit.h"
#include "windows/editor/dictionary/dictionary_commands.h"
#include "windows/editor/editor_commands.h"
#include "windows/editor/editor_subjects.h"
#include "windows/editor/fonts/font_commands.h"
#include "windows/editor/page_box/box_line_dialog.h"
#include "windows/editor/virtual_realtime.h"
#include "windows/frame/main_frame.h"
#include "windows/frame/notices.h"
#include "windows/kit/alert_text.h"
#include "windows/kit/qt_text.h"
#include "windows/translation/start_translation.h"

namespace quorvex {
namespace {

/// Adds the small window with the controls of a replay, which opens and closes with the replay.
void AddReplayControls(CMainFrame& frame) {
  auto* controls = new CVRDlg(&frame, [&frame] {
    frame.activateWindow();
    if (ChildFrame* window = frame.windows().active()) frame.windows().Activate(*window);
  });
  frame.services().Offer<ReplayControl>(*controls);
  QObject::connect(&frame.host(), &ProgramHost::SessionStarted, controls,
                   [controls](const CTranThread& session) {
                     if (session.mode() == TranslationMode::kVirtualRealtime) controls->Begin();
                   });
  QObject::connect(&frame.host(), &ProgramHost::SessionEnded, controls,
                   [controls] { controls->hide(); });
}

void AddTranslationCommands(CMainFrame& frame) {
  EditorCommands editor(frame);
  editor.On(cmd::kTranslateNotes, [&frame](CEngChildFrame& window) {
    window.FollowTranslation();
    if (!window.transcript()->translation()) StartTranslation(frame, window.path(), kAskHow);
  });
  editor.OnEdit(cmd::kGlobalsStatus, [](EditSession& edit) {
    Prompts::Get().ShowText(
        HasGlobalTask(edit.document()) ? "Globals still applying." : "Globals Complete.",
        Buttons::kOk);
  });
}

/// What a stroke does belongs behind the words that were written before it.
void KeepKeysOfStrokesInOrder(CMainFrame& frame) {
  const auto go_on = [&frame] {
    auto* const window = dynamic_cast<CEngChildFrame*>(frame.windows().active());
    if (window) window->edit().GoOnToLiveEnd();
    return window;
  };
  QObject::connect(&frame.host(), &ProgramHost::StrokeRunsCommand, &frame, go_on);
  QObject::connect(&frame.host(), &ProgramHost::StrokePressesKeys, &frame, [go_on] {
    CEngChildFrame* const window = go_on();
    if (!window) return;
    StayBehindLiveText(window->edit());
    NoteStandingPlace(window->edit());
  });
}

/// The text of the status bar for transcripts whose changes can't be written to the disk. A message
/// alone would soon be gone.
QString DescribeUnloggedWork() {
  QStringList troubles;
  for (const TranscriptLease& document : DocumentRegistry::Get().transcripts.all()) {
    if (!document->Get<Saving>().IsAtRisk()) continue;
    troubles << CMainFrame::tr("%1: changes are not on the disk")
                    .arg(PathToQt(document->GetPath().stem()));
  }
  return troubles.join('\n');
}

/// Shows notices about saving, which must not take the keyboard: transcripts are saved while
/// somebody is typing.
class SavingNotices {
 public:
  explicit SavingNotices(CMainFrame& frame) : notices_(frame) {
    DocumentRegistry::Get().hooks.show_saving_notice = [this](SavingNotice kind,
                                                              const std::string& text) {
      notices_.Show(static_cast<int>(kind), ReadAlert("%s|00|", text));
    };
  }
  ~SavingNotices() { DocumentRegistry::Get().hooks.show_saving_notice = nullptr; }
  SavingNotices(const SavingNotices&) = delete;
  SavingNotices& operator=(const SavingNotices&) = delete;

 private:
  Notices notices_;
};

QString WhyNoBoxLine(CEngChildFrame& window) {
  return window.box_line() < 0 ? CEngChildFrame::tr("No line of the box is chosen.") : QString();
}

void EditBoxLine(CEngChildFrame& window) {
  CEngDoc& document = *window.transcript();
  CBoxLineDlg dialog(document.header().layout, window.TakeBoxLine(), &window);
  if (RunDialog(dialog)) ChangeBoxLines(document, dialog.layout);
}

void AddBoxCommands(CMainFrame& frame) {
  const auto add = [&frame](int id, void (*change)(PageLayout&, int line)) {
    const auto run = [change](CEngChildFrame& window) {
      PageLayout layout = window.transcript()->header().layout;
      change(layout, window.TakeBoxLine());
      ChangeBoxLines(*window.transcript(), layout);
    };
    EditorCommands(frame).On(id, run).WhyNot(WhyNoBoxLine);
  };
  add(cmd::kAddHorizontalLine,
      [](PageLayout& layout, int line) { AddBoxLine(layout, line, BoxLineDirection::kAcross); });
  add(cmd::kAddVerticalLine,
      [](PageLayout& layout, int line) { AddBoxLine(layout, line, BoxLineDirection::kDown); });
  add(cmd::kDeleteLineOfBox, RemoveBoxLine);
  EditorCommands(frame).On(cmd::kLineProperties, EditBoxLine).WhyNot(WhyNoBoxLine);
}

}  // namespace

void AddEditorPart(CMainFrame& frame) {
  frame.windows().SetFactory(DocumentKind::kTranscript, [](DocumentLease document) {
    return new CEngChildFrame(std::move(document));
  });
  AddViewCommands(frame);
  AddSearchCommands(frame);
  AddInsertCommands(frame);
  AddFontCommands(frame);
  AddFieldCommands(frame);
  AddNumberCommands(frame);
  AddEditToggles(frame);
  AddOnAirCommands(frame);
  AddTranslationCommands(frame);
  AddDictionaryCommands(frame);
  AddSpellingCommands(frame);
  AddBoxCommands(frame);
  AddPrintoutCommands(frame);
  AddBars(frame);
  AddJobCommands(frame);
  AddParagraphCommands(frame);
  AddSpeakerServices(frame);
  AddSettingsButtons(frame);
  AddReplayControls(frame);
  KeepKeysOfStrokesInOrder(frame);
  OpenNotesAtEditedParagraph(frame.windows());
  frame.AddTroubleReport(DescribeUnloggedWork);
  frame.services().Keep<SavingNotices>(frame);
}

}  // namespace quorvex
