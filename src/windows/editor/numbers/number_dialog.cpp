#include "windows/editor/numbers/number_dialog.h"

#include <QComboBox>
#include <QShortcut>

#include "command_ids.h"
#include "core/text/strings.h"
#include "dialog_ids/edit_commands.h"
#include "editor/numbers/number_conversion.h"
#include "windows/frame/services/settings_editor.h"
#include "windows/kit/plain_mnemonics.h"
#include "windows/kit/storable_text.h"

namespace quorvex {
namespace {

using namespace dlg::convert_number;

constexpr int kTemplateCount = CNumStr::kLastTemplate - CNumStr::kFirstTemplate + 1;

}  // namespace

CNumDlg::CNumDlg(std::string input, QWidget* parent) : CDialogExt(dlg::kConvertNumber, parent) {
  SetCaptionIcon(cmd::kConvertNumbers);
  TakePlainMnemonics(*this);
  input = PreviewNumber(TrimBlanks(input));
  SetText(kInput, input);
  SetNumber(kForm, GuessNumberForm(input));
  SetNumber(kStyle, -1);
  RequireStorableText(*this, kInput);
  FillLists();
  ShowOutput();

  for (auto* const button : findChildren<QAbstractButton*>()) {
    connect(button, &QAbstractButton::clicked, this, [this] { ShowOutput(); });
  }
  OnChange(kInput, [this] { ShowOutput(); });
  connect(&Control<QComboBox>(kTemplates), &QComboBox::activated, this, &CNumDlg::ChooseTemplate);
  connect(&Control<QComboBox>(kCurrency), &QComboBox::activated, this, [this] {
    has_currency_ = true;
    SetNumber(kForm, CNumStr::kMoney);
    ShowOutput();
  });
  for (int index = 1; index < kTemplateCount; ++index) {
    auto* const key = new QShortcut(QKeySequence("Alt+" + QString::number(index + 1)), this);
    connect(key, &QShortcut::activated, this, [this, index] { ChooseTemplate(index); });
  }
  OnClick(kUser, [this] { EditSettings(); });
  EnableControl(kUser, FindService<SettingsEditor>() != nullptr);
  input.empty() ? FocusControl(kInput) : FocusControl(dlg::kOk);
}

std::string CNumDlg::GetConverted() const {
  const std::string input = GetText(kInput);
  if (input.empty()) return {};
  const int form = GetNumber(kForm);
  return ConvertNumber(
      input, {.form = form == CNumStr::kFirstTemplate ? form + GetNumber(kTemplates) : form,
              .style = CNumStr::kWrittenOut + GetNumber(kStyle),
              .currency = has_currency_ ? GetNumber(kCurrency) : -1,
              .lower_case_roman = IsChecked(kSmallRoman)});
}

void CNumDlg::FillLists() {
  const NumberRules& rules = GetUserSet().settings.numbers;
  std::vector<std::string> lines;
  for (const CCurrency& currency : rules.currencies) lines.push_back(currency.name);
  SetItems(kCurrency, lines);
  SetNumber(kCurrency, 0);
  has_currency_ = false;
  lines.clear();
  for (int n = 1; n <= kTemplateCount; ++n)
    lines.push_back(IntToString(n) + ": " + rules.templates[n]);
  SetItems(kTemplates, lines);
  SetNumber(kTemplates, 0);
}

void CNumDlg::ChooseTemplate(int index) {
  SetNumber(kTemplates, index);
  SetNumber(kForm, CNumStr::kFirstTemplate);
  ShowOutput();
}

void CNumDlg::EditSettings() {
  FindService<SettingsEditor>()->EditUserSettings(SettingsPage::kNumbers, this);
  FillLists();
  ShowOutput();
}

void CNumDlg::ShowOutput() {
  EnableControl(kSmallRoman, GetNumber(kForm) == CNumStr::kRoman);
  SetText(kOutput, PreviewNumber(GetConverted()));
}

}  // namespace quorvex
