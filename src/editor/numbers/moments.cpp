#include "editor/numbers/moments.h"

#include "core/text/strings.h"
#include "core/time/clock.h"
#include "core/time/time_text.h"
#include "document/eng_doc.h"
#include "document/files/notes_owner.h"

namespace quorvex {
namespace {

std::time_t AtStrokeTime(std::time_t day, const CDocHandle& at) {
  const StrokeTime time = at.GetTime().time;
  if (time == StrokeTime{}) return day;
  std::tm moment = LocalTime(day);
  moment.tm_hour = time.hour;
  moment.tm_min = time.minute;
  moment.tm_sec = time.second;
  moment.tm_isdst = -1;
  return std::mktime(&moment);
}

}  // namespace

std::time_t GetMomentOfText(const CDocHandle& at) {
  const CEngDoc& document = at.GetDocument();
  if (document.IsRealtimeAttached()) return GetUnixTime();
  const std::time_t created = WideTextToInt64(document.GetInfoString(DocInfoKey::kDateTime));
  return AtStrokeTime(created > 0 ? created : GetUnixTime(), at);
}

std::time_t GetMomentOfNotes(const CDocHandle& at) {
  const std::filesystem::path notes = FindNotes(at.GetDocument());
  std::error_code missing;
  const auto written = std::filesystem::last_write_time(notes, missing);
  if (missing) return AtStrokeTime(GetUnixTime(), at);
  return AtStrokeTime(
      std::chrono::system_clock::to_time_t(std::chrono::file_clock::to_sys(written)), at);
}

}  // namespace quorvex
