#pragma once

namespace quorvex {

/// Items of a transcript's header information. Files and reports refer to the numbers.
enum class DocInfoKey : int {
  kVersion = 0,  ///< program that last opened the transcript
  kUser = 1,     ///< who created it
  kScopist = 2,
  kEditor = 3,  ///< who last opened it
  kPagesBilled = 4,
  kDateTime = 5,    ///< of creation, seconds since 1970
  kTimeEdited = 6,  ///< seconds
  kPages = 7,
  kLines = 8,
  kFolios = 9,
  kWords = 10,
  kChars = 11,
  kVoice = 13,  ///< not 0: holds text from speech recognition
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
  kLiveSince = 25,        ///< only while realtime has not ended in order: see translation/session
  kClosingBlock = 26,     ///< written by the last session behind its text: see translation/session
  kDivisionStart = 27,    ///< of the one being written, only while realtime cuts divisions
  kLiveState = 28,        ///< how live text goes on, as long as kLiveSince stands
  kLiveAirMark = 29,      ///< of live strokes that have no text yet; see AirMark
  kLiveOutputIsOff = 30,  ///< not 0: the user has switched it off
  kLiveRecordingIsPaused = 31,  ///< not 0: by hand
};

}  // namespace quorvex
