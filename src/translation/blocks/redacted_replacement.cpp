#include "translation/blocks/redacted_replacement.h"

#include <algorithm>
#include <set>
#include <string>

#include "core/files/paths.h"
#include "core/prompts.h"
#include "document/model/redaction.h"
#include "document/notes/redacted_strokes.h"
#include "string_ids/translation.h"
#include "translation/blocks/quiet_reading.h"

namespace quorvex {
namespace {

/// Whether all text of the paragraph belongs to strokes that can be told apart.
bool IsKnownByStrokes(const CParagraph& paragraph) {
  const auto has_time = [](const ParagraphUnit& stroke) { return stroke.time != StrokeTime{}; };
  return paragraph.GetStrokes() > 0 && std::ranges::all_of(paragraph.units().all(), has_time);
}

/// What is hidden in each of the other paragraphs, sorted.
std::multiset<std::u16string> ReadHidden(const CEngDoc& document) {
  std::multiset<std::u16string> all;
  for (const CParagraph* at = &document.GetFirstParagraph(); at; at = at->Next()) {
    if (IsKnownByStrokes(*at)) continue;
    const HiddenText hidden(*at, 0, at->GetTextLength());
    std::u16string text;
    for (int i = 0; i < at->GetTextLength() && !hidden.IsEmpty(); ++i) {
      if (hidden.Holds(i) && IsText(at->GetText()[i])) text += at->GetText()[i];
    }
    if (!text.empty()) all.insert(text);
  }
  return all;
}

/// Whether another version of a transcript hides what this one does, though somebody may have
/// edited it there.
bool IsHiddenIn(const CEngDoc& other, const CEngDoc& transcript) {
  RedactedStrokes strokes(transcript);
  strokes.Follow(transcript);
  return strokes.AreHiddenIn(other) &&
         std::ranges::includes(ReadHidden(other), ReadHidden(transcript));
}

}  // namespace

bool MayReplaceRedacted(const std::filesystem::path& transcript, const CEngDoc* coming) {
  const auto present = ReadQuietly(transcript);
  return !present || !HidesAnything(*present) || (coming && IsHiddenIn(*coming, *present)) ||
         ShowAlert(str::kReplacementOpensRedacted, Buttons::kYesNoSafe, PathText(transcript)) ==
             Answer::kYes;
}

bool MayReplaceRedacted(const std::filesystem::path& transcript,
                        const std::filesystem::path& source) {
  if (!HasExtension(transcript, "QVX")) return true;
  const auto coming = source.empty() ? nullptr : ReadQuietly(source);
  return MayReplaceRedacted(transcript, coming.get());
}

}  // namespace quorvex
