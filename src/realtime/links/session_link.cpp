#include "realtime/links/session_link.h"

#include "core/files/paths.h"
#include "core/prompts.h"
#include "core/text/strings.h"
#include "core/time/clock.h"
#include "core/time/time_text.h"
#include "document/eng_doc.h"
#include "document/job/day_on_air.h"
#include "realtime/output_types.h"
#include "string_ids/core.h"

namespace quorvex {

std::unique_ptr<OutputLink> MakeSessionLink(const OutputSettings& settings,
                                            const CDocHandle* position, const OutputHost& host) {
  if (!host.open_session || !host.is_service_connected || !host.is_service_connected()) {
    ShowAlert(str::kNoServerConnection);
    return nullptr;
  }
  const OutputTypeInfo& type = GetOutputType(settings.output_type);
  OutputSession session = {std::string(type.session), type.session_flags};
  if (position) session.name += GetFileBaseName(PathText(GetPathOnAir(position->GetDocument())));
  const auto now = GetUnixTime();
  session.name += '-' + FormatDateTimeText("%m%d", LocalTime(now));
  return host.open_session(session);
}

}  // namespace quorvex
