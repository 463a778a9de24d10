#include "document/model/name_places.h"

#include <algorithm>
#include <limits>

#include "core/text/base64.h"
#include "core/text/strings.h"
#include "dictionary/entry_actions.h"
#include "document/model/stroke_identity.h"

namespace quorvex {
namespace {

/// A name and the place where it ends; the last name has none.
struct Period {
  std::string name;
  std::string end;
};

/// All names of a speaker. `present` is the number of the one that he has now.
struct Periods {
  std::vector<Period> all;
  std::size_t present = 0;
};

Periods Read(const SpeakerEntry& speaker) {
  const std::vector<std::string> past = SplitString(speaker.past, '}');
  const std::vector<std::string> later = SplitString(speaker.later, '}');
  Periods periods;
  for (std::size_t i = 0; i + 1 < past.size(); i += 2)
    periods.all.push_back({past[i], past[i + 1]});
  periods.present = periods.all.size();
  periods.all.push_back({speaker.current, ""});
  for (std::size_t i = 0; i + 1 < later.size(); i += 2) {
    periods.all.back().end = later[i];
    periods.all.push_back({later[i + 1], ""});
  }
  return periods;
}

void Store(const Periods& periods, SpeakerEntry& speaker) {
  speaker.past.clear();
  speaker.later.clear();
  for (std::size_t i = 0; i < periods.all.size(); ++i) {
    const auto& [name, end] = periods.all[i];
    if (i < periods.present) speaker.past += name + '}' + end + '}';
    if (i == periods.present) speaker.current = name;
    if (i > periods.present) speaker.later += periods.all[i - 1].end + '}' + name + '}';
  }
}

void JoinEqualNames(Periods& periods) {
  for (std::size_t i = 0; i + 1 < periods.all.size();) {
    if (periods.all[i].name != periods.all[i + 1].name) {
      ++i;
      continue;
    }
    periods.all.erase(periods.all.begin() + static_cast<std::ptrdiff_t>(i));
    if (i < periods.present) --periods.present;
  }
}

bool IsSame(const std::string& one, const std::string& other) {
  return one == other || PlainSpeakerName(one) == PlainSpeakerName(other);
}

constexpr int kDayInFrames = 24 * 60 * 60 * 30;

int FrameOfDay(std::string_view identity) {
  const auto part = [&](std::size_t i) {
    return static_cast<int>(static_cast<unsigned char>(identity[kKeyBytes + i]));
  };
  return ((part(0) * 60 + part(1)) * 60 + part(2)) * 30 + part(3);
}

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

int CountStrokesBefore(const CParagraph& paragraph) {
  int strokes = 0;
  for (const CParagraph* at = paragraph.Previous(); at; at = at->Previous()) {
    strokes += at->GetUnitCount();
  }
  return strokes;
}

int CountWrittenStrokes(CEngDoc& document) {
  CDocHandle end(document);
  end.MoveToDocumentEnd();
  const CParagraph& last = end.GetParagraph();
  const int written = end.GetStrokeRange().end();
  return CountStrokesBefore(last) +
         (written < last.CountEntries() ? last.FindEntryStart(written) : last.GetUnitCount());
}

std::set<std::string> ListShownNames(const CEngDoc& document) {
  std::set<std::string> names;
  for (const SpeakerEntry& speaker : document.header().speakers) {
    for (const Period& each : Read(speaker).all) names.insert(each.name);
  }
  names.erase("");
  return names;
}

bool RenameFrom(SpeakerEntry& speaker, const std::string& old_name, const std::string& new_name,
                int strokes, const StrokeOrder& order) {
  Periods periods = Read(speaker);
  const std::string before = speaker.current;
  int start = 0;
  for (std::size_t i = 0; i < periods.all.size(); ++i) {
    // Strokes of the present name and of later ones are still to come.
    const int end = i < periods.present ? std::max(order.Find(periods.all[i].end), start)
                                        : std::numeric_limits<int>::max();
    const int begin = std::exchange(start, end);
    if ((strokes > 0 && end <= strokes) || !IsSame(periods.all[i].name, old_name)) continue;
    const std::string place = begin < strokes ? order.Describe(strokes) : "";
    if (!place.empty()) {
      periods.all.insert(periods.all.begin() + static_cast<std::ptrdiff_t>(i),
                         {periods.all[i].name, place});
      ++periods.present;
      ++i;
    }
    periods.all[i].name = new_name;
  }
  JoinEqualNames(periods);
  Store(periods, speaker);
  return speaker.current != before;
}

std::string GetNameAt(const SpeakerEntry& speaker, int stroke, const StrokeOrder& order) {
  const Periods periods = Read(speaker);
  for (std::size_t i = 0; i < periods.present; ++i) {
    if (stroke < order.Find(periods.all[i].end)) return periods.all[i].name;
  }
  return speaker.current;
}

void GoToFirstName(SpeakerEntry& speaker) {
  Periods periods = Read(speaker);
  periods.present = 0;
  Store(periods, speaker);
}

std::string GetPlaceOfNextName(const SpeakerEntry& speaker) {
  return speaker.later.substr(0, speaker.later.find('}'));
}

void GoToNextName(SpeakerEntry& speaker) {
  Periods periods = Read(speaker);
  if (periods.present + 1 < periods.all.size()) ++periods.present;
  Store(periods, speaker);
}

}  // namespace quorvex
