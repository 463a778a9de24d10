#include "realtime/viewer_outputs.h"

#include <algorithm>
#include <utility>

#include "core/files/paths.h"
#include "core/text/strings.h"
#include "core/time/clock.h"
#include "document/eng_doc.h"
#include "document/job/day_on_air.h"
#include "document/model/paragraph_label.h"
#include "document/pages/line_numbers.h"
#include "realtime/air_lines.h"
#include "realtime/viewer_times.h"

namespace quorvex {

namespace {

std::string JobName(const CDocHandle& at) {
  return GetFileBaseName(PathText(GetPathOnAir(at.GetDocument())));
}

/// Two bytes, the low one first.
std::string Word(std::size_t value) {
  return {static_cast<char>(value & 0xFF), static_cast<char>(value >> 8 & 0xFF)};
}

std::uint8_t Frame(const StrokeTime& time) { return HundredthsToFrames(time.hundredths); }

bool IsAtStart(const CDocHandle& at) {
  return at.IsBeforeParagraphStart() || at.IsAtParagraphTextStart();
}

/// Whether viewers get nothing of the paragraph before this place, since it was off the record.
bool IsFirstOnAir(const CDocHandle& at) {
  const CParagraph& paragraph = at.GetParagraph();
  if (!paragraph.air().IsKnown()) return false;
  int before = at.index();
  do {
    before = paragraph.text().PreviousText(before);
  } while (before != -1 && paragraph.air().At(before) == AirMark::kOffAir);
  return before == -1;
}

bool IsOfEarlierDay(const CDocHandle& at) {
  const CParagraph* const earlier_days = FindLastOfEarlierDays(at.GetDocument());
  return earlier_days && !earlier_days->IsBefore(at.GetParagraph());
}

/// The label that viewers get in front of whoever goes on in a paragraph without one of its own.
std::u16string FindLabelFromAbove(const CEngDoc& document, const CParagraph& paragraph) {
  const CParagraph& speech = FindLabelOnAir(document, paragraph);
  return &speech == &paragraph ? std::u16string() : GetLabelText(document, speech);
}

}  // namespace

// Type 0 ------------------------------------------------------------------------------------------

void COutLaw::SendCommand(const std::string& command) { SendSaid('\x02' + command + '\x03'); }

void COutLaw::SendFileName() {
  const std::string name = JobName(*position()).substr(0, 255);
  SendCommand("G\n{FILENAME}" + std::string(1, static_cast<char>(name.size())) + name);
}

void COutLaw::Backspace() {
  has_empty_line_ = false;  // there it leads back to the one above
  SendCommand("D");
}

void COutLaw::SendText(std::string_view text) {
  has_empty_line_ = false;
  COutReal::SendText(text);
}

void COutLaw::NewLine() {
  if (!position()) return;
  const CDocHandle& at = *position();
  const bool begins_paragraph = IsAtStart(at);
  const StrokeTime time = GetLineTime(at);
  BeginNewLines(time);
  if (settings().deny_saving) SendMark();
  // Undo may bring a paragraph back in front of one that was just taken back. The viewer's lines
  // stay in the order of their times, or live text would go on in another one after a correction.
  if (refresh_to_.empty() && std::exchange(has_empty_line_, false) && time < line_time_) {
    SendTimecode(time);
  }
  const PagePosition place = at.GetPagePosition();
  if (begins_paragraph || IsFirstOnAir(at)) {
    const bool centred = at.GetFormatDefinition().align == 1;
    const int kind = centred ? 5 : at.GetParagraphFormat();
    SendCommand({'F', static_cast<char>(kind)});
  }
  if (begins_paragraph) {
    NotePlace(at.GetParagraph(), {place.page, GetLineNumber(at)});
  } else if (const CDocHandle start(at.GetDocument(), at.GetParagraph());
             !places_.contains(start.GetParagraphId())) {
    // Its first lines aren't for viewers, but move the others.
    NotePlace(at.GetParagraph(), {start.GetPage(), GetLineNumber(start)});
  } else if (ShowsElsewhere(start)) {
    // The viewer's numbers leave a gap within the paragraph, wherever its first line goes later.
    constexpr std::pair<int, int> kNoPlace(-1, -1);
    NotePlace(at.GetParagraph(), kNoPlace);
  }
  if (place.page != page_sent_) {
    page_sent_ = place.page;
    SendCommand('P' + Word(place.page));
    // Whoever joins on a line in the middle of the day learns what is being written.
    const int connection = settings().connection_type;
    if (connection == kComPort || connection >= kFirstModem) SendFileName();
  }
  SendCommand({'N', static_cast<char>(GetLineNumber(at))});
  SendTimecode(time);
}

void COutLaw::Reset() {
  if (position() && live_switch().is_on()) SendFileName();
  page_sent_ = 0;
  places_.clear();
  labels_.clear();
  if (position()) places_ = position()->GetDocument().Get<ToldPlaces>().all;
}

void COutLaw::NotePlace(const CParagraph& paragraph, std::pair<int, int> place) {
  places_[paragraph.GetId()] = place;
  if (!paragraph.air().IsKnown()) return;  // a script's
  CEngDoc& document = position()->GetDocument();
  labels_[paragraph.GetId()] = FindLabelFromAbove(document, paragraph);
  std::pair<int, int>& told = document.Get<ToldPlaces>().all[paragraph.GetId()];
  // The change log has to know, or they would get it again after a crash.
  if (std::exchange(told, place) != place) document.MarkParagraphChanged(paragraph.GetId());
}

bool COutLaw::ShowsElsewhere(const CDocHandle& paragraph) const {
  const auto told = places_.find(paragraph.GetParagraphId());
  if (told == places_.end()) return false;
  if (told->second != std::pair(paragraph.GetPage(), GetLineNumber(paragraph))) return true;
  // Somebody may have named another speaker above whoever goes on here.
  const auto label = labels_.find(paragraph.GetParagraphId());
  return label != labels_.end() &&
         label->second != FindLabelFromAbove(paragraph.GetDocument(), paragraph.GetParagraph());
}

void COutLaw::SendBlock(std::string_view fields) {
  fields = fields.substr(0, 0xFFFF);
  SendCommand('C' + Word(fields.size()) + std::string(fields));
}

void COutLaw::SendNewEntry(std::string_view entry) { SendCommand('G' + std::string(entry)); }

/// New entries for words that stand nowhere.
std::string COutLaw::MakeEmptyRecord(std::size_t length) const {
  constexpr std::size_t kFrame = 5;  // STX, "G", two lengths and ETX
  constexpr std::size_t kLongest = 0xFF;
  constexpr char kNoLetter = 0x1A;
  std::string records;
  while (records.size() < length) {
    const std::size_t left = length - records.size();
    const std::size_t word = left > kFrame + kLongest ? kLongest / 2 : left - kFrame;
    records += "\x02G" + std::string(1, static_cast<char>(word)) + std::string(word, kNoLetter) +
               std::string("\0\x03", 2);
  }
  return records;
}

void COutLaw::BeginRefresh(std::string_view times) {
  has_empty_line_ = false;
  if (position()) places_.erase(position()->GetParagraphId());  // perhaps no line of it is left
  refresh_from_ = times.substr(0, 4);
  refresh_to_ = times.substr(4);
  const LinesOnAir::Range range{refresh_from_, refresh_to_};
  corrects_earlier_day_ = position() && IsOfEarlierDay(*position());
  refreshed_parts_ =
      corrects_earlier_day_ ? std::vector{range} : host().lines_on_air.FindParts(range);
  if (refreshed_parts_.size() == 1) BeginNewLines({});
}

/// New lines stand where the viewer had the first one, so its part comes last.
void COutLaw::BeginNewLines(const StrokeTime& first) {
  if (refreshed_parts_.empty()) return;
  const std::string time = host().lines_on_air.GetTimeFor(TimeBytes(first));
  auto place =
      std::ranges::find_if(refreshed_parts_, [&](const auto& part) { return part.from > time; });
  if (place != refreshed_parts_.begin()) --place;
  std::rotate(place, place + 1, refreshed_parts_.end());
  for (const LinesOnAir::Range& part : refreshed_parts_) {
    if (&part != &refreshed_parts_.front()) SendCommand("E");
    SendCommand('R' + part.from + part.to);
  }
  refreshed_parts_.clear();
}

void COutLaw::EndRefresh() {
  BeginNewLines({});
  const bool begins_at_midnight = refresh_from_ == std::string_view("\0\0\0\1", 4);
  to_after_midnight_ = begins_at_midnight ? refresh_to_ : std::string();
  refresh_to_.clear();
  SendCommand("E");
}

void COutLaw::SendMark() { SendCommand("K"); }

void COutLaw::SendTimecode(const StrokeTime& time) {
  std::string bytes = TimeBytes(time);
  if (refresh_to_.empty()) {
    line_time_ = time;
  } else {
    const std::string last = TimeBytes(line_time_);
    if (last >= refresh_from_ && last < refresh_to_) line_time_ = time;  // it's replaced
    // A correction of lines from both sides of midnight comes in two ranges.
    if (bytes < refresh_from_ && bytes < to_after_midnight_) {
      refresh_from_ = bytes;
      refresh_to_ = std::exchange(to_after_midnight_, {});
    }
    // The strokes of a paragraph that was moved keep their times. By these the viewer would put its
    // lines where they came from, and never replace them.
    const bool belongs_here = bytes >= refresh_from_ && bytes < refresh_to_;
    belongs_here ? refresh_from_ = bytes : bytes = refresh_from_;
    if (corrects_earlier_day_) return SendCommand('T' + bytes);
  }
  SendCommand('T' + host().lines_on_air.Add(bytes));
}

// Type 1 ------------------------------------------------------------------------------------------

void COutLA::Backspace() {
  line_.is_row_free = false;  // on an empty line it leads back to the one above
  Send("^");
}

void COutLA::NewLine() {
  if (!position()) return;
  const StrokeTime time = position()->GetTime().time;
  Send("\r\n\vT" + FormatTwoDigits(time.hour) + ':' + FormatTwoDigits(time.minute) + ':' +
       FormatTwoDigits(time.second) + ':' + FormatTwoDigits(Frame(time)) + '\f');
}

// Types 2 and 3 -----------------------------------------------------------------------------------

namespace {

std::string TimeRecord(const StrokeTime& time) {
  const unsigned packed = time.hour * 2048 + time.minute * 32 + time.second / 2;
  return '\xF9' + ByteToHex(packed & 0xFF) + ByteToHex(packed >> 8 & 0xFF) + '\xFA';
}

std::string NameRecord(std::string name) {
  name.resize(8, '\0');
  return '\x0F' + name;
}

std::string PageRecord(int page) {
  const std::string digits = IntToString(page);
  return '\f' + std::string(4 - std::min<std::size_t>(4, digits.size()), '0') + digits;
}

}  // namespace

void COutCV::Open(std::string_view job_name) {
  COutReal::Open(job_name);
  if (settings().connection_type == kComPort) {
    Send(NameRecord(GetFileBaseName(job_name)) + PageRecord(1));
  }
}

void COutCV::SendText(std::string_view text) { SendSaid(*MakeWord(text)); }

std::optional<std::string> COutCV::MakeWord(std::string_view letters) const {
  std::string clean(letters);
  std::replace_if(
      clean.begin(), clean.end(), [](char c) { return c >= '\xF9' && c <= '\xFB'; }, 'u');
  return clean;
}

void COutCV::NewLine() {
  if (!position()) return;
  const int page = position()->GetPage();
  const std::string time = TimeRecord(position()->GetTime().time);
  Send(time);
  if (page == page_sent_) return;

  std::string footer = position()->GetDocument().header().layout.footer_text;
  if (footer.starts_with(".  ")) {
    ReplaceAll(footer, "{P", IntToString(page - 1));
    SendText(footer);
    Send(time);
  }
  SendPage(page);
}

void COutCV::Reset() {
  if (position() && live_switch().is_on()) SendPage(position()->GetPage());
  COutReal::Reset();
}

void COutCV::SendPage(int page) {
  Send(NameRecord(JobName(*position())) + PageRecord(page));
  page_sent_ = page;
}

}  // namespace quorvex
