#include "windows/layout/print/print_command_dialog.h"

#include "command_ids.h"
#include "dialog_ids/print.h"
#include "document/pages/paragraph_layout.h"

namespace quorvex {
namespace {

using namespace dlg::print_command;

enum class Needs { kNone, kNumber, kElements, kText, kAskedLater };

Needs NeedsOf(PrintCommandId command) {
  switch (command) {
    case kPageBreak:
    case kEndExcerpt:
      return Needs::kNone;
    case kNewPageNumber:
    case kConditionalPageBreak:
    case kBeginExcerpt:
    case kNewParagraphNumber:
    case kNewVolumeNumber:
      return Needs::kNumber;
    case kOmitElements:
    case kResumeElements:
      return Needs::kElements;
    case kScriptCommand:
    case kGraphicCommand:
      return Needs::kAskedLater;
    default:
      return Needs::kText;
  }
}

constexpr std::pair<int, OmitElementFlags> kElementBoxes[] = {
    {kFooter, kOmitFooter},           {kHeader, kOmitHeader},   {kPageNumbers, kOmitPageNumber},
    {kLineNumbers, kOmitLineNumbers}, {kPageBox, kOmitTextBox}, {kTimecodes, kOmitTimecodes},
};

}  // namespace

CPrtCmdDlg::CPrtCmdDlg(QWidget* parent) : CDialogExt(dlg::kPrintCommand, parent) {
  SetCaptionIcon(cmd::kPrintCommand);
  std::vector<QString> names;
  for (int id = kPageBreak; id <= kGraphicCommand; ++id) names.push_back(ResourceText(id));
  SetItems(kCommands, names);
  SetNumber(kCommands, 0);
  ShowWhatCommandNeeds();
  OnChange(kCommands, [this] { ShowWhatCommandNeeds(); });
  OnDoubleClick(kCommands, [this] { accept(); });
  // An excerpt with the number 0 keeps the transcript's page numbers.
  Require(kNumber, [this] {
    return NeedsOf(command()) != Needs::kNumber || number() != 0 || command() == kBeginExcerpt;
  });
  Require(kHeader, [this] { return NeedsOf(command()) != Needs::kElements || number() != 0; });
  FocusControl(kCommands);
}

PrintCommandId CPrtCmdDlg::command() const {
  return static_cast<PrintCommandId>(kPageBreak + std::max(GetNumber(kCommands), 0));
}

int CPrtCmdDlg::number() const {
  const Needs needs = NeedsOf(command());
  if (needs == Needs::kElements) return CheckedElements();
  return needs == Needs::kNumber ? GetNumber(kNumber) : 0;
}

int CPrtCmdDlg::CheckedElements() const {
  int elements = 0;
  for (const auto& [box, element] : kElementBoxes) elements |= IsChecked(box) ? element : 0;
  return elements;
}

void CPrtCmdDlg::ShowWhatCommandNeeds() {
  const Needs needs = NeedsOf(command());
  ShowControl(kNone, needs == Needs::kNone);
  ShowControl(kNumber, needs == Needs::kNumber);
  ShowControl(kFillIn, needs == Needs::kText);
  for (const auto& [box, element] : kElementBoxes) ShowControl(box, needs == Needs::kElements);
}

}  // namespace quorvex
