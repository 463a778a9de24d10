#include "editor/utilities/print_commands.h"

#include "core/files/paths.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "document/editing/pending_changes.h"
#include "document/editing/split_join.h"
#include "document/editing/text_edit.h"

namespace quorvex {

void AddPrintCommand(EditSession& edit, int command, int argument, std::u16string_view text) {
  edit.Change([&] {
    CDocHandle at(edit.cursor);
    const CDocHandle added = InsertPrintCommand(at, command, argument);
    if (!text.empty()) {
      added.GetParagraph().SetText(text);
      SendPendingChanges(added);
    } else if (TakesText(command)) {
      edit.PlaceCursor(added);
    }
  });
}

std::string NameInFolder(CUserSet& user, std::string_view folder,
                         const std::filesystem::path& file) {
  const std::filesystem::path relative = MakeRelativePath(file, user.ResolveFolder(folder));
  if (relative.is_absolute()) return PathText(file);
  return '{' + std::string(folder) + '}' + PathText(relative);
}

std::u16string GraphicLink::ToText() const {
  std::string text = image;
  for (const int number : {left, top, size, stretch}) text += ',' + IntToString(number);
  return StdStringToWString(text);
}

GraphicPreview::GraphicPreview(const CDocHandle& at) : step_(at), command_(at) {
  const auto recording = step_.Record();
  command_ = InsertPrintCommand(command_, kGraphicCommand, 0);
}

GraphicPreview::~GraphicPreview() {
  CEngDoc& document = command_.GetDocument();
  // When live text was written directly behind the command, the step can't be undone, so the
  // command is removed by hand.
  if (!step_.Undo() && command_.IsPrintCommand() && !command_.IsLastParagraph()) {
    command_.GetParagraph().SetText({});
    command_.StepParagraph(true);
    JoinWithPreviousParagraph(command_, true);
  }
  document.UpdateAllViews(UpdateHint::kLayout);
}

void GraphicPreview::Show(const GraphicLink& link) {
  {
    const auto recording = step_.Record();
    SetGraphicFile(command_, link.ToText());
  }
  command_.GetDocument().UpdateAllViews(UpdateHint::kLayout);
}

}  // namespace quorvex
