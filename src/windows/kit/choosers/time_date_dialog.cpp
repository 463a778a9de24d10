#include "windows/kit/choosers/time_date_dialog.h"

#include <QDate>
#include <QLineEdit>
#include <QListWidget>
#include <QLocale>

#include "command_ids.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "core/time/moment_text.h"
#include "core/time/time_text.h"
#include "dialog_ids/choosers.h"
#include "settings/user_set.h"
#include "string_ids/choosers.h"

namespace quorvex {
namespace {

using namespace dlg::time_date;

constexpr int kFirstYear = 1900;  // years of std::tm are counted from here

}  // namespace

CTimeDateDlg::CTimeDateDlg(std::time_t moment, QWidget* parent)
    : CDialogExt(dlg::kTimeDate, parent) {
  SetCaptionIcon(cmd::kInsertTimeDate);
  SetItems(kPresets, SplitString(LoadResString(str::kTimePresets), '\n'));
  SetItems(kCodes, SplitString(LoadResString(str::kTimeCodes), '\n'));
  SetNumber(kCodes, 0);
  SetText(kFormat, GetUserSet().settings.edit.time_format);
  ShowMoment(LocalTime(moment));
  ShowOutput();
  for (const int field : {kHour, kMinute, kSecond, kMonth, kDay, kYear, kFormat}) {
    OnChange(field, [this] { ShowOutput(); });
  }
  // The selection is followed and not the current row, since the list gets a current row as soon as
  // it has the keyboard.
  auto& presets = Control<QListWidget>(kPresets);
  connect(&presets, &QListWidget::itemSelectionChanged, this, [this] { TakePreset(); });
  OnDoubleClick(kPresets, [this] { accept(); });
  OnDoubleClick(kCodes, [this] { AddCode(); });
  OnClick(kAdd, [this] { AddCode(); });
  Require(
      kDay, [this] { return ReadMoment().has_value(); }, str::kNoSuchDay);
  presets.setFocus();
}

std::string CTimeDateDlg::GetFormat() const { return GetText(kFormat); }

std::string CTimeDateDlg::GetOutput() const {
  const std::optional<std::tm> moment = ReadMoment();
  if (!moment) return {};
  const QLocale locale;
  return FormatMoment(GetFormat(), *moment, FromQt(locale.amText()), FromQt(locale.pmText()));
}

void CTimeDateDlg::ShowMoment(const std::tm& moment) {
  SetNumber(kHour, moment.tm_hour);
  SetNumber(kMinute, moment.tm_min);
  SetNumber(kSecond, moment.tm_sec);
  SetNumber(kMonth, moment.tm_mon + 1);
  SetNumber(kDay, moment.tm_mday);
  SetNumber(kYear, moment.tm_year + kFirstYear);
}

std::optional<std::tm> CTimeDateDlg::ReadMoment() const {
  if (!QDate::isValid(GetNumber(kYear), GetNumber(kMonth), GetNumber(kDay))) return {};
  std::tm moment{};
  moment.tm_hour = GetNumber(kHour);
  moment.tm_min = GetNumber(kMinute);
  moment.tm_sec = GetNumber(kSecond);
  moment.tm_mon = GetNumber(kMonth) - 1;
  moment.tm_mday = GetNumber(kDay);
  moment.tm_year = GetNumber(kYear) - kFirstYear;
  moment.tm_isdst = -1;
  std::mktime(&moment);  // adds the weekday and the time zone
  return moment;
}

void CTimeDateDlg::ShowOutput() {
  GetUserSet().settings.edit.time_format = GetFormat();
  SetText(kOutput, GetOutput());
}

void CTimeDateDlg::TakePreset() {
  const QList<QListWidgetItem*> chosen = Control<QListWidget>(kPresets).selectedItems();
  if (!chosen.isEmpty()) SetText(kFormat, chosen.front()->text().section(": ", 1));
}

void CTimeDateDlg::AddCode() {
  const QListWidgetItem* line = Control<QListWidget>(kCodes).currentItem();
  if (!line) return;
  Control<QLineEdit>(kFormat).insert(line->text().section(' ', 0, 0).remove(':'));
}

std::optional<std::u16string> AskForTimeDate(std::time_t moment, QWidget* parent) {
  CTimeDateDlg dialog(moment, parent);
  if (!RunDialog(dialog)) return {};
  return StdStringToWString(dialog.GetOutput());
}

}  // namespace quorvex
