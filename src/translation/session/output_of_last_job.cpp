#include "translation/session/output_of_last_job.h"

#include "document/eng_doc.h"
#include "document/job/day_on_air.h"
#include "document/job/live_job.h"
#include "realtime/outputs.h"
#include "translation/blocks/quiet_reading.h"
#include "translation/session/closing_block.h"
#include "translation/session/live_mark.h"

namespace quorvex {

bool FollowOutputOfLastJob(CEngDoc& document, const RealtimeOutputs& outputs, bool one_button) {
  const std::filesystem::path path = FindLiveJob();
  const auto last = path == document.GetPath() ? nullptr : ReadQuietly(path);
  if (!last || !WasOnAirToday(*last)) return false;
  const bool is_still_off = GoesOnOffAir(*last);
  if (is_still_off && one_button && !HasText(document) && outputs.HaveCaptions()) {
    KeepLastAirMark(document, AirMark::kOffAir);
  }
  return is_still_off || HasEndedOffAir(*last);
}

bool MayRestFromCaptions(const RealtimeOutputs& outputs) {
  const auto last = outputs.HaveCaptions() ? ReadQuietly(FindLiveJob()) : nullptr;
  return last && WasOnAirToday(*last) && GoesOnOffAir(*last);
}

}  // namespace quorvex
