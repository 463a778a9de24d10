#include "windows/settings/format/paragraphs_page.h"

#include <cmath>

#include "command_ids.h"
#include "dialog_ids/settings.h"
#include "string_ids/settings_pages.h"
#include "windows/settings/format/advanced_paragraph_dialog.h"

namespace quorvex {
namespace {

using namespace dlg::paragraphs_page;

constexpr std::pair<int, std::int32_t PghFormatData::*> kMargins[] = {
    {kIndent, &PghFormatData::indent},
    {kFirstLine, &PghFormatData::text},
    {kLeft, &PghFormatData::left},
    {kRight, &PghFormatData::right},
};

}  // namespace

CPghSetDlg::CPghSetDlg(const SheetContext& context)
    : SheetPage(dlg::kParagraphsPage, cmd::kNewParagraph, OnEscape::kDropTyped, context),
      edited_(context.user, context.transcript()) {
  SetChecked(edited_.document() ? kCurrent : kMaster);
  EnableControl(kCurrent, edited_.document() != nullptr);
  OnUserChange(kMaster, [this] {
    edited_ = EditedFormat(context_.user, IsChecked(kCurrent) ? context_.transcript() : nullptr);
    ShowFormats();
  });
  Bind([this] { ShowFormats(); }, [this] { StoreMargins(); });
  OnUserChange(kFormats, [this] { ShowMargins(); });
  for (const auto& [id, margin] : kMargins) {
    OnUserChange(id, [this, id = id] {
      typed_.insert(id);
      StoreMargins();
    });
  }
  Require(
      kRight, [this] { return MarginsLeaveRoom(); }, str::kMarginsLeaveNoRoom);
  OnButton(kAdvanced, [this] { EditParagraphData(context_, edited_, GetNumber(kFormats), this); });
  OnDoubleClick(kFormats, [this] { Control<QAbstractButton>(kAdvanced).click(); });
}

void CPghSetDlg::ShowFormats() {
  const int chosen = std::max(GetNumber(kFormats), 0);
  std::vector<AnyText> names;
  for (const PghFormatData& format : edited_.formats()) names.push_back(format.name);
  SetItems(kFormats, names);
  SetNumber(kFormats, std::min<int>(chosen, std::ssize(names) - 1));
  ShowMargins();
}

void CPghSetDlg::ShowMargins() {
  typed_.clear();
  const int row = GetNumber(kFormats);
  if (row < 0) return;
  for (const auto& [id, margin] : kMargins) {
    SetDecimal(id, edited_.formats()[row].*margin / double{kTwipsPerColumn});
  }
}

bool CPghSetDlg::MarginsLeaveRoom() const {
  return typed_.empty() ||
         GetDecimal(kRight) >
             std::max({GetDecimal(kIndent), GetDecimal(kFirstLine), GetDecimal(kLeft)});
}

/// Stores only the margins that the user has changed: fields show rounded values, so storing all of
/// them would change the others a little.
void CPghSetDlg::StoreMargins() {
  const int row = GetNumber(kFormats);
  if (row < 0 || !MarginsLeaveRoom()) return;
  PghFormatData format = edited_.formats()[row];
  for (const auto& [id, margin] : kMargins) {
    if (!typed_.contains(id)) continue;
    format.*margin = static_cast<std::int32_t>(std::lround(GetDecimal(id) * kTwipsPerColumn));
  }
  edited_.SetFormat(row, format);
}

}  // namespace quorvex
