#include "windows/realtime/phone_dialog.h"

#include <QApplication>
#include <QComboBox>
#include <QKeyEvent>
#include <QListWidget>
#include <QPlainTextEdit>
#include <QPointer>
#include <algorithm>

#include "command_ids.h"
#include "core/files/file_prompts.h"
#include "core/files/paths.h"
#include "core/prompts.h"
#include "core/text/strings.h"
#include "dialog_ids/machines.h"
#include "realtime/outputs.h"
#include "settings/user_set.h"
#include "string_ids/writers.h"
#include "windows/frame/open_url.h"
#include "windows/kit/file_picker.h"
#include "windows/kit/style.h"
#include "windows/writers/device_setup.h"
#include "writers/modem/tapi_control_center.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;
using namespace std::chrono_literals;
using namespace dlg::access_numbers;

/// After a call has broken off, its number may be busy for a while, or the modem unplugged.
constexpr auto kRedialPause = 5s;

std::optional<fs::path> PickPhoneBook(CFilePicker::Mode mode, QWidget* parent) {
  CFilePicker picker(mode, "phb", GetFileNamePart(GetUserSet().settings.translation.phone_list),
                     mode == CFilePicker::kOpen ? CFilePicker::kFileMustExist : 0u,
                     "Phone book (*.phb)|*.phb||", parent);
  picker.SetFolder("PHONE");
  if (!RunDialog(picker)) return std::nullopt;
  return picker.GetFilePath();
}

void RememberPhoneBook(const fs::path& path) {
  GetUserSet().SetNamedFolder("PHONE", path, GetUserSet().settings.translation.phone_list);
}

}  // namespace

CPhoneDlg::CPhoneDlg(int device_id, RealtimeOutputs& outputs, QWidget* parent)
    : CDialogExt(dlg::kAccessNumbers, parent), outputs_(outputs) {
  SetCaptionIcon(cmd::kPhoneNumbers);
  if (const fs::path path = FindPhoneBook(GetUserSet()); ReadPhoneBook(path, book_))
    ShowTitle(path);
  ShowBook(0);
  ListModems(device_id);
  CTapiControlCenter::Get().SetNotifyWindow([this](int status, int detail) {
    QTimer::singleShot(0, this, [this, status, detail] { OnStatus(status, detail); });
  });

  OnClick(kDial, [this] { OnDial(); });
  OnDoubleClick(kEntries, [this] { OnDial(); });
  OnUserChange(kEntries, [this] { redials_ = false; });
  OnClick(kHangUp, [this] { OnHangUp(); });
  OnClick(kAdd, [this] { OnAdd(); });
  OnClick(kChange, [this] { OnChange(); });
  OnClick(kDelete, [this] { OnDelete(); });
  OnClick(kLoad, [this] { OnLoad(); });
  OnClick(kSave, [this] { OnSave(); });
  OnClick(kClear, [this] { OnClear(); });
  Control(kEntries).installEventFilter(this);
  QObject::connect(&next_try_, &QTimer::timeout, this, [this] {
    const CTapiDevice* const device = SelectedDevice();
    if (redials_ && device && device->state() == CTapiDevice::State::kIdle) OnDial();
  });
  MakeDefault(Control<QPushButton>(kDial));
  FocusControl(kEntries);
}

CPhoneDlg::~CPhoneDlg() { CTapiControlCenter::Get().SetNotifyWindow(nullptr); }

void CPhoneDlg::reject() {
  const bool is_wanted =
      is_changed_ && ShowAlert(str::kSavePhoneBook, Buttons::kYesNo) == Answer::kYes;
  if (!is_wanted || OnSave()) CDialogExt::reject();
}

// --- The book

void CPhoneDlg::ShowBook(int selected) {
  SetItems(kEntries, book_);
  SetNumber(kEntries, std::min(selected, static_cast<int>(book_.size()) - 1));
  redials_ = false;
}

void CPhoneDlg::ShowTitle(const fs::path& path) {
  setWindowTitle(ResourceText(str::kPhoneList) + NameToQt(PathText(path.stem())));
}

void CPhoneDlg::OnLoad() {
  if (const auto path = PickPhoneBook(CFilePicker::kOpen, this)) LoadPhoneBook(*path);
}

void CPhoneDlg::LoadPhoneBook(const fs::path& path) {
  const Result read = ReadPhoneBook(path, book_);
  if (!read) return ShowExceptionMessage({}, read);
  RememberPhoneBook(path);
  ShowTitle(path);
  ShowBook(0);
  is_changed_ = false;
}

bool CPhoneDlg::OnSave() {
  const std::optional<fs::path> path = PickPhoneBook(CFilePicker::kSave, this);
  if (!path) return false;
  const Result written = WritePhoneBook(*path, book_);
  ShowExceptionMessage({}, written);
  if (!written) return false;
  RememberPhoneBook(*path);
  ShowTitle(*path);
  is_changed_ = false;
  return true;
}

void CPhoneDlg::OnAdd() {
  std::string entry;
  if (!AskForText(str::kNameAndPhoneNumber, entry) || entry.empty()) return;
  book_.push_back(entry);
  is_changed_ = true;
  ShowBook(static_cast<int>(book_.size()) - 1);
}

void CPhoneDlg::OnChange() {
  const int row = GetNumber(kEntries);
  if (row < 0 || !AskForText(str::kNameAndPhoneNumber, book_[row])) return;
  is_changed_ = true;
  ShowBook(row);
}

