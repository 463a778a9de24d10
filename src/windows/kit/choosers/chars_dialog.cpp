#include "windows/kit/choosers/chars_dialog.h"

#include <QKeyEvent>

#include "command_ids.h"
#include "core/text/code_page.h"
#include "dialog_ids/choosers.h"
#include "settings/user_set.h"
#include "windows/kit/choosers/char_grid.h"

namespace quorvex {

using namespace dlg::special_characters;

CCharsDlg::CCharsDlg(std::string_view face, QWidget* parent)
    : CDialogExt(dlg::kSpecialCharacters, parent), grid_(new CCharGrid(ToQt(face))) {
  SetCaptionIcon(cmd::kSpecialCharacter);
  SetCustomControl(kGrid, grid_);
  grid_->on_double_click = [this] { accept(); };
  OnChange(kPick, [this] {
    for (const char16_t key : GetWideText(kPick)) grid_->FollowMnemonic(key, true);
  });
  OnChange(kNormal, [this] {
    SetText(kPick, "");
    grid_->SetNormal(IsChecked(kNormal));
  });
  OnClick(kFont, [this] { ChooseFont(); });
  Require(kPick, [this] { return grid_->GetChosen().has_value(); });
  for (const int id : {kPick, kNormal, kFont}) Control(id).installEventFilter(this);
  FocusControl(kPick);
}

char16_t CCharsDlg::GetCharacter() const { return ByteToWide(grid_->GetChosen().value_or(' ')); }

bool CCharsDlg::eventFilter(QObject* watched, QEvent* event) {
  const bool is_key = event->type() == QEvent::KeyPress;
  if (is_key && grid_->FollowArrow(static_cast<QKeyEvent*>(event)->key())) return true;
  return CDialogExt::eventFilter(watched, event);
}

void CCharsDlg::ChooseFont() {
  std::vector<FontEntry> fonts = {FontFromText(FromQt(grid_->face()) + "/-21/0")};
  const int chosen = GetUserSet().PickFont(fonts, 0);
  if (chosen >= 0) grid_->SetFace(ToQt(fonts[static_cast<std::size_t>(chosen)].face));
}

std::optional<char16_t> AskForSpecialChar(std::string_view face, QWidget* parent) {
  CCharsDlg dialog(face, parent);
  if (!RunDialog(dialog)) return {};
  return dialog.GetCharacter();
}

}  // namespace quorvex
