#include "windows/writers/device_setup.h"

#include "core/files/file_prompts.h"
#include "core/prompts.h"
#include "core/text/strings.h"
#include "settings/user_set.h"
#include "string_ids/writers.h"
#include "windows/writers/com_dialog.h"
#include "writers/links/hooked_keyboard.h"
#include "writers/links/midi_input.h"
#include "writers/modem/tapi_control_center.h"
#include "writers/writer_factory.h"

namespace quorvex {
namespace {

constexpr char kNewModem[] = "COM1:38400,n,8,1";

std::optional<std::string> AskForPortSettings(const std::string& text, QWidget* parent) {
  SerialSettings line = ParseSerialSettings(text);
  const bool is_numbered = line.port.starts_with("COM");
  const int port_before = is_numbered ? StringToInt(line.port.substr(3)) - 1 : 0;
  int port = port_before;
  int parity = static_cast<int>(line.parity);
  if (!RunDialog(CComDlg({port, line.baud, parity, line.data_bits, line.stop_bits}, parent))) {
    return std::nullopt;
  }
  const std::string chosen =
      SerialSettingsText(port, line.baud, parity, line.data_bits, line.stop_bits);
  // The profile may name the device by its path. That is kept, unless the user has chosen another
  // port.
  return port == port_before ? line.port + chosen.substr(chosen.find(':')) : chosen;
}

void KeepModem(int id, const std::string& line) {
  ShowExceptionMessage({}, CTapiControlCenter::Get().SetLine(GetUserSet().profile, id, line));
}

void ChooseKeyboard() {
  const std::vector<std::string> names = ListKeyboards();
  const int row = Prompts::Get().PickFromList(str::kChooseHookedKeyboard, names);
  if (row < 0) return;
  ShowExceptionMessage({}, AssignHookedKeyboard(GetUserSet(), names[row]));
  if (WithoutButtons(names) == std::vector{names[row]}) ShowAlert(str::kOnlyKeyboardIsWriter);
}

/// Chooses the MIDI instrument of the writer. The user can also type a path, for one that isn't
/// plugged in now.
void ChooseMidiDevice(std::string path) {
  const std::vector<std::string> devices = ListMidiDevices();
  if (devices.empty()) {
    if (!AskForText(str::kChooseMidiDevice, path)) return;
  } else {
    const int row = Prompts::Get().PickFromList(str::kChooseMidiDevice, devices);
    if (row < 0) return;
    path = devices[row];
  }
  ShowExceptionMessage({}, AssignMidiDevice(GetUserSet(), TrimBlanks(path)));
}

}  // namespace

bool ShowModemConfigDialog(int device_id, QWidget* parent) {
  const CTapiDevice* const device = CTapiControlCenter::Get().GetDevice(device_id);
  const auto line = device ? AskForPortSettings(device->PortSettings(), parent) : std::nullopt;
  if (line) KeepModem(device_id, *line);
  return line.has_value();
}

std::optional<int> AddModem(QWidget* parent) {
  CTapiControlCenter& center = CTapiControlCenter::Get();
  const std::optional<std::string> line = AskForPortSettings(kNewModem, parent);
  if (!line) return std::nullopt;
  int id = center.FindFreeId();
  for (const auto& [known, name] : center.GetDeviceNames()) {
    const std::string port = ParseSerialSettings(center.GetDevice(known)->PortSettings()).port;
    if (port == ParseSerialSettings(*line).port) id = known;
  }
  if (id < 0) return std::nullopt;
  KeepModem(id, *line);
  return id;
}

bool ChooseWriterDevice() {
  const WriterOptions options = ReadWriterOptions(GetUserSet(), WriterMode::kRealtime);
  const WriterDriver driver = DriverFor(options);
  if (driver == WriterDriver::kTreal) ChooseKeyboard();
  if (driver == WriterDriver::kMichela) ChooseMidiDevice(options.midi_device);
  return driver == WriterDriver::kTreal || driver == WriterDriver::kMichela;
}

}  // namespace quorvex
