#include "windows/settings/pages/key_map_dialog.h"

#include <QGridLayout>
#include <QShowEvent>
#include <QTimer>
#include <QToolButton>

#include "command_ids.h"
#include "dialog_ids/settings.h"
#include "settings/user_set.h"
#include "windows/writers/strokes/steno_key_layout_dialog.h"

namespace quorvex {
namespace {

using namespace dlg::steno_key_map;

/// The bits in each row of buttons: signs and digits above, letters below.
const std::vector<int> kRows[] = {
    {0, 1, 2, 3, 6, 9, 12, 15, 21, 32, 35, 38, 41, 44, 24, 25, 26, 27},
    {7, 8, 10, 11, 13, 14, 16, 17, 19, 20, 28, 30, 31, 33, 34, 36, 37, 39, 40, 42, 43, 45, 46},
};

std::string CharactersOf(LayoutId layout) {
  StenoStroke all_keys;
  all_keys.layout = layout;
  all_keys.keys = KeysAt("\x3F\xFF\xFF\xFF\xFF\xFF", 0);
  return "!#" + StrokeToStenoText(all_keys, StenoForm::kTape);
}

}  // namespace

CKeyMapDlg::CKeyMapDlg(CUserSet& user, QWidget* parent)
    : CDialogExt(dlg::kStenoKeyMap, parent),
      settings_(user.settings.translation),
      characters_(CharactersOf(settings_.writer_language)),
      keyboard_(new CStenoKeyLayoutDlg(this)) {
  SetCaptionIcon(cmd::kUserSettings);
  Bind([this] { SetChecked(kNumberBar, settings_.extended_number_bar); },
       [this] { settings_.extended_number_bar = IsChecked(kNumberBar); });
  AddCharacterButtons();
  OnClick(kPhysicalKey, [this] { PickPhysicalKey(); });
  AddPreset(kAllKeys, KeyMapPreset::kAllKeys);
  AddPreset(kLinkZAndS, KeyMapPreset::kLinkZAndS);
  AddPreset(kLinkStars, KeyMapPreset::kLinkStarAndTilde);
  AddPreset(kNumbersAsBar, KeyMapPreset::kNumbersAsBar);
  keyboard_->SetReadOnly(true);
  Refresh();
}

void CKeyMapDlg::showEvent(QShowEvent* event) {
  CDialogExt::showEvent(event);
  if (event->spontaneous()) return;
  // Queued, since the keyboard is placed beside this dialog, which has no place yet.
  QTimer::singleShot(0, this, [this] {
    if (isVisible()) keyboard_->Create();
  });
}

QString CKeyMapDlg::CharacterOf(int bit) const {
  if (bit >= std::ssize(characters_)) return {};
  return ToQt(characters_.substr(bit, 1)).replace('&', "&&");
}

void CKeyMapDlg::AddCharacterButtons() {
  auto* rows = new QWidget;
  auto* grid = new QGridLayout(rows);
  grid->setContentsMargins({});
  grid->setSpacing(2);
  for (int row = 0; row < std::ssize(kRows); ++row) {
    for (int column = 0; const int bit : kRows[row]) {
      auto* button = new QToolButton;
      button->setText(CharacterOf(bit));
      button->setCheckable(true);
      button->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Fixed);
      grid->addWidget(buttons_[bit] = button, row, column++);
    }
  }
  SetCustomControl(kCharacters, rows);
  buttons_[kUnmappedKey] = &Control<QAbstractButton>(kNoCharacter);
  for (const auto& [bit, button] : buttons_) {
    connect(button, &QAbstractButton::clicked, this, [this, bit = bit] { MapTo(bit); });
  }
}

void CKeyMapDlg::AddPreset(int button, KeyMapPreset preset) {
  OnClick(button, [this, preset] {
    StoreValues();
    ApplyKeyMapPreset(settings_, preset);
    ShowValues();
    Refresh();
  });
}

void CKeyMapDlg::PickPhysicalKey() {
  physical_key_ = CStenoKeyLayoutDlg(this).PickKey();
  SetText(kPhysicalKey, physical_key_ ? CharacterOf(*physical_key_) : QString());
  Refresh();
}

void CKeyMapDlg::MapTo(int bit) {
  if (physical_key_) settings_.steno_bit[*physical_key_] = bit;
  Refresh();
}

void CKeyMapDlg::Refresh() {
  for (const auto& [bit, button] : buttons_) {
    button->setChecked(physical_key_ && settings_.steno_bit[*physical_key_] == bit);
  }
  keyboard_->GetLayoutKeyNames(settings_.writer_language);
  keyboard_->UpdateKeyButtons();
}

}  // namespace quorvex
