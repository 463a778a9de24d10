#include "windows/settings/user/user_page.h"

#include "command_ids.h"
#include "core/files/file_prompts.h"
#include "core/prompts.h"
#include "core/text/strings.h"
#include "dialog_ids/settings.h"
#include "document/job/user_dictionaries.h"
#include "settings/files/user_commands.h"
#include "string_ids/core.h"
#include "string_ids/settings.h"
#include "windows/frame/command_router.h"
#include "windows/frame/main_frame.h"
#include "windows/frame/services/job_dictionary_editor.h"
#include "windows/frame/services/main_dictionary.h"
#include "windows/kit/file_picker.h"
#include "windows/settings/user/advanced_user_dialog.h"
#include "windows/settings/user/transfer_dialog.h"

namespace quorvex {
namespace {

using namespace dlg::user_page;

std::filesystem::path MainDictionaryPath(CUserSet& user) {
  return user.ResolveFolder("DIXMAIN", user.settings.general.main_dictionary);
}

}  // namespace

CUDataDlg::CUDataDlg(const SheetContext& context)
    : SheetPage(dlg::kUserPage, cmd::kUserSettings, OnEscape::kDropTyped, context) {
  CUserSet& user = context.user;
  Bind([this] { SetText(kUserName, NameToQt(settings().general.user_name)); },
       [this] { StoreName(); });
  Bind([this, &user] { SetText(kUserFile, user.user_file().stem()); }, [] {});

  OnButton(kLoadUser, [this, &user] { Replace([&] { return LoadOtherUser(user); }); });
  OnButton(kCreateUser, [this, &user] {
    Replace([&] {
      CreateOtherUser(user);
      return false;  // the sheet stays open, since a new user has everything to set
    });
  });
  OnButton(kImportParts, [this] { Replace([this] { return ImportParts(); }); });
  for (const int id : {kLoadUser, kCreateUser, kImportParts}) {
    DisableWhileTranslating(context, *this, id);
  }
  OnButton(kSaveUser, [this, &user] {
    SaveUserUnderAskedName(user);
    FocusControl(kUserName);
  });
  OnButton(kExportParts, [this] { ExportParts(); });
  OnButton(kAdvanced, [this] {
    Replace([&] {
      CUADataDlg dialog(context_, this);
      RunDialog(dialog);
      return dialog.has_reverted();
    });
  });
  OnButton(kDictionaries, [this] { EditDictionaries(); });
  OnButton(kWizard, [this] { StartWizard(); });
}

void CUDataDlg::StoreName() {
  std::string& name = settings().general.user_name;
  if (const std::string typed = TrimBlanks(GetName(kUserName)); !typed.empty()) {
    name = typed;
  } else if (!name.empty()) {
    ShowAlert(str::kBlankUserName);
    SetText(kUserName, NameToQt(name));
  }
}

void CUDataDlg::Replace(const std::function<bool()>& replace) {
  const std::filesystem::path dictionary = MainDictionaryPath(context_.user);
  const bool replaced = replace();
  auto* main = FindService<MainDictionary>();
  // A running translation keeps its dictionary.
  if (main && MainDictionaryPath(context_.user) != dictionary && !context_.frame.IsTranslating()) {
    main->CloseMainDictionary();
    main->OpenMainDictionary();
  }
  if (replaced) CloseSheet();
}

void CUDataDlg::EditDictionaries() {
  std::vector<JobDictionaryRef> dictionaries = GetUserDictionaries(context_.user);
  if (FindService<JobDictionaryEditor>()->EditJobDictionaries(dictionaries)) {
    SetUserDictionaries(context_.user, dictionaries);
  }
}

void CUDataDlg::ExportParts() {
  CUsrIODlg transfer(CUsrIODlg::kExport, PartSet::All(), this);
  if (!RunDialog(transfer)) return;
  CFilePicker picker(CFilePicker::kSave, "set", {}, 0, FindString(str::kPortableSettingsFilter),
                     this);
  if (!RunDialog(picker)) return;
  ShowExceptionMessage({}, context_.user.ExportParts(picker.GetFilePath(), transfer.parts));
}

bool CUDataDlg::ImportParts() {
  CFilePicker picker(CFilePicker::kOpen, "set", {}, CFilePicker::kFileMustExist,
                     FindString(str::kSettingsImportFilter), this);
  return RunDialog(picker) && ImportSettings(context_.user, picker.GetFilePath());
}

void CUDataDlg::StartWizard() {
  CloseSheet();
  static_cast<QDialog*>(window())->setResult(kWizardWanted);
}

}  // namespace quorvex
