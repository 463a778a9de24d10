#include "document/sharing/speaker_merge.h"

#include <algorithm>
#include <map>
#include <set>

#include "document/model/entry_names.h"

namespace quorvex {
namespace {

using Speakers = std::vector<SpeakerEntry>;
/// Who stands in which place of a list: a number for each person, 0 for a free place.
using Places = std::vector<int>;

bool IsFree(const SpeakerEntry& speaker) {
  return speaker.master.empty() && speaker.current.empty();
}

/// What belongs to the place in the list, as its shortcut, and not to the person.
void CopyLooks(const SpeakerEntry& from, SpeakerEntry& to) {
  to.hotkey = from.hotkey;
  to.color = from.color;
  to.x = from.x;
  to.y = from.y;
}

SpeakerEntry PersonOf(SpeakerEntry speaker) {
  CopyLooks({}, speaker);
  return speaker;
}

using Names = std::vector<std::string>;

Names GetMaster(const SpeakerEntry& speaker) {
  return speaker.master.empty() ? Names() : Names{speaker.master};
}

/// Whoever has no name for entries gets one when renamed: the name until then.
Names GetNames(const SpeakerEntry& speaker) {
  Names names = GetEntryNames(speaker);
  if (names.empty() && !speaker.current.empty()) names.push_back(speaker.current);
  return names;
}

/// Numbers the people of a list as another list does, as far as they share a name there.
void NumberBy(Names (*get_names)(const SpeakerEntry&), const Speakers& known, const Places& numbers,
              const Speakers& list, Places& places) {
  const std::set<int> taken(places.begin(), places.end());
  std::multimap<std::string, int> people;
  for (std::size_t i = 0; i < known.size(); ++i) {
    if (taken.contains(numbers[i])) continue;
    for (const std::string& name : get_names(known[i])) people.emplace(name, numbers[i]);
  }
  std::set<int> found;
  for (std::size_t i = 0; i < list.size(); ++i) {
    for (const std::string& name : places[i] == 0 ? get_names(list[i]) : Names()) {
      const auto person = people.find(name);
      if (person == people.end() || !found.insert(person->second).second) continue;
      places[i] = person->second;
      break;
    }
  }
}

/// Somebody who has no other name is known by the place in the list.
void NumberByPlace(const Speakers& known, const Places& numbers, const Speakers& list,
                   Places& places) {
  for (std::size_t i = 0; i < std::min(list.size(), known.size()); ++i) {
    const bool is_unknown = places[i] == 0 && !IsFree(list[i]);
    const bool is_nameless = known[i].master.empty() && list[i].master.empty();
    if (is_unknown && is_nameless && std::ranges::count(places, numbers[i]) == 0) {
      places[i] = numbers[i];
    }
  }
}

void NumberNew(const Speakers& list, int& last, Places& places) {
  for (std::size_t i = 0; i < list.size(); ++i) {
    if (places[i] == 0 && !IsFree(list[i])) places[i] = ++last;
  }
}

/// Whether everybody still stands where they stood.
bool KeepsPlaces(const Places& before, const Places& now) {
  for (std::size_t i = 0; i < before.size(); ++i) {
    if (before[i] != 0 && (i >= now.size() || now[i] != before[i])) return false;
  }
  return true;
}

struct Side {
  explicit Side(const Speakers& list) : speakers(list), places(list.size()) {}

  SpeakerEntry Find(int person) const {
    const auto found = std::ranges::find(places, person);
    return found == places.end() ? SpeakerEntry() : PersonOf(speakers[found - places.begin()]);
  }
  SpeakerEntry At(std::size_t place) const {
    return place < speakers.size() ? speakers[place] : SpeakerEntry();
  }

  const Speakers& speakers;
  Places places;
};

/// Gives the same people the same numbers on all sides. Returns how many there are.
int NumberAll(Side& old, Side& theirs, Side& own) {
  int last = 0;
  NumberNew(old.speakers, last, old.places);
  for (Side* const side : {&own, &theirs}) {
    NumberBy(GetMaster, old.speakers, old.places, side->speakers, side->places);
    NumberBy(GetNames, old.speakers, old.places, side->speakers, side->places);
    NumberByPlace(old.speakers, old.places, side->speakers, side->places);
  }
  NumberNew(own.speakers, last, own.places);
  NumberBy(GetNames, own.speakers, own.places, theirs.speakers, theirs.places);
  NumberNew(theirs.speakers, last, theirs.places);
  return last;
}

/// The order of a side that has moved people, or else the own one.
Places ChoosePlaces(const Side& old, const Side& theirs, const Side& own) {
  const bool is_theirs =
      !KeepsPlaces(old.places, theirs.places) && KeepsPlaces(old.places, own.places);
  Places places = is_theirs ? theirs.places : own.places;
  const bool has_grown = theirs.places.size() > old.places.size();
  if (has_grown && places.size() < theirs.places.size()) places.resize(theirs.places.size());
  return places;
}

/// The dialogs fill these in from each user's own list, so nobody is told of a difference.
void MergeLooks(const ChangeTaker& take, const SpeakerEntry& old, const SpeakerEntry& theirs,
                SpeakerEntry own, SpeakerEntry& merged) {
  take(old.hotkey, theirs.hotkey, own.hotkey);
  take(old.color, theirs.color, own.color);
  take(old.x, theirs.x, own.x);
  take(old.y, theirs.y, own.y);
  CopyLooks(own, merged);
}

}  // namespace

MergedNames MergeSpeakers(const ChangeTaker& take, const Speakers& base, const Speakers& theirs,
                          Speakers& own) {
  const Speakers before = own;
  Side old(base);
  Side there(theirs);
  Side here(before);
  const int count = NumberAll(old, there, here);
  Places places = ChoosePlaces(old, there, here);

  MergedNames names;
  own.assign(places.size(), {});
  for (int person = 1; person <= count; ++person) {
    const SpeakerEntry was = old.Find(person);
    const SpeakerEntry wanted = there.Find(person);
    SpeakerEntry merged = here.Find(person);
    const bool is_taken = take(was, wanted, merged);
    if (wanted.current != merged.current) {
      if (!is_taken) names.refused.push_back(wanted.current.empty() ? was.current : wanted.current);
      if (!wanted.current.empty()) names.different.push_back(wanted.current);
    }
    if (IsFree(merged)) continue;  // one side has deleted him
    auto place = std::ranges::find(places, person);
    if (place == places.end()) place = std::ranges::find(places, 0);
    if (place == places.end()) {
      own.emplace_back();
      place = places.insert(place, person);
    }
    *place = person;
    own[place - places.begin()] = std::move(merged);
  }
  std::erase_if(names.different, [&own](const std::string& name) {
    return std::ranges::count(own, name, &SpeakerEntry::current) > 0;
  });
  for (std::size_t i = 0; i < own.size(); ++i) {
    MergeLooks(take, old.At(i), there.At(i), here.At(i), own[i]);
  }
  return names;
}

}  // namespace quorvex
