#include "windows/notes/notes_part.h"

#include "command_ids.h"
#include "core/files/paths.h"
#include "core/prompts.h"
#include "document/files/job_files.h"
#include "document/notes/notes_blocks.h"
#include "settings/user_set.h"
#include "string_ids/core.h"
#include "string_ids/notes.h"
#include "windows/frame/services/settings_dialogs.h"
#include "windows/frame/window_commands.h"
#include "windows/notes/go_to_fold_dialog.h"
#include "windows/notes/note_child_frame.h"
#include "windows/notes/note_options_dialog.h"
#include "windows/notes/notes_entries.h"
#include "windows/notes/notes_output.h"
#include "windows/notes/notes_picker.h"
#include "windows/notes/read_notes_dialog.h"
#include "windows/translation/start_translation.h"
#include "windows/writers/strokes/enter_steno_dialog.h"

namespace quorvex {
namespace {

using Window = CNoteChildFrame;
using Move = NoteTape::Move;

NoteTape& Tape(Window& window) { return window.view().tape(); }

/// Adds commands to the windows of notes. After each command the window is refreshed.
class NotesCommands {
 public:
  explicit NotesCommands(CMainFrame& frame) : commands_(frame, DocumentKind::kNotes) {}

  auto On(int id, std::function<void(Window&)> run) {
    return commands_.On(id, [run = std::move(run)](Window& window) {
      run(window);
      window.Refresh();
    });
  }

