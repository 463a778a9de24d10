#include "windows/rules/spelling_pages.h"

#include "dialog_ids/rules.h"

namespace quorvex {

CProgTextDlg::CProgTextDlg(std::string_view line, bool offers_lock, QWidget* parent)
    : RulePage(dlg::kTextSubstitution, line, parent) {
  using namespace dlg::text_substitution;
  Bind(kOriginal, rule_.text);
  Bind(kReplacement, rule_.replacement);
  Bind(kLock, rule_.is_locked);
  ShowControl(kLock, offers_lock);
}

CProgSufRuleDlg::CProgSufRuleDlg(std::string_view line, QWidget* parent)
    : RulePage(dlg::kSuffixSpelling, line, parent) {
  using namespace dlg::suffix_spelling;
  Bind(kEndsWith, rule_.match);
  Bind(kRoot, rule_.root);
  Bind(kSuffixStart, rule_.suffix_start);
  Bind(kDeleted, rule_.deleted_letters);
  Bind(kAdded, rule_.added);
  OnClick(kAddLetters, [this] {
    AppendText(kRoot, '[' + GetText(kLetters) + ']');
    SetText(kLetters, "");
  });
  OnClick(kCopySuffix, [this] { AppendText(kAdded, "%"); });
}

using namespace dlg::affix_definition;

CProgPreSufDlg::CProgPreSufDlg(std::string_view line, QWidget* parent)
    : RulePage(dlg::kAffixDefinition, line, parent) {
  Bind(kAffix, rule_.affix.text);
  Bind(kPrefix, rule_.affix.side);
  rows_.emplace(*this, RuleRows::Controls{kVariations, kMoveUp, kMoveDown, kAdd, kDelete},
                rule_.variations, [this](const std::string& text) { ShowVariation(text); });
  for (const int id : {kDouble, kInserted, kDeleted, kAnyKind, kAnyOf, kEqualTo, kConditionText}) {
    OnUserChange(id, [this] { RebuildVariation(); });
  }
}

AffixSide CProgPreSufDlg::ChosenSide() const { return static_cast<AffixSide>(GetNumber(kPrefix)); }

void CProgPreSufDlg::ShowVariation(const std::string& text) {
  const SpellingVariation variation = SpellingVariation::Read(text, ChosenSide());
  SetNumber(kDeleted, variation.deleted_letters);
  SetNumber(kAnyKind, static_cast<int>(variation.condition));
  SetText(kConditionText, variation.condition_text);
  SetChecked(kDouble, variation.doubles_letter);
  SetText(kInserted, variation.inserted);
}

void CProgPreSufDlg::RebuildVariation() {
  const SpellingVariation variation{
      GetNumber(kDeleted), static_cast<SpellingVariation::Condition>(GetNumber(kAnyKind)),
      GetText(kConditionText), IsChecked(kDouble), GetText(kInserted)};
  rows_->SetCurrentText(variation.Text(ChosenSide()));
}

}  // namespace quorvex
