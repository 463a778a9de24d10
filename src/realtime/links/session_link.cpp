#include "realtime/links/session_link.h"

#include "core/files/paths.h"
#include "core/prompts.h"
#include "core/text/strings.h"
#include "core/time/clock.h"
#include "core/time/time_text.h"
#include "document/eng_doc.h"
#include "realtime/out_real.h"
#include "string_ids/core.h"

namespace quorvex {

namespace {

OutputSession SessionFor(int output_type) {
  switch (output_type) {
    case kOutLaw:
      return {"TR-", 0x10};
    case kOutCaseView:
    case kOutAnsi:
      return {"", 0x10};
    case kOutRS:
      return {"KR-", 0x40};
    default:
      return {"", 0};
  }
}

}  // namespace

std::unique_ptr<OutputLink> MakeSessionLink(const OutputSettings& settings,
                                            const CDocHandle* position, const OutputHost& host) {
  if (!host.open_session || !host.is_service_connected || !host.is_service_connected()) {
    ShowAlert(str::kNoServerConnection);
    return nullptr;
  }
  OutputSession session = SessionFor(settings.output_type);
  if (position) session.name += GetFileBaseName(PathText(position->GetDocument().GetPath()));
  const auto now = GetUnixTime();
  session.name += '-' + FormatDateTimeText("%m%d", LocalTime(now));
  return host.open_session(session);
}

}  // namespace quorvex
