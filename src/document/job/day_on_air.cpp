#include "document/job/day_on_air.h"

#include <algorithm>
#include <set>
#include <string>
#include <utility>

#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "core/time/clock.h"
#include "core/time/time_text.h"
#include "document/eng_doc.h"

namespace quorvex {

namespace {

std::u16string DescribeDay() { return Utf8ToWide(DescribeDayOnAir()) + u' '; }

/// Today's date, and the name by which viewers know the job.
std::u16string DescribeJobOfToday(const CEngDoc& document) {
  return DescribeDay() + Utf8ToWide(document.GetPath().stem().native());
}

}  // namespace

std::string DescribeDayOnAir() {
  constexpr std::time_t kEndOfDay = 4 * 60 * 60;
  return FormatDateTimeText("%Y-%m-%d", LocalTime(GetUnixTime() - kEndOfDay));
}

bool WasOnAirToday(const CEngDoc& document) {
  return document.GetInfoString(DocInfoKey::kDayOnAir).starts_with(DescribeDay());
}

void GoOnOnAir(CEngDoc& document) {
  document.SetEndsOffAir(false);
  const std::set<int> under_way = std::exchange(document.Get<CorrectionsUnderWay>().paragraphs, {});
  if (document.GetInfoString(DocInfoKey::kDayOnAir) == DescribeJobOfToday(document)) {
    for (CParagraph* at = &document.GetFirstParagraph(); at; at = at->Next()) at->EndAirLines();
    for (const int id : under_way) {
      if (const CParagraph* const paragraph = document.GetParagraphById(id)) {
        document.AddCorrection(*paragraph);
      }
    }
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
  document.SetInfoString(DocInfoKey::kDayOnAir, DescribeJobOfToday(document));
}

void KeepLastAirMark(CEngDoc& document, AirMark mark) {
  document.SetInfoString(DocInfoKey::kLiveAirMark,
                         IntToWideText(mark.value) + u' ' + IntToWideText(mark.switchings));
}

AirMark GetLastAirMark(const CEngDoc& document) {
  const std::u16string kept = document.GetInfoString(DocInfoKey::kLiveAirMark);
  const AirMark mark{static_cast<std::uint8_t>(WStringToInt(kept))};
  const int switchings = WStringToInt(kept.substr(std::min(kept.find(u' '), kept.size())));
  return mark.After(static_cast<std::uint16_t>(switchings));
}

bool HasEndedOffAir(const CEngDoc& document) {
  const bool has_ended = document.GetInfoString(DocInfoKey::kLiveSince).empty();
  return has_ended && GetLastAirMark(document) == AirMark::kOffAir;
}

void RecallAirMark(CEngDoc& document) {
  AirMark mark = GetLastAirMark(document);
  // If the morning has ended off the record, what is typed there belongs to that, and all else
  // doesn't.
  document.SetEndsOffAir(HasEndedOffAir(document));
  // What is typed now was written after all that the last session has counted.
  while (mark.switchings > 0 && document.CountSwitching() <= mark.switchings) {
  }
  if (document.EndsOffAir()) mark = AirMark::kOnAir;
  document.SetAirMark(WasOnAirToday(document) ? mark : AirMark::kUnknown);
}

}  // namespace quorvex
