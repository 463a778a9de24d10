#include "windows/editor/fonts/fonts_dialog.h"

#include "command_ids.h"
#include "core/prompts.h"
#include "dialog_ids/edit_commands.h"
#include "editor/fonts/run_fonts.h"
#include "string_ids/settings.h"
#include "windows/kit/font_picker.h"

namespace quorvex {

using namespace dlg::font_table;

CFontsDlg::CFontsDlg(std::vector<FontEntry>& fonts, bool allows_deleting, QWidget* parent)
    : CDialogExt(dlg::kFontTable, parent), fonts_(fonts) {
  SetCaptionIcon(cmd::kFont);
  OnChange(kFonts, [this] { ShowSample(); });
  OnClick(kAdd, [this] { Add(); });
  OnClick(kChange, [this] { Change(); });
  OnDoubleClick(kFonts, [this] { Change(); });
  OnClick(kDelete, [this] { Delete(); });
  EnableWhen(kDelete, [this, allows_deleting] { return allows_deleting && fonts_.size() > 1; });
  FillList(0);
}

void CFontsDlg::FillList(int chosen) {
  std::vector<std::string> lines;
  for (const FontEntry& font : fonts_) {
    lines.push_back(DescribeFont(static_cast<int>(lines.size()), font));
  }
  SetItems(kFonts, lines);
  SetNumber(kFonts, std::min(chosen, static_cast<int>(lines.size()) - 1));
  ShowSample();  // the chosen row may be the same as before, so no signal would update the sample
}

void CFontsDlg::ShowSample() {
  if (const FontEntry* const font = GetChosen()) ShowFontSample(Control(kSample), *font);
}

FontEntry* CFontsDlg::GetChosen() {
  const auto row = static_cast<std::size_t>(GetNumber(kFonts));
  return row < fonts_.size() ? &fonts_[row] : nullptr;
}

void CFontsDlg::Add() {
  if (const auto font = ChooseFont(this, {})) FillList(AddFontToTable(fonts_, *font));
}

void CFontsDlg::Change() {
  if (!GetChosen()) return;
  const std::optional<FontEntry> font = ChooseFont(this, FontEntry(*GetChosen()));
  if (!font || !GetChosen()) return;
  *GetChosen() = *font;
  FillList(GetNumber(kFonts));
}

void CFontsDlg::Delete() {
  if (!GetChosen() || ShowAlert(str::kDeleteUsedFont, Buttons::kYesNo) != Answer::kYes) return;
  const int row = GetNumber(kFonts);
  fonts_.erase(fonts_.begin() + row);
  FillList(row);
}

}  // namespace quorvex
