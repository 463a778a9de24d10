#include "document/xml/reading_limits.h"

#include <algorithm>
#include <utility>

#include "document/model/text_codes.h"

namespace quorvex::xml {

bool HasTooManyAttributes(std::string_view xml) {
  constexpr int kMostOfRoot = 256;
  constexpr int kMostOfOthers = 32;
  int long_tags = 0;
  int values = 0;
  bool in_tag = false;
  char quote = 0;
  for (const char c : xml) {
    if (c == '<') {  // no value may contain "<", so this is certainly a tag
      in_tag = true;
      values = quote = 0;
    } else if (quote != 0) {
      if (c == quote) quote = 0;
    } else if (c == '>') {
      in_tag = false;
    } else if (in_tag && (c == '"' || c == '\'')) {
      quote = c;
      if (++values > kMostOfRoot || (values == kMostOfOthers + 1 && ++long_tags > 1)) return true;
    }
  }
  return false;
}

void CorrectCounts(TranscriptData& data) {
  using enum DocInfoKey;
  constexpr int kLargest = 1 << 30;
  for (const DocInfoKey key :
       {kSaveId, kTimeEdited, kPagesBilled, kPages, kLines, kFolios, kWords, kChars, kPagesCounted,
        kEntries, kConflicts, kConflictsSelected, kUntranslated, kParagraphs}) {
    const int count = data.GetInfoInt(key);
    if (count < 0 || count > kLargest) data.info[key] = u"0";
  }
}

void StrokeClaims::Limit(ParagraphContent& paragraph) {
  int left = static_cast<int>(paragraph.units.size()) + spare_;
  const auto grant = [&left](int claimed) {
    const int granted = std::clamp(claimed, 0, left);
    left -= granted;
    return granted;
  };
  paragraph.attributes.strokes = grant(paragraph.attributes.strokes);

  const std::u16string& text = paragraph.text;
  std::u16string corrected;
  std::size_t copied = 0;
  for (std::size_t i = 0; (i = text.find(kStrokesCode, i)) != text.npos; ++i) {
    const TextCode code = ReadCode(text, i);
    const int granted = grant(std::max(code.value, 1));
    if (code.value <= std::max(granted, 1)) continue;
    corrected.append(text, copied, i - copied);
    corrected += EncodeCode(kStrokesCode, granted);
    copied = i + code.length;
  }
  if (copied > 0) paragraph.text = corrected.append(text, copied);
  spare_ = std::min(spare_, left);
}

}  // namespace quorvex::xml
