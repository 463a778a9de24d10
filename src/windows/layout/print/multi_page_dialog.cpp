#include "windows/layout/print/multi_page_dialog.h"

#include <QFontMetricsF>
#include <QLabel>
#include <QSpinBox>

#include "command_ids.h"
#include "core/files/files.h"
#include "core/files/paths.h"
#include "core/prompts.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "dialog_ids/print.h"
#include "layout/print/sample_transcript.h"
#include "settings/user_set.h"
#include "string_ids/layout.h"
#include "windows/kit/file_picker.h"
#include "windows/kit/font_picker.h"
#include "windows/layout/print/printout.h"

namespace quorvex {

using namespace dlg::multi_page;

CMultiOptDlg::CMultiOptDlg(PrintSettings& settings, QWidget* parent)
    : CDialogExt(dlg::kMultiPage, parent),
      settings_(settings),
      edited_(settings),
      sample_(new QLabel(tr("Font sample (ABC, abc, 123)"))) {
  SetCaptionIcon(cmd::kPrint);
  sample_->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Ignored);
  SetCustomControl(kSample, sample_);
  std::vector<std::string_view> names;
  for (const MultiPageOption& option : GetMultiPageOptions()) names.push_back(option.name);
  SetItems(kOption, names);
  SetNumber(kOption, 0);
  BindValues();

  OnClick(kSelect, [this] { SelectPreset(); });
  OnClick(kViewSample, [this] { ViewSample(); });
  OnChange(kOption, [this] { ShowOption(); });
  OnUserChange(kValue, [this] { Option().Set(edited_, GetNumber(kValue)); });
  connect(&Control<QSpinBox>(kValue), &QSpinBox::editingFinished, this, [this] { ShowOption(); });
  OnChange(kElement, [this] { ShowElement(); });
  OnUserChange(kWidth, [this] {
    edited_.multi_width[Element()] = GetNumber(kWidth);
    ShowElement();
  });
  OnClick(kFont, [this] { ChooseElementFont(); });
  OnClick(kUseDefault, [this] {
    edited_.multi_font[Element()].height = 0;
    ShowElement();
  });
  OnClick(kSettingsFile, [this] { ChooseSettingsFile(); });
  OnClick(kCoverPage, [] { GetUserSet().EditList(SettingsList::kCoverPage); });
}

void CMultiOptDlg::BindValues() {
  BindChoice(kOrder, edited_.multi_ord, {kLeftToRight, kTopToBottom, kTwoPages});
  BindChoice(kMargin, edited_.multi_marg, {kFullMargin, kDuplexedMargin, kCompressedMargin});
  BindChoice(kBorders, edited_.multi_border,
             {kOriginalBorders, kNoBorders, kCrossBorders, kBoxedBorders});
  Bind(kPageFormat, edited_.mp_page_format);
  Bind(kOmit, edited_.multi_sep_hf);
  Bind(kSheetText, edited_.multi_hdr_ftr);
  const auto show_the_rest = [this] {
    ShowOption();
    ShowElement();
    SetText(kSettingsFileName, WStringToStdString(edited_.multi_set));
  };
  Bind(show_the_rest, [] {});
}

void CMultiOptDlg::accept() {
  StoreValues();
  ReplaceAllW(edited_.multi_hdr_ftr, u"\n", u"\r\n");
  settings_ = edited_;
  CDialogExt::accept();
}

void CMultiOptDlg::SelectPreset() {
  StoreValues();
  ApplyPreset(edited_, GetNumber(kPresets));
  ShowValues();
}

void CMultiOptDlg::ViewSample() {
  const int preset = GetNumber(kPresets);
  if (preset < 0) return;
  PrintJob job{PrintSettings::OfNewUser()};
  ApplyPreset(job.settings, preset);
  job.settings.multi_print = kPrintMultiPageWithIndex;
  // Otherwise almost no word of so short a sample would be indexed.
  job.settings.multi_ix_limit = 0;
  const std::filesystem::path file =
      GetTempEnvironmentFolder() / ("Style " + IntToString(preset + 1) + ".pdf");
  if (WritePdfFile(*MakeSampleTranscript(GetUserSet()), job, {}, file)) OpenPdfFile(file);
}

const MultiPageOption& CMultiOptDlg::Option() const {
  return GetMultiPageOptions()[static_cast<std::size_t>(std::max(GetNumber(kOption), 0))];
}

std::size_t CMultiOptDlg::Element() const {
  return static_cast<std::size_t>(std::max(GetNumber(kElement), 0));
}

void CMultiOptDlg::ShowOption() { SetNumber(kValue, edited_.*Option().value); }

void CMultiOptDlg::ShowElement() {
  const FontEntry& entry = edited_.multi_font[Element()];
  const int width = edited_.multi_width[Element()];
  if (GetNumber(kWidth) != width) SetNumber(kWidth, width);
  sample_->setVisible(entry.height != 0);
  if (entry.height == 0) return;
  ShowFontSample(*sample_, entry);
  if (width == 0) return;
  QFont font = sample_->font();
  const double own = QFontMetricsF(ToQFont(entry)).averageCharWidth();
  font.setStretch(std::clamp(static_cast<int>(100 * width / own), 20, 400));
  sample_->setFont(font);
}

void CMultiOptDlg::ChooseElementFont() {
  FontEntry& font = edited_.multi_font[Element()];
  font = ChooseFont(this, font, FontUse::kWindow).value_or(font);
  ShowElement();
}

void CMultiOptDlg::ChooseSettingsFile() {
  CFilePicker picker(
      CFilePicker::kOpen, "set", {}, CFilePicker::kFileMustExist,
      "Quorvex Portable settings (*.set)|*.set|Quorvex V8 User Settings (*.us?)|*.us?||", this);
  picker.SetFolder("JOB");
  const std::string name = RunDialog(picker) ? picker.GetFileName() : std::string();
  edited_.multi_set = StdStringToWString(name);
  SetText(kSettingsFileName, name);
  if (!name.empty() && !IsRegularFile(GetUserSet().ResolveFolder("JOB", name))) {
    ShowAlert(str::kSettingsFileNotWithJobs, Buttons::kOk, name);
  }
}

}  // namespace quorvex
