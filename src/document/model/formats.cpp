#include "document/model/formats.h"

#include <algorithm>

#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "settings/user_set.h"

namespace quorvex {
namespace {

/// A remark in brackets is one in whatever format it was included or typed.
bool IsInBrackets(std::u16string_view text) {
  return !text.empty() && IsOpeningBracket(text.front()) && IsClosingBracket(text.back());
}

}  // namespace

int FindPghFormatByName(const CEngDoc& document, std::u16string_view name) {
  const auto& formats = document.header().formats;
  const auto found = std::find_if(formats.begin(), formats.end(), [&](const PghFormatData& format) {
    return StdStringToWString(format.name) == name;
  });
  return found == formats.end() ? -1 : static_cast<int>(found - formats.begin());
}

int AddPghFormatFromSize(CEngDoc& document, int left, int right) {
  const auto& formats = document.header().formats;
  for (std::size_t i = 0; i < formats.size(); ++i) {
    const CPghFormat format(formats[i]);
    if (format.GetMargin1() == left && format.GetMargin2() == right) return static_cast<int>(i);
  }
  PghFormatData added = document.GetPghFormat(document.user().settings.document.default_pgh);
  const int number = static_cast<int>(formats.size());
  added.name = "Normal-" + IntToString(left) + "." + IntToString(right);
  added.left = added.indent = left * kTwipsPerColumn;
  added.right = right * kTwipsPerColumn;
  added.next = number;
  document.EditHeaderKeepingLayout().formats.push_back(std::move(added));
  return number;
}

bool IsForTestimony(const CEngDoc& document, int format) {
  switch (document.GetPghFormat(format).base) {
    case kPghQuestion:
    case kPghAnswer:
    case kPghSpeaker:
    case kPghNormal:
      return true;
    default:
      return false;
  }
}

bool HoldsTestimony(const CEngDoc& document, const CParagraph& paragraph) {
  return !paragraph.IsPrintCommand() && IsForTestimony(document, paragraph.GetFormat());
}

bool IsBehindWrittenLetter(const CDocHandle& at) {
  const CParagraph& paragraph = at.GetParagraph();
  const int last = paragraph.text().PreviousText(at.index());
  if (last == -1 || paragraph.GetStrokeNumberAt(last).count == 0) return false;
  return IsStrokeText(paragraph.GetRunAttributesAt(last).type);
}

bool TakesTestimony(const CDocHandle& end, int next_format) {
  const CEngDoc& document = end.GetDocument();
  const int format = end.GetParagraphFormat();
  if (end.IsPrintCommand()) return false;
  if (IsForTestimony(document, format)) return true;
  if (IsForTestimony(document, next_format)) return false;
  if (end.GetParagraphStrokes() > 0 || IsBehindWrittenLetter(end)) return true;
  const int usual = document.user().settings.document.default_pgh;
  return (format == next_format || format == usual) && !IsInBrackets(end.GetParagraphText());
}

}  // namespace quorvex
