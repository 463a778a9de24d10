#include "windows/settings/user/transfer_dialog.h"

#include "command_ids.h"
#include "dialog_ids/settings.h"
#include "string_ids/settings_pages.h"

namespace quorvex {
namespace {

using namespace dlg::settings_transfer;

constexpr std::pair<int, SettingsPart> kBoxes[] = {
    {kDocumentPart, SettingsPart::kDocument},   {kTranslationPart, SettingsPart::kTranslation},
    {kEditPart, SettingsPart::kEdit},           {kKeyboardPart, SettingsPart::kKeyboard},
    {kInterfacePart, SettingsPart::kInterface}, {kNumbersPart, SettingsPart::kNumbers},
    {kMetaPart, SettingsPart::kMeta},           {kPreSufPart, SettingsPart::kPreSuf},
    {kPhoneticsPart, SettingsPart::kPhonetics}, {kAutorepPart, SettingsPart::kAutorep},
};

}  // namespace

CUsrIODlg::CUsrIODlg(Mode mode, PartSet offered, QWidget* parent)
    : CDialogExt(dlg::kSettingsTransfer, parent), offered_(offered) {
  SetCaptionIcon(cmd::kUserSettings);
  ShowControl(kExportQuestion, mode == kExport);
  ShowControl(kImportQuestion, mode == kImport);
  ShowControl(kMerge, mode == kImport);
  for (const auto& [box, part] : kBoxes) EnableControl(box, offered.Has(part));
  Bind([this] { TickAll(true); }, [this] { parts = TickedParts(); });
  Bind(kMerge, merge);
  Require(
      kAll, [this] { return !TickedParts().IsEmpty(); }, str::kNoPartsChosen);
  OnClick(kAll, [this] { TickAll(true); });
  OnClick(kNone, [this] { TickAll(false); });
}

void CUsrIODlg::TickAll(bool on) {
  for (const auto& [box, part] : kBoxes) SetChecked(box, on && offered_.Has(part));
}

PartSet CUsrIODlg::TickedParts() const {
  PartSet ticked;
  for (const auto& [box, part] : kBoxes) ticked.Set(part, IsChecked(box));
  return ticked;
}

}  // namespace quorvex
