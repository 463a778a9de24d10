#pragma once

#include <filesystem>
#include <map>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "document/model/air_edit.h"
#include "document/model/paragraph_content.h"

namespace quorvex {

class CEngDoc;
class CParagraph;

// Those who read along live find the lines of a correction by their time of day. So what they have
// of a transcript is known for one day: a line of yesterday would replace one of today. The day
// ends at four in the morning, since hearings may last beyond midnight. A copy under another name
// keeps it, since a scopist's comes back under the old one. If it goes on by itself, it was never
// on air. A job that is renamed goes on under the name that they know.

/// When it ends, in milliseconds.
inline constexpr int kEndOfDayOnAir = 4 * 60 * 60 * 1000;
/// The date of this day.
std::string DescribeDayOnAir();
/// Whether the transcript's air marks are of today, whatever its name is.
bool WasOnAirToday(const CEngDoc& document);
/// The transcript's path with the name by which those who read along know the job today.
std::filesystem::path GetPathOnAir(const CEngDoc& document);
/// Whether the transcript's air marks are of a day that has ended.
bool HasDayOnAirEnded(const CEngDoc& document);
/// To be called before realtime goes on. Live text never continues the lines of an earlier session,
/// and of what was written on another day nobody has anything.
void GoOnOnAir(CEngDoc& document);
/// Keeps the mark of what was written last in realtime, and when that was.
void KeepLastAirMark(CEngDoc& document, AirMark mark);
AirMark GetLastAirMark(const CEngDoc& document);
/// To be called with each stroke and the mark for what it writes. Its words may be deleted before
/// the notes are translated again.
void KeepAirMark(CEngDoc& document, const ParagraphUnit& stroke, AirMark mark);
/// Today's strokes from which on others had another mark, by their identity. Before them all are
/// off air.
std::map<std::string, AirMark> GetChangesOfAirMark(const CEngDoc& document);
/// The same for all days.
std::map<std::string, AirMark> GetAllChangesOfAirMark(const CEngDoc& document);
/// What a transcript keeps, in front of what it knows itself, for strokes that have come from
/// elsewhere.
std::u16string DescribeEarlierChanges(const std::vector<std::pair<std::string, AirMark>>& changes);
/// Whether output was off when realtime ended. Whoever was interrupted is still off the record.
bool HasEndedOffAir(const CEngDoc& document);
/// The same if that was only just now: a colleague takes over, or a cable was changed.
bool HasJustEndedOffAir(const CEngDoc& document);
/// To be called when live text begins to go out for the first time that day, and once more when
/// text of before has come since.
void BeginDayOnAir(CEngDoc& document);
/// Whether that has been done since `GoBackOnAir`.
bool HasBegunDayOnAir(const CEngDoc& document);
/// To be called when an earlier version takes the place of the present one. If it was on air today
/// as the same job, it goes on as that, and counts like text of another day. False otherwise: then
/// nobody has anything of it.
bool GoBackOnAir(const CEngDoc& present, CEngDoc& earlier);
/// Whether that was done today, and live text goes on behind it. Viewers may have had what counts
/// as text of another day then.
bool HasGoneBackOnAir(const CEngDoc& document);
/// The last paragraph that was there before that; null when today's text is the first. Viewers may
/// still have lines from then, and nobody knows which. One that goes on today counts as today's.
const CParagraph* FindLastOfEarlierDays(const CEngDoc& document);
/// The first stroke of today in a paragraph that was begun on an earlier day; -1 in all others.
/// What is redacted in its earlier text has to leave together with the rest, so then it's -1, too.
int FindStrokeOfToday(const CEngDoc& document, const CParagraph& paragraph);
/// What is typed while nothing is translated is for those who had the text before it was, if it
/// goes on today.
void RecallAirMark(CEngDoc& document);

/// Page and line at which viewers know each paragraph to begin, by its id.
struct ToldPlaces {
  explicit ToldPlaces(CEngDoc&) {}

  std::map<int, std::pair<int, int>> all;
};

/// How often the reporter has sent text to viewers by hand.
struct SentByHand {
  explicit SentByHand(CEngDoc&) {}

  int times = 0;
};

/// How often realtime has gone on, and with that ended the lines of before.
struct SittingsOnAir {
  explicit SittingsOnAir(CEngDoc&) {}

  int times = 0;
};

/// Paragraphs whose corrections a viewer still waits for, by their ids. In the file they count as
/// due: what waits in an output goes with the program.
struct CorrectionsUnderWay {
  explicit CorrectionsUnderWay(CEngDoc&) {}

  std::set<int> paragraphs;
};

}  // namespace quorvex
