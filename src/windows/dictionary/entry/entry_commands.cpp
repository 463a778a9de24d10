// Commands that add, change and delete entries in a dictionary window.

#include "command_ids.h"
#include "core/prompts.h"
#include "dictionary/editing/entry_edits.h"
#include "string_ids/dictionary.h"
#include "translation/briefs/auto_briefs.h"
#include "translation/session/session_aids.h"
#include "translation/session/session_start.h"
#include "translation/tran_thread.h"
#include "windows/dictionary/dix_commands.h"
#include "windows/dictionary/entry/build_dialog.h"
#include "windows/dictionary/entry/properties_dialog.h"
#include "windows/translation/globals/global_dialog.h"
#include "windows/translation/globals/storing_entries.h"
#include "windows/writers/strokes/enter_steno_dialog.h"

namespace quorvex {
namespace {

void AddTextReplacement(CDixView& view) {
  DixEntry entry;
  entry.SetTextKey(true);
  if (!AskForText(str::kEntrySearchText, entry.key) || entry.key.empty()) return;
  if (!AskForText(str::kEntryReplaceText, entry.text)) return;
  const UndoGroup group(view.dictionary());
  view.dictionary().AddTextKeyEntry(entry.key, entry.text);
  view.SelectEntry(entry);
}

void OnAddEntry(CDixView& view) {
  const std::optional<StenoOutline> strokes = AskForStrokes(&view);
  if (!strokes || strokes->keys.empty()) return AddTextReplacement(view);
  DixEntry entry;
  entry.key = strokes->keys;
  entry.SetLayout(strokes->layout);
  // Most entries that are added here are another outline for the current entry's text, so the
  // dialog begins with that text.
  entry.text = view.list().CurrentEntry().value_or(DixEntry()).text;
  CGlobalDlg dialog(&view, {.entry = entry}, {.chooses_destination = false});
  if (!RunDialog(dialog)) return;
  entry.text = dialog.definition.entry.text;
  entry.remarks = dialog.definition.entry.remarks;

  const UndoGroup group(view.dictionary());
  view.dictionary().AddEntryWithPrompt(entry);
  view.SelectEntry(entry);
  FollowUpEntry(&view, entry, dialog.definition.more_suggestions, view.dictionary());
}

/// Keeps a brief that the user has deleted from being suggested again in this translation.
void RejectBrief(const DixEntry& entry) {
  const CEngDoc* document = GetMainFrame()->FindTranslatingDocument();
  const CTranThread* session = document ? GetTranslationSession(*document) : nullptr;
  AutoBriefs* briefs = session ? GetAutoBriefs(*document) : nullptr;
  if (briefs == nullptr) return;
  if (CDixDoc* rejected = session->dictionaries().reject()) rejected->StoreEntry(entry);
  briefs->Withdraw(entry.key);
}

void OnDeleteEntry(CDixView& view) {
  DixList& list = view.list();
  const std::vector<DixEntry> single =
      list.CountMarked() == 1 ? list.MarkedEntries() : std::vector<DixEntry>();
  DeleteMarkedEntries(list);
  for (DixEntry entry : single) {
    if (!view.dictionary().store().FindExact(entry)) RejectBrief(entry);
  }
}

void OnProperties(CDixView& view) {
  const std::optional<DixEntry> old_entry = view.list().CurrentEntry();
  if (!old_entry) return;
  CDixPropDlg dialog(*old_entry, &view);
  const bool is_changed = RunDialog(dialog) && dialog.entry != *old_entry;
  if (!is_changed && dialog.result() != CDixPropDlg::kAdded) return;

  const UndoGroup group(view.dictionary());
  if (is_changed) {
    ChangeEntry(view.dictionary(), *old_entry, dialog.entry);
  } else {
    dialog.entry.modified = dialog.entry.used = 0;
    view.dictionary().AddEntryWithPrompt(dialog.entry);
  }
  // With a filter, the new entry may not be listed; then the row of the old one stays current.
  if (!view.list().IsFiltered()) view.list().SelectEntry(dialog.entry);
  view.list().NoteEditPoint();
}

}  // namespace

void AddEntryCommands(DixCommands& commands) {
  for (const int id : {cmd::kAddDictionaryEntry, cmd::kGlobal}) commands.On(id, OnAddEntry);
  for (const int id : {cmd::kReturn, cmd::kViewProperties}) commands.On(id, OnProperties);
  commands.OnMarked(cmd::kDelete, OnDeleteEntry);
  commands.On(cmd::kUndo, [](CDixView& view) { view.dictionary().Undo(); })
      .WhyNot([](CDixChildFrame& window) {
        return window.dictionary()->store().CanUndo() ? QString()
                                                      : CDixView::tr("There is nothing to undo.");
      });
  commands.On(cmd::kRedo, [](CDixView& view) { view.dictionary().Redo(); })
      .WhyNot([](CDixChildFrame& window) {
        return window.dictionary()->store().CanRedo() ? QString()
                                                      : CDixView::tr("There is nothing to redo.");
      });
  commands.On(cmd::kBuildDictionary,
              [](CDixView& view) { BuildDictionary(view.dictionary(), &view); });
}

}  // namespace quorvex
