#include "editor/speakers/speaker_slots.h"

#include <algorithm>

#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "document/eng_doc.h"
#include "document/model/speakers.h"

namespace quorvex {
namespace {

bool HasSlot(const SpeakerList& list, int slot) { return slot >= 0 && slot < std::ssize(list); }

/// The slots from this one on that aren't microphones.
std::vector<int> PeopleFrom(const SpeakerList& list, int slot) {
  std::vector<int> people;
  for (; HasSlot(list, slot); ++slot) {
    if (!IsMicrophone(list[slot])) people.push_back(slot);
  }
  return people;
}

/// A name in the form in which names are compared. The list has them in the code page, so letters
/// that it lacks are replaced here too.
std::u16string AsCompared(std::u16string_view text) {
  std::u16string listed = StdStringToWString(WStringToStdString(text));
  std::erase(listed, u'_');
  return ToUpperW(listed);
}

/// Whether the text has these words as whole ones.
bool HoldsWords(std::u16string_view text, std::u16string_view words) {
  for (auto at = text.find(words); at != text.npos; at = text.find(words, at + 1)) {
    const std::size_t end = at + words.size();
    const bool begins_word = at == 0 || !IsWordChar(text[at - 1]);
    if (begins_word && (end == text.size() || !IsWordChar(text[end]))) return true;
  }
  return false;
}

}  // namespace

bool IsEmpty(const SpeakerEntry& speaker) {
  return speaker.master.empty() && speaker.current.empty();
}

bool IsMicrophone(const SpeakerEntry& speaker) { return speaker.current.starts_with("MICROPHONE"); }

void CopySlotLooks(const SpeakerList& from, SpeakerList& to) {
  for (std::size_t i = 0; i < std::min(from.size(), to.size()); ++i) {
    if (IsMicrophone(from[i]) || IsMicrophone(to[i])) continue;
    to[i].hotkey = from[i].hotkey;
    to[i].color = from[i].color;
  }
}

void BorrowSlots(const SpeakerList& master, SpeakerList& list) {
  CopySlotLooks(master, list);
  while (list.size() < master.size()) list.push_back(master[list.size()]);
}

int InsertSpeaker(SpeakerList& list, int slot, const SpeakerEntry& speaker) {
  std::vector<int> people = PeopleFrom(list, slot);
  if (people.empty() || !IsEmpty(list[people.back()])) {
    people.push_back(static_cast<int>(list.size()));
    list.push_back(speaker);
  }
  for (auto i = std::ssize(people) - 1; i > 0; --i)
    CopyPerson(list[people[i - 1]], list[people[i]]);
  CopyPerson(speaker, list[people.front()]);
  return people.front();
}

void DeleteSpeaker(SpeakerList& list, int slot) {
  if (!HasSlot(list, slot)) return;
  if (!HasSlot(list, slot + 1)) return list.pop_back();
  if (IsMicrophone(list[slot])) return void(list[slot] = {});
  const std::vector<int> people = PeopleFrom(list, slot);
  for (std::size_t i = 1; i < people.size(); ++i) CopyPerson(list[people[i]], list[people[i - 1]]);
  CopyPerson({}, list[people.back()]);
}

bool SwapSpeakers(SpeakerList& list, int one, int other) {
  if (!HasSlot(list, one) || !HasSlot(list, other)) return false;
  if (IsMicrophone(list[one]) || IsMicrophone(list[other])) {
    std::swap(list[one], list[other]);
    return true;
  }
  const SpeakerEntry kept = list[one];
  CopyPerson(list[other], list[one]);
  CopyPerson(kept, list[other]);
  return true;
}

SpeakerMatch MatchSpeaker(const SpeakerList& list, std::string_view typed) {
  if (typed.empty()) return {};
  const auto find = [&list](auto is_it) {
    return static_cast<int>(std::ranges::find_if(list, is_it) - list.begin());
  };
  SpeakerMatch match;
  match.slot = find([&](const SpeakerEntry& speaker) { return speaker.hotkey == typed; });
  match.by_shortcut = HasSlot(list, match.slot);
  match.has_longer = std::ranges::any_of(list, [&](const SpeakerEntry& speaker) {
    return speaker.hotkey != typed && speaker.hotkey.starts_with(typed);
  });
  if (match.by_shortcut) return match;
  const std::string name = ToUpperCase(typed);
  match.slot = find([&](const SpeakerEntry& each) { return ToUpperCase(each.current) == name; });
  if (HasSlot(list, match.slot)) return match;
  match.slot =
      find([&](const SpeakerEntry& each) { return ToUpperCase(each.current).starts_with(name); });
  if (HasSlot(list, match.slot)) return match;
  match.slot = find([](const SpeakerEntry& speaker) { return speaker.current.empty(); });
  return match;
}

int FindSpeakerOfLabel(const SpeakerList& list, std::u16string_view label) {
  const std::u16string text = AsCompared(label);
  int found = -1;
  std::size_t longest = 0;
  for (int slot = 0; HasSlot(list, slot); ++slot) {
    const std::u16string name = AsCompared(StdStringToWString(list[slot].current));
    if (name.size() <= longest || !HoldsWords(text, name)) continue;
    found = slot;
    longest = name.size();
  }
  return found;
}

}  // namespace quorvex
