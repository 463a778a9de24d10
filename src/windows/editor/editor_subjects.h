#pragma once

namespace quorvex {

class CMainFrame;
class DocumentWindows;

// The parts that the editor adds to the main window, each from a source file of its own.

/// Adds the seating chart, and the speaker list as a service for the translator, the settings and
/// other folders of windows.
void AddSpeakerServices(CMainFrame& frame);
/// Makes windows of notes open at the strokes of the paragraph that was edited last.
void OpenNotesAtEditedParagraph(DocumentWindows& windows);
/// Adds the commands for special characters, times and dates, prefixes and suffixes, and print
/// commands.
void AddInsertCommands(CMainFrame& frame);
/// Adds the command for job variables, and the choice of a job's dictionaries as a service for
/// other folders.
void AddJobCommands(CMainFrame& frame);
/// Adds the information bar, the bars of a transcript's window, and the dialog that switches them.
void AddBars(CMainFrame& frame);
/// Adds the command "Edit toggles".
void AddEditToggles(CMainFrame& frame);
/// Adds the commands Speaker, Paragraph, New paragraph and Index item, and the menu of a
/// paragraph's label.
void AddParagraphCommands(CMainFrame& frame);
/// Adds the spelling check, the list of errors, the vocabulary analysis and, if a LanguageModule is
/// offered, the French language module.
void AddSpellingCommands(CMainFrame& frame);
/// Adds the dialogs for labels, tabs, by-lines and the box, which the settings pages open.
void AddSettingsButtons(CMainFrame& frame);
/// Adds what menus, toolbars and keys can do in a transcript window: the commands of the edit
/// session, and those that need the clipboard, a window or the screen.
void AddViewCommands(CMainFrame& frame);
/// Adds the commands Blank field and Fill in blanks.
void AddFieldCommands(CMainFrame& frame);
/// Adds "Print" and "Output to PDF" for transcripts.
void AddPrintoutCommands(CMainFrame& frame);
/// Adds "Convert numbers" and its dialog for number words.
void AddNumberCommands(CMainFrame& frame);
/// Adds scripts and their list, the control panel of captions, and direct output.
void AddOnAirCommands(CMainFrame& frame);
/// Adds Find, the scans that ask what to stop at, and the commands for markers.
void AddSearchCommands(CMainFrame& frame);

}  // namespace quorvex
