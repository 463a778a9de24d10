#include "windows/notes/notes_picker.h"

#include "core/prompts.h"
#include "string_ids/notes.h"

namespace quorvex {

std::optional<std::filesystem::path> PickNotesFile(QWidget* parent, CFilePicker::Mode mode,
                                                   unsigned flags, int title) {
  CFilePicker picker(mode, "not", {}, flags, "Notes (*.not)|*.not||", parent);
  picker.SetFolder("NOT");
  if (title != 0) picker.SetTitle(LoadResString(title));
  if (!RunDialog(picker)) return std::nullopt;
  return picker.GetFilePath();
}

bool ConfirmAppending() { return ShowAlert(str::kAppendToNotes, Buttons::kYesNo) == Answer::kYes; }

}  // namespace quorvex
