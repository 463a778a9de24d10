#pragma once

#include <QColor>
#include <QMainWindow>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "windows/frame/command_table.h"
#include "windows/frame/document_windows.h"
#include "windows/frame/program_host.h"
#include "windows/frame/status_panes.h"

class QLabel;

namespace quorvex {

class CommandRouter;
class DocumentTabs;
class KeyRouter;
class MainDictionary;
class StatusPaneRow;
class ToolBars;
class UtilityWindows;
class Workspace;

/// The program's main window: it holds the documents' windows, the bars and the small windows
/// beside them, and takes the commands that concern the program as a whole. There is one.
class CMainFrame : public QMainWindow {
  Q_OBJECT

 public:
  explicit CMainFrame(ProgramHost& host);
  ~CMainFrame() override;

  ProgramHost& host() { return host_; }
  CommandRouter& router() { return *router_; }
  /// Commands that need no document, or act on any.
  CommandTable& commands() { return commands_; }
  KeyRouter& keys() { return *keys_; }
  DocumentWindows& windows() { return *windows_; }
  MainDictionary& main_dictionary() { return *main_dictionary_; }

  // --- Translation

  /// The transcript that is being translated, the active one first, and its window if it has one.
  CEngDoc* FindTranslatingDocument(ChildFrame** frame = nullptr) const;
  bool IsTranslating() const { return FindTranslatingDocument() != nullptr; }
  void StopTranslation();

  // --- What the user sees around the documents

  /// The message at the left of the status bar; an empty text clears it.
  void SetStatusText(const QString& text);
  /// A message of the session service. Who shows such messages listens to ServerMessage.
  void ShowServerMessage(std::string_view text, std::string_view from, const QColor& color);
  const std::string& last_server_message() const { return last_server_message_; }
  /// For who shows the information bar.
  void RefreshInfoBar() { emit InfoBarOutdated(); }

  /// A window of its own beside the documents, such as the realtime status. The command shows and
  /// hides it; it is made when first shown. One that takes the keyboard gets it when shown.
  using MakeWindow = std::function<QWidget*(QWidget* parent)>;
  void AddUtilityWindow(int command, MakeWindow make, bool takes_keyboard = false);
  /// None unless it has been shown or `make` is set.
  QWidget* GetUtilityWindow(int command, bool make = false);

  /// The command shows and hides the bar, which the user's setting remembers.
  void AddSwitchedBar(int command, QWidget* bar, std::function<bool&()> setting);

  /// Why a command is grey that Quorvex will have one day.
  static QString NotYet() { return tr("Quorvex can't do this yet."); }

  void ToggleFullScreen();
  bool IsInFullScreen() const { return is_in_full_screen_; }

  /// Looks as the settings say, after a user was loaded or settings changed.
  void ApplySettings();

  /// What this installation keeps of the window for the next time.
  void RestorePlace();
  void SavePlace();

 signals:
  /// Another document's window is active, or none.
  void ActiveFrameChanged(ChildFrame* frame);
  void InfoBarOutdated();
  void ServerMessage(const std::string& text, const std::string& from, const QColor& color);
  /// A user was loaded, or settings were changed.
  void SettingsChanged();
  /// The user wants to leave the program. The window stays until the program has ended.
  void CloseRequested();
  /// Files were dropped on the window.
  void FilesDropped(const std::vector<std::filesystem::path>& files);

 protected:
  void closeEvent(QCloseEvent* event) override;
  void dragEnterEvent(QDragEnterEvent* event) override;
  void dropEvent(QDropEvent* event) override;

 private:
  struct SwitchedBar {
    QWidget* bar;
    std::function<bool&()> setting;
  };

  void AddBars();
  void AddMenus();
  void AddFileCommands();
  void AddWindowCommands();
  void AddTranslationCommands();
  void AddHelpCommands();
  void SelectNextUtilityWindow();
  void OnActivated();
  void RefreshState();

  ProgramHost& host_;
  CommandTable commands_;
  CommandRouter* router_;
  KeyRouter* keys_;
  Workspace* workspace_;
  DocumentWindows* windows_;
  DocumentTabs* tabs_;
  QLabel* message_;
  StatusPaneRow* panes_;
  std::unique_ptr<MainDictionary> main_dictionary_;
  std::unique_ptr<ToolBars> tool_bars_;
  std::unique_ptr<UtilityWindows> utility_windows_;
  std::vector<SwitchedBar> switched_bars_;
  std::string last_server_message_;
  bool is_in_full_screen_ = false;
};

/// None before the window is there and after it has gone.
CMainFrame* GetMainFrame();

/// The dictionary of the user that is always searched; none while none is open.
CDixDoc* GetMainDictionary();

/// Shows a message in the main window's status bar, if there is one.
void SendTextToMainFrame(std::string_view text);

}  // namespace quorvex
