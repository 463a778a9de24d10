#pragma once

namespace quorvex {

class CMainFrame;
class DocumentWindows;

// What the editor's subjects add to the main window, each from a source of its own.

/// The seating chart, and the speaker list for the translator, the settings and the folders below.
void AddSpeakerServices(CMainFrame& frame);
/// From now on a window of notes opens at the strokes of the paragraph that was edited last.
void OpenNotesAtEditedParagraph(DocumentWindows& windows);
/// Special characters, times and dates, prefixes and suffixes, print commands.
void AddInsertCommands(CMainFrame& frame);
/// Job variables, and the choice of a job's dictionaries for the folders below.
void AddJobCommands(CMainFrame& frame);
/// The information bar, the bars of a transcript's window, and the dialog that switches them.
void AddBars(CMainFrame& frame);
/// Edit toggles.
void AddEditToggles(CMainFrame& frame);
/// Speaker, Paragraph, New paragraph, the label's menu and Index item.
void AddParagraphCommands(CMainFrame& frame);
/// The check, the list of errors, the vocabulary analysis, and the French language module, if
/// somebody offers a LanguageModule.
void AddSpellingCommands(CMainFrame& frame);
/// The dialogs for labels, tabs, by-lines and the box, as the settings pages open them.
void AddSettingsButtons(CMainFrame& frame);
/// What menus, toolbars and keys can do in a transcript window: the commands of the edit session,
/// and those that need the clipboard, a window or the screen.
void AddViewCommands(CMainFrame& frame);
/// Blank field and Fill in blanks.
void AddFieldCommands(CMainFrame& frame);
/// "Print" and "Output to PDF" of transcripts.
void AddPrintoutCommands(CMainFrame& frame);
/// Convert numbers, and the vocabulary behind it.
void AddNumberCommands(CMainFrame& frame);
/// Scripts and their list, the control panel of captions, and direct output.
void AddOnAirCommands(CMainFrame& frame);
/// Find, the scans that ask, and markers.
void AddSearchCommands(CMainFrame& frame);

}  // namespace quorvex
