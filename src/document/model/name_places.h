#pragma once

#include <limits>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "document/eng_doc.h"
#include "document/model/stroke_order.h"

namespace quorvex {

// A speaker may have another name from a place on: in the afternoon another witness takes the
// stand. The list of speakers keeps these places, so that notes that are translated again get each
// name where it held. A place is known by the last stroke in front of it, since notes have it, too.

/// The names that the transcript shows for speakers, here or there.
std::set<std::string> ListShownNames(const TranscriptHeader& header);
std::set<std::string> ListShownNames(const SpeakerEntry& speaker);
/// Whether names are the same but for signs that only dictionaries have.
bool IsSameName(std::string_view one, std::string_view other);

/// Strokes by their numbers: from `begin` up to `end`.
struct StrokeStretch {
  int begin = 0;
  int end = std::numeric_limits<int>::max();
};
/// Puts one name in the place of another where a speaker has it in the stretch. True if he is
/// called otherwise now.
bool RenameIn(StrokeStretch stretch, SpeakerEntry& speaker, const std::string& old_name,
              const std::string& new_name, const StrokeOrder& order);
/// All names that he has had, if the present one ends at a place: see `SpeakerEntry::past`.
std::string WithNamesUntil(const SpeakerEntry& speaker, const std::string& place);

/// The names that ended at a place, in their order, and the one that has followed them there.
/// Several can end at once if the machine wasn't heard meanwhile.
std::vector<std::string> ListNamesAt(const SpeakerEntry& speaker, const std::string& place);
/// The name that he has at a stroke.
std::string GetNameAt(const SpeakerEntry& speaker, int stroke, const StrokeOrder& order);
/// Leaves the speaker as he was at a stroke, without the names that he got behind it.
void GoBackTo(int stroke, SpeakerEntry& speaker, const StrokeOrder& order);
/// Gives the speaker the first of his names, as notes that are translated again need it.
void GoToFirstName(SpeakerEntry& speaker);
/// The place behind which the speaker has another name; empty if there is none.
std::string GetPlaceOfNextName(const SpeakerEntry& speaker);
void GoToNextName(SpeakerEntry& speaker);

}  // namespace quorvex
