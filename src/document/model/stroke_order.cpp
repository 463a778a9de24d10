#include "document/model/stroke_order.h"

#include <algorithm>

#include "core/text/base64.h"
#include "core/text/chars.h"
#include "core/text/strings.h"
#include "dictionary/entry_pieces.h"
#include "document/editing/split_join.h"
#include "document/model/stroke_identity.h"

namespace quorvex {
namespace {

constexpr int kDayInFrames = 24 * 60 * 60 * 30;

/// A stroke, and how many like it stand in front of it: some notes have no times.
std::pair<std::string, int> ReadPlace(const std::string& place) {
  const std::size_t number = place.find('-');
  if (number == std::string::npos) return {};
  std::string identity = DecodeBase64(place.substr(0, number));
  if (identity.size() != kStrokeIdentitySize) return {};
  return {std::move(identity), StringToInt(place.substr(number + 1))};
}

}  // namespace

StrokeOrder::StrokeOrder(const CEngDoc& document) {
  strokes_.reserve(CountStrokesBefore(document.GetLastParagraph()) +
                   document.GetLastParagraph().GetUnitCount());
  for (const CParagraph* at = &document.GetFirstParagraph(); at; at = at->Next()) {
    const auto& units = at->units().all();
    strokes_.insert(strokes_.end(), units.begin(), units.end());
  }
}

std::string StrokeOrder::Describe(int strokes) const {
  if (strokes <= 0 || strokes > std::ssize(strokes_)) return {};
  const std::string last = IdentifyStroke(strokes_[strokes - 1]);
  const auto before = strokes_.begin() + strokes - 1;
  const auto like_it = std::count_if(strokes_.begin(), before, [&](const ParagraphUnit& each) {
    return each.keys == before->keys && IdentifyStroke(each) == last;
  });
  return EncodeBase64(last) + '-' + std::to_string(like_it);
}

int StrokeOrder::Find(const std::string& place) const {
  auto [identity, like_it] = ReadPlace(place);
  if (identity.empty()) return -1;
  const StenoKeys keys = KeysAt(identity, 0);
  for (std::size_t i = 0; i < strokes_.size(); ++i) {
    if (strokes_[i].keys != keys || IdentifyStroke(strokes_[i]) != identity) continue;
    if (like_it-- == 0) return static_cast<int>(i) + 1;
  }
  return -1;
}

int StrokeOrder::FindByTime(const std::string& place) const {
  const std::string identity = ReadPlace(place).first;
  if (identity.empty()) return -1;
  const int wanted = FrameOfDay(identity);
  for (std::size_t i = 1; i < strokes_.size(); ++i) {
    const int before = FrameOfDay(IdentifyStroke(strokes_[i - 1]));
    const int passed = FrameOfDay(IdentifyStroke(strokes_[i])) - before;
    const int until = (wanted - before + kDayInFrames) % kDayInFrames;
    if (until < (passed + kDayInFrames) % kDayInFrames) return static_cast<int>(i);
  }
  return -1;
}

int StrokeOrder::FindStroke(const ParagraphUnit& stroke) const {
  if (stroke.time == StrokeTime()) return -1;
  const auto found = std::ranges::find_if(strokes_, [&](const ParagraphUnit& each) {
    return each.keys == stroke.keys && each.time == stroke.time &&
           each.milliseconds == stroke.milliseconds;
  });
  return found == strokes_.end() ? -1 : static_cast<int>(found - strokes_.begin());
}

bool IsWrittenWord(const CParagraph& paragraph, int index) {
  const char16_t letter = paragraph.GetCharAt(index);
  return (IsLetter(letter) || IsDigitChar(letter)) &&
         IsStrokeText(paragraph.GetRunAttributesAt(index).type);
}

StrokesOfParagraph FindLastStrokesAbove(const CParagraph& paragraph) {
  for (const CParagraph* above = paragraph.Previous(); above; above = above->Previous()) {
    const StrokeRange last = above->GetStrokeNumberAt(above->GetTextLength());
    if (last.end() > 0) return {above, last};
  }
  return {};
}

StrokesOfParagraph FindBeginning(const CParagraph& paragraph) {
  if (paragraph.GetStrokes() > 0) return {&paragraph, {0, paragraph.GetStrokes()}};
  const ParagraphTime& begun = paragraph.GetTimeStamp();
  // Behind a gap, a stroke that gives no text may have begun it.
  if (paragraph.GetUnitCount() > 0 && paragraph.GetUnit(0).time == begun.time) return {};
  const StrokesOfParagraph last = FindLastStrokesAbove(paragraph);
  if (!last.paragraph) return {};
  // The pieces of an entry get times a little apart, and nobody else's paragraph has such a time.
  const ParagraphUnit stroke = last.paragraph->GetStrokeUnit(last.GetLast());
  // One that stands below an aside comes behind its time.
  const ParagraphTime below = GetTimeBelow(paragraph.Previous(), {TimeOfNextPiece(stroke.time), 0});
  const bool is_of_entry =
      begun.elapsed == stroke.milliseconds &&
      (IsTimeOfLaterPiece(begun.time, stroke.time) || begun.time == below.time);
  return is_of_entry ? last : StrokesOfParagraph{};
}

int CountStrokesBefore(const CParagraph& paragraph) {
  int strokes = 0;
  for (const CParagraph* at = paragraph.Previous(); at; at = at->Previous()) {
    strokes += at->GetUnitCount();
  }
  return strokes;
}

int CountStrokesBeforeSpeech(const CParagraph& paragraph) {
  const auto [above, strokes] = FindBeginning(paragraph);
  if (!above || above == &paragraph) return CountStrokesBefore(paragraph);
  return CountStrokesBefore(*above) + above->FindEntryStart(strokes.first);
}

int CountStrokesBefore(const CDocHandle& at) {
  const CParagraph& paragraph = at.GetParagraph();
  const int written = at.GetStrokeRange().end();
  return CountStrokesBefore(paragraph) + (written < paragraph.CountEntries()
                                              ? paragraph.FindEntryStart(written)
                                              : paragraph.GetUnitCount());
}

int CountWrittenStrokes(CEngDoc& document) {
  CDocHandle end(document);
  end.MoveToDocumentEnd();
  return CountStrokesBefore(end);
}

}  // namespace quorvex
