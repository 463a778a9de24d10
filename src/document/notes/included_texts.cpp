#include "document/notes/included_texts.h"

#include <algorithm>
#include <string>

#include "core/text/chars.h"
#include "core/time/clock.h"
#include "dictionary/entry_pieces.h"
#include "document/job/marks_of_strokes.h"

namespace quorvex {
namespace {

std::u16string ReadFirstWord(const CParagraph& paragraph) {
  const std::u16string text = paragraph.GetPlainText();
  return {text.begin(), std::ranges::find_if(text, IsSpaceOrLockspace)};
}

/// As notes have it.
StrokeTime InFrames(StrokeTime time) {
  time.hundredths = FramesToHundredths(HundredthsToFrames(time.hundredths));
  return time;
}

}  // namespace

void IncludedTexts::Add(const CParagraph& paragraph, int stroke) {
  const std::vector<TextOfStrokes> texts = ReadTextOfStrokes(paragraph);
  const auto own = std::ranges::find_if(
      texts, [stroke](const TextOfStrokes& each) { return stroke < each.strokes.end(); });
  if (own == texts.end()) return;
  const CParagraph* first = &paragraph;
  if (own->strokes.first == 0) {
    do first = first->Previous();
    while (first && first->CountEntries() == 0);
  }
  if (!first) return;
  Text text{.time = InFrames(paragraph.GetStrokeUnit(stroke).time)};
  for (const CParagraph* at = first; at != paragraph.Next(); at = at->Next()) {
    ParagraphContent content{.attributes = at->attributes(), .text = at->GetText()};
    content.attributes.strokes = 0;
    if (at == &paragraph) content.text.resize(static_cast<std::size_t>(own->from));
    const bool has_begun_it = at == &paragraph && own->begins_paragraph;
    if (!has_begun_it) text.paragraphs.push_back(std::move(content));
  }
  all_.push_back(std::move(text));
}

std::shared_ptr<CEngDoc> IncludedTexts::Find(const StrokeTime& time, const CEngDoc& now,
                                             std::u16string_view written) const {
  const auto found = std::ranges::find_if(all_, [&time](const Text& each) {
    return each.time == time || IsTimeOfLaterPiece(time, each.time);
  });
  if (found == all_.end()) return nullptr;
  auto text = std::make_shared<CEngDoc>(now.user());
  text->EditHeader().labels = header_.labels;
  text->EditHeader().formats = header_.formats;
  text->EditHeader().fonts = header_.fonts;
  text->SetParagraphs(found->paragraphs);
  const CParagraph* at = &text->GetFirstParagraph();
  if (!written.empty()) return at->GetPlainText().starts_with(written) ? text : nullptr;
  // Others may have typed something in front of it.
  auto first = found->paragraphs.begin();
  do {
    at = at->Next();
    ++first;
  } while (at && ReadFirstWord(*at) != ReadFirstWord(now.GetFirstParagraph()));
  if (!at) return nullptr;
  text->SetParagraphs({first, found->paragraphs.end()});
  return text;
}

}  // namespace quorvex
