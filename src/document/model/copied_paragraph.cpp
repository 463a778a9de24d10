#include "document/model/copied_paragraph.h"

#include <algorithm>

#include "core/text/code_page.h"
#include "document/editing/paragraph_style.h"
#include "document/job/source_entries.h"
#include "document/model/formats.h"
#include "document/model/paragraph_label.h"
#include "document/model/redaction.h"
#include "document/model/stroke_identity.h"
#include "document/pages/header_text.h"

namespace quorvex {

namespace {

/// The number in the target of the same font. 0, which is the format's own font, stays 0.
int CopyFont(const CEngDoc& source, CEngDoc& target, int font) {
  if (font <= 0 || font >= static_cast<int>(source.header().fonts.size())) return 0;
  const FontEntry& wanted = source.GetFont(font);
  const auto& fonts = target.header().fonts;
  const auto known = std::find(fonts.begin(), fonts.end(), wanted);
  if (known != fonts.end()) return static_cast<int>(known - fonts.begin());
  return AddFontToTable(target.EditHeaderKeepingLayout().fonts, wanted);
}

}  // namespace

int CopyFormat(const CEngDoc& source, CEngDoc& target, int number) {
  PghFormatData format = source.GetPghFormat(number);
  const int known = FindPghFormatByName(target, StdStringToWString(format.name));
  if (known != -1) return known;
  const std::string next = source.GetPghFormat(format.next).name;
  format.next = std::max(FindPghFormatByName(target, StdStringToWString(next)), 0);
  format.font = CopyFont(source, target, format.font);
  format.label_font = CopyFont(source, target, format.label_font);
  format.label = FindOrAddLabel(target, source.GetPghLabel(format.label));
  auto& formats = target.EditHeaderKeepingLayout().formats;
  formats.push_back(std::move(format));
  return static_cast<int>(formats.size()) - 1;
}

void CopyAttributes(const CEngDoc& source, const CParagraph& copied, CDocHandle& at,
                    bool with_strokes) {
  CEngDoc& target = at.GetDocument();
  CParagraph& paragraph = at.GetParagraph();
  const int strokes = paragraph.GetStrokes();
  paragraph.CopyAttributes(copied);
  if (!with_strokes) paragraph.SetStrokes(strokes);

  const PghFormatData& format = GetFormatDefinition(source, copied);
  if (!copied.IsPrintCommand()) {
    SetSpeakerLabel(at, source.GetPghLabel(copied.GetLabel()));
    paragraph.SetFormat(CopyFormat(source, target, copied.GetFormat()));
  }
  const int font = copied.GetFont() != 0 ? copied.GetFont() : format.font;
  const int label_font = copied.GetLabelFont() != 0 ? copied.GetLabelFont() : format.label_font;
  SetFont(at, CopyFont(source, target, font));
  SetLabelFont(at, CopyFont(source, target, label_font));
}

StrokeCopier::StrokeCopier(const CEngDoc& target, bool has_other_sound)
    : has_other_sound_(has_other_sound) {
  if (!has_other_sound) return;
  for (const CParagraph* at = &target.GetFirstParagraph(); at; at = at->Next()) {
    for (const ParagraphUnit& stroke : at->units().all()) {
      if (stroke.time != StrokeTime()) places_.emplace(IdentifyStroke(stroke), stroke.milliseconds);
    }
  }
}

ParagraphUnit StrokeCopier::Copy(ParagraphUnit stroke) const {
  if (!has_other_sound_) return stroke;
  const auto own = places_.find(IdentifyStroke(stroke));
  stroke.milliseconds = own == places_.end() ? LeaveSound(stroke.milliseconds) : own->second;
  return stroke;
}

ParagraphTime StrokeCopier::Copy(const ParagraphTime& begin) const {
  return {begin.time, has_other_sound_ ? LeaveSound(begin.elapsed) : begin.elapsed};
}

void StrokeCopier::CopyAll(const CParagraph& from, CParagraph& to) const {
  std::vector<ParagraphUnit> strokes = from.units().all();
  for (ParagraphUnit& stroke : strokes) stroke = Copy(stroke);
  to.AppendUnits(strokes);
}

TextCopier::TextCopier(const CEngDoc& source, CEngDoc& target, bool with_strokes, int skip)
    : source_(source), target_(target), with_strokes_(with_strokes), skip_(skip) {
  if (with_strokes) target.Get<SourceEntries>().AddOthers(GetSourceEntries(source));
  HideLike(source, target);
}

std::u16string TextCopier::Copy(const CParagraph& paragraph, bool as_typed) {
  const std::u16string& text = paragraph.GetText();
  std::u16string result;
  bool redacted = false;
  const auto set_redacted = [&](bool on) {
    if (redacted != on) result += EncodeCode(kTypeCode, on ? kRedactedText : kTypedText);
    redacted = on;
  };
  for (std::size_t i = 0; i < text.size();) {
    if (IsText(text[i])) {
      if (skip_ > 0) {
        --skip_;
      } else {
        result += text[i];
      }
      ++i;
      continue;
    }
    const TextCode code = ReadCode(text, i);
    if (code.code == kFontCode) {
      result += EncodeCode(kFontCode, CopyFont(source_, target_, code.value));
    } else if (code.code == kTypeCode && as_typed) {
      set_redacted(code.value == kRedactedText);
    } else if (code.code != kStrokesCode || with_strokes_) {
      result += text.substr(i, code.length);
    }
    i += code.length;
  }
  set_redacted(false);
  return result;
}

}  // namespace quorvex
