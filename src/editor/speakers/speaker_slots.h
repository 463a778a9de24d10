#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "settings/values/speaker_entry.h"

namespace quorvex {

class CEngDoc;

// A list of speakers is a row of slots. Shortcut, colour and seat belong to the slot; the names and
// the group move from one to another. A microphone stays whole: its shortcut names its channel.

using SpeakerList = std::vector<SpeakerEntry>;

bool IsEmpty(const SpeakerEntry& speaker);
/// Whether it stands on the seating chart for a channel of the recording.
bool IsMicrophone(const SpeakerEntry& speaker);

/// The slots that both have get shortcut and colour of `from`, but for microphones.
void CopySlotLooks(const SpeakerList& from, SpeakerList& to);
/// The same, and slots that the list lacks are appended, names and all.
void BorrowSlots(const SpeakerList& master, SpeakerList& list);

/// Puts a speaker into a slot, and returns that. Beyond the last slot the speaker is appended
/// whole.
int InsertSpeaker(SpeakerList& list, int slot, const SpeakerEntry& speaker);
void DeleteSpeaker(SpeakerList& list, int slot);
/// False when one of them isn't in the list.
bool SwapSpeakers(SpeakerList& list, int one, int other);

/// What typing a shortcut or a name leads to.
struct SpeakerMatch {
  int slot = 0;  ///< the list's size when none is free for a new name
  bool by_shortcut = false;
  bool has_longer = false;  ///< another shortcut begins with what was typed
};
SpeakerMatch MatchSpeaker(const SpeakerList& list, std::string_view typed);

/// The speaker whose name stands in a label, in capitals or not; the longest name wins. -1: none.
int FindSpeakerOfLabel(const SpeakerList& list, std::u16string_view label);

}  // namespace quorvex
