#include "document/job/day_on_air.h"

#include <string>

#include "core/text/code_page.h"
#include "core/time/clock.h"
#include "core/time/time_text.h"
#include "document/eng_doc.h"

namespace quorvex {

namespace {

/// Today's date, and the name by which viewers know the job: a copy of it was never on air.
std::u16string DescribeDay(const CEngDoc& document) {
  constexpr std::time_t kEndOfDay = 4 * 60 * 60;
  const std::string date = FormatDateTimeText("%Y-%m-%d ", LocalTime(GetUnixTime() - kEndOfDay));
  return Utf8ToWide(date + document.GetPath().stem().native());
}

}  // namespace

bool WasOnAirToday(const CEngDoc& document) {
  return document.GetInfoString(DocInfoKey::kDayOnAir) == DescribeDay(document);
}

void GoOnOnAir(CEngDoc& document) {
  if (WasOnAirToday(document)) {
    for (CParagraph* at = &document.GetFirstParagraph(); at; at = at->Next()) at->EndAirLines();
    return;
  }
  document.SetInfoString(DocInfoKey::kDayOnAir, {});
  document.SetInfoString(DocInfoKey::kMissedText, {});
  document.ForgetCorrections();
  document.Get<ToldPlaces>().all.clear();
  for (CParagraph* at = &document.GetFirstParagraph(); at; at = at->Next()) {
    at->SetAirMarks(AirMarks({}, at->GetText()));
  }
}

void BeginDayOnAir(CEngDoc& document) {
  document.SetInfoString(DocInfoKey::kDayOnAir, DescribeDay(document));
}

void RecallAirMark(CEngDoc& document) {
  const auto mark = static_cast<AirMark>(document.GetInfoInt(DocInfoKey::kLiveAirMark));
  document.SetAirMark(WasOnAirToday(document) ? mark : AirMark::kUnknown);
}

}  // namespace quorvex
