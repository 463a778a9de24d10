#include "editor/speakers/speaker_slots.h"

#include <algorithm>

#include "core/text/chars.h"
#include "core/text/code_page.h"

namespace quorvex {
namespace {

void CopyPerson(const SpeakerEntry& from, SpeakerEntry& to) {
  to.master = from.master;
  to.current = from.current;
  to.group = from.group;
}

bool HasSlot(const SpeakerList& list, int slot) { return slot >= 0 && slot < std::ssize(list); }

bool HoldsWords(std::u16string_view text, std::u16string_view words) {
  for (auto at = text.find(words); at != text.npos; at = text.find(words, at + 1)) {
    const std::size_t end = at + words.size();
    const bool begins_word = at == 0 || !IsWordChar(text[at - 1]);
    if (begins_word && (end == text.size() || !IsWordChar(text[end]))) return true;
  }
  return false;
}

std::u16string AsCompared(std::u16string text) {
  std::erase(text, u'_');
  return ToUpperW(text);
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
  if (!HasSlot(list, slot)) {
    list.push_back(speaker);
    return static_cast<int>(list.size()) - 1;
  }
  if (!IsEmpty(list.back())) list.push_back(speaker);
  for (auto i = std::ssize(list) - 1; i > slot; --i) CopyPerson(list[i - 1], list[i]);
  CopyPerson(speaker, list[slot]);
  return slot;
}

void DeleteSpeaker(SpeakerList& list, int slot) {
  if (!HasSlot(list, slot)) return;
  if (!HasSlot(list, slot + 1)) return list.pop_back();
  for (int i = slot; HasSlot(list, i + 1); ++i) CopyPerson(list[i + 1], list[i]);
  CopyPerson({}, list.back());
}

bool SwapSpeakers(SpeakerList& list, int one, int other) {
  if (!HasSlot(list, one) || !HasSlot(list, other)) return false;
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
  match.slot = find([&](const SpeakerEntry& speaker) {
    return ToUpperCase(speaker.current).starts_with(ToUpperCase(typed));
  });
  if (HasSlot(list, match.slot)) return match;
  match.slot = find([](const SpeakerEntry& speaker) { return speaker.current.empty(); });
  return match;
}

int FindSpeakerOfLabel(const SpeakerList& list, std::u16string_view label) {
  const std::u16string text = AsCompared(std::u16string(label));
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
