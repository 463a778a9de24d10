#include "windows/layout/ascii_dialog.h"

#include <QFileDialog>
#include <QLineEdit>
#include <QRegularExpressionValidator>
#include <algorithm>

#include "command_ids.h"
#include "core/files/paths.h"
#include "core/prompts.h"
#include "core/text/chars.h"
#include "dialog_ids/layout.h"
#include "string_ids/layout.h"
#include "windows/kit/file_picker.h"
#include "windows/kit/qt_text.h"

namespace quorvex {

namespace fs = std::filesystem;

namespace {

using namespace dlg::create_ascii;

/// The controls for those options that are numbers.
constexpr std::pair<int, std::int32_t AsciiOptions::*> kOptions[] = {
    {kAllowHeaders, &AsciiOptions::allow_headers},
    {kAllowFooters, &AsciiOptions::allow_footers},
    {kNoBlankLines, &AsciiOptions::no_blank_lines},
    {kUseFormfeeds, &AsciiOptions::use_formfeeds},
    {kAllowTimecodes, &AsciiOptions::allow_timecodes},
    {kPageNumberTopLeft, &AsciiOptions::page_number_top_left},
    {kForceAllCaps, &AsciiOptions::force_all_caps},
    {kHtmlIndex, &AsciiOptions::html_index},
    {kForceLeftMargin, &AsciiOptions::force_left_margin},
    {kForcePageNumbers, &AsciiOptions::force_page_numbers},
    {kForceLineNumbers, &AsciiOptions::force_line_numbers},
};

}  // namespace

CAsciiDlg::CAsciiDlg(CUserSet& user, fs::path output_path, QWidget* parent)
    : CDialogExt(dlg::kCreateAscii, parent), user_(user), output_path_(std::move(output_path)) {
  Bind(kPages, pages_);
  Bind(kVolumes, volumes_);
  Bind(kExcerpt, excerpt_);
  Bind(kMail, mail_);
  Bind(kCopies, user_.settings.document.ascii_copies);
  ConnectControls();
  // The field contains "all", which is selected, so that typing replaces it.
  FocusControl(kPages);
}

CAsciiDlg::CAsciiDlg(CUserSet& user, AsciiOptions& task, QWidget* parent)
    : CDialogExt(dlg::kCreateAscii, parent), user_(user), task_(&task) {
  const auto& styles = user_.settings.document.ascii_styles;
  for (std::size_t i = 0; i < styles.size(); ++i) {
    if (styles[i].name == task.name) style_ = static_cast<int>(i);
  }
  for (const int control :
       {kPages, kVolumes, kExcerpt, kCopies, kBrowse, kMail, kUser, kAdd, kDelete, kOutput}) {
    EnableControl(control, false);
  }
  ConnectControls();
}

void CAsciiDlg::ConnectControls() {
  SetCaptionIcon(cmd::kCreateAscii);
  // In the settings, "/" separates the values of a style, so the format must not contain one.
  auto& format = Control<QLineEdit>(kPageNumberFormat);
  format.setValidator(
      new QRegularExpressionValidator(QRegularExpression(QStringLiteral("[^/]*")), &format));
  FillStyleList();
  ShowValues();
  ShowOptions();
  OnChange(kStyles, [this] {
    if (GetNumber(kStyles) >= 0) SelectStyle(GetNumber(kStyles));
  });
  OnClick(kAdd, [this] { AddStyle(); });
  OnClick(kDelete, [this] { DeleteStyle(); });
  OnClick(kOutput, [this] { ChooseOutput(); });
  OnClick(kBrowse, [this] { ChooseCopiesFolder(); });
  OnClick(kUser, [this] {
    if (open_user_settings) open_user_settings();
  });
}

AsciiFileJob CAsciiDlg::GetJob() const {
  AsciiFileJob job;
  job.text.style = user_.settings.document.ascii_styles[static_cast<std::size_t>(style_)];
  job.text.pages = pages_;
  job.text.volumes = volumes_;
  job.text.excerpt_only = excerpt_;
  job.text.time_marks = style_ == kStyleWithTimeMarks;
  job.path = output_path_;
  job.copies = user_.settings.document.ascii_copies;
  job.report = true;
  job.remember_folder = true;
  return job;
}

void CAsciiDlg::accept() {
  StoreOptions();
  CDialogExt::accept();
}

// Options -----------------------------------------------------------------------------------------

AsciiOptions& CAsciiDlg::Options() {
  return task_ ? *task_ : user_.settings.document.ascii_styles[static_cast<std::size_t>(style_)];
}

void CAsciiDlg::ShowOptions() {
  const AsciiOptions& options = Options();
  for (const auto& [control, value] : kOptions) SetNumber(control, options.*value);
  SetText(kPageNumberFormat, options.page_number_format);
  SetText(kOutputName, GetFileNamePart(PathText(output_path_)));
}

void CAsciiDlg::StoreOptions() {
  AsciiOptions& options = Options();
  for (const auto& [control, value] : kOptions) options.*value = GetNumber(control);
  options.page_number_format = GetText(kPageNumberFormat);
  options.name = user_.settings.document.ascii_styles[static_cast<std::size_t>(style_)].name;
}

// Styles ------------------------------------------------------------------------------------------

void CAsciiDlg::FillStyleList() {
  auto& styles = user_.settings.document.ascii_styles;
  if (styles.empty()) styles.emplace_back();
  std::vector<std::string> names;
  for (const AsciiOptions& style : styles) names.push_back(style.name);
  const int style = style_;
  SetItems(kStyles, names);
  style_ = style;
  SetNumber(kStyles, style);
}

void CAsciiDlg::SelectStyle(int style) {
  if (style == style_) return;
  StoreOptions();
  style_ = style;
  if (task_) *task_ = user_.settings.document.ascii_styles[static_cast<std::size_t>(style)];
  ShowOptions();
}

void CAsciiDlg::AddStyle() {
  std::string name;
  do {
    if (!AskForText(str::kNewAsciiStyleName, name)) return;
    if (name.find('/') == name.npos) break;
    Prompts::Get().ShowText("The name of a style can't hold a \"/\".", Buttons::kOk);
  } while (true);
  StoreOptions();
  // The new style begins as a copy of the one that the dialog shows.
  auto& styles = user_.settings.document.ascii_styles;
  styles.push_back(styles[static_cast<std::size_t>(style_)]);
  styles.back().name = name;
  style_ = static_cast<int>(styles.size()) - 1;
  FillStyleList();
}

void CAsciiDlg::DeleteStyle() {
  auto& styles = user_.settings.document.ascii_styles;
  if (styles.size() < 2 || ShowAlert(str::kDeleteAsciiStyle, Buttons::kYesNoSafe) != Answer::kYes)
    return;
  styles.erase(styles.begin() + style_);
  style_ = 0;
  FillStyleList();
  ShowOptions();
}

// Files -------------------------------------------------------------------------------------------

void CAsciiDlg::ChooseOutput() {
  CFilePicker picker(CFilePicker::kSave, "txt", PathText(output_path_.filename()), 0, {}, this);
  picker.SetFolder(PathText(output_path_.parent_path()));
  if (!RunDialog(picker)) return;
  output_path_ = picker.GetFilePath();
  // Text is never written over a transcript, a dictionary or steno notes.
  const std::string extension = ToUpperCase(GetFileExtension(PathText(output_path_)));
  if (extension == "QVX" || extension == "DIX" || extension == "NOT") {
    output_path_.replace_extension("txt");
  }
  SetText(kOutputName, GetFileNamePart(PathText(output_path_)));
}

void CAsciiDlg::ChooseCopiesFolder() {
  const QString folder =
      QFileDialog::getExistingDirectory(this, QString(), PathToQt(user_.ResolveFolder("ASCIIOUT")));
  if (!folder.isEmpty()) user_.SetNamedFolder("ASCIIOUT", PathFromQt(folder));
}

}  // namespace quorvex
