#include "windows/writers/com_dialog.h"

#include "core/files/paths.h"
#include "core/prompts.h"
#include "core/text/strings.h"
#include "dialog_ids/pickers.h"
#include "settings/user_set.h"
#include "string_ids/pickers.h"
#include "writers/links/serial_settings.h"
#include "writers/writer_options.h"

namespace quorvex {
namespace {

/// Chooses the device for a port. The user can also type a path, for an adapter that isn't plugged
/// in now.
class SerialDeviceDialog : public CDialogExt {
 public:
  SerialDeviceDialog(const std::string& port, QWidget* parent)
      : CDialogExt(dlg::kSerialDevice, parent), device(SerialDevice(port)) {
    using namespace dlg::serial_device;
    SetText(kPort, port);
    Bind(kDevice, device);
    const auto list_devices = [this] {
      SetItems(kDevices, ListSerialDevices());
      SetText(kDevices, GetWideText(kDevice));
    };
    list_devices();
    OnClick(kRefresh, list_devices);
    OnUserChange(kDevices, [this] { SetText(kDevice, GetWideText(kDevices)); });
    OnDoubleClick(kDevices, [this] { accept(); });
    FocusControl(kDevice);
  }

  std::string device;
};

}  // namespace

CComDlg::CComDlg(const ComValues& values, QWidget* parent) : CDialogExt(dlg::kComPort, parent) {
  using namespace dlg::com_port;
  Bind([this, &port = values.port] { SetNumber(kPort, port + 1); },
       [this, &port = values.port] { port = GetNumber(kPort) - 1; });
  BindChoice(kBaud, values.baud, {1200, 2400, 4800, 9600, 19200, 28800, 38400, 56000, 115000});
  BindChoice(kParity, values.parity, {0, 1, 2, 3});
  BindChoice(kDataBits, values.data_bits, {7, 8});
  BindChoice(kStopBits, values.stop_bits, {1, 2});
  OnChange(kPort, [this] { ShowDevice(); });
  OnClick(kDeviceManager, [this] { ChooseDevice(); });
  ShowDevice();
}

std::string CComDlg::PortName() const {
  return "COM" + IntToString(GetNumber(dlg::com_port::kPort));
}

void CComDlg::ShowDevice() {
  const std::string device = SerialDevice(PortName());
  QString text = ToQt(device);
  if (!PathExists(device)) text = ResourceText(str::kDeviceIsMissing).replace("%s", text);
  SetText(dlg::com_port::kDevice, text);
}

void CComDlg::ChooseDevice() {
  SerialDeviceDialog dialog(PortName(), this);
  if (!RunDialog(dialog)) return;
  const Result result = AssignSerialDevice(GetUserSet(), PortName(), TrimBlanks(dialog.device));
  if (!result) Prompts::Get().ShowText(result.reason(), Buttons::kOk);
  ShowDevice();
}

}  // namespace quorvex
