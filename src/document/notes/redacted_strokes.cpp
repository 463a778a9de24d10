#include "document/notes/redacted_strokes.h"

#include <algorithm>
#include <vector>

#include "core/text/base64.h"
#include "core/text/code_page.h"
#include "core/time/clock.h"
#include "document/model/redaction.h"

namespace quorvex {
namespace {

constexpr std::size_t kSize = kKeyBytes + sizeof(StrokeTime);

bool HasTime(const ParagraphUnit& stroke) { return stroke.time != StrokeTime{}; }

/// Keys and time of a stroke. Notes keep its time in frames.
std::string Describe(const ParagraphUnit& stroke) {
  const StrokeTime& time = stroke.time;
  std::string bytes = KeyBytes(stroke.keys);
  for (const int part :
       {time.hour, time.minute, time.second, HundredthsToFrames(time.hundredths)}) {
    bytes += static_cast<char>(part);
  }
  return bytes;
}

/// For each stroke that has text in the paragraph, whether any of that is redacted.
std::vector<bool> FindRedacted(const CParagraph& paragraph) {
  const CodedText& text = paragraph.text();
  std::vector<bool> redacted(static_cast<std::size_t>(paragraph.GetStrokes()),
                             HidesStrokes(paragraph, 0));
  for (int at = text.FindCode(0, kStrokesCode); at != -1;) {
    const int behind = at + ReadCode(text.units(), at).length;
    redacted.resize(static_cast<std::size_t>(paragraph.GetStrokeNumberAt(at).end()),
                    HidesStrokes(paragraph, behind));
    at = text.FindCode(behind, kStrokesCode);
  }
  return redacted;
}

}  // namespace

RedactedStrokes::RedactedStrokes(const CEngDoc& document) : hides_words_(HidesRedacted(document)) {
  const std::string kept =
      DecodeBase64(WStringToStdString(document.GetInfoString(DocInfoKey::kRedactedStrokes)));
  for (std::size_t i = 0; i + kSize <= kept.size(); i += kSize) {
    strokes_.insert(kept.substr(i, kSize));
  }
}

void RedactedStrokes::Follow(const CEngDoc& transcript) {
  std::set<std::string> found;  // joined last: an open stroke may have the same keys and time
  for (const CParagraph* at = &transcript.GetFirstParagraph(); at; at = at->Next()) {
    // Such a paragraph may come again from a file that notes insert. No notes have an empty stroke.
    const bool has_no_strokes = at->GetUnitCount() == 0;
    if (has_no_strokes && !HiddenText(*at, 0, at->GetTextLength()).IsEmpty()) {
      found.insert(Describe({}));
    }
    const std::vector<bool> redacted = FindRedacted(*at);
    std::size_t next = 0;
    for (const ParagraphUnit& stroke : at->units().all()) {
      if (next == redacted.size() && stroke.IsCounted()) break;  // it has no text yet
      // A stroke that was taken back may have been meant for the word before it or the one behind.
      const bool follows_redacted = next > 0 && redacted[next - 1];
      const bool is_redacted =
          (next < redacted.size() && redacted[next]) || (!stroke.IsCounted() && follows_redacted);
      if (stroke.IsCounted()) ++next;
      if (is_redacted) {
        found.insert(Describe(stroke));
      } else if (HasTime(stroke)) {
        strokes_.erase(Describe(stroke));
      }
    }
  }
  strokes_.merge(found);
}

void RedactedStrokes::KeepIn(CEngDoc& document) const {
  if (hides_words_ && !HidesRedacted(document)) {
    document.EditHeaderKeepingLayout().layout.redact = 1;
  }
  std::string bytes;
  for (const std::string& stroke : strokes_) bytes += stroke;
  document.SetInfoString(DocInfoKey::kRedactedStrokes, StdStringToWString(EncodeBase64(bytes)));
}

bool RedactedStrokes::Hold(const ParagraphUnit& stroke) const {
  return HasTime(stroke) && strokes_.contains(Describe(stroke));
}

bool RedactedStrokes::AreIn(const CNoteDoc& notes) const {
  std::set<std::string> missing = strokes_;
  for (const TimedStroke& note : notes.ReadStrokes(0, notes.GetStrokeCount())) {
    const ParagraphUnit stroke(note);
    if (HasTime(stroke)) missing.erase(Describe(stroke));
  }
  return missing.empty();
}

bool RedactedStrokes::AreHiddenIn(const CEngDoc& transcript) const {
  RedactedStrokes hidden = *this;
  hidden.Follow(transcript);
  return HidesRedacted(transcript) && std::ranges::includes(hidden.strokes_, strokes_);
}

}  // namespace quorvex
