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
#include "editor/listening/dictated_jobs.h"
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

/// The job in which the words were dictated: this one, or another one from which somebody has read
/// them in. Null if that isn't known.
CEngDoc* FindJob(CEngDoc& document, const Translation& words) {
  const ParagraphUnit stroke = words.paragraph->GetStrokeUnit(words.strokes.first);
  if (HasSound(stroke.milliseconds)) return &document;
  return stroke.layout == kTextLayout ? document.Get<DictatedJobs>().Find(stroke) : nullptr;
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

struct Dictation {
  CEngDoc* job;
  SpokenRange range;
};

/// Where and when the words of a stretch were said; nothing when it has no strokes.
std::optional<Dictation> FindDictation(const Stretch& words) {
  const std::optional<Translation> first = TranslationAt(words.start);
  const std::optional<Translation> last = TranslationBefore(words.end);
  if (!first || !last || last->strokes.count == 0 || !words.start.IsBefore(words.end)) return {};
  CEngDoc* const job = FindJob(words.start.GetDocument(), *first);
  if (!job || job != FindJob(words.start.GetDocument(), *last)) return {};
  return Dictation{
      job, {TimeOf(*first, first->strokes.first), TimeOf(*last, last->strokes.end() - 1) + 1}};
}

}  // namespace

void PlaySpeechInput(EditSession& edit) {
  CSpEngine* const engine = FindEngineFor(edit.document());
  if (!engine || !engine->ConfirmMicrophoneOff()) return;
  if (!edit.block.IsEmpty()) return PlayDictatedWords({edit.block.start(), edit.block.end()});
  const std::optional<Translation> here = TranslationAt(edit.cursor);
  CEngDoc* const job = here && here->strokes.count > 0 ? FindJob(edit.document(), *here) : nullptr;
  const std::int32_t start =
      job ? TimeOf(*here, here->strokes.first) : TimeBytesToMs(GetTimeOfSound(edit.cursor).time);
  engine->PlaySpeechAudio(job ? *job : edit.document(), {start, SpokenRange::kToTheEnd});
}

void PlayDictatedWords(const Stretch& words) {
  CEngDoc& document = words.start.GetDocument();
  CSpEngine* const engine = FindEngineFor(document);
  if (!engine) return;
  if (const auto said = FindDictation(words)) engine->PlaySpeechAudio(*said->job, said->range);
}

std::vector<std::string> RequestSpeechChoices(const Stretch& words) {
  CEngDoc& document = words.start.GetDocument();
  CSpEngine* const engine = FindEngineFor(document);
  const std::optional<Dictation> said = engine ? FindDictation(words) : std::nullopt;
  if (!said) return {};
  std::vector<std::string> readings = engine->SelectSpeechRange(*said->job, said->range);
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
    if (FindJob(words.start.GetDocument(), *each) != &words.start.GetDocument()) return {};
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
  const std::optional<Dictation> said = FindDictation(words);
  if (!said) return void(ShowAlert(str::kEmptySpeechCorrection));
  TellCorrection(*said->job, {KeysToStenoText(kTextLayout, entry.key), entry.text, said->range});
}

}  // namespace quorvex
