#pragma once

#include <array>
#include <filesystem>
#include <memory>
#include <string>

#include "core/result.h"
#include "core/steno/steno.h"
#include "settings/shared_value.h"
#include "writers/links/known_peers.h"
#include "writers/links/usb_device.h"

namespace quorvex {

class CUserSet;

enum class WriterMode : int {
  kFolder = 0,    ///< notes that were stored as files in a folder
  kMemory = 1,    ///< notes in the writer's own memory
  kRealtime = 2,  ///< strokes as they are written
  kFormat = 3,    ///< erase or format what the writer stores on
};

/// What a writer is connected to.
enum class WriterDevice : int { kSerial = 0, kUsb = 1, kTcp = 2, kFolder = 3, kSession = 4 };

inline constexpr int kSpeechWriter = 26;
inline constexpr int kNoWriter = 35;
inline constexpr int kStrokeLinkWriter = 13;

/// For the layout of 48 keys: which bit each key of the machine sets. Other values than 0 to 47 set
/// none.
using ExtendedKeyMap = std::array<SharedValue<int>, StenoKeys::kBits>;

/// All that a writer needs to know of the user's settings.
struct WriterOptions {
  int type = kNoWriter;         ///< place in the list of writers (str::kWriterModels)
  std::string name = "Writer";  ///< for the user: "Stentura 8000 on COM1"
  WriterMode mode = WriterMode::kRealtime;
  LayoutId layout = kStandardLayout;
  WriterDevice realtime_device = WriterDevice::kSerial;
  WriterDevice reading_device = WriterDevice::kFolder;
  std::string serial = "COM1:9600,n,8,1";
  std::string listen_address;  ///< empty: this computer alone
  int listen_port = 0;
  KnownPeers known_peers;
  bool ask_where_to_start = true;
  bool is_practice = false;          ///< no job's: strokes of before are never wanted
  std::filesystem::path folder;      ///< stored notes
  std::filesystem::path job_folder;  ///< audio that belongs to stored notes is copied there
  /// Follows what the user changes meanwhile. Null: each key sets the bit of its own number.
  std::shared_ptr<const ExtendedKeyMap> key_map;
  std::string hooked_keyboard;  ///< as the display server names it; empty: one called "Treal"
  std::string midi_device;      ///< path of a raw MIDI device; empty: the first there is
  UsbDeviceOpener open_usb = OpenUsbWriter;
  /// Simulators need less time than machines: pauses and long waits are divided by this.
  int speed = 1;

  /// The device that the mode uses.
  WriterDevice Device() const {
    return mode == WriterMode::kMemory ? reading_device : realtime_device;
  }
  int ExtendedKeyBit(int key) const { return key_map ? (*key_map)[key].Get() : key; }
};

WriterOptions ReadWriterOptions(CUserSet& user, WriterMode mode);

/// Which devices "COM1" to "COM256" are, which of them have modems, whether their bytes are logged,
/// and the map of 48 keys. To be called when the settings have been read or changed.
void ApplyPortSettings(const CUserSet& user);
/// Says that `port` ("COM1") is that device on this computer from now on; an empty one is the
/// built-in port.
Result AssignSerialDevice(CUserSet& user, std::string_view port, std::string_view device);
/// Say which device is the hooked keyboard or the MIDI instrument on this computer from now on.
Result AssignHookedKeyboard(CUserSet& user, std::string_view name);
Result AssignMidiDevice(CUserSet& user, std::string_view path);

}  // namespace quorvex