 private:
  WindowCommands<Window> commands_;
};

// --- Why not

QString WhyNoStrokes(Window& window) {
  return window.notes()->GetStrokeCount() == 0 ? Window::tr("These notes have no strokes.") : "";
}

/// While notes are being translated, they can't be changed: the transcript refers to their strokes
/// by number.
QString WhyNotChanged(Window& window) {
  return window.notes()->close_allowed ? "" : Window::tr("These notes are being translated.");
}

QString WhyNotPasted(Window& window) {
  return PathExists(GetNotesClipboard()) ? WhyNotChanged(window)
                                         : Window::tr("No strokes have been copied.");
}

// --- Moving

void GoToAskedStroke(Window& window) {
  int& fold_size = GetUserSet().settings.display.steno_fold_size;
  CGotoFoldDlg dialog(Tape(window).cursor + 1, fold_size, &window);
  if (!RunDialog(dialog)) return;
  fold_size = dialog.fold_size;
  Tape(window).GoTo(dialog.stroke_number - 1);
}

/// Searches for strokes. The user is asked which if `ask` is set, or if there was no search before.
void Find(Window& window, bool ask, bool forward) {
  if (ask || Tape(window).search.keys.empty()) {
    const std::optional<StenoOutline> asked = AskForStrokes(&window);
    if (!asked || asked->keys.empty()) return;
    Tape(window).search = *asked;
  }
  window.view().FindStenoOrSay(forward);
}

void AddMoves(NotesCommands& notes) {
  const struct {
    Move move;
    std::vector<int> plain;
    std::vector<int> marking;
  } moves[] = {
      {Move::kUp, {cmd::kMoveUp}, {cmd::kBlockUp}},
      {Move::kDown, {cmd::kMoveDown}, {cmd::kBlockDown}},
      {Move::kPageUp, {cmd::kPageUp}, {cmd::kBlockPageUp}},
      {Move::kPageDown, {cmd::kPageDown}, {cmd::kBlockPageDown}},
      {Move::kHome,
       {cmd::kMoveHome, cmd::kTopOfPage, cmd::kTopOfScreen, cmd::kTopOfText},
       {cmd::kBlockHome, cmd::kBlockTop}},
      {Move::kEnd,
       {cmd::kMoveEnd, cmd::kBottomOfScreen, cmd::kBottomOfText},
       {cmd::kBlockEnd, cmd::kBlockBottom}},
  };
  for (const auto& row : moves) {
    for (const bool marking : {false, true}) {
      for (const int id : marking ? row.marking : row.plain) {
        notes.On(id, [move = row.move, marking](Window& w) { Tape(w).MoveCursor(move, marking); });
      }
    }
  }
  notes.On(cmd::kBlockMark, [](Window& window) { Tape(window).MarkBlock(); });
  notes.On(cmd::kAbort, [](Window& window) { Tape(window).Unmark(); });
  notes.On(cmd::kGoTo, GoToAskedStroke);
  notes.On(cmd::kFind, [](Window& window) { Find(window, true, true); });
  notes.On(cmd::kFindNext, [](Window& window) { Find(window, false, true); });
  notes.On(cmd::kFindPrevious, [](Window& window) { Find(window, false, false); });
}

// --- Changing strokes

void AddAskedStrokes(Window& window) {
  const std::optional<StenoOutline> strokes = AskForStrokes(&window);
  if (!strokes) return;
  const Result added = Tape(window).AddStrokes(*strokes);
  if (!added) ShowAlert(str::kNotAllStrokesCopied, Buttons::kOk, added.reason());
}

void StampTime(Window& window) {
  if (!Tape(window).StampTime()) ShowAlert(str::kTimeNotStamped);
}

void Extract(Window& window) {
  if (Tape(window).anchor == Tape(window).cursor) {
    ShowAlert(str::kNothingSelected);
    return;
  }
  const auto file =
      PickNotesFile(&window, CFilePicker::kSave, CFilePicker::kCallerAsksAboutExisting);
  if (file && (!PathExists(*file) || ConfirmAppending())) WriteMarkedStrokes(Tape(window), *file);
}

void Append(Window& window) {
  const auto file = PickNotesFile(&window, CFilePicker::kOpen, CFilePicker::kFileMustExist,
                                  str::kAppendWhichFile);
  if (file) AppendNotesFile(*window.notes(), *file);
}

void Paste(Window& window) {
  if (ConfirmAppending()) AppendNotesFile(*window.notes(), GetNotesClipboard());
}

void Import(Window& window) {
  CFilePicker picker(CFilePicker::kOpen, "not", {}, CFilePicker::kFileMustExist,
                     FindString(str::kNotesImportFilter), &window);
  picker.SetFolder("IMPORT");
  picker.SetHelpTopic(str::kNotesImportFilter);
  if (RunDialog(picker)) window.notes()->ImportFile(picker.GetFilePath());
}

void AddChanges(NotesCommands& notes) {
  notes.On(cmd::kAddDictionaryEntry, AddAskedStrokes).WhyNot(WhyNotChanged);
  notes.On(cmd::kIndex, StampTime).WhyNot(WhyNoStrokes);
  notes.On(cmd::kBackspace, [](Window& window) { Tape(window).RemoveLastStroke(); })
      .WhyNot(WhyNotChanged);
  notes.On(cmd::kWriteBlock, Extract);
  notes.On(cmd::kReadBlock, Append).WhyNot(WhyNotChanged);
  notes.On(cmd::kCopy, [](Window& window) { CopyMarkedStrokes(Tape(window)); })
      .WhyNot(WhyNoStrokes);
  notes.On(cmd::kPaste, Paste).WhyNot(WhyNotPasted);
  notes.On(cmd::kImportFile, Import).WhyNot(WhyNotChanged);
}

// --- Looks, and what becomes of notes

void Zoom(CMainFrame& frame, bool larger) {
  std::int32_t& height = GetUserSet().settings.display.steno_font.height;
  height = ZoomedHeight(height, larger);
  frame.ApplySettings();
}

void AddLooks(NotesCommands& notes, CMainFrame& frame) {
  notes.On(cmd::kTranslateMode, [](Window& window) { Tape(window).show_translations ^= true; })
      .CheckedIf([](Window& window) { return Tape(window).show_translations; });
  notes.On(cmd::kFont, [](Window& window) { ChooseNotesFont(&window); });
  notes.On(cmd::kZoomIn, [&frame](Window&) { Zoom(frame, true); });
  notes.On(cmd::kZoomOut, [&frame](Window&) { Zoom(frame, false); });
}

void AddUses(NotesCommands& notes, CMainFrame& frame) {
  notes.On(cmd::kExportFile, ExportNotes);
  notes.On(cmd::kPrint, PrintNotes);
  notes.On(cmd::kCreatePdf, CreateNotesPdf);
  notes.On(cmd::kGlobal, DefineMarkedStrokes).WhyNot(WhyNoStrokes);
  notes
      .On(cmd::kTranslateNotes,
          [&frame](Window& window) {
            StartTranslation(frame, FindPlaceForText(window.path()), kAskHow, window.path());
          })
      .ClosesWindows();
}

}  // namespace

void AddNotesPart(CMainFrame& frame) {
  frame.windows().SetFactory(
      DocumentKind::kNotes, [](DocumentLease document) { return new Window(std::move(document)); });
  NotesCommands notes(frame);
  AddMoves(notes);
  AddChanges(notes);
  AddLooks(notes, frame);
  AddUses(notes, frame);
  frame.commands().On(cmd::kReadNotes, [&frame] { ReadNotesFromWriter(&frame); });
  GetSettingsDialogs(frame.services()).note_bar_options = [](QWidget* parent, ColorScheme& scheme) {
    return RunDialog(CNoteOptDlg(scheme, parent));
  };
}

}  // namespace quorvex
