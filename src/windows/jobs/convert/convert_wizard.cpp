#include "windows/jobs/convert/convert_wizard.h"

#include "command_ids.h"
#include "core/files/path_text.h"
#include "core/files/paths.h"
#include "core/prompts.h"
#include "core/text/code_page.h"
#include "jobs/convert/file_conversion.h"
#include "settings/user_set.h"
#include "string_ids/core.h"
#include "string_ids/interchange.h"
#include "string_ids/jobs.h"
#include "windows/frame/cloud_links.h"
#include "windows/frame/main_frame.h"
#include "windows/interchange/ascii_import_dialog.h"
#include "windows/interchange/interchange_part.h"
#include "windows/kit/file_picker.h"

namespace quorvex {
namespace {

enum Page {
  kDirectionPage = 1,
  kFileTypePage,
  kSystemPage,
  kLocationPage,
  kBrowsePage,
  kDiskettesPage,
  kFilesPage,
  kVersion8UserPage,
  kVersion8PartsPage,
  kFinishPage,
};

}  // namespace

CWizConvert::CWizConvert(QWidget* parent)
    : CWizDlg(str::kConvertWizard, parent), cloud_(MakeFileServiceLinks(this)) {}

void CWizConvert::ExchangePage() {
  switch (page) {
    case kDirectionPage:
      return ExchangeRadio(choices_.direction);
    case kFileTypePage:
      return ExchangeRadio(choices_.file_type);
    case kSystemPage:
      return ExchangeSystem();
    case kLocationPage:
      return ExchangeRadio(choices_.location);
    case kDiskettesPage:
      return ExchangeRadio(choices_.diskettes);
    case kFilesPage:
      choices_.files.clear();
      if (choices_.IsFrom(str::kSystemTrellisMobileProofreading)) return ExchangeCloudNames();
      return ExchangeFiles(filling ? ListConvertibleFiles(choices_, GetUserSet())
                                   : std::vector<std::filesystem::path>(),
                           choices_.files);
    case kVersion8UserPage:
      return ExchangeVersion8User();
    case kVersion8PartsPage:
      return ExchangeChecks(&choices_.with_main_dictionary, &choices_.with_user_information,
                            &choices_.with_work_files);
  }
}

void CWizConvert::ExchangeSystem() {
  const std::vector<int> systems = ListSystems(choices_);
  if (!filling) {
    const auto row = static_cast<std::size_t>(values.list_index);
    choices_.system = row < systems.size() ? systems[row] : 0;
    return;
  }
  for (const int system : systems) values.more_items.push_back(LoadResString(system));
  const auto chosen = std::ranges::find(systems, choices_.system);
  values.list_index = chosen == systems.end() ? 0 : static_cast<int>(chosen - systems.begin());
}

void CWizConvert::ExchangeVersion8User() {
  if (!filling) {
    const auto row = static_cast<std::size_t>(values.list_index);
    choices_.version8_user = row < version8_users_.size() ? BaseNameOf(version8_users_[row]) : "";
    return;
  }
  version8_users_ = FindFiles(GetVersion8Folder(), "*.us?");
  for (const auto& file : version8_users_) values.more_items.push_back(PathText(file.filename()));
  values.list_index = 0;
}

void CWizConvert::ExchangeCloudNames() {
  std::vector<std::string> offered, chosen;
  if (filling && cloud_.ListFiles()) {
    for (const std::u16string& name : cloud_.file_names()) offered.push_back(EscapedText(name));
  } else if (filling) {
    cloud_.ShowLastError();
  }
  ExchangeNames(offered, chosen);
  choices_.cloud_names.clear();
  for (const int row : values.chosen) choices_.cloud_names.push_back(cloud_.file_names().at(row));
}

void CWizConvert::PreviousPage() { page = kDirectionPage; }

void CWizConvert::NextPage() {
  switch (page) {
    case kDirectionPage:
      if (choices_.direction != ConversionChoices::kFromVersion8) {
        page = kFileTypePage;
      } else if (PathExists(GetVersion8Folder())) {
        page = kVersion8UserPage;
      } else {
        ShowAlert(str::kOlderVersionMissing);
      }
      return;
    case kSystemPage:
      page = PageBehindSystem();
      return;
    case kLocationPage:
      page = choices_.location == ConversionChoices::kFloppy   ? kDiskettesPage
             : choices_.location == ConversionChoices::kBrowse ? kBrowsePage
                                                               : kFilesPage;
      return;
    case kBrowsePage:
      page = kFilesPage;
      return;
    case kFilesPage:
      if (choices_.files.empty() && choices_.cloud_names.empty() &&
          choices_.direction != ConversionChoices::kFromVersion8) {
        ShowAlert(str::kNothingSelected);
      } else {
        page = Convert();
      }
      return;
    case kVersion8UserPage:
      if (!choices_.version8_user.empty()) page = kVersion8PartsPage;
      return;
    case kVersion8PartsPage:
      page = choices_.with_work_files ? kFilesPage : Convert();
      return;
    default:
      ++page;
  }
}

int CWizConvert::PageBehindSystem() {
  if (choices_.system == 0) return kSystemPage;
  if (choices_.IsFrom(str::kSystemXec5)) return Convert();
  const bool has_known_place = choices_.direction == ConversionChoices::kToOther ||
                               choices_.IsFrom(str::kSystemEBookProofreading) ||
                               choices_.IsFrom(str::kSystemTrellisMobileProofreading);
  return has_known_place ? kFilesPage : kLocationPage;
}

void CWizConvert::OnPageButton() {
  if (page == kBrowsePage) {
    CFilePicker picker(CFilePicker::kOpen, {}, {},
                       CFilePicker::kAllowMultiSelect | CFilePicker::kFileMustExist, {}, this);
    picker.SetFolder("IMPORT");
    if (!RunDialog(picker)) return;
    choices_.files = picker.GetFilePaths();
    page = Convert();
  } else {
    page = kDirectionPage;
  }
  ShowPage();
}

int CWizConvert::Convert() {
  const ConversionLinks links{
      .main_dictionary = GetMainDictionary(),
      .cloud = &cloud_,
      .ask_text_options =
          [this](TextImportOptions& options) { return RunDialog(CAscInDlg(options, this)); },
      .pick_formats = MakeFormatPicker(this)};
  FileConversion(choices_, GetUserSet(), links).Convert();
  return kFinishPage;
}

void AddConvertPart(CMainFrame& frame) {
  frame.commands().On(cmd::kConvert, [&frame] { RunDialog(CWizConvert(&frame)); });
}

}  // namespace quorvex
