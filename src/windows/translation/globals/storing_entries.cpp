#include "windows/translation/globals/storing_entries.h"

#include "core/prompts.h"
#include "document/document_registry.h"
#include "settings/user_set.h"
#include "string_ids/dictionary.h"
#include "windows/frame/main_frame.h"
#include "windows/frame/services/dictation.h"
#include "windows/frame/services/entry_suggester.h"
#include "windows/kit/file_picker.h"
#include "windows/kit/run_dialog.h"

namespace quorvex {

namespace fs = std::filesystem;

std::optional<fs::path> ChooseDestinationFile(QWidget* parent, int destination, CEngDoc* document) {
  if (destination == kGlobalMain) {
    if (const CDixDoc* const main = GetMainDictionary()) return main->GetPathName();
    ShowAlert(str::kMainDictionaryNotOpened, Buttons::kOk,
              GetUserSet().settings.general.main_dictionary);
    return fs::path();
  }
  if (destination != kGlobalBrowse) return PrepareDestination(destination, document);
  CFilePicker picker(CFilePicker::kOpen, "dix", {},
                     CFilePicker::kCreatePrompt | CFilePicker::kNothingSelected,
                     "Dictionary (*.dix)|*.dix||", parent);
  picker.SetFolder("DIX");
  if (!RunDialog(picker)) return {};
  return picker.GetFilePath();
}

void FollowUpEntry(QWidget* parent, const DixEntry& entry, bool more_suggestions,
                   CDixDoc& dictionary) {
  EntrySuggester* const suggester = FindService<EntrySuggester>();
  if (suggester && more_suggestions) suggester->SuggestMoreEntries(parent, entry, dictionary);
  Dictation* const dictation = FindService<Dictation>();
  if (dictation && entry.GetLayout() == kTextLayout) dictation->TrainMissingWords(entry);
}

bool AddDefinedEntry(QWidget* parent, const EntryDefinition& definition, CEngDoc* document,
                     const fs::path& job_dictionary) {
  const DixEntry& entry = definition.entry;
  const bool is_trash = definition.destination == kGlobalTrash;
  if (is_trash && GetMainFrame()) document = GetMainFrame()->FindTranslatingDocument();
  const bool is_callers = definition.destination == kGlobalJob && !job_dictionary.empty();
  const std::optional<fs::path> file =
      is_callers ? job_dictionary : ChooseDestinationFile(parent, definition.destination, document);
  if (!file || file->empty()) return false;
  DixRegistry& dictionaries = DocumentRegistry::Get().dictionaries;
  DixRegistry::Lease dictionary = dictionaries.Open(*file);
  if (!dictionary) return false;

  if (is_trash) {
    dictionary->StoreEntry(entry, CDixDoc::kNewEntry);
  } else {
    dictionary->AddEntryWithPrompt(entry);
  }
  FollowUpEntry(parent, entry, definition.more_suggestions && !is_trash, *dictionary);
  dictionaries.Close(dictionary);
  return true;
}

}  // namespace quorvex
