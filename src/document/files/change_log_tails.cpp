#include "document/files/change_log_tails.h"

#include <algorithm>
#include <utility>

#include "core/text/surrogates.h"
#include "document/model/text_codes.h"
#include "document/xml/stored_text.h"

namespace quorvex {
namespace {

bool IsLong(const ParagraphContent& paragraph) {
  constexpr std::size_t kLongText = 200;
  constexpr std::size_t kManyStrokes = 32;
  return paragraph.text.size() >= kLongText || paragraph.units.size() >= kManyStrokes;
}

template <typename Sequence>
int CountCommonStart(const Sequence& a, const Sequence& b) {
  return static_cast<int>(std::ranges::mismatch(a, b).in1 - a.begin());
}

/// Moves an index back so that it doesn't lie within a code or a character, since the rest has to
/// be valid text by itself.
int BackToWholeUnit(const std::u16string& text, int index) {
  while (index > 0 && (IsCodeDigit(text[index]) || IsSecondHalf(text, index))) --index;
  return index;
}

}  // namespace

void LoggedTails::Shorten(TranscriptData& record) {
  const int save_id = record.GetInfoInt(DocInfoKey::kSaveId);
  if (std::exchange(save_id_, save_id) != save_id) Forget();
  for (StoredParagraph& paragraph : record.paragraphs) Shorten(paragraph);
}

void LoggedTails::Shorten(StoredParagraph& paragraph) {
  ParagraphContent& now = paragraph.content;
  if (paragraph.deleted || !IsLong(now)) {
    logged_.erase(now.id);
    return;
  }
  now.text = xml::StoredText(now.text);
  const ParagraphContent before = std::exchange(logged_[now.id], now);
  paragraph.kept_text = BackToWholeUnit(now.text, CountCommonStart(now.text, before.text));
  paragraph.kept_units = CountCommonStart(now.units, before.units);
  now.text.erase(0, paragraph.kept_text);
  now.units.erase(now.units.begin(), now.units.begin() + paragraph.kept_units);
}

}  // namespace quorvex
