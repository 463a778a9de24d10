#include "document/model/print_command.h"

#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "document/editing/index_marks.h"
#include "document/editing/paragraph_style.h"
#include "document/editing/pending_changes.h"
#include "document/editing/split_join.h"
#include "document/eng_doc.h"

namespace quorvex {

CDocHandle InsertPrintCommand(CDocHandle& at, int command, int argument) {
  CDocHandle made(at);
  command == kIndexCommand ? MakeParagraphBefore(made) : MakeParagraphAbove(made);
  CParagraph& paragraph = made.GetParagraph();
  paragraph.SetPrintCommandFlag(false);
  paragraph.SetLabel(argument);
  paragraph.SetSpacing(2);
  if (command == kHeaderCommand) {
    ApplyFormat(made, kHeaderFormat);
  } else if (command == kFooterCommand) {
    ApplyFormat(made, kFooterFormat);
  } else {
    MakePrintCommand(made, command);
  }
  SendPendingChanges(made);
  at.MoveToParagraphStart();
  at.SkipToTextChar();
  return made;
}

void MakePrintCommand(CDocHandle& at, int command) {
  at.GetParagraph().SetFormat(command);
  at.GetParagraph().SetPrintCommandFlag(true);
}

bool TakesText(int command) {
  switch (command) {
    case kHeaderCommand:
    case kFooterCommand:
    case kCommentCommand:
    case kIndexCommand:
    case kAttachmentCommand:
    case kPageNumberFormatCommand:
    case kScriptCommand:
    case kGraphicCommand:
      return true;
    default:
      return false;
  }
}

std::vector<std::string> ReadGraphicLink(std::u16string_view link) {
  constexpr std::size_t kParts = 5;
  std::vector<std::string> parts = SplitString(WStringToStdString(link), ',');
  if (parts.size() < kParts) return {};
  // The name of the file may hold commas itself.
  for (; parts.size() > kParts; parts.erase(parts.begin() + 1)) parts[0] += ',' + parts[1];
  return parts;
}

void SetGraphicFile(CDocHandle& at, std::u16string_view file) {
  if (!at.IsPrintCommand() || at.GetParagraphFormat() != kGraphicCommand) return;
  at.GetParagraph().SetText(file);
}

}  // namespace quorvex
