#include "windows/editor/speakers/speaker_data_dialog.h"

#include "dialog_ids/editor_bars.h"
#include "settings/user_set.h"

namespace quorvex {

using namespace dlg::speaker_data;

CSpeakerDataDlg::CSpeakerDataDlg(SpeakerEntry given, bool of_master_list, QWidget* parent)
    : CDialogExt(dlg::kSpeakerData, parent),
      speaker(std::move(given)),
      groups_(GetUserSet().settings.edit.speaker_groups) {
  // The entry stores the name in the code page. The name with all its letters is in GetCurrentName,
  // for labels.
  Bind([this] { SetText(kCurrent, speaker.current); },
       [this] { speaker.current = GetText(kCurrent); });
  Bind(kMaster, speaker.master);
  Bind(kShortcut, speaker.hotkey);
  Bind(kColor, speaker.color);
  Bind(kGroup, speaker.group);
  Bind([this] { OnGroupNumberChange(); },
       [this] { GetUserSet().settings.edit.speaker_groups = groups_; });
  OnUserChange(kGroup, [this] { OnGroupNumberChange(); });
  OnUserChange(kGroupName, [this] { GroupName() = GetText(kGroupName); });
  FocusControl(of_master_list ? kMaster : kCurrent);
}

std::u16string CSpeakerDataDlg::GetCurrentName() const { return GetWideText(kCurrent); }

void CSpeakerDataDlg::OnGroupNumberChange() { SetText(kGroupName, GroupName()); }

std::string& CSpeakerDataDlg::GroupName() {
  const auto number = static_cast<std::size_t>(GetNumber(kGroup));
  if (number >= groups_.size()) groups_.resize(number + 1);
  return groups_[number];
}

}  // namespace quorvex
