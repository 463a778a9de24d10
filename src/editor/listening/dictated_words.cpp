#include "editor/listening/dictated_words.h"

#include <algorithm>
#include <utility>

#include "audio/speech/session/speech_corrections.h"
#include "audio/speech/sp_engine.h"
#include "audio/transcript/timecodes.h"
#include "core/files/paths.h"
#include "core/prompts.h"
#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/time/clock.h"
#include "document/job/edit_time.h"
#include "editor/edit_session.h"
#include "settings/user_set.h"
#include "string_ids/audio.h"
#include "translation/globals/written_words.h"

namespace quorvex {
namespace {

CSpEngine* FindEngineFor(const CEngDoc& document) {
  return HasVoiceData(document) ? GetSpeechEngine() : nullptr;
}

/// Whether a word of the translation stands in front of the position. Then text at the position was
/// typed behind that word. A dictated word that is typed anew stands in front of the old one's
/// strokes.
bool EndsWordBefore(const Translation& translation, const CDocHandle& at) {
  const std::u16string text =
      translation.paragraph != at.paragraph()
          ? std::u16string()
          : at.GetParagraph().GetPlainText(std::max(translation.start, 0), at.index());
  return std::ranges::any_of(text, [](char16_t c) { return IsWordChar(c); });
}

/// The last correction that was passed on.
struct LastCorrection {
  explicit LastCorrection(CEngDoc&) {}
  SpeechCorrection value;
};

/// Whether the words come from another job, whose dictation lies elsewhere.
bool IsOfOtherJob(const Translation& words) {
  return !HasSound(words.paragraph->GetStrokeUnit(words.strokes.first).milliseconds);
}

std::int32_t TimeOf(const Translation& translation, int stroke) {
  return TimeBytesToMs(translation.paragraph->GetStrokeUnit(stroke).time);
}

/// What somebody would have got who had dictated these words: "i told smith" may be "I told Smith".
std::string WriteReading(CEngDoc& document, const std::string& reading) {
  DixEntry words;
  words.key = EncodeStenoText(kTextLayout, reading);
  words.SetLayout(kTextLayout);
  std::string written;
  for (const TranslatedEntry& each : TranslateOutline(document, words)) {
    if (each.text.starts_with('\\')) return reading;  // which one of a conflict, nobody knows
    const bool is_apart =
        !written.empty() && !written.ends_with('}') && !each.text.starts_with('{');
    if (is_apart) written += ' ';
    written += each.text;
  }
  return written;
}

}  // namespace

std::optional<SpokenRange> GetSpokenRange(const Stretch& words) {
  const std::optional<Translation> first = TranslationAt(words.start);
  const std::optional<Translation> last = TranslationBefore(words.end);
  if (!first || !last || last->strokes.count == 0 || !words.start.IsBefore(words.end)) return {};
  if (IsOfOtherJob(*first) || IsOfOtherJob(*last)) return {};
  return SpokenRange{TimeOf(*first, first->strokes.first),
                     TimeOf(*last, last->strokes.end() - 1) + 1};
}

void PlaySpeechInput(EditSession& edit) {
  CSpEngine* const engine = FindEngineFor(edit.document());
  if (!engine || !engine->ConfirmMicrophoneOff()) return;
  if (!edit.block.IsEmpty()) return PlayDictatedWords({edit.block.start(), edit.block.end()});
  const std::optional<Translation> here = TranslationAt(edit.cursor);
  const std::int32_t start = here && here->strokes.count > 0 && !IsOfOtherJob(*here)
                                 ? TimeOf(*here, here->strokes.first)
                                 : TimeBytesToMs(GetTimeOfSound(edit.cursor).time);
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
  if (!range) return {};
  std::vector<std::string> readings = engine->SelectSpeechRange(document, *range);
  for (std::string& each : readings) each = WriteReading(document, each);
  return readings;
}

std::optional<SpeechCorrection> ReadDictation(const Stretch& words) {
  std::optional<Translation> first = TranslationAt(words.start);
  if (first && EndsWordBefore(*first, words.start)) first = NextTranslation(*first);
  CParagraph* const paragraph = words.start.paragraph();
  DixEntry entry;
  SpokenRange range;
  for (std::optional<Translation> each = first;
       each && each->paragraph == paragraph && each->start < words.end.index();
       each = NextTranslation(*each)) {
    if (each->strokes.count == 0) continue;
    if (IsOfOtherJob(*each)) return {};
    if (entry.key.empty()) range.start = TimeOf(*each, each->strokes.first);
    range.end = TimeOf(*each, each->strokes.end() - 1) + 1;
    AppendStrokes(*each, entry);
  }
  if (entry.key.empty() || entry.GetLayout() != kTextLayout) return {};
  return SpeechCorrection{KeysToStenoText(kTextLayout, entry.key),
                          WStringToStdString(GetPlainText(words)), range};
}

void TellCorrection(CEngDoc& document, SpeechCorrection correction) {
  SpeechCorrection& last = document.Get<LastCorrection>().value;
  if (correction.range == last.range && correction.text == last.text) return;
  last = correction;
  CSpEngine* const engine = GetSpeechEngine();
  const bool at_once = !document.user().settings.translation.defer && engine &&
                       !engine->IsMicrophoneOn() && PathExists(GetSpeechFile(document));
  if (at_once && engine->ApplyCorrection(document, correction.range, correction.text)) return;
  const Result recorded =
      AppendSpeechCorrection(GetCorrectionsFile(document.GetPath()), std::move(correction));
  if (!recorded) ShowAlert(str::kSpeechFailure, Buttons::kOk, recorded.reason());
}

void RecordSpeechCorrection(const DixEntry& entry, const Stretch& words) {
  CEngDoc& document = words.start.GetDocument();
  if (!HasVoiceData(document)) return;
  const std::optional<SpokenRange> range = GetSpokenRange(words);
  if (!range) return void(ShowAlert(str::kEmptySpeechCorrection));
  TellCorrection(document, {KeysToStenoText(kTextLayout, entry.key), entry.text, *range});
}

}  // namespace quorvex
