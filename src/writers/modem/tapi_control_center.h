#pragma once

#include <map>
#include <memory>
#include <string>

#include "core/result.h"
#include "writers/modem/tapi_device.h"

namespace quorvex {

class Profile;

/// This computer's modems, which its profile names:
///
///   [Modems]
///   Modem1=COM3:38400,n,8,1
///
/// Everything is called on the engine's thread.
class CTapiControlCenter {
 public:
  static constexpr int kMostModems = 16;

  static CTapiControlCenter& Get();

  /// Takes up the modems that the profile names now. Calls of those that stay go on.
  void EnumerateDevices(const Profile& profile);
  /// Names a modem's port and settings in the profile; an empty `line` takes the modem out.
  Result SetLine(Profile& profile, int id, const std::string& line);
  /// An id for another modem; -1 when there is no room for one.
  int FindFreeId() const;

  /// Null when there is none of this id.
  CTapiDevice* GetDevice(int id);
  std::map<int, std::string> GetDeviceNames() const;

  /// Gets the notices of all modems, in the midst of their work: it may only note them.
  void SetNotifyWindow(CTapiDevice::Notify window) { window_ = std::move(window); }

  /// To be called every 10 ms or so.
  void Pump();
  /// Hangs up all calls and waits for that, which takes some seconds at most.
  void Shutdown();

 private:
  void PostNotify(int status, int detail) const;

  std::map<int, std::unique_ptr<CTapiDevice>> devices_;
  CTapiDevice::Notify window_;
};

}  // namespace quorvex
