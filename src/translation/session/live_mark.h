#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <vector>

#include "core/steno/steno.h"
#include "realtime/unsent_text.h"

namespace quorvex {

class CEngDoc;
class CNoteDoc;

// A transcript bears a mark from the start of realtime to its orderly end. One that is found with
// the mark was interrupted: its notes, which are written first, may be some strokes ahead of it.
// Without the mark, strokes that it lacks were taken out on purpose.

/// Sets the mark: the strokes of the notes from `first_note` on belong to this transcript.
/// `begins_sitting` says that a new sitting begins with them. `notes` is only given when their file
/// isn't the one that the next session would open by itself. With `are_others`, the user has chosen
/// another job's, where these strokes stay.
void SetLiveMark(CEngDoc& document, int first_note, bool begins_sitting,
                 const std::filesystem::path& notes = {}, bool are_others = false);
void ForgetLiveMark(CEngDoc& document);
bool WasInterrupted(const CEngDoc& document);

/// Where the notes of an interrupted transcript end in the writer, as `MachineBookmark` puts it.
/// The computer on which a copy goes on knows it from there alone.
std::string FindLivePlace(const CEngDoc& document);
void KeepLivePlace(CEngDoc& document, const std::string& place);

/// Whether these notes were written lately enough for their job to be the one that a reporter means
/// when her computer works again.
bool MayGoOn(const std::filesystem::path& notes);

/// Whether output stays off when realtime goes on: whoever was off the record when the program
/// died, or has stopped only just now, still is.
bool GoesOnOffAir(const CEngDoc& document);

/// What the user had switched in an interrupted session, and what waited to go out. A new
/// translation that replaces the transcript takes it over: realtime goes on there, and who was off
/// the record still is.
struct LiveSwitches {
  std::u16string air_mark;
  std::u16string outputs_off;
  UnsentText unsent = {};
};
/// None when the transcript wasn't interrupted.
std::optional<LiveSwitches> FindLiveSwitches(const CEngDoc& document);
void KeepLiveSwitches(CEngDoc& document, const LiveSwitches& switches);

/// Whether the notes have got any strokes since the mark was set.
bool HasNewNotes(const CEngDoc& document, const CNoteDoc& notes);

/// Whether the stroke with this index in the notes is the first one of the interrupted sitting.
bool BeginsSitting(const CEngDoc& document, int note);

/// The file in which the strokes of an interrupted transcript went on, as when their disk was full.
/// Empty when they stayed where they were.
std::filesystem::path FindMovedNotes(const CEngDoc& document);
/// The same if they are another job's, which the user had chosen, and still there.
std::filesystem::path FindOthersNotes(const CEngDoc& document);

/// A stroke of the notes as the transcript has it. Those that were read from a machine tell what
/// was pressed, before the user's rules of misstrokes.
std::optional<TimedStroke> ReadNote(const CNoteDoc& notes, int index);

/// The index behind the last stroke of the notes that the transcript has. Those before `from` are
/// taken for known.
int FindFirstWithoutText(const CEngDoc& document, const CNoteDoc& notes, int from);

/// The index of the first stroke in the notes that has not reached an interrupted transcript, or
/// the number of strokes when all have. Nothing when the transcript wasn't interrupted.
std::optional<int> FindMissedNotes(const CEngDoc& document, const CNoteDoc& notes);

/// Whether the transcript comes from these notes, and not from another job's.
bool ComesFrom(const CEngDoc& document, const CNoteDoc& notes);

/// How many strokes the notes held from which the transcript was written last. None when it doesn't
/// know them.
int CountHeld(const CEngDoc& document);

/// The strokes that the notes held at their end and only the transcript still has: their disk was
/// full when the program died, or an earlier copy of them has come back. None when the notes have
/// gone on by themselves.
std::vector<TimedStroke> FindLostNotes(const CEngDoc& document, const CNoteDoc& notes);

}  // namespace quorvex
