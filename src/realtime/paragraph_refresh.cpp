#include "realtime/paragraph_refresh.h"

#include <algorithm>
#include <limits>
#include <string>

#include "core/text/nearest_letters.h"
#include "core/time/clock.h"
#include "document/eng_doc.h"
#include "realtime/outputs.h"

namespace quorvex {

namespace {

constexpr char16_t kLockspace = 0x10;

/// As viewers want it: with frames in the place of hundredths.
std::string TimeBytes(StrokeTime time) {
  time.hundredths = HundredthsToFrames(time.hundredths);
  return TimecodeText(time);
}

std::string StartTime(CEngDoc& document, CParagraph& paragraph) {
  return TimeBytes(CDocHandle(document, paragraph, -1).GetTime().time);
}

/// When the paragraph was begun and when the next one was.
std::string TimeRange(const CDocHandle& at) {
  const std::string never(4, '\0');
  CParagraph* next = at.GetParagraph().Next();
  const std::string begin = StartTime(at.GetDocument(), at.GetParagraph());
  const std::string end = next ? StartTime(at.GetDocument(), *next)
                               : TimeBytes(MsToTimeBytes(std::numeric_limits<int>::max()));
  return begin == never || end == never ? std::string() : begin + end;
}

std::string Blanks(int count) { return std::string(std::max(0, count), ' '); }

std::string FirstLineHead(const CDocHandle& at, const CPghFormat& format) {
  const std::string label = ToNearestLetters(at.GetLabelText());
  const int to_text = format.GetMargin3() - static_cast<int>(label.size()) - format.GetMargin4();
  return Blanks(format.GetMargin4()) + label + Blanks(to_text);
}

void SendLines(COutReal& output, CDocHandle at) {
  const CPghFormat format(at.GetFormatDefinition());
  at.MoveToParagraphStart();
  at.SkipToTextChar();
  std::string head = FirstLineHead(at, format);
  // An emptied paragraph still has its label.
  do {
    output.Output(OutputEvent::kEndOfLine, {}, &at);
    std::u16string text;
    for (const int end = at.FindNextLineStart(); at.GetCharIndex() < end;
         at.SetCharIndex(at.GetCharIndex() + 1)) {
      if (!at.IsTextCharAt(at.GetCharIndex())) continue;
      text += at.GetChar() == kLockspace ? u' ' : at.GetChar();
    }
    output.SendLetters(head + ToNearestLetters(text));
    head = Blanks(format.GetMargin1());
  } while (!at.IsAtParagraphEnd());
}

}  // namespace

bool ResendParagraph(RealtimeOutputs& outputs, const CDocHandle& at, const CDocHandle* sent_to) {
  return at.GetDocument().IsCorrected(at.GetParagraph()) &&
         RetransmitParagraph(outputs, at, sent_to);
}

bool RetransmitParagraph(RealtimeOutputs& outputs, const CDocHandle& at,
                         const CDocHandle* sent_to) {
  CEngDoc& document = at.GetDocument();
  if (sent_to && sent_to->paragraph() == at.paragraph()) return false;
  document.ForgetCorrection(at.GetParagraph());
  // What is still held back goes out as it is by then.
  if (sent_to && sent_to->IsBefore(at)) return false;
  if (at.IsPrintCommand() || at.IsLinelessFormat()) return false;
  const std::string times = TimeRange(at);
  if (times.empty()) return false;

  for (int i = 0; i < outputs.size(); ++i) {
    COutReal& output = outputs[i];
    if (!output.TakesRefreshes() || !output.IsOpen()) continue;
    output.Output(OutputEvent::kBeginRefresh, times, &at);
    SendLines(output, at);
    output.Output(OutputEvent::kEndRefresh, {}, &at);
  }
  return true;
}

}  // namespace quorvex
