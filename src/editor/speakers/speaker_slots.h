#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "settings/values/speaker_entry.h"

namespace quorvex {

class CEngDoc;

// A list of speakers, in which each entry is a slot. Shortcut, colour and place on the seating
// chart belong to the slot; the names and the group belong to the person and can move to another
// slot. A microphone is never taken apart, since its shortcut names its channel.

using SpeakerList = std::vector<SpeakerEntry>;

bool IsEmpty(const SpeakerEntry& speaker);
/// Whether the entry is a microphone on the seating chart, which stands for a channel of the
/// recording.
bool IsMicrophone(const SpeakerEntry& speaker);

/// Gives the slots that both lists have the shortcut and colour of `from`. Microphones are left
/// out.
void CopySlotLooks(const SpeakerList& from, SpeakerList& to);
/// Does the same, and also appends complete entries for slots that `list` lacks.
void BorrowSlots(const SpeakerList& master, SpeakerList& list);

/// Puts a speaker's names and group into a slot, moving others along. Behind the last slot, the
/// complete entry is appended. Returns the slot.
int InsertSpeaker(SpeakerList& list, int slot, const SpeakerEntry& speaker);
void DeleteSpeaker(SpeakerList& list, int slot);
/// Exchanges two speakers. False if one of them isn't in the list.
bool SwapSpeakers(SpeakerList& list, int one, int other);

/// The speaker that a typed shortcut or name stands for.
struct SpeakerMatch {
  int slot = 0;  ///< the matching one, or a free one; the size if none is free
  bool by_shortcut = false;
  bool has_longer = false;  ///< another shortcut begins with the typed one
};
SpeakerMatch MatchSpeaker(const SpeakerList& list, std::string_view typed);

/// The speaker whose name is contained in a label, in any letter case; if there are several, the
/// one with the longest name. -1 if there is none.
int FindSpeakerOfLabel(const SpeakerList& list, std::u16string_view label);

}  // namespace quorvex
