#include "windows/dictionary/dictionary_part.h"

#include "command_ids.h"
#include "core/log.h"
#include "dictionary/dix_options.h"
#include "interchange/older/block_dictionary.h"
#include "settings/user_set.h"
#include "windows/dictionary/dix_commands.h"
#include "windows/dictionary/entry/review_dialog.h"
#include "windows/dictionary/sample_notes.h"
#include "windows/dictionary/starter_dictionary.h"
#include "windows/dictionary/users_dictionary.h"
#include "windows/frame/main_frame.h"
#include "windows/translation/globals/global_dialog.h"
#include "windows/translation/globals/storing_entries.h"
#include "windows/writers/strokes/enter_steno_dialog.h"

namespace quorvex {
namespace {

void ApplyDictionarySettings() {
  auto options = std::make_shared<DixOptions>(MakeDixOptions(GetUserSet()));
  options->built_in = StarterEntries;
  options->convert_old = ConvertBlockDictionary;
  DocumentRegistry::Get().dictionaries.SetOptions(std::move(options));
}

/// "Add dictionary entry" while no transcript or dictionary window is active: asks for the strokes
/// first.
void OnAddDictionaryEntry(CMainFrame& frame) {
  const std::optional<StenoOutline> strokes = AskForStrokes(&frame);
  if (!strokes || strokes->keys.empty()) return;
  DixEntry entry;
  entry.key = strokes->keys;
  entry.SetLayout(strokes->layout);
  CGlobalDlg dialog(&frame, {.entry = entry});
  if (RunDialog(dialog)) AddDefinedEntry(&frame, dialog.definition, nullptr);
}

void AddMainDictionary(CMainFrame& frame) {
  auto& dictionary = frame.services().Keep<UsersDictionary>(frame.windows());
  frame.services().Offer<MainDictionary>(dictionary);
  frame.AddStage({.name = "Load main dictionary",
                  .start = Doing([&dictionary] { dictionary.OpenMainDictionary(); }),
                  .undo = Doing([&dictionary] { dictionary.CloseMainDictionary(); }),
                  .undo_name = "save main dictionary"});
  frame.commands().On(cmd::kAddDictionaryEntry, [&frame] { OnAddDictionaryEntry(frame); });
}

/// A new user gets a first dictionary together with the settings, but the lessons and sample notes
/// only once the user is loaded, because only then is the folder of the jobs known.
void EquipNewUsers(CMainFrame& frame) {
  const auto is_new = std::make_shared<bool>(false);
  GetUserSet().hooks.make_dictionary = [is_new](const std::filesystem::path& dictionary,
                                                const std::filesystem::path&) {
    *is_new = true;
    return MakeFirstDictionary(dictionary);
  };
  QObject::connect(&frame, &CMainFrame::UserLoaded, [is_new] {
    if (!std::exchange(*is_new, false)) return;
    const Result made = MakeSampleNotes(GetUserSet().ResolveFolder("JOB", "Sample.not"));
    if (!made) WriteLog("No sample notes: " + made.reason());
  });
}

}  // namespace

void AddDictionaryPart(CMainFrame& frame) {
  ApplyDictionarySettings();
  QObject::connect(&frame, &CMainFrame::SettingsChanged, ApplyDictionarySettings);
  EquipNewUsers(frame);
  AddMainDictionary(frame);
  AddDictionaryWindows(frame);
  frame.services().Offer<EntryReviewer>(frame.services().Keep<DialogReviewer>());
}

}  // namespace quorvex
