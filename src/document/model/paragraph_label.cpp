#include "document/model/paragraph_label.h"

#include <algorithm>

#include "core/resources.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "document/model/formats.h"
#include "document/model/nameless_paragraphs.h"
#include "document/model/print_command.h"

namespace quorvex {

const PghFormatData& GetFormatDefinition(const CEngDoc& document, const CParagraph& paragraph) {
  return paragraph.IsPrintCommand() ? document.print_command_format()
                                    : document.GetPghFormat(paragraph.GetFormat());
}

bool IsLinelessFormat(const CEngDoc& document, const CParagraph& paragraph) {
  const int base = GetFormatDefinition(document, paragraph).base;
  return base == kPghHeader || base == kPghFooter;
}

bool CountsOnPage(const CEngDoc& document, const CParagraph& paragraph) {
  return !paragraph.IsPrintCommand() && !IsLinelessFormat(document, paragraph);
}

std::u16string GetSpeakerPad(const CEngDoc& document) {
  std::u16string pad = StdStringToWString(document.header().layout.speaker_pad);
  if (pad.size() >= 2 && pad.front() == u'{' && pad.back() == u'}') {
    pad = pad.substr(1, pad.size() - 2);
  }
  return pad;
}

std::u16string GetLabelName(const CEngDoc& document, int label) {
  std::u16string name = document.GetPghLabel(label);
  const std::u16string pad = GetSpeakerPad(document);
  if (!pad.empty() && name.ends_with(pad)) name.resize(name.size() - pad.size());
  return name;
}

std::u16string GetLabelText(const CEngDoc& document, const CParagraph& paragraph) {
  if (paragraph.IsPrintCommand()) {
    return PrintCommandText(paragraph.GetFormat(), paragraph.GetLabel());
  }
  std::u16string label = document.GetPghLabel(paragraph.GetLabel());
  if (label.empty() || document.GetPghFormat(paragraph.GetFormat()).base != kPghSpeaker) {
    return label;
  }
  const std::u16string pad = GetSpeakerPad(document);
  if (label.find(pad) == std::u16string::npos) label += pad;
  return label;
}

int GetLabelLength(const CEngDoc& document, const CParagraph& paragraph) {
  const std::u16string label = GetLabelText(document, paragraph);
  return static_cast<int>(std::min(label.find(u"{T"), label.size()));
}

const CParagraph* FindSpeech(const CEngDoc& document, const CParagraph& words,
                             const std::function<bool(const CParagraph&)>& ends_at) {
  const auto is_found = [&](const CParagraph& at) {
    return (HoldsTestimony(document, at) && !GetLabelText(document, at).empty()) ||
           (ends_at && &at != &words && !at.IsPrintCommand() && ends_at(at));
  };
  const auto* const nameless = document.Find<NamelessParagraphs>();
  const CParagraph* speech = &words;
  while (speech && !is_found(*speech)) {
    if (nameless && nameless->ids.contains(speech->GetId())) return nullptr;
    speech = speech->Previous();
  }
  if (!speech || speech == &words) return speech;
  const int next = document.GetPghFormat(speech->GetFormat()).next;
  return words.GetFormat() == (next != 0 ? next : speech->GetFormat()) ? speech : nullptr;
}

std::u16string PlaceLabel(const PghFormatData& format, std::u16string_view label,
                          std::u16string_view number) {
  const auto fill_up_to = [](std::u16string& head, int column) {
    head.resize(std::max(head.size(), static_cast<std::size_t>(std::max(column, 0))), u' ');
  };
  std::u16string head(number);
  fill_up_to(head, CPghFormat(format).GetMargin4());
  head += label;
  fill_up_to(head, CPghFormat(format).GetMargin3());
  return head;
}

namespace {

std::u16string OmittedElements(int flags) {
  static constexpr struct {
    int flag;
    std::u16string_view name;
  } kElements[] = {
      {kOmitHeader, u"Header"},        {kOmitFooter, u"Footer"},    {kOmitPageNumber, u"Page No."},
      {kOmitLineNumbers, u"Line No."}, {kOmitTextBox, u"Text box"}, {kOmitTimecodes, u"Timecodes"},
  };
  std::u16string names;
  for (const auto& element : kElements) {
    if (!(flags & element.flag)) continue;
    if (!names.empty()) names += u'/';
    names += element.name;
  }
  return names;
}

}  // namespace

std::u16string PrintCommandText(int command, int argument) {
  const std::u16string name = Utf8ToWide(FindString(command));
  switch (command) {
    case kNewPageNumber:
    case kConditionalPageBreak:
    case kBeginExcerpt:
    case kNewParagraphNumber:
    case kNewVolumeNumber:
      return name + u": " + IntToWideText(argument);
    case kOmitElements:
    case kResumeElements: {
      const std::u16string elements = OmittedElements(argument);
      return elements.empty() ? name + u":" : name + u": " + elements;
    }
    case kPageNumberFormatCommand:
      return name + u": ";
    case kHeaderCommand:
    case kFooterCommand:
    case kCommentCommand:
    case kIndexCommand:
    case kAttachmentCommand:
    case kScriptCommand:
    case kGraphicCommand:
      return name.substr(0, 2) + u": ";
    default:
      return name;
  }
}

}  // namespace quorvex
