#include "windows/jobs/delivery/transfer_dialog.h"

#include <algorithm>

#include "command_ids.h"
#include "core/files/paths.h"
#include "core/prompts.h"
#include "dialog_ids/delivery.h"
#include "jobs/manager/destinations.h"
#include "settings/user_set.h"
#include "string_ids/jobs.h"
#include "windows/kit/folder_browser.h"
#include "windows/kit/pick_lists.h"

namespace quorvex {
namespace {

using namespace dlg::transfer_files;

constexpr std::pair<int, std::string_view> kFileTypes[] = {
    {kTxt, "TXT"},   {kPdf, "PDF"},        {kHtml, "HTM"},       {kRtf, "RTF"},
    {kNotes, "NOT"}, {kDictionary, "DIX"}, {kTranscript, "QVX"}, {kAudio, "WAV"},
};

std::optional<std::string> AskForAddress() {
  std::string address;
  return AskForText(str::kTaskEmail, address) ? std::optional(address) : std::nullopt;
}

}  // namespace

CTransferDlg::CTransferDlg(DeliveryTask& task, QWidget* parent)
    : CDialogExt(dlg::kTransferFiles, parent),
      task_(task),
      options_(task.transfer.value_or(TransferOptions{{}, {}, task.type})) {
  SetCaptionIcon(cmd::kFileManagement);
  SetText(kKind, GetText(kKind) + (task.type == kDeliverEmail  ? "e-mail."
                                   : task.type == kDeliverCopy ? "copy."
                                                               : "move."));
  for (const auto& [box, type] : kFileTypes) {
    SetChecked(box, std::ranges::count(options_.trans_extensions, type) > 0);
  }
  FillDestinations();
  OnClick(kAdd, [this] { OnAddDestination(); });
  OnClick(kDelete, [this] { OnDeleteDestination(); });
}

void CTransferDlg::FillDestinations() { SetItems(kDestinations, options_.trans_destinations); }

void CTransferDlg::OnAddDestination() {
  const auto destination = task_.type == kDeliverEmail ? AskForAddress() : AskForFolder();
  if (!destination) return;
  options_.trans_destinations.push_back(*destination);
  FillDestinations();
  // Otherwise the Add button keeps the keyboard, and the Enter that has closed the question would
  // open it again.
  FocusControl(kDestinations);
}

std::optional<std::string> CTransferDlg::AskForFolder() {
  std::vector<std::string> names = ListOtherFolders(GetUserSet());
  names.push_back(LoadResString(str::kBrowseDestination));
  CPickDlg pick(names, 0, this);
  if (!RunDialog(pick) || pick.selection < 0) return std::nullopt;
  if (pick.selection + 1 < std::ssize(names)) return names[pick.selection];
  std::filesystem::path folder = GetUserSet().ResolveFolder("JOB");
  return BrowseForFolder(this, folder) ? std::optional(PathText(folder)) : std::nullopt;
}

void CTransferDlg::OnDeleteDestination() {
  const int row = GetNumber(kDestinations);
  if (row < 0) return;
  options_.trans_destinations.erase(options_.trans_destinations.begin() + row);
  FillDestinations();
}

void CTransferDlg::accept() {
  options_.trans_extensions.clear();
  for (const auto& [box, type] : kFileTypes) {
    if (IsChecked(box)) options_.trans_extensions.emplace_back(type);
  }
  task_.transfer = options_;
  CDialogExt::accept();
}

}  // namespace quorvex
