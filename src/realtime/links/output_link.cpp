#include "realtime/links/output_link.h"

#include "realtime/links/com_port_link.h"
#include "realtime/links/shared_file_link.h"
#include "realtime/links/tcp_text_link.h"
#include "realtime/out_real.h"
#include "settings/values/output_settings.h"

namespace quorvex {

std::unique_ptr<OutputLink> MakeOutputLink(const OutputSettings& settings,
                                           std::string_view job_name) {
  switch (settings.connection_type) {
    case kComPort:
      return std::make_unique<ComPortLink>(settings);
    case kSharedFile:
      return std::make_unique<SharedFileLink>(SharedFilePath(settings.address, job_name));
    case kTcp:
      return std::make_unique<TcpTextLink>(settings);
    default:
      return nullptr;
  }
}

}  // namespace quorvex
