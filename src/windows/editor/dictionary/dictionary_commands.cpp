#include "windows/editor/dictionary/dictionary_commands.h"

#include "command_ids.h"
#include "core/language/words.h"
#include "core/prompts.h"
#include "core/text/chars.h"
#include "document/job/job_dictionaries.h"
#include "document/model/translation_moves.h"
#include "editor/blocks/marking.h"
#include "editor/dictionary/define_global.h"
#include "editor/dictionary/marked_entry.h"
#include "editor/edit_observer.h"
#include "editor/find/scans.h"
#include "editor/listening/dictated_words.h"
#include "string_ids/core.h"
#include "string_ids/globals.h"
#include "translation/briefs/auto_briefs.h"
#include "translation/globals/entry_text.h"
#include "translation/session/session_aids.h"
#include "translation/session/session_start.h"
#include "translation/tran_thread.h"
#include "windows/editor/editor_commands.h"
#include "windows/editor/eng_view.h"
#include "windows/frame/command_router.h"
#include "windows/frame/open_files.h"
#include "windows/frame/services/dictation.h"
#include "windows/frame/services/entry_suggester.h"
#include "windows/frame/services/job_dictionary_editor.h"
#include "windows/kit/file_picker.h"
#include "windows/kit/pick_lists.h"
#include "windows/kit/run_dialog.h"
#include "windows/translation/globals/global_dialog.h"
#include "windows/translation/globals/storing_entries.h"
#include "windows/writers/strokes/enter_steno_dialog.h"

namespace quorvex {

namespace {

// Global ------------------------------------------------------------------------------------------

class MarkedBlock final : public MarkedStrokes {
 public:
  explicit MarkedBlock(EditSession& edit) : edit_(edit) {}

  DixEntry GetEntry() override { return GetBlockAsDictEntry(edit_); }
  void MoveEdge(Edge edge, bool later) override {
    MoveBlockEdge(edit_, edge == Edge::kStart ? BlockEdge::kStart : BlockEdge::kEnd, later);
  }
  std::optional<Stretch> GetPlace() override {
    if (!edit_.block.Exists()) return {};
    return Stretch{edit_.block.start(), edit_.block.end()};
  }

 private:
  EditSession& edit_;
};

/// Pauses a playback while the user types into the dialog, as Type text does.
class PlaybackPause {
 public:
  explicit PlaybackPause(EditSession& edit) : edit_(edit) {
    paused_ = (edit.settings().typing_moves_playback & kStops) &&
              EditWatch::Ask(edit, [&](EditObserver& each) { return each.PausePlayback(edit); });
  }
  ~PlaybackPause() {
    if (!paused_ || !(edit_.settings().typing_moves_playback & kPlays)) return;
    EditWatch::Ask(edit_, [this](EditObserver& each) { return each.ResumePlayback(edit_); });
  }
  PlaybackPause(const PlaybackPause&) = delete;
  PlaybackPause& operator=(const PlaybackPause&) = delete;

 private:
  static constexpr int kPlays = 1;
  static constexpr int kStops = 2;

