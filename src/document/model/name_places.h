#pragma once

#include <set>
#include <string>
#include <utility>
#include <vector>

#include "document/eng_doc.h"

namespace quorvex {

// A speaker may have another name from a place on: in the afternoon another witness takes the
// stand. The list of speakers keeps these places, so that notes that are translated again get each
// name where it held. A place is known by the last stroke in front of it, since notes have it, too.

/// The strokes of a transcript or of its notes in their order.
class StrokeOrder {
 public:
  explicit StrokeOrder(std::vector<ParagraphUnit> strokes) : strokes_(std::move(strokes)) {}
  explicit StrokeOrder(const CEngDoc& document);

  /// The place behind that many strokes.
  std::string Describe(int strokes) const;
  /// How many strokes stand in front of the place; -1 if its stroke is missing.
  int Find(const std::string& place) const;
  /// The same by the time of day, for notes in which the stroke has been deleted.
  int FindByTime(const std::string& place) const;
  /// The number of a stroke, from 0; -1 if it is missing or has no time.
  int FindStroke(const ParagraphUnit& stroke) const;

 private:
  std::vector<ParagraphUnit> strokes_;
};

/// How many strokes stand in front of the paragraph.
int CountStrokesBefore(const CParagraph& paragraph);
/// How many strokes have their text. The others still wait.
int CountWrittenStrokes(CEngDoc& document);

/// The names that the transcript shows for speakers, here or there.
std::set<std::string> ListShownNames(const CEngDoc& document);
/// Puts one name in the place of another from behind that many strokes on. True if the speaker is
/// called otherwise now.
bool RenameFrom(SpeakerEntry& speaker, const std::string& old_name, const std::string& new_name,
                int strokes, const StrokeOrder& order);

/// The name that he has at a stroke.
std::string GetNameAt(const SpeakerEntry& speaker, int stroke, const StrokeOrder& order);
/// Gives the speaker the first of his names, as notes that are translated again need it.
void GoToFirstName(SpeakerEntry& speaker);
/// The place behind which the speaker has another name; empty if there is none.
std::string GetPlaceOfNextName(const SpeakerEntry& speaker);
void GoToNextName(SpeakerEntry& speaker);

}  // namespace quorvex
