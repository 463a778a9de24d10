#include "editor/listening/dictated_words.h"

#include "audio/speech/session/speech_corrections.h"
#include "audio/speech/sp_engine.h"
#include "core/files/paths.h"
#include "core/prompts.h"
#include "core/time/clock.h"
#include "document/job/edit_time.h"
#include "editor/edit_session.h"
#include "settings/user_set.h"
#include "string_ids/audio.h"

namespace quorvex {
namespace {

CSpEngine* FindEngineFor(const CEngDoc& document) {
  return HasVoiceData(document) ? GetSpeechEngine() : nullptr;
}

std::int32_t TimeOf(const Translation& translation, int stroke) {
  return TimeBytesToMs(translation.paragraph->GetStrokeUnit(stroke).time);
}

}  // namespace

std::optional<SpokenRange> GetSpokenRange(const Stretch& words) {
  const std::optional<Translation> first = TranslationAt(words.start);
  const std::optional<Translation> last = TranslationBefore(words.end);
  if (!first || !last || last->strokes.count == 0 || !words.start.IsBefore(words.end)) return {};
  return SpokenRange{TimeOf(*first, first->strokes.first),
                     TimeOf(*last, last->strokes.end() - 1) + 1};
}

void PlaySpeechInput(EditSession& edit) {
  CSpEngine* const engine = FindEngineFor(edit.document());
  if (!engine || !engine->ConfirmMicrophoneOff()) return;
  if (!edit.block.IsEmpty()) return PlayDictatedWords({edit.block.start(), edit.block.end()});
  const std::optional<Translation> here = TranslationAt(edit.cursor);
  const std::int32_t start = here && here->strokes.count > 0
                                 ? TimeOf(*here, here->strokes.first)
                                 : TimeBytesToMs(edit.cursor.GetTime().time);
  engine->PlaySpeechAudio(edit.document(), {start, SpokenRange::kToTheEnd});
}

void PlayDictatedWords(const Stretch& words) {
  CEngDoc& document = words.start.GetDocument();
  CSpEngine* const engine = FindEngineFor(document);
  if (!engine) return;
  if (const auto range = GetSpokenRange(words)) engine->PlaySpeechAudio(document, *range);
}

std::vector<std::string> RequestSpeechChoices(const Stretch& words) {
  CEngDoc& document = words.start.GetDocument();
  CSpEngine* const engine = FindEngineFor(document);
  const std::optional<SpokenRange> range = engine ? GetSpokenRange(words) : std::nullopt;
  return range ? engine->SelectSpeechRange(document, *range) : std::vector<std::string>();
}

void RecordSpeechCorrection(const DixEntry& entry, const Stretch& words) {
  CEngDoc& document = words.start.GetDocument();
  if (!HasVoiceData(document)) return;
  const std::optional<SpokenRange> range = GetSpokenRange(words);
  if (!range) return void(ShowAlert(str::kEmptySpeechCorrection));
  CSpEngine* const engine = GetSpeechEngine();
  const bool at_once = !document.user().settings.translation.defer && engine &&
                       !engine->IsMicrophoneOn() && PathExists(GetSpeechFile(document));
  if (at_once && engine->ApplyCorrection(document, *range, entry.text)) return;
  const Result recorded =
      AppendSpeechCorrection(GetCorrectionsFile(document.GetPath()),
                             {KeysToStenoText(kTextLayout, entry.key), entry.text, *range});
  if (!recorded) ShowAlert(str::kSpeechFailure, Buttons::kOk, recorded.reason());
}

}  // namespace quorvex
