#include "realtime/links/com_port_link.h"

#include <cerrno>

#include "core/text/strings.h"
#include "settings/values/output_settings.h"
#include "writers/links/serial_settings.h"

namespace quorvex {

namespace {

/// How many bytes may wait for the line. More of them wait in the output's own queue.
constexpr std::size_t kEnough = 2048;

}  // namespace

ComPortLink::ComPortLink(const OutputSettings& settings)
    : name_("COM" + IntToString(settings.port + 1)),
      port_settings_(SerialSettingsText(settings.port, settings.baud_rate, settings.parity,
                                        settings.data_bits, settings.stop_bits)) {}

void ComPortLink::Pump(Time now) {
  if (connected_) {
    const std::size_t waiting = port_.GetOutputQueueCount();
    port_.BytesAvailable();  // notices a port that has been pulled out
    if (port_.IsAlive()) {
      waiting_ = waiting;
      return;
    }
    undelivered_ += std::exchange(waiting_, 0);
    connected_ = false;
    port_.Close();
  }
  if (!retry_.IsDue(now)) return;
  connected_ = port_.Open(port_settings_);
  if (!connected_) {
    retry_.Failed(now);
    return;
  }
  retry_.Succeeded();
  port_.SetFlowControl(0);
  waiting_ = 0;
}

std::string ComPortLink::DescribeFailure() const {
  if (connected_) return {};
  switch (port_.last_error()) {
    case EBUSY:
    case EWOULDBLOCK:
      return "Another program or output uses the port";
    case EACCES:
    case EPERM:
      return "No permission for the port";
    default:
      return "The port is not there";
  }
}

bool ComPortLink::TakesBytes() const { return connected_ && waiting_ <= kEnough; }

bool ComPortLink::Send(std::string_view bytes) {
  if (!TakesBytes() || !port_.Write(bytes)) return false;
  waiting_ += bytes.size();
  return true;
}

}  // namespace quorvex
