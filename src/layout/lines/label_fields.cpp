#include "layout/lines/label_fields.h"

#include <algorithm>

#include "core/numbers/num_str.h"
#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "document/model/paragraph_label.h"

namespace quorvex {
namespace {

std::u16string RomanText(std::u16string_view number, bool small_letters) {
  const CNumStr value(WStringToStdString(number));
  return StdStringToWString(value.Convert(small_letters ? CNumStr::kSmallRoman : CNumStr::kRoman));
}

/// A number as its field asks for it: "12" stays, "r12" is xii.
std::u16string NumberText(std::u16string_view field) {
  if (field.empty() || (field[0] != u'r' && field[0] != u'R')) return std::u16string(field);
  return RomanText(field.substr(1), field[0] == u'r');
}

LabelPiece::Place PlaceOf(std::u16string_view tab_field) {
  switch (tab_field.size() > 1 ? tab_field[1] : u' ') {
    case u'C':
      return LabelPiece::kCenterTab;
    case u'R':
      return LabelPiece::kRightTab;
    case u'N':
      return LabelPiece::kNumberTab;
    default:
      return LabelPiece::kLeftTab;
  }
}

/// How many characters stand before the tab stop.
int LengthBeforeStop(const LabelPiece& piece) {
  const auto length = static_cast<int>(piece.text.size());
  switch (piece.place) {
    case LabelPiece::kRightTab:
      return length;
    case LabelPiece::kCenterTab:
      return length / 2;
    case LabelPiece::kNumberTab:
      return static_cast<int>(std::min(piece.text.find(u'.'), piece.text.size()));
    default:
      return 0;
  }
}

LabelFields GetFields(const CEngDoc& document, const CParagraph& paragraph) {
  return {GetLabelText(document, paragraph), GetFormatDefinition(document, paragraph)};
}

}  // namespace

LabelFields::LabelFields(std::u16string_view label, const PghFormatData& format) {
  pieces.emplace_back();
  int stop = 0;
  while (!label.empty()) {
    const std::size_t begin = label.find(u'{');
    const std::size_t end = begin == label.npos ? begin : label.find(u'}', begin);
    if (end == label.npos) {  // a field that is never closed is text
      pieces.back().text += label;
      break;
    }
    pieces.back().text += label.substr(0, begin);
    std::u16string_view field = label.substr(begin + 1, end - begin - 1);
    label.remove_prefix(end + 1);

    int number = 0;
    if (const std::size_t colon = field.rfind(u':'); colon != field.npos) {
      number = WStringToInt(field.substr(colon + 1));
      field = field.substr(0, colon);
    }
    switch (field.empty() ? u' ' : field[0]) {
      case u'P':
      case u'L':
      case u'V':
        pieces.back().text += NumberText(field.substr(1));
        break;
      case u'S':
        leader = field.substr(1);
        break;
      case u'T':
        if (number >= 1 && number < static_cast<int>(PghFormatData::kTabStops)) {
          stop = format.tab_stops[static_cast<std::size_t>(number) - 1] / kTwipsPerColumn;
        }
        leader_stop = leader_stop == 0 ? stop : std::min(leader_stop, stop);
        pieces.push_back({{}, PlaceOf(field), stop});
        break;
      default:
        break;
    }
  }
}

std::u16string GetLabelStart(const CEngDoc& document, const CParagraph& paragraph) {
  return GetFields(document, paragraph).pieces.front().text;
}

std::u16string GetTabbedLabel(const CEngDoc& document, const CParagraph& paragraph, int column) {
  const LabelFields fields = GetFields(document, paragraph);
  std::u16string text;
  for (const LabelPiece& piece : fields.pieces) {
    if (piece.place == LabelPiece::kBehind) continue;
    const bool has_leader = piece.stop == fields.leader_stop && !fields.leader.empty();
    // At least a blank keeps a number from what stands before it.
    do {
      text += has_leader ? fields.leader[static_cast<std::size_t>(column) % fields.leader.size()]
                         : u' ';
    } while (++column < piece.stop - LengthBeforeStop(piece));
    text += piece.text;
    column += static_cast<int>(piece.text.size());
  }
  return text;
}

int GetTabbedLabelEnd(const CEngDoc& document, const CParagraph& paragraph) {
  int end = 0;
  for (const LabelPiece& piece : GetFields(document, paragraph).pieces) {
    if (piece.place == LabelPiece::kBehind) continue;
    end = std::max(end, piece.stop - LengthBeforeStop(piece) + static_cast<int>(piece.text.size()));
  }
  return end;
}

std::u16string GetLabelLine(const CEngDoc& document, const CParagraph& paragraph) {
  const std::u16string start = GetLabelStart(document, paragraph);
  const int indent = GetFormatDefinition(document, paragraph).indent / kTwipsPerColumn;
  return start +
         GetTabbedLabel(document, paragraph, std::max(indent, 0) + static_cast<int>(start.size()));
}

}  // namespace quorvex
