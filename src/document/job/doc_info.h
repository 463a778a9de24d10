#pragma once

namespace quorvex {

/// Items of a transcript's header information. Files and reports refer to the numbers.
enum class DocInfoKey : int {
  kVersion = 0,  ///< version that last opened the transcript
  kUser = 1,     ///< who created it
  kScopist = 2,
  kEditor = 3,  ///< the last one who opened it
  kPagesBilled = 4,
  kDateTime = 5,    ///< of creation, seconds since 1970
  kTimeEdited = 6,  ///< seconds
  kPages = 7,
  kLines = 8,
  kFolios = 9,
  kWords = 10,
  kChars = 11,
  kVoice = 13,  ///< not 0: some of the text comes from speech recognition
  kPagesCounted = 14,
  kSaveId = 15,
  kEntries = 16,
  kConflicts = 17,
  kConflictsSelected = 18,
  kUntranslated = 19,
  kDueDate = 20,
  kState = 21,  ///< "translate", "edit" or "scope"
  kTotalTime = 22,
  kParagraphs = 23,
  kCreateVersion = 24,
  kLiveSince = 25,              ///< set while realtime runs, and still after a crash
  kClosingBlock = 26,           ///< written behind the text by the last session
  kDivisionStart = 27,          ///< start of the present division, if realtime cuts the text
  kLiveState = 28,              ///< what the next live text depends on
  kLiveAirMark = 29,            ///< the AirMark of what is written next
  kLiveOutputIsOff = 30,        ///< not 0: the user has switched the outputs off
  kLiveRecordingIsPaused = 31,  ///< not 0: the user has paused the recording
  kRedactedStrokes = 32,        ///< that have no text here, or not yet; see RedactedStrokes
  kNotesInText = 33,            ///< how many strokes of the job's own notes have been translated
  kDayOnAir = 34,               ///< the day of its air marks; see day_on_air.h
  kMissedText = 35,             ///< what single outputs have missed, and whom they named last
  kNameTimes = 36,              ///< when names were given behind the last stroke; see name_times.h
  kWrittenOnAir = 37,           ///< from which strokes on text was on air, or off
  kIndexEdges = 38,             ///< what tells the automatic index, see inserted_index.h
  kIndexItems = 39,             ///< what that was made from, see index_check.h
  kLetterNames = 40,            ///< stands for the names that shared letters have; see letters.h
  kGuestsEdits = 41,            ///< which of them the text has; see EditReceipts
  kUndeliveredEdits = 42,       ///< a guest's own; see undelivered_edits.h
  kSaves = 43,                  ///< that have led to the text; see SaveHistory
};

}  // namespace quorvex
