#include "windows/dictionary/entry_dialogs.h"

#include "windows/frame/main_frame.h"
#include "windows/frame/services/dictation.h"
#include "windows/frame/services/entry_suggester.h"
#include "windows/kit/run_dialog.h"
#include "windows/translation/globals/global_dialog.h"

namespace quorvex {

namespace {

std::optional<EntryChoice> Define(DixEntry entry) {
  CGlobalDlg dialog(GetMainFrame(), {.entry = std::move(entry)});
  if (!RunDialog(dialog)) return {};
  const EntryDefinition& defined = dialog.definition;
  return EntryChoice{defined.entry, defined.destination, defined.more_suggestions};
}

void SuggestMore(const DixEntry& entry, CDixDoc& dictionary) {
  if (EntrySuggester* const suggester = FindService<EntrySuggester>()) {
    suggester->SuggestMoreEntries(GetMainFrame(), entry, dictionary);
  }
}

void LearnWords(const DixEntry& entry) {
  Dictation* const dictation = FindService<Dictation>();
  if (dictation && entry.GetLayout() == kTextLayout) dictation->TrainMissingWords(entry);
}

}  // namespace

UsersDictionary::Dialogs MakeEntryDialogs() {
  return {.define = Define, .suggest_more = SuggestMore, .learn_words = LearnWords};
}

}  // namespace quorvex
