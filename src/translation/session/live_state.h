#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "realtime/unsent_text.h"
#include "translation/session/session_modes.h"
#include "translation/strokes/entry_history.h"
#include "translation/strokes/retranslation.h"
#include "translation/text/hidden_places.h"
#include "translation/text/tran_state.h"
#include "translation/text/uncorrected_pieces.h"

namespace quorvex {

class CEngDoc;
class RealtimeOutputs;

/// Words that have waited for the next one.
struct FlushedWords {
  int strokes = 0;
  bool is_number = false;  ///< which may still go on
};

/// What a live session knows beside the text: that the next word gets a capital, that a quotation
/// is open, that letters are being spelled. The transcript keeps it, and the next session goes on
/// as if this one had not ended, whether by a stop or a crash.
struct LiveState {
  TranState text;
  std::vector<EntryHistory::KeptEntry> last;
  HiddenPlaces::Kept hidden;  ///< of redacted words that were taken back
  StrokeMode mode = StrokeMode::kNormal;
  std::optional<StrokeMode> ended_mode;
  bool is_mode_chosen = false;  ///< by hand, with no stroke since
  bool looks_back = false;
  std::vector<WrittenEntries::Step> written;
  std::vector<AirMark> returned;      ///< see `ReturnedStrokes`
  std::optional<FlushedWords> early;  ///< those that were written before the next one came
  SpeakersInText speakers;    ///< as the text told them then: somebody may have corrected it since
  std::u16string last_words;  ///< with their codes, and all that stands behind them
  /// When somebody opens an interrupted transcript, its last strokes are translated for him to
  /// read, and that text was written for him, too. This is how many of the last steps in `written`
  /// did that; none when nothing was written for anybody. Realtime that goes on takes all of it
  /// back.
  std::optional<int> steps_for_reader;
  int notes = 0;                  ///< strokes that they held
  UnsentText unsent;              ///< found again though somebody has changed the end of the text
  std::vector<WaitingText> late;  ///< the same, of `UnfinishedText`
  bool is_switched_unheard = false;  ///< see `StrokeSource::IsSwitchedUnheard`
  std::uint32_t text_end = 0;        ///< tells the end of the text to which all else belongs
};

/// Keeps the state in the transcript. It belongs to the text with which that ends now.
void KeepLiveState(CEngDoc& document, LiveState state);
/// Keeps what waits to go out, and nothing that a session could otherwise go on with.
void KeepUnsentText(CEngDoc& document, const UnsentText& unsent);
/// The state that was kept. None when another version of the program has written it.
std::optional<LiveState> FindLiveState(const CEngDoc& document);
/// Whether the words that strokes had written last then are still the last ones. What others have
/// put behind them is no matter: live text goes on as behind what they type while it is written.
bool FitsTextEnd(const LiveState& state, CEngDoc& document);

/// The text from the last words on, with its codes, in the paragraph of the live end. Corrections
/// in front of them don't matter.
std::u16string ReadLiveEnd(const CDocHandle& at);

/// What the text tells of the speakers at its end. What somebody has typed there interrupts them,
/// but the last one to whom strokes have given words speaks on behind it.
SpeakersInText ReadLastSpeakers(CEngDoc& document);

/// Keeps in the transcript what the user has switched off: all outputs, or some of them alone.
void KeepOutputsOff(CEngDoc& document, bool all_are_off, const RealtimeOutputs* outputs);
/// Switches off again the outputs that were off alone. A list of other outputs stays as it is.
void SwitchOffAgain(RealtimeOutputs& outputs, const CEngDoc& document);

/// Keeps in the transcript what each output has missed while it was off alone. It gets none of that
/// as a correction, also when the job goes on later that day. Nor does anybody go on under the name
/// that its receiver shows last, if that is another speaker's.
void KeepMissedText(CEngDoc& document, RealtimeOutputs& outputs);
void RecallMissedText(RealtimeOutputs& outputs, CEngDoc& document);

}  // namespace quorvex
