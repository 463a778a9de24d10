#include "app/parts.h"

#include "windows/audio/audio_part.h"
#include "windows/audio/speech/speech_part.h"
#include "windows/dictionary/dictionary_part.h"
#include "windows/editor/editor_part.h"
#include "windows/interchange/interchange_part.h"
#include "windows/jobs/convert/convert_wizard.h"
#include "windows/jobs/jobs_part.h"
#include "windows/jobs/wizards_part.h"
#include "windows/layout/layout_part.h"
#include "windows/lessons/lessons_part.h"
#include "windows/macros/macros_part.h"
#include "windows/notes/notes_part.h"
#include "windows/realtime/realtime_part.h"
#include "windows/rules/rules_part.h"
#include "windows/session/session_part.h"
#include "windows/settings/settings_part.h"
#include "windows/spelling/spelling_part.h"
#include "windows/suggest/suggest_part.h"
#include "windows/translation/translation_part.h"
#include "windows/writers/writers_part.h"

namespace quorvex {

void AddParts(CMainFrame& frame) {
  AddWritersPart(frame);
  AddLayoutPart(frame);
  AddTranslationPart(frame);
  AddRealtimePart(frame);
  AddDictionaryPart(frame);
  AddNotesPart(frame);
  AddSpellingPart(frame);
  AddEditorPart(frame);
  AddSuggestPart(frame);
  AddAudioPart(frame);
  AddSpeechPart(frame);
  AddInterchangePart(frame);
  AddConvertPart(frame);
  AddSessionPart(frame);
  AddRulesPart(frame);
  AddMacrosPart(frame);
  AddSettingsPart(frame);
  AddJobsPart(frame);
  AddWizardsPart(frame);
  AddLessonsPart(frame);
}

}  // namespace quorvex
