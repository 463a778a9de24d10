#include "windows/settings/pages/numbers_page.h"

#include <QListWidget>

#include "command_ids.h"
#include "dialog_ids/settings.h"
#include "string_ids/core.h"

namespace quorvex {
namespace {

using namespace dlg::numbers_page;

constexpr int kNoRule = -1;

QString TemplateRow(int number, const std::string& text) {
  return QString::number(number) + ": " + ToQt(text);
}

}  // namespace

CUNumDlg::CUNumDlg(const SheetContext& context)
    : SheetPage(dlg::kNumbersPage, cmd::kConvertNumbers, OnEscape::kKeepTyped, context) {
  NumberSettings& numbers = settings().numbers;
  Bind(kConvert, numbers.use_number_rules);
  Bind(kIgnoreWritten, numbers.ignore_written_numbers);
  Bind(kProcessAnd, numbers.process_group_word);
  Bind(kMeasurements, numbers.measure_digits);
  Bind(kSeparators, numbers.currency_comma);
  Bind(kOrdinals, numbers.raise_ordinals);
  Bind(kGlue, numbers.glue_num);
  Bind(kMinimumSize, numbers.min_quantity_length);
  BindChoice(kTime, numbers.hour_format, {0, 1, 2, 3});
  BindKinds();
  BindDigitRules();
  BindTemplates();
  OnDialogButton(kVocabulary, context.dialogs.number_vocabulary);
}

// Each of these controls shows one of several values, depending on another control. So the value is
// stored whenever the user changes it, and not only when the page is saved.

void CUNumDlg::BindKinds() {
  NumberSettings& numbers = settings().numbers;
  SetNumber(kKind, NumberRules::kQuantity);
  const auto bind = [this](int id, std::array<int, 3>& by_kind) {
    const auto show = [this, id, &by_kind] { SetNumber(id, by_kind[GetNumber(kKind)]); };
    Bind(show, [] {});
    OnUserChange(kKind, show);
    OnUserChange(id, [this, id, &by_kind] { by_kind[GetNumber(kKind)] = GetNumber(id); });
  };
  bind(kWriteOut, numbers.write_out);
  bind(kAtStart, numbers.write_out_at_start);
  bind(kClarify, numbers.magnitude);
}

void CUNumDlg::BindDigitRules() {
  std::vector<AnyText> forms;
  for (int id = str::kNumberQuantity; id <= str::kNumberUser9; ++id) {
    forms.push_back(ResourceText(id));
  }
  SetItems(kDigitRule, forms);
  SetNumber(kDigits, 1);
  auto& rules = settings().numbers.digit_rules;
  const auto show = [this, &rules] {
    SetNumber(kDigitRule, rules[GetNumber(kDigits)]);
    EnableControl(kDigitRule, GetNumber(kDigits) > 0);
  };
  Bind(show, [&rules] { rules.front() = kNoRule; });
  OnUserChange(kDigits, show);
  OnUserChange(kDigitRule, [this, &rules] { rules[GetNumber(kDigits)] = GetNumber(kDigitRule); });
}

void CUNumDlg::BindTemplates() {
  auto& templates = settings().numbers.templates;
  const auto chosen = [this] { return std::max(GetNumber(kTemplates), 0); };
  const auto show_chosen = [=, this, &templates] { SetText(kTemplate, templates[chosen()]); };
  Bind(
      [=, this, &templates] {
        const int row = chosen();
        std::vector<AnyText> rows;
        for (int i = 0; i < std::ssize(templates); ++i)
          rows.push_back(TemplateRow(i, templates[i]));
        SetItems(kTemplates, rows);
        SetNumber(kTemplates, row);
        show_chosen();
      },
      [] {});
  connect(&Control<QListWidget>(kTemplates), &QListWidget::currentRowChanged, this, [=](int row) {
    if (row >= 0) show_chosen();
  });
  OnUserChange(kTemplate, [=, this, &templates] {
    const int row = chosen();
    templates[row] = GetText(kTemplate);
    Control<QListWidget>(kTemplates).item(row)->setText(TemplateRow(row, templates[row]));
  });
}

}  // namespace quorvex
