#include <algorithm>

#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "document/model/paragraph_label.h"
#include "layout/lines/label_fields.h"
#include "layout/lines/line_parts.h"

namespace quorvex {
namespace {

int LabelKind(int base) {
  switch (base) {
    case kPghQuestion:
      return kQuestionLabelUnit;
    case kPghAnswer:
      return kAnswerLabelUnit;
    case kPghSpeaker:
      return kSpeakerLabelUnit;
    default:
      return kOtherLabelUnit;
  }
}

/// The fields of a label without its text. With a negative indent, and in case captions, only these
/// are shown.
std::u16string_view FieldsOnly(std::u16string_view label) {
  const std::size_t field = label.find(u'{');
  return field == label.npos ? std::u16string_view() : label.substr(field);
}

/// The colour of the last speaker whose name occurs in the label, as far as the code page goes.
Color FindSpeakerColor(const CEngDoc& document, const std::u16string& label) {
  const std::u16string upper = ToUpperW(StdStringToWString(WStringToStdString(label)));
  Color color = 0;
  for (const SpeakerEntry& speaker : document.header().speakers) {
    if (speaker.color == 0 || speaker.current.empty()) continue;
    if (upper.find(ToUpperW(StdStringToWString(speaker.current))) != upper.npos) {
      color = speaker.color;
    }
  }
  return color;
}

CTextUnit MakeLabelUnit(const LayoutContext& context, std::u16string text,
                        const CParagraph& paragraph, const PghFormatData& format, int x, int y) {
  const int font = paragraph.GetLabelFont() != 0 ? paragraph.GetLabelFont() : format.label_font;
  if (context.options().all_caps || format.caps != 0) text = ToUpperW(text);
  CTextUnit unit = context.MakeUnit(std::move(text), LabelKind(format.base), font, x, y);
  unit.label_font = true;
  unit.format = paragraph.GetFormat();
  unit.spacing = paragraph.GetSpacing();
  unit.pending = context.IsPending(paragraph, 0);
  return unit;
}

/// How much of a unit stands left of its tab stop.
int WidthBeforeStop(const CTextUnit& unit, LabelPiece::Place place) {
  switch (place) {
    case LabelPiece::kCenterTab:
      return unit.width / 2;
    case LabelPiece::kRightTab:
      return unit.width;
    case LabelPiece::kNumberTab:
      return unit.PlaceOf(std::min(unit.text.find(u'.'), unit.text.size())) - unit.x;
    default:
      return 0;
  }
}

}  // namespace

int AddLabel(const LayoutContext& context, PageLine& line, const CParagraph& paragraph,
             const PghFormatData& format, Leader& leader) {
  const std::u16string label = GetLabelText(context.document(), paragraph);
  const bool fields_only = format.indent < 0 || format.base == kPghCaption;
  LabelFields fields(fields_only ? FieldsOnly(label) : label, format);
  const Color speaker_color =
      context.options().speaker_colors ? FindSpeakerColor(context.document(), label) : 0;

  const int left = context.text_left() + context.FormatDistance(format.indent);
  int end = left;
  int taken = left;  // by the pieces so far
  leader.pattern = fields.leader;
  for (LabelPiece& piece : fields.pieces) {
    CTextUnit unit =
        MakeLabelUnit(context, std::move(piece.text), paragraph, format, left, line.bottom());
    unit.color = speaker_color;
    context.Finish(unit);
    if (piece.place == LabelPiece::kBehind) {
      end = unit.right();
    } else {
      unit.x =
          context.text_left() + context.WidthOf(piece.stop) - WidthBeforeStop(unit, piece.place);
      if (taken > left && unit.x < taken && !unit.text.empty()) {
        // Its stop has been passed. A blank keeps it from what stands there.
        unit.x = taken + context.WidthOf(1);
        end = unit.right();
      }
      leader.end = leader.end == 0 ? unit.x : std::min(leader.end, unit.x);
    }
    if (unit.text.empty()) continue;
    taken = unit.right();
    line.units.push_back(std::move(unit));
  }

  return std::max(end, context.text_left() + context.FormatDistance(format.text));
}

void AddCaptionLabel(const LayoutContext& context, PageLine& line, const CParagraph& paragraph,
                     const PghFormatData& format) {
  const int place = format.tab_stops[0] >= kTwipsPerColumn ? format.tab_stops[0] : format.right;
  CTextUnit unit =
      MakeLabelUnit(context, GetLabelText(context.document(), paragraph), paragraph, format,
                    context.text_left() + context.FormatDistance(place), line.bottom());
  context.Finish(unit);
  if (!unit.text.empty()) line.units.push_back(std::move(unit));
}

void AddLeader(const LayoutContext& context, PageLine& line, const CParagraph& paragraph,
               const PghFormatData& format, const Leader& leader, int x) {
  if (leader.pattern.empty()) return;
  const int first = (x - context.text_left()) / context.layout().twips_per_unit;
  const int last = (leader.end - context.text_left()) / context.layout().twips_per_unit;
  if (first >= last) return;
  std::u16string text;
  // Columns of all lines carry the same character, so that dots stand below each other.
  for (int column = first; column < last; ++column) {
    text += leader.pattern[static_cast<std::size_t>(column) % leader.pattern.size()];
  }
  CTextUnit unit = MakeLabelUnit(context, std::move(text), paragraph, format, x, line.bottom());
  unit.kind = kOtherLabelUnit;
  context.Finish(unit);
  line.units.push_back(std::move(unit));
}

}  // namespace quorvex
