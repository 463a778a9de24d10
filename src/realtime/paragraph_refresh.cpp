#include "realtime/paragraph_refresh.h"

#include <limits>
#include <string>

#include "core/text/nearest_letters.h"
#include "core/time/clock.h"
#include "document/eng_doc.h"
#include "document/model/paragraph_label.h"
#include "realtime/air_lines.h"
#include "realtime/outputs.h"

namespace quorvex {

namespace {

/// As viewers want it: with frames in the place of hundredths.
std::string TimeBytes(StrokeTime time) {
  time.hundredths = HundredthsToFrames(time.hundredths);
  return TimecodeText(time);
}

StrokeTime StartTime(CEngDoc& document, CParagraph& paragraph) {
  return CDocHandle(document, paragraph, -1).GetTime().time;
}

/// When the paragraph was begun and when the next one was that viewers may have.
std::string TimeRange(const CDocHandle& at, AirScope scope) {
  const auto is_hidden = [&](const CParagraph& paragraph) {
    return scope == AirScope::kLiveText && !paragraph.air().has_begun() &&
           !paragraph.GetPlainText().empty() && !HasUnknownText(paragraph);
  };
  const std::string never(4, '\0');
  const StrokeTime no_end = MsToTimeBytes(std::numeric_limits<int>::max());
  CParagraph* next = at.GetParagraph().Next();
  while (next && is_hidden(*next)) next = next->Next();
  const StrokeTime begin = StartTime(at.GetDocument(), at.GetParagraph());
  StrokeTime end = next ? StartTime(at.GetDocument(), *next) : no_end;
  if (TimeBytes(begin) == never || TimeBytes(end) == never) return {};
  const int back = TimeBytesToMs(begin) - TimeBytesToMs(end);
  if (back > kDayMs / 2) {
    end = no_end;  // the next one was begun after midnight
  } else if (back > 0 && scope == AirScope::kLiveText) {
    // Somebody has set the clock back. Viewers can't find the lines and would get them twice.
    return {};
  }
  return TimeBytes(begin) + TimeBytes(end);
}

void SendLines(COutReal& output, const CDocHandle& paragraph, AirScope scope) {
  CDocHandle at(paragraph);
  for (const AirLine& line : ReadAirLines(at.GetDocument(), at.GetParagraph(), scope)) {
    at.SetCharIndex(line.start);
    at.SkipToTextChar();
    output.Output(OutputEvent::kEndOfLine, {}, &at);
    std::u16string text;
    for (const AirCharacter& shown : line.text) {
      text += shown.character == kLockSpace ? u' ' : shown.character;
    }
    output.SendLetters(line.margin + ToNearestLetters(text));
  }
}

bool SendRefresh(RealtimeOutputs& outputs, const CDocHandle& at, const CDocHandle* sent_to,
                 AirScope scope) {
  CEngDoc& document = at.GetDocument();
  const CParagraph& paragraph = at.GetParagraph();
  if (sent_to && sent_to->paragraph() == &paragraph) return false;
  document.ForgetCorrection(paragraph);
  // What is still held back goes out as it is by then.
  if (sent_to && sent_to->IsBefore(at)) return false;
  if (!CountsOnPage(document, paragraph)) return false;
  const bool is_known = paragraph.air().has_begun() && !HasUnknownText(paragraph);
  if (scope == AirScope::kLiveText && !is_known) return false;
  const std::string times = TimeRange(at, scope);
  if (times.empty()) return false;

  for (int i = 0; i < outputs.size(); ++i) {
    COutReal& output = outputs[i];
    if (!output.TakesRefreshes() || !output.IsOpen() || !output.enabled()) continue;
    if (scope == AirScope::kLiveText && output.HasMissed(paragraph)) continue;
    output.Output(OutputEvent::kBeginRefresh, times, &at);
    SendLines(output, at, scope);
    output.Output(OutputEvent::kEndRefresh, {}, &at);
  }
  return true;
}

}  // namespace

bool ResendParagraph(RealtimeOutputs& outputs, const CDocHandle& at, const CDocHandle* sent_to) {
  return at.GetDocument().IsCorrected(at.GetParagraph()) &&
         SendRefresh(outputs, at, sent_to, AirScope::kLiveText);
}

bool ResendLine(RealtimeOutputs& outputs, const CDocHandle& at, const CDocHandle* sent_to) {
  return SendRefresh(outputs, at, sent_to, AirScope::kLiveText);
}

bool RetransmitParagraph(RealtimeOutputs& outputs, const CDocHandle& at,
                         const CDocHandle* sent_to) {
  return SendRefresh(outputs, at, sent_to, AirScope::kEverything);
}

}  // namespace quorvex