void CPhoneDlg::OnDelete() {
  const int row = GetNumber(kEntries);
  if (row < 0) return;
  book_.erase(book_.begin() + row);
  is_changed_ = true;
  ShowBook(row);
}

void CPhoneDlg::OnClear() {
  book_.clear();
  ShowBook(-1);
}

bool CPhoneDlg::eventFilter(QObject* watched, QEvent* event) {
  if (event->type() == QEvent::KeyPress && OnListKey(*static_cast<QKeyEvent*>(event))) return true;
  return CDialogExt::eventFilter(watched, event);
}

bool CPhoneDlg::OnListKey(const QKeyEvent& key) {
  const int row = GetNumber(kEntries);
  const int last = static_cast<int>(book_.size()) - 1;
  if (!key.modifiers().testFlag(Qt::ControlModifier) || row < 0 || last < 1) return false;
  if (key.key() == Qt::Key_A) {
    const std::string selected = book_[row];
    std::ranges::sort(book_);
    ShowBook(static_cast<int>(std::ranges::find(book_, selected) - book_.begin()));
    return true;
  }
  const std::map<int, int> targets = {{Qt::Key_Up, std::max(row - 1, 0)},
                                      {Qt::Key_Down, std::min(row + 1, last)},
                                      {Qt::Key_Home, 0},
                                      {Qt::Key_End, last}};
  const auto target = targets.find(key.key());
  if (target == targets.end()) return false;
  std::swap(book_[row], book_[target->second]);
  is_changed_ |= target->second != row;
  ShowBook(target->second);
  return true;
}

// --- Calls

void CPhoneDlg::ListModems(int device_id) {
  std::vector<std::string> names;
  int selected = 0;
  for (const auto& [id, name] : CTapiControlCenter::Get().GetDeviceNames()) {
    if (id == device_id) selected = static_cast<int>(names.size());
    device_ids_.push_back(id);
    names.push_back(name);
  }
  // The list is made wide enough for the names now. If the dialog grew only while it appears, it
  // could end up in the corner of the screen.
  Control<QComboBox>(kModem).setSizeAdjustPolicy(QComboBox::AdjustToContents);
  SetItems(kModem, names);
  SetNumber(kModem, names.empty() ? -1 : selected);
  if (names.empty()) AddStatusLine(LoadResString(str::kNoModem));
}

CTapiDevice* CPhoneDlg::SelectedDevice() const {
  const int row = GetNumber(kModem);
  return row < 0 ? nullptr : CTapiControlCenter::Get().GetDevice(device_ids_[row]);
}

bool CPhoneDlg::UsesModem(int device_id) const {
  const CTapiDevice* const device = SelectedDevice();
  return device && device->id() == device_id;
}

void CPhoneDlg::Redial() {
  const CTapiDevice* const device = SelectedDevice();
  if (!device) return;
  const auto entry = std::ranges::find(book_, device->callee());
  SetNumber(kEntries, entry == book_.end() ? -1 : static_cast<int>(entry - book_.begin()));
  redials_ = true;
  next_try_.start(kRedialPause);
  OnDial();
}

void CPhoneDlg::OnDial() {
  const int row = GetNumber(kEntries);
  if (!redials_ && row < 0) return;
  const std::string number = redials_ ? std::string() : NumberOfEntry(book_[row]);
  if (IsWebAddress(number)) {
    OpenUrl(ToQt(number), [dialog = QPointer(this)] {
      if (dialog) dialog->AddStatusLine(LoadResString(str::kAddressNotOpened));
    });
    return;
  }
  CTapiDevice* const device = SelectedDevice();
  if (!device) return;
  if (device->GetDeviceConfigText().empty() && !ShowModemConfigDialog(device->id(), this)) return;
  if (redials_) device->HangUp();
  if (device->state() == CTapiDevice::State::kDialing ||
      device->state() == CTapiDevice::State::kConnected) {
    return AddStatusLine(LoadResString(str::kHangUpFirst));
  }
  SetText(kStatus, "");
  if (!redials_) device->SetNumber(number, book_[row]);
  if (device->number().empty()) return AddStatusLine(LoadResString(str::kNoNumberToDial));
  device->Dial();
}

/// Before hanging up, the encoders are set to the mode that they should have without us.
void CPhoneDlg::OnHangUp() {
  next_try_.stop();
  CTapiDevice* const device = SelectedDevice();
  if (!device) return;
  if (const COutReal* const first = outputs_.first(); first && device->CarriesData()) {
    outputs_.BroadcastToOutputs(CaptionModeText(first->settings().hangup_mode),
                                OutputEvent::kCaptionMode);
  }
  device->HangUp(true);
}

void CPhoneDlg::OnStatus(int status, int detail) {
  AddStatusLine("Status: " + LoadResString(status) + ", " + FormatTwoDigits(detail != 0));
  const CTapiDevice* const device = SelectedDevice();
  if (detail != 0 && device && !device->failure().empty()) {
    AddStatusLine(device->name() + ": " + device->failure());
  }
  // The dialog doesn't close while one of its own questions is open.
  const QWidget* const modal = QApplication::activeModalWidget();
  if (status == str::kModemLineConnected && (modal == this || modal == nullptr)) reject();
}

void CPhoneDlg::AddStatusLine(const std::string& line) {
  Control<QPlainTextEdit>(kStatus).appendPlainText(ToQt(line));
}

}  // namespace quorvex
