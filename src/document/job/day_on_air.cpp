#include "document/job/day_on_air.h"

#include <algorithm>
#include <limits>
#include <set>
#include <string>
#include <utility>

#include "core/files/paths.h"
#include "core/text/base64.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "core/time/clock.h"
#include "core/time/time_text.h"
#include "document/eng_doc.h"
#include "document/model/redaction.h"
#include "document/model/stroke_identity.h"
#include "writers/notes/stroke_file.h"

namespace quorvex {

namespace {

/// Stands between the job's name and the last paragraph of earlier days.
constexpr char16_t kEarlier = u'/';
/// Stands for that while all text is of before.
constexpr int kAll = std::numeric_limits<int>::max();
/// Stands behind its number when the transcript has gone back to an earlier version today.
constexpr char16_t kHasGoneBack = u'<';

/// Ends each change of the air mark.
constexpr char16_t kNextChange = u';';
/// Ends the changes of a day.
constexpr char16_t kNextDay = u'|';

std::u16string DescribeDay() { return Utf8ToWide(DescribeDayOnAir()) + u' '; }

/// Today's date, and the name by which viewers know the job.
std::u16string DescribeJobOfToday(const CEngDoc& document) {
  return DescribeDay() + Utf8ToWide(GetPathOnAir(document).stem().native());
}

/// The same as the transcript has kept it.
std::u16string ReadJob(const CEngDoc& document) {
  const std::u16string job = document.GetInfoString(DocInfoKey::kDayOnAir);
  return job.substr(0, job.find(kEarlier));
}

/// The number of the last paragraph of earlier days.
int ReadEarlier(const CEngDoc& document) {
  const std::u16string job = document.GetInfoString(DocInfoKey::kDayOnAir);
  return WStringToInt(job.substr(std::min(job.find(kEarlier), job.size() - 1) + 1));
}

std::u16string Describe(AirMark mark) {
  return IntToWideText(mark.value) + u' ' + IntToWideText(mark.switchings);
}

AirMark ReadAirMark(const std::u16string& text) {
  const AirMark mark{static_cast<std::uint8_t>(WStringToInt(text))};
  const int switchings = WStringToInt(text.substr(std::min(text.find(u' '), text.size())));
  return mark.After(static_cast<std::uint16_t>(switchings));
}

std::map<std::string, AirMark> ReadChanges(const std::u16string& text) {
  std::map<std::string, AirMark> changes;
  for (const std::u16string& change : SplitString(text, kNextChange)) {
    const std::size_t end = change.find(u' ');
    if (end == change.npos) continue;
    const std::size_t start = change.find_last_of(kNextDay, end) + 1;
    const std::string stroke = DecodeBase64(WStringToStdString(change.substr(start, end - start)));
    if (stroke.size() != kStrokeIdentitySize) continue;  // the file is damaged
    changes[stroke] = ReadAirMark(change.substr(end + 1));
  }
  return changes;
}

std::u16string DescribeChange(const std::string& stroke, AirMark mark) {
  return StdStringToWString(EncodeBase64(stroke)) + u' ' + Describe(mark) + kNextChange;
}

bool HoldsTextOnAir(const CEngDoc& document) {
  const CParagraph* at = &document.GetFirstParagraph();
  while (at && !(at->air().IsKnown() && !at->GetPlainText().empty())) at = at->Next();
  return at != nullptr;
}

/// The last paragraph that was there when today's text began.
const CParagraph* FindLastOfBefore(const CEngDoc& document) {
  const int earlier = ReadEarlier(document);
  // Others may have been put among them since.
  const CParagraph* last = earlier > 0 ? &document.GetLastParagraph() : nullptr;
  while (last && last->GetId() > earlier) last = last->Previous();
  return last;
}

}  // namespace

std::string DescribeDayOnAir() {
  return FormatDateTimeText("%Y-%m-%d", LocalTime(GetUnixTime() - kEndOfDayOnAir / 1000));
}

bool WasOnAirToday(const CEngDoc& document) {
  return document.GetInfoString(DocInfoKey::kDayOnAir).starts_with(DescribeDay());
}

bool HasDayOnAirEnded(const CEngDoc& document) {
  return !document.GetInfoString(DocInfoKey::kDayOnAir).empty() && !WasOnAirToday(document);
}

std::filesystem::path GetPathOnAir(const CEngDoc& document) {
  const std::filesystem::path& path = document.GetPath();
  if (!WasOnAirToday(document)) return path;
  const std::string name = WideToUtf8(ReadJob(document).substr(DescribeDay().size()));
  std::filesystem::path known(path);
  known.replace_filename(name + path.extension().native());
  return name.empty() || PathExists(known) ? path : known;
}

void GoOnOnAir(CEngDoc& document) {
  ++document.Get<SittingsOnAir>().times;
  document.SetEndsOffAir(false);
  const std::set<int> under_way = std::exchange(document.Get<CorrectionsUnderWay>().paragraphs, {});
  // A copy whose text was deleted, to begin another job with its formats, is none that was renamed.
  const bool is_same = GetPathOnAir(document) == document.GetPath() || HoldsTextOnAir(document);
  if (is_same && ReadJob(document) == DescribeJobOfToday(document)) {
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
  const std::u16string written = document.GetInfoString(DocInfoKey::kWrittenOnAir);
  if (!written.empty()) document.SetInfoString(DocInfoKey::kWrittenOnAir, written + kNextDay);
  document.ForgetCorrections();
  document.Get<ToldPlaces>().all.clear();
  for (CParagraph* at = &document.GetFirstParagraph(); at; at = at->Next()) {
    at->SetAirMarks(AirMarks({}, at->GetText()));
  }
}

void BeginDayOnAir(CEngDoc& document) {
  const CParagraph& last = document.GetLastParagraph();
  const bool is_empty = !last.Previous() && last.GetTextLength() == 0;
  std::u16string job = DescribeJobOfToday(document) + kEarlier;
  job += IntToWideText(is_empty ? 0 : last.GetId());
  if (ReadEarlier(document) == kAll || HasGoneBackOnAir(document)) job += kHasGoneBack;
  document.SetInfoString(DocInfoKey::kDayOnAir, job);
}

bool HasBegunDayOnAir(const CEngDoc& document) {
  return WasOnAirToday(document) && ReadEarlier(document) != kAll;
}

bool GoBackOnAir(const CEngDoc& present, CEngDoc& earlier) {
  const std::u16string job = ReadJob(present);
  const bool is_same = WasOnAirToday(present) && ReadJob(earlier) == job;
  earlier.SetInfoString(DocInfoKey::kDayOnAir,
                        is_same ? job + kEarlier + IntToWideText(kAll) : std::u16string());
  return is_same;
}

bool HasGoneBackOnAir(const CEngDoc& document) {
  return document.GetInfoString(DocInfoKey::kDayOnAir).ends_with(kHasGoneBack);
}

const CParagraph* FindLastOfEarlierDays(const CEngDoc& document) {
  const CParagraph* const last = FindLastOfBefore(document);
  return last && FindStrokeOfToday(document, *last) != -1 ? last->Previous() : last;
}

int FindStrokeOfToday(const CEngDoc& document, const CParagraph& paragraph) {
  if (!paragraph.air().IsKnown() || paragraph.GetId() > ReadEarlier(document)) return -1;
  const int end = paragraph.GetTextLength();
  int first = paragraph.text().SkipCodes(0);
  // Somebody may have typed in front of the earlier text today.
  while (first < end && paragraph.air().IsKnownAt(first)) first = paragraph.text().NextText(first);
  const int earlier = first;
  while (first < end && !paragraph.air().IsKnownAt(first)) ++first;
  if (first >= end) return -1;
  if (HasGoneBackOnAir(document) || FindLastOfBefore(document) != &paragraph) return -1;
  if (HidesRedacted(document) && !HiddenText(paragraph, earlier, first).IsEmpty()) return -1;
  // What was typed in front of it has the time of the stroke before.
  const int stroke = std::max(paragraph.FindTimedStroke(first),
                              paragraph.FindTimedStroke(paragraph.text().PreviousText(first)) + 1);
  return stroke < paragraph.CountEntries() ? stroke : -1;
}

void KeepLastAirMark(CEngDoc& document, AirMark mark) {
  const auto minute = static_cast<int>(GetUnixTime() / 60);
  document.SetInfoString(DocInfoKey::kLiveAirMark, Describe(mark) + u' ' + IntToWideText(minute));
}

AirMark GetLastAirMark(const CEngDoc& document) {
  return ReadAirMark(document.GetInfoString(DocInfoKey::kLiveAirMark));
}

void KeepAirMark(CEngDoc& document, const ParagraphUnit& stroke, AirMark mark) {
  const std::u16string known = document.GetInfoString(DocInfoKey::kWrittenOnAir);
  const std::u16string now = u' ' + Describe(mark) + kNextChange;
  // Strokes that are read in between two sittings tell nothing of the second one.
  const bool goes_on = known.ends_with(now) && !(stroke.mark & kBeginsSitting);
  if (known.empty() ? mark < AirMark::kOnAir : goes_on) return;
  document.SetInfoString(DocInfoKey::kWrittenOnAir,
                         known + DescribeChange(IdentifyStroke(stroke), mark));
}

std::map<std::string, AirMark> GetChangesOfAirMark(const CEngDoc& document) {
  const std::u16string& all = document.GetInfoString(DocInfoKey::kWrittenOnAir);
  return ReadChanges(all.substr(all.rfind(kNextDay) + 1));
}

std::map<std::string, AirMark> GetAllChangesOfAirMark(const CEngDoc& document) {
  return ReadChanges(document.GetInfoString(DocInfoKey::kWrittenOnAir));
}

std::u16string DescribeEarlierChanges(const std::vector<std::pair<std::string, AirMark>>& changes) {
  std::u16string text;
  for (const auto& [stroke, mark] : changes) text += DescribeChange(stroke, mark);
  return text.empty() ? text : text + kNextDay;
}

bool HasEndedOffAir(const CEngDoc& document) {
  const bool has_ended = document.GetInfoString(DocInfoKey::kLiveSince).empty();
  return has_ended && GetLastAirMark(document) == AirMark::kOffAir;
}

bool HasJustEndedOffAir(const CEngDoc& document) {
  constexpr std::time_t kShortBreak = 10;  // in minutes
  const std::u16string last = document.GetInfoString(DocInfoKey::kLiveAirMark);
  const int minute = WStringToInt(last.substr(last.rfind(u' ') + 1));
  return HasEndedOffAir(document) && GetUnixTime() / 60 - minute < kShortBreak;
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
