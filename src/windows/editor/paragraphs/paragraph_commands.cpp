#include "command_ids.h"
#include "windows/editor/editor_commands.h"
#include "windows/editor/editor_subjects.h"
#include "windows/editor/paragraphs/index_item_dialog.h"
#include "windows/editor/paragraphs/paragraph_data_dialog.h"
#include "windows/editor/speakers/speaker_list_dialog.h"
#include "windows/kit/pick_lists.h"

namespace quorvex {
namespace {

/// The paragraph that the user was in when a dialog asked about it. A cursor that follows live text
/// moves on while the dialog is open, but the answer is meant for this paragraph.
class AskedPlace {
 public:
  explicit AskedPlace(EditSession& edit) : edit_(edit), at_(edit.cursor), paragraph_(at_) {
    paragraph_.SetBeforeParagraphStart();  // text written behind this doesn't move it
  }

  /// For a new paragraph: if the cursor was at the end of live text, it is now behind what has been
  /// written since, and the paragraph begins there.
  void ReturnToPlace() const { edit_.PlaceCursor(at_); }
  void ReturnToParagraph() const {
    edit_.PlaceCursor(at_.paragraph() == paragraph_.paragraph() ? at_ : paragraph_);
  }
  const CDocHandle& paragraph() const { return paragraph_; }

 private:
  EditSession& edit_;
  CDocHandle at_;
  CDocHandle paragraph_;
};

void KeepClearOfCaret(CDialogExt& dialog) {
  if (const ChildFrame* window = GetMainFrame()->windows().active()) {
    dialog.KeepClearOf(window->GetCaretLine());
  }
}

/// Asks for a speaker. The list opens with the speaker of this label selected. Where people also
/// come to change the list, OK only closes it after that, until somebody is picked: a reporter who
/// names an attorney doesn't want the witness's words under him.
std::optional<std::u16string> AskForSpeaker(CEngView& view, const std::u16string& label,
                                            bool may_only_change_list = false) {
  EditSession& edit = view.edit();
  CSpeakerListDlg dialog(CSpeakerListDlg::kPick, &view, &edit.document(), &edit);
  dialog.SelectSpeakerOf(label);
  KeepClearOfCaret(dialog);
  const auto name = RunSpeakerList(dialog, edit.document());
  return may_only_change_list && !dialog.is_picked() ? std::nullopt : name;
}

bool IsForSpeakers(const EditSession& edit, int format) {
  return edit.document().GetPghFormat(format).base == kPghSpeaker;
}

void OnSpeakerStyle(CEngView& view) {
  EditSession& edit = view.edit();
  const AskedPlace place(edit);
  const bool is_on_label = edit.cursor.IsBeforeParagraphStart();
  const auto name = AskForSpeaker(view, is_on_label ? edit.cursor.GetLabelText() : u"", true);
  if (!name) return;
  place.ReturnToPlace();
  ChangeParagraphStyle(edit, kSpeakerFormat, name);
}

void OnParagraphData(CEngView& view) {
  EditSession& edit = view.edit();
  if (edit.cursor.IsPrintCommand()) return;
  const AskedPlace place(edit);
  CPghChg dialog(edit.cursor, &view);
  KeepClearOfCaret(dialog);
  ParagraphLook look = dialog.look;
  const bool accepted = RunDialog(dialog);
  if (accepted) look = dialog.look;
  std::optional<std::u16string> name;
  if (IsForSpeakers(edit, *look.format)) {
    name = AskForSpeaker(view, edit.document().GetPghLabel(*look.label));
  }
  if (!accepted && !name) return;
  place.ReturnToParagraph();
  edit.Change([&] {
    if (name) {
      SetParagraphSpeaker(edit, *name);
      look.label.reset();
    }
    SetParagraphLook(edit, look);
  });
}

void OnNewParagraph(CEngView& view) {
  EditSession& edit = view.edit();
  if (edit.cursor.IsBeforeParagraphStart() && !edit.block.Exists()) return OnParagraphData(view);
  const AskedPlace place(edit);
  CPickDlg dialog(GetFormatNames(edit.document()), 0, &view);
  if (!RunDialog(dialog) || dialog.selection < 0) return;
  std::optional<std::u16string> name;
  const bool needs_name = IsForSpeakers(edit, dialog.selection);
  if (needs_name) name = AskForSpeaker(view, {});
  if (edit.block.Exists()) {
    if (name || !needs_name) FormatBlock(edit, dialog.selection, name);
    return;
  }
  place.ReturnToPlace();
  ChangeParagraphStyle(edit, dialog.selection, name);
}

void OnChangeLabel(CEngView& view) {
  NeedsSpeaker(view.edit()) ? OnSpeakerStyle(view) : OnParagraphData(view);
}

void OnInsertIndexItem(CEngView& view) {
  const AskedPlace place(view.edit());
  CIndexDlg dialog(view.edit(), &view);
  if (!RunDialog(dialog)) return;
  WriteIndexItem(view.edit(), place.paragraph(), dialog.item);
}

QString WhyNoParagraph(CEngChildFrame& window) {
  if (!window.edit().cursor.IsPrintCommand()) return {};
  return CEngChildFrame::tr("A print command has no paragraph format.");
}

}  // namespace

void AddParagraphCommands(CMainFrame& frame) {
  EditorCommands editor(frame);
  editor.OnView(cmd::kSpeakerStyle, OnSpeakerStyle);
  editor.OnView(cmd::kNewParagraph, OnNewParagraph);
  editor.OnView(cmd::kParagraphFormat, OnParagraphData).WhyNot(WhyNoParagraph);
  editor.OnView(cmd::kLabelProperties, OnParagraphData).WhyNot(WhyNoParagraph);
  editor.OnView(cmd::kChangeLabel, OnChangeLabel).WhyNot(WhyNoParagraph);
  editor.OnView(cmd::kIndexItem, OnInsertIndexItem);
}

}  // namespace quorvex
