#include "document/model/name_places.h"

#include <algorithm>
#include <limits>

#include "core/text/strings.h"
#include "dictionary/entry_actions.h"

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

}  // namespace

std::set<std::string> ListShownNames(const TranscriptHeader& header) {
  std::set<std::string> names;
  for (const auto* const list : {&header.speakers, &header.former_speakers}) {
    for (const SpeakerEntry& speaker : *list) names.merge(ListShownNames(speaker));
  }
  return names;
}

std::set<std::string> ListShownNames(const SpeakerEntry& speaker) {
  std::set<std::string> names;
  for (const Period& each : Read(speaker).all) names.insert(each.name);
  names.erase("");
  return names;
}

bool IsSameName(std::string_view one, std::string_view other) {
  return one == other || PlainSpeakerName(one) == PlainSpeakerName(other);
}

bool RenameIn(StrokeStretch stretch, SpeakerEntry& speaker, const std::string& old_name,
              const std::string& new_name, const StrokeOrder& order) {
  Periods periods = Read(speaker);
  const std::string before = speaker.current;
  const auto end_name = [&](std::size_t& i, std::string name, int strokes) {
    std::string place = order.Describe(strokes);
    if (place.empty()) return false;
    periods.all.insert(periods.all.begin() + static_cast<std::ptrdiff_t>(i++),
                       {std::move(name), std::move(place)});
    ++periods.present;
    return true;
  };
  int start = 0;
  for (std::size_t i = 0; i < periods.all.size(); ++i) {
    // Strokes of the present name and of later ones are still to come.
    const int end = i < periods.present ? std::max(order.Find(periods.all[i].end), start)
                                        : std::numeric_limits<int>::max();
    const int begin = std::exchange(start, end);
    const bool is_behind = begin >= stretch.end && stretch.end != StrokeStretch().end;
    const bool is_outside = is_behind || (stretch.begin > 0 && end <= stretch.begin);
    if (is_outside || !IsSameName(periods.all[i].name, old_name)) continue;
    if (begin < stretch.begin) end_name(i, periods.all[i].name, stretch.begin);
    const bool goes_on = stretch.end < end && end_name(i, new_name, stretch.end);
    if (!goes_on) periods.all[i].name = new_name;
  }
  JoinEqualNames(periods);
  Store(periods, speaker);
  return speaker.current != before;
}

std::string WithNamesUntil(const SpeakerEntry& speaker, const std::string& place) {
  return speaker.past + speaker.current + '}' + place + '}';
}

std::vector<std::string> ListNamesAt(const SpeakerEntry& speaker, const std::string& place) {
  std::vector<std::string> names;
  bool follows = false;
  for (const auto& [name, end] : Read(speaker).all) {
    if (follows || end == place) names.push_back(name);
    follows = end == place;
  }
  return names;
}

std::string GetNameAt(const SpeakerEntry& speaker, int stroke, const StrokeOrder& order) {
  SpeakerEntry then = speaker;
  GoBackTo(stroke, then, order);
  return then.current;
}

void GoBackTo(int stroke, SpeakerEntry& speaker, const StrokeOrder& order) {
  Periods periods = Read(speaker);
  const auto holds = [&](const Period& each) { return stroke < order.Find(each.end); };
  const auto present = periods.all.begin() + static_cast<std::ptrdiff_t>(periods.present);
  const auto then = std::find_if(periods.all.begin(), present, holds);
  periods.present = static_cast<std::size_t>(then - periods.all.begin());
  periods.all.resize(periods.present + 1);
  Store(periods, speaker);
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
