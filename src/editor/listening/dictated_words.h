#pragma once

#include <optional>
#include <string>
#include <vector>

#include "audio/speech/session/speech_corrections.h"
#include "audio/speech/words/speech_index.h"
#include "translation/globals/translations.h"

namespace quorvex {

class EditSession;

// Editing what was dictated. Nothing here does anything in a transcript without voice data.

/// When the words of a stretch were said; nothing when it has no strokes.
std::optional<SpokenRange> GetSpokenRange(const Stretch& words);

/// Plays the block, or from the cursor on. Asks first if the microphone is on.
void PlaySpeechInput(EditSession& edit);
/// Silent while the microphone is on.
void PlayDictatedWords(const Stretch& words);
/// What the recogniser thinks they may have been; nothing while the microphone is on.
std::vector<std::string> RequestSpeechChoices(const Stretch& words);
/// What these words were dictated as, with their present text; nothing when somebody has typed
/// them.
std::optional<SpeechCorrection> ReadDictation(const Stretch& words);
/// Tells the engine at once, or puts it aside in the corrections file. The same one is told once.
void TellCorrection(CEngDoc& document, SpeechCorrection correction);
/// The words are about to become the entry's text.
void RecordSpeechCorrection(const DixEntry& entry, const Stretch& words);

}  // namespace quorvex
