#include "writers/writer_options.h"

#include "core/resources.h"
#include "core/text/strings.h"
#include "settings/user_set.h"
#include "string_ids/writers.h"
#include "writers/links/port_log.h"
#include "writers/links/serial_settings.h"
#include "writers/modem/tapi_control_center.h"
#include "writers/writer_factory.h"

namespace quorvex {
namespace {

constexpr char kPeers[] = "LinkPeers";
constexpr char kPorts[] = "Ports";
constexpr char kHookedKeyboard[] = "HookedKeyboard";
constexpr char kMidiDevice[] = "MIDI";
constexpr int kSerialPorts = 256;

std::string NameModel(int type) {
  const std::vector<std::string> models = SplitString(LoadResString(str::kWriterModels), ',');
  const auto model = static_cast<std::size_t>(type);
  return model < models.size() ? models[model] : "Writer " + IntToString(type);
}

std::string NameDevice(const WriterOptions& options) {
  if (options.mode == WriterMode::kFolder) return {};
  const WriterDriver driver = DriverFor(options);
  if (driver == WriterDriver::kTreal || driver == WriterDriver::kMichela) return {};
  switch (options.Device()) {
    case WriterDevice::kSerial:
      return " on " + ParseSerialSettings(options.serial).port;
    case WriterDevice::kUsb:
      return " on USB";
    case WriterDevice::kTcp:
      return options.listen_port < 0 ? "" : " on port " + IntToString(options.listen_port);
    default:
      return {};
  }
}

/// Brings the map of 48 keys up to date with the user's settings. All writers read the same map,
/// whose life doesn't end with the user's.
std::shared_ptr<const ExtendedKeyMap> UpdateKeyMap(const CUserSet& user) {
  static const auto map = std::make_shared<ExtendedKeyMap>();
  *map = user.settings.translation.steno_bit;
  return map;
}

}  // namespace

WriterOptions ReadWriterOptions(CUserSet& user, WriterMode mode) {
  const TranslationSettings& settings = user.settings.translation;
  WriterOptions options;
  options.type = settings.current_writer;
  options.mode = mode;
  options.layout = settings.writer_language;
  options.realtime_device = static_cast<WriterDevice>(settings.writer_realtime_device);
  options.reading_device = static_cast<WriterDevice>(settings.writer_reading_device);
  options.serial =
      SerialSettingsText(settings.writer_port, settings.writer_baud, settings.writer_parity,
                         settings.writer_databits, settings.writer_stopbits);
  options.listen_address = settings.writer_input_address;
  // Without a number, any free port would do, and nobody would find it.
  options.listen_port =
      settings.writer_input_port.empty() ? -1 : StringToInt(settings.writer_input_port);
  options.known_peers = {.contains =
                             [&user](const std::string& address) {
                               return user.profile.ReadInt(kPeers, address) != 0;
                             },
                         .add =
                             [&user](const std::string& address) {
                               // A peer that can't be remembered is asked about again the next
                               // time.
                               (void)user.profile.WriteInt(kPeers, address, 1);
                             }};
  options.ask_where_to_start = settings.start_stroke;
  options.folder = user.ResolveFolder("WRITER");
  options.job_folder = user.ResolveFolder("JOB");
  options.key_map = UpdateKeyMap(user);
  options.hooked_keyboard = user.profile.ReadText(kPorts, kHookedKeyboard);
  options.midi_device = user.profile.ReadText(kPorts, kMidiDevice);
  options.name = NameModel(options.type) + NameDevice(options);
  return options;
}

void ApplyPortSettings(const CUserSet& user) {
  UpdateKeyMap(user);
  SetPortLog(user.settings.general.port_log);
  for (int port = 1; port <= kSerialPorts; ++port) {
    const std::string name = "COM" + std::to_string(port);
    SetSerialDevice(name, user.profile.ReadText(kPorts, name));
  }
  CTapiControlCenter::Get().EnumerateDevices(user.profile);
}

Result AssignSerialDevice(CUserSet& user, std::string_view port, std::string_view device) {
  Result result = user.profile.WriteText(kPorts, port, device);
  ApplyPortSettings(user);
  return result;
}

Result AssignHookedKeyboard(CUserSet& user, std::string_view name) {
  return user.profile.WriteText(kPorts, kHookedKeyboard, name);
}

Result AssignMidiDevice(CUserSet& user, std::string_view path) {
  return user.profile.WriteText(kPorts, kMidiDevice, path);
}

}  // namespace quorvex
