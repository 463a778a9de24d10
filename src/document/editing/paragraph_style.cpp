#include "document/editing/paragraph_style.h"

#include <algorithm>

#include "document/eng_doc.h"
#include "document/model/formats.h"
#include "document/model/paragraph_label.h"
#include "document/model/speakers.h"
#include "document/pages/header_text.h"

namespace quorvex {

void ApplyFormat(CDocHandle& at, int format) {
  const CEngDoc& document = at.GetDocument();
  if (format < 0 || format >= static_cast<int>(document.header().formats.size())) format = 0;
  const PghFormatData& definition = document.GetPghFormat(format);
  const int labels = static_cast<int>(document.header().labels.size());

  ParagraphAttributes attributes = at.GetParagraph().attributes();
  attributes.format = format;
  attributes.spacing = definition.spacing;
  attributes.label = definition.label >= 0 && definition.label < labels ? definition.label : 0;
  attributes.font = 0;
  attributes.label_font = 0;
  attributes.print_command = 0;
  at.GetParagraph().SetAttributes(attributes);
}

int FindContinuationFormat(const CDocHandle& at) {
  const CEngDoc& document = at.GetDocument();
  for (const CParagraph* paragraph = &at.GetParagraph(); paragraph;
       paragraph = paragraph->Previous()) {
    if (paragraph->IsPrintCommand()) continue;
    const int next = GetFormatDefinition(document, *paragraph).next;
    if (next != 0) return next;
  }
  return kFixedFormat;
}

bool TakesTestimony(const CDocHandle& end) {
  return TakesTestimony(end, FindContinuationFormat(end));
}

void SetFont(CDocHandle& at, int font) {
  at.GetParagraph().SetFont(font == at.GetFormatDefinition().font ? 0 : font);
}

void SetLabelFont(CDocHandle& at, int font) {
  at.GetParagraph().SetLabelFont(font == at.GetFormatDefinition().label_font ? 0 : font);
}

void SetSpeakerLabel(CDocHandle& at, std::u16string_view name) {
  CEngDoc& document = at.GetDocument();
  if (at.GetParagraphFormat() == kSpeakerFormat) {
    const std::u16string pad = GetSpeakerPad(document);
    while (!name.empty() && pad.find(name.back()) != std::u16string::npos) name.remove_suffix(1);
    UpdateSpeaker(document, {}, name);
  }
  at.GetParagraph().SetLabel(FindOrAddLabel(document, std::u16string(name)));
}

void SetTime(CDocHandle& at, const ParagraphTime& time) {
  CParagraph& paragraph = at.GetParagraph();
  const bool before_start = at.IsBeforeParagraphStart();
  int stroke = paragraph.FindTimedStroke(at.GetCharIndex());
  if (stroke == -1) {
    paragraph.SetTimeStamp(time);
    if (!before_start || paragraph.CountEntries() == 0) return;
    stroke = 0;
  }
  ParagraphUnit unit = paragraph.GetStrokeUnit(stroke);
  unit.time = time.time;
  unit.milliseconds = time.elapsed;
  paragraph.SetStrokeUnit(stroke, unit);
}

}  // namespace quorvex
