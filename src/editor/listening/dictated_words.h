#pragma once

#include <optional>
#include <string>
#include <vector>

#include "audio/speech/session/speech_corrections.h"
#include "audio/speech/words/speech_index.h"
#include "translation/globals/translations.h"

namespace quorvex {

class EditSession;

// Functions for text that was dictated. They do nothing in a transcript without voice data.

/// Plays the dictation of the block, or from the cursor on. If the microphone is on, it asks first.
void PlaySpeechInput(EditSession& edit);
/// Plays the dictation of these words, but not while the microphone is on.
void PlayDictatedWords(const Stretch& words);
/// What else the recogniser thinks the words may have been; nothing while the microphone is on.
std::vector<std::string> RequestSpeechChoices(const Stretch& words);
/// The words as they were dictated, with their present text; nothing when they were typed.
std::optional<SpeechCorrection> ReadDictation(const Stretch& words);
/// Tells the recogniser of a correction, or stores it in the corrections file if there is no
/// recogniser. A correction that is repeated is told only once.
void TellCorrection(CEngDoc& document, SpeechCorrection correction);
/// To be called before the words are replaced by an entry's text: tells the recogniser of that
/// correction.
void RecordSpeechCorrection(const DixEntry& entry, const Stretch& words);

}  // namespace quorvex
