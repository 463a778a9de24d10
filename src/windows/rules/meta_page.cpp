#include "windows/rules/meta_page.h"

#include <QComboBox>
#include <algorithm>

#include "dialog_ids/rules.h"
#include "windows/rules/entry_types.h"

namespace quorvex {
namespace {

using namespace dlg::meta_rule;

/// The first rows in the list of types. They are from the template; the rest are those of
/// GetEntryTypes.
constexpr int kUndefinedRow = 0;
constexpr int kPlainTextRow = 1;

int RowOfType(const std::optional<std::string>& mnemonic) {
  if (!mnemonic) return kUndefinedRow;
  const auto types = GetEntryTypes();
  const auto found = std::ranges::find(types, *mnemonic, MnemonicOf);
  return kPlainTextRow + (found == types.end() ? 0 : static_cast<int>(found - types.begin()));
}

}  // namespace

CProgMetaDlg::CProgMetaDlg(std::string_view line, QWidget* parent)
    : RulePage(dlg::kMetaRule, line, parent) {
  Bind(kOriginal, rule_.match);
  Bind(kIsText, rule_.kind);
  OnClick(kAddWildcard, [this] { AppendText(kOriginal, "*"); });
  for (const std::string_view type : GetEntryTypes()) Control<QComboBox>(kType).addItem(ToQt(type));
  rows_.emplace(*this, RuleRows::Controls{kRows, kMoveUp, kMoveDown, kAdd, kDelete}, rule_.rows,
                [this](const std::string& text) { ShowRow(text); });
  ConnectRowControls();
}

void CProgMetaDlg::ConnectRowControls() {
  for (const int id : {kLeft, kLeftText, kDeleted, kText, kAlternate, kRight, kRightText,
                       kCaseBefore, kCaseAfter}) {
    OnUserChange(id, [this] { RebuildRow(); });
  }
  // `activated` also comes when the same type is chosen again, which is how the user picks another
  // format or font.
  connect(&Control<QComboBox>(kType), &QComboBox::activated, this, [this] { OnTypeChosen(); });
  OnClick(kUseWildcard, [this] { AddToText("%"); });
  OnClick(kLockspace, [this] { AddToText("~"); });
  OnClick(kAddCondition, [this] {
    AddToText('[' + GetText(kPrecededBy) + ']' + GetText(kTranslateAs));
    SetText(kPrecededBy, "");
    SetText(kTranslateAs, "");
  });
}

void CProgMetaDlg::ShowRow(const std::string& text) {
  const MetaRow row = MetaRow::Read(text);
  mnemonic_ = row.mnemonic;
  SetNumber(kType, RowOfType(row.mnemonic));
  SetNumber(kLeft, static_cast<int>(row.left));
  SetText(kLeftText, row.left_text);
  SetNumber(kDeleted, row.deleted_characters);
  SetText(kText, row.text);
  SetText(kAlternate, row.alternate_text);
  SetText(kPrecededBy, "");
  SetText(kTranslateAs, "");
  SetNumber(kRight, static_cast<int>(row.right));
  SetText(kRightText, row.right_text);
  SetNumber(kCaseBefore, static_cast<int>(row.case_before));
  SetNumber(kCaseAfter, static_cast<int>(row.case_after));
}

void CProgMetaDlg::RebuildRow() {
  const MetaRow row{.mnemonic = mnemonic_,
                    .left = static_cast<MetaRow::Left>(GetNumber(kLeft)),
                    .left_text = GetText(kLeftText),
                    .deleted_characters = GetNumber(kDeleted),
                    .text = GetText(kText),
                    .alternate_text = GetText(kAlternate),
                    .right = static_cast<MetaRow::Right>(GetNumber(kRight)),
                    .right_text = GetText(kRightText),
                    .case_before = static_cast<MetaRow::CaseBefore>(GetNumber(kCaseBefore)),
                    .case_after = static_cast<MetaRow::CaseAfter>(GetNumber(kCaseAfter))};
  rows_->SetCurrentText(row.Text());
}

void CProgMetaDlg::AddToText(const std::string& text) {
  AppendText(kText, text);
  RebuildRow();
}

void CProgMetaDlg::OnTypeChosen() {
  const int row = GetNumber(kType);
  if (row == kUndefinedRow) {
    mnemonic_.reset();
  } else {
    mnemonic_ = MnemonicOf(GetEntryTypes()[static_cast<std::size_t>(row - kPlainTextRow)]);
    if (const auto argument = PickEntryArgument(*mnemonic_, this)) SetText(kText, *argument);
  }
  RebuildRow();
}

}  // namespace quorvex
