#include <QKeyEvent>
#include <QLineEdit>

#include "command_ids.h"
#include "dialog_ids/captions.h"
#include "editor/edit_observer.h"
#include "editor/on_air/transmission.h"
#include "string_ids/jobs.h"
#include "translation/tran_thread.h"
#include "windows/editor/editor_commands.h"
#include "windows/editor/editor_subjects.h"
#include "windows/editor/on_air/control_panel.h"
#include "windows/editor/on_air/script_dialog.h"
#include "windows/frame/command_router.h"
#include "windows/frame/services/macro_player.h"
#include "windows/frame/services/script_sender.h"
#include "windows/kit/desktop_programs.h"

namespace quorvex {
namespace {

/// Connects the program's only ScriptPlayer to the windows.
class Scripts final : public ScriptSender, private ScriptHost, private EditObserver {
 public:
  explicit Scripts(CMainFrame& frame) : frame_(frame), player_(*frame.host().outputs(), *this) {}

  ScriptPlayer& player() { return player_; }

  void SendScript(EditSession& edit) {
    const bool is_unasked = unasked_ > 0;
    if (is_unasked) --unasked_;
    auto* const macros = FindService<MacroPlayer>();
    const bool is_macro = macros && macros->IsPlaying();
    player_.SendScript(edit, !is_unasked && !is_macro);
    FollowLiveText(edit.document());
  }

  void SendUnasked() override {
    // A command that can't run now says why instead.
    if (frame_.router().GetState(cmd::kSendScript).enabled) ++unasked_;
    frame_.router().Post(cmd::kSendScript);
  }

  void SendScriptItem(const CDocHandle* at) override {
    if (!at) return;
    player_.SendCredit(*at);
    FollowLiveText(at->GetDocument());
  }

 private:
  void FollowLiveText(const CEngDoc& script) {
    ChildFrame* live = nullptr;
    if (frame_.FindTranslatingDocument(&live) != &script && live) live->FollowTranslation();
  }

  CTranThread* FindSession() override {
    const CEngDoc* const document = frame_.FindTranslatingDocument();
    return document ? GetTranslationSession(*document) : nullptr;
  }
  EditSession* ShowTranscript(const std::filesystem::path& file) override {
    auto* window = dynamic_cast<CEngChildFrame*>(frame_.windows().OpenDocumentFile(file));
    return window ? &window->edit() : nullptr;
  }
  void PlaySoundFile(const std::filesystem::path& file) override {
    frame_.host().PlaySoundFile(file);
  }
  void OpenFile(const std::filesystem::path& file) override {
    ShowOnDesktop(file, str::kNoProgramForFile);
  }
  void OnListChanged() override {
    if (auto* dialog = dynamic_cast<CScriptDlg*>(frame_.GetUtilityWindow(cmd::kScriptList)))
      dialog->ShowList();
  }
  void OnCursorMoved(EditSession& edit) override { player_.FollowCursor(edit.cursor); }

  CMainFrame& frame_;
  ScriptPlayer player_;
  int unasked_ = 0;  ///< of the commands that were posted and are still to run
  EditWatch watch_{*this};
};

/// "Direct Data Output". Pressing Ctrl with a letter types the name of that control character, such
/// as "^C".
class CDDODlg : public CDialogExt {
 public:
  explicit CDDODlg(QWidget* parent) : CDialogExt(dlg::kDirectData, parent) {
    SetCaptionIcon(cmd::kDirectOutput);
    Bind(dlg::direct_data::kData, bytes);
    Bind(dlg::direct_data::kRange, range);
    Control(dlg::direct_data::kData).installEventFilter(this);
  }

  std::string bytes;
  std::string range = "1";

 protected:
  bool eventFilter(QObject* watched, QEvent* event) override {
    if (event->type() == QEvent::KeyPress && watched == FindControl(dlg::direct_data::kData)) {
      const auto& key = *static_cast<QKeyEvent*>(event);
      if (key.modifiers() == Qt::ControlModifier && key.key() >= Qt::Key_A &&
          key.key() <= Qt::Key_Z) {
        static_cast<QLineEdit*>(watched)->insert(QString("^") + QChar(key.key()));
        return true;
      }
    }
    return CDialogExt::eventFilter(watched, event);
  }
};

void ShowControlPanel(CMainFrame& frame, CEngView& view) {
  const CEngDoc& document = view.edit().document();
  const int before = view.edit().cursor.GetParagraphFormat();
  CCPanelDlg panel(frame, document.header().formats, before, &view);
  if (!RunDialog(panel) || panel.format == before || panel.format < 0) return;
  CTranThread* const session = GetTranslationSession(document);
  if (session && session->IsLive()) session->BeginParagraph(panel.format);
}

}  // namespace

void AddOnAirCommands(CMainFrame& frame) {
  auto& scripts = frame.services().Keep<Scripts>(frame);
  frame.services().Offer<ScriptSender>(scripts);
  frame.AddUtilityWindow(
      cmd::kScriptList,
      [&frame, &scripts](QWidget* parent) {
        return new CScriptDlg(frame, scripts.player(), parent);
      },
      true);

  EditorCommands editor(frame);
  editor.OnEdit(cmd::kSendScript, [&scripts](EditSession& edit) { scripts.SendScript(edit); })
      .WhyNot([&scripts](CEngChildFrame&) {
        return scripts.player().IsSwitchedOff() ? CEngView::tr("Output is off.") : QString();
      });
  editor.OnView(cmd::kRealtimeControlPanel,
                [&frame](CEngView& view) { ShowControlPanel(frame, view); });
  editor.OnView(cmd::kDirectOutput, [&frame](CEngView& view) {
    CDDODlg dialog(&view);
    if (RunDialog(dialog)) SendDirectOutput(*frame.host().outputs(), dialog.bytes, dialog.range);
  });
}

}  // namespace quorvex
