#pragma once

#include <filesystem>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "dictionary/dix_entry.h"
#include "document/model/air_edit.h"
#include "document/model/transcript_header.h"
#include "translation/session/live_mark.h"

namespace quorvex {

class BegunParagraphs;
class CEngDoc;
class CTranThread;
class CWriter;
class IncludedTexts;
class SessionHost;
class SessionRecorder;
class TextOnAir;

/// Where strokes come from and how they are shown, as chosen in the window "Translate notes".
enum class TranslationMode : int {
  kTranAndEdit = 0,     ///< a notes file, while the user already edits
  kQuickTran = 1,       ///< a notes file in one go
  kRealtime = 2,        ///< the writer
  kVirtualRealtime = 3  ///< a notes file as if it were being written now
};

struct TranslationRequest {
  TranslationMode mode = TranslationMode::kTranAndEdit;
  std::filesystem::path notes;
  std::vector<JobDictionaryRef> dictionaries;
  bool one_button = false;  ///< the writer goes on where it was, without a question
  /// The user's initial block is also wanted behind the text that the transcript has already.
  bool initial_block_again = false;
  bool enable_output = true;  ///< live text goes to the realtime outputs
  /// Set when the transcript replaces an interrupted one. Realtime goes on in it as it would have
  /// there.
  std::optional<LiveSwitches> replaced_session = {};
  /// What these notes have begun in an earlier transcript: the new one has the same speakers.
  std::shared_ptr<const BegunParagraphs> earlier_paragraphs = {};
  /// The stored texts that these notes have put in there.
  std::shared_ptr<const IncludedTexts> earlier_texts = {};
  /// Which strokes of the notes a new transcript is to do without.
  std::vector<bool> left_out = {};
  /// Behind which strokes no pause ends an outline, since a global has reached over it in an
  /// earlier transcript (`ListStrokesWithinEntries`).
  std::set<std::string> within_entries = {};
  /// What strokes are to write whatever the dictionaries have, by the identity of the first one.
  std::map<std::string, DixEntry> written = {};
  /// What viewers have of an earlier transcript that this one replaces.
  std::shared_ptr<const TextOnAir> earlier_text_on_air = {};
  /// From which strokes of the notes on text was on air when they were written, or off, as their
  /// own job tells it (`GetAllChangesOfAirMark`). A replay sends nobody what was off the record.
  std::map<std::string, AirMark> changes_of_air_mark = {};
  /// Makes the writer of whoever practises, whose strokes belong to no job.
  std::function<std::unique_ptr<CWriter>()> make_writer = {};
  /// Nothing but the transcript changes: notes aren't marked, and no use of an entry counts.
  bool is_for_copy = false;
  /// Nobody has asked for it, and realtime may wait, so nothing is asked, told or cancelled.
  bool is_unasked = false;
};

/// Starts translating into a transcript, at its end. The caller sees to it that only one
/// translation runs at a time. False when it could not start: the user has been told, and the
/// transcript has no translation.
///
/// Realtime takes the `writer` that OpenWriterFor has opened, or opens one itself.
///
/// A quick translation is over when this returns. Every other one goes on with PumpTranslation
/// until its notes end or somebody ends it (DetachRealtime in document/close_transcript.h).
bool BeginTranslation(CEngDoc& document, const TranslationRequest& request, SessionHost& host,
                      std::unique_ptr<CWriter> writer = {});

/// Opens the writer for realtime that is about to begin in a transcript. Whoever asks the user
/// anything before BeginTranslation calls this first: what is written meanwhile waits in the
/// writer. None when that can't be opened.
std::unique_ptr<CWriter> OpenWriterFor(const CEngDoc& document, const TranslationRequest& request,
                                       SessionHost& host);
/// To be called when no session takes that writer: strokes that only it has are added to the job.
void DismissWriter(std::unique_ptr<CWriter> writer, const std::filesystem::path& transcript);
/// Records the job's sound if the user wants that, unless it has begun already. The same goes for
/// this. `recorded_ms` is from CountRecordedMs. None when there is nothing to record with.
SessionRecorder* RecordJob(const std::filesystem::path& transcript, std::int64_t recorded_ms,
                           SessionHost& host);

/// Writes the last words of a transcript whose realtime was interrupted, for somebody who opens it.
/// Realtime can go on in it as if nobody had looked. Asks nothing, and disturbs no live session.
void TranslateInterrupted(CEngDoc& document, const std::filesystem::path& notes, SessionHost& host);

/// Writes what was read into a job's notes since it ended, as from a machine's card, for somebody
/// who opens the transcript or has it open. To be called while nothing is being translated. With
/// `may_ask`, the user is offered a sitting that the transcript lacks, as when it has come back
/// from a scopist who got it before.
void TranslateReadIn(CEngDoc& document, SessionHost& host, bool may_ask = false);

/// The last words in a copy, which is for those who read without a window: neither the job's files
/// nor any dictionary learn of it. None when the transcript lacks nothing.
std::shared_ptr<CEngDoc> CopyWithLastWords(const CEngDoc& document,
                                           const std::filesystem::path& notes, SessionHost& host);

/// The session of a transcript that is being translated; else none.
CTranThread* GetTranslationSession(const CEngDoc& document);

/// To be called by the session itself, when it has ended.
void ForgetTranslationSession(CEngDoc& document);

/// One turn of the program's pump, every 10 ms or when strokes have arrived: up to five passes,
/// divisions, and the end of the session when its notes have ended. Without `may_rest` it doesn't
/// wait for the keys of a macro.
void PumpTranslation(CEngDoc& document, bool may_rest = true);

}  // namespace quorvex