  EditSession& edit_;
  bool paused_;
};

void ReturnToBlockStart(EditSession& edit) {
  if (!edit.block.Exists()) return;
  const Stretch marked{edit.block.start(), edit.block.end()};
  edit.Move([&] {
    edit.PlaceCursor(marked.start);
    edit.Select(marked.end, marked.start);
  });
}

/// Tells the speech recogniser about a global. If the global stays in this transcript, it corrects
/// a word that was misheard; otherwise it defines a new spoken word.
void TeachDictation(EditSession& edit, const EntryDefinition& definition) {
  const DixEntry& entry = definition.entry;
  if (entry.GetLayout() != kTextLayout || definition.IsTextGlobal()) return;
  if (definition.destination == kGlobalTrash || definition.destination == kGlobalLocal) {
    // Without a block the word was picked from the list, which has corrected it already.
    if (edit.block.IsEmpty()) return;
    RecordSpeechCorrection(entry, {edit.block.start(), edit.block.end()});
  } else if (Dictation* const dictation = FindService<Dictation>()) {
    dictation->TrainMissingWords(entry);
  }
}

void OnGlobal(CEngChildFrame& window) {
  EditSession& edit = window.edit();
  const std::optional<MarkedFor> marked_for = MarkForGlobal(edit);
  if (!marked_for) return;
  MarkedBlock marked(edit);
  EntryDefinition preset;
  if (marked_for == MarkedFor::kTextGlobal) preset.find_text = marked.GetEntry().text;
  // During a translation the dialog doesn't check the text: nobody who writes live has time for a
  // question about a name's spelling.
  CGlobalDlg dialog(window.window(), std::move(preset),
                    {.document = &edit.document(),
                     .marked = &marked,
                     .checks_text = !edit.document().translation()});
  dialog.KeepClearOf(window.GetCaretLine());
  {
    const PlaybackPause pause(edit);
    RunDialog(dialog);
  }
  if (dialog.result() == CGlobalDlg::kDeleteMarked) {
    DeleteBlock(edit);
  } else if (dialog.result() != QDialog::Accepted || !DefineGlobal(window, dialog.definition)) {
    ReturnToBlockStart(edit);
  }
}

void OnUnglobal(CEngChildFrame& window) {
  const std::vector<std::string> globals = ListGlobals(*window.transcript());
  if (globals.empty()) {
    window.edit().Refuse(str::kNoGlobalsToTakeBack);
    return;
  }
  CPickDlg dialog(globals, static_cast<int>(globals.size()) - 1, window.window());
  dialog.SetPrompt(LoadResString(str::kChooseGlobalToTakeBack));
  if (RunDialog(dialog)) Unglobal(window.edit(), dialog.selection);
}

void OnApplyGlobals(CEngChildFrame& window) {
  CFilePicker picker(CFilePicker::kOpen, "dix", {},
                     CFilePicker::kFileMustExist | CFilePicker::kAllowMultiSelect,
                     FindString(str::kDictionaryFilter), window.window());
  picker.SetFolder("DIXJOB");
  if (!RunDialog(picker)) return;
  for (const std::filesystem::path& file : picker.GetFilePaths()) {
    if (!ApplyGlobals(window.edit(), file)) return;
  }
}

QString WhyNotWhileShared(CEngChildFrame& window) {
  const CEngDoc& document = *window.transcript();
  const bool is_shared = document.GetSendingSession() || document.IsSessionGuest();
  return is_shared ? CEngChildFrame::tr("The transcript is shared with others.") : QString();
}

QString WhyNotApplyGlobals(CEngChildFrame& window) {
  const bool is_translated = window.transcript()->IsRealtimeAttached();
  return is_translated ? CEngChildFrame::tr("The transcript is being translated.")
                       : WhyNotWhileShared(window);
}

// Add dictionary entry ----------------------------------------------------------------------------

void AskAndAddEntry(CEngChildFrame& window) {
  EditSession& edit = window.edit();
  EntryDefinition preset;
  DixEntry& entry = preset.entry;
  if (!edit.block.IsEmpty()) entry = ReadAsEntry({edit.block.start(), edit.block.end()});
  if (entry.key.empty()) entry.SetLayout(edit.user().settings.translation.writer_language);
  // Without this, the blank behind the marked words would be part of the entry and be written with
  // it every time.
  entry.text = WithLockSpaceCommands(entry.text.substr(0, entry.text.find_last_not_of(' ') + 1));

  const auto outline = AskForStrokes(window.window(), {entry.GetLayout(), entry.key});
  if (!outline || outline->keys.empty()) return;
  entry.key = outline->keys;
  entry.SetLayout(outline->layout);
  CGlobalDlg dialog(window.window(), std::move(preset), {.document = &edit.document()});
  if (!RunDialog(dialog) || dialog.definition.destination == kGlobalLocal) return;
  if (dialog.definition.destination != kGlobalTrash) {
    OfferSpeakerRename(edit.document(), dialog.definition.entry, GetMainDictionary());
  }
  AddDefinedEntry(window.window(), dialog.definition, &edit.document());
}

/// Asks the automatic briefs for a brief of the marked words. False when no translation with
/// automatic briefs is running.
bool RequestBrief(EditSession& edit) {
  AutoBriefs* const briefs = GetAutoBriefs(edit.document());
  if (!briefs || edit.block.IsEmpty() || !edit.block.IsInOneParagraph()) return false;
  const std::string words = GetSingular(ReadMarkedWords(edit));
  if (!briefs->AcceptBriefSuggestion(words, AutoBriefs::Mode::kRequest)) {
    edit.window().Beep();
  }
  edit.Move([&] { edit.ClearBlock(); });
  return true;
}

void OnAddDictionaryEntry(CMainFrame& frame, CEngChildFrame& window) {
  if (!RequestBrief(window.edit())) AskAndAddEntry(window);
  const CEngDoc* const translated = frame.FindTranslatingDocument();
  if (CTranThread* session = translated ? GetTranslationSession(*translated) : nullptr) {
    session->LeaveStrokeMode();
  }
}

// Open dictionary ---------------------------------------------------------------------------------

ChildFrame* ShowDictionary(DocumentWindows& windows, CEngDoc& document, int index) {
  const CDixDoc* const main = GetMainDictionary();
  std::filesystem::path file = main ? main->GetPathName() : std::filesystem::path();
  if (index >= 0) {
    const std::filesystem::path found = GetJobDictionaryPath(document, index, 0);
    const auto listed =
        found.empty() ? GetJobDictionaryPath(document, index, kWithoutSearch) : found;
    if (ToUpperCase(listed.stem().string()) != ToUpperCase(file.stem().string())) file = listed;
  }
  return file.empty() ? nullptr : windows.Open(file, DocumentKind::kDictionary);
}

/// Asks which dictionaries to open, and opens them. Returns the window if the user chose a single
/// one.
ChildFrame* AskAndOpenDictionaries(DocumentWindows& windows, CEngDoc& document) {
  using Wish = JobDictionaryEditor::Wish;
  JobDictionaryEditor* const editor = FindService<JobDictionaryEditor>();
  std::vector<JobDictionaryRef> list = document.header().dictionaries;
  const Wish wish = editor ? editor->ChooseDictionaryToOpen(list) : Wish{Wish::kBrowse};
  if (list != document.header().dictionaries) {
    document.EditHeaderKeepingLayout().dictionaries = list;
    ReopenJobDictionaries(document);
    document.SyncSession();
  }
  if (wish.what == Wish::kOpenOne) return ShowDictionary(windows, document, wish.index);
  if (wish.what == Wish::kBrowse) return PickAndOpen(windows, DocumentKind::kDictionary);
  for (int i = -1; wish.what == Wish::kOpenAll && i < static_cast<int>(list.size()); ++i) {
    if (i < 0 || !list[static_cast<std::size_t>(i)].name.empty())
      ShowDictionary(windows, document, i);
  }
  return nullptr;
}

void OnOpenDictionary(CMainFrame& frame, CEngChildFrame& window, bool edits_entry) {
  const TextSteno steno = GetSteno(window.edit().cursor);
  ChildFrame* const opened = AskAndOpenDictionaries(frame.windows(), *window.transcript());
  if (!opened || !opened->dictionary() || steno.keys.empty()) return;
  DixEntry entry;
  entry.key = steno.keys;
  entry.SetLayout(steno.layout);
  const bool is_defined = opened->dictionary()->Lookup(entry);
  for (ChildFrame* each : frame.windows().FindByPath(opened->path())) {
    each->SelectEntry(entry, entry.text);
  }
  if (edits_entry && is_defined) frame.router().Post(cmd::kReturn);
}

}  // namespace

bool DefineGlobal(CEngChildFrame& window, const EntryDefinition& definition) {
  const auto file =
      ChooseDestinationFile(window.window(), definition.destination, window.transcript());
  if (!file) return false;
  GlobalSurroundings around{.dictionary = *file,
                            .main_dictionary = GetMainDictionary(),
                            .outputs = GetMainFrame()->host().outputs()};
  EntrySuggester* const suggester = FindService<EntrySuggester>();
  if (suggester && definition.more_suggestions) {
    around.suggest_more = [&](const DixEntry& entry, CDixDoc& dictionary) {
      return suggester->SuggestMoreEntries(window.window(), entry, dictionary);
    };
  }
  TeachDictation(window.edit(), definition);
  DefineGlobal(window.edit(), definition, around);
  ContinueMultiScan(window.edit());
  return true;
}

void AddDictionaryCommands(CMainFrame& frame) {
  EditorCommands editor(frame);
  editor.On(cmd::kGlobal, OnGlobal);
  editor.On(cmd::kUnglobal, OnUnglobal).WhyNot(WhyNotWhileShared);
  editor.On(cmd::kApplyGlobals, OnApplyGlobals).WhyNot(WhyNotApplyGlobals);
  editor.On(cmd::kAddDictionaryEntry,
            [&frame](CEngChildFrame& window) { OnAddDictionaryEntry(frame, window); });
  editor.On(cmd::kOpenDictionary,
            [&frame](CEngChildFrame& window) { OnOpenDictionary(frame, window, false); });
  editor.On(cmd::kOpenEntry,
            [&frame](CEngChildFrame& window) { OnOpenDictionary(frame, window, true); });
}

}  // namespace quorvex
