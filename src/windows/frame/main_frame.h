#pragma once

#include <QColor>
#include <QMainWindow>
#include <array>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "windows/frame/command_table.h"
#include "windows/frame/document_windows.h"
#include "windows/frame/program_host.h"
#include "windows/frame/services/services.h"
#include "windows/frame/stages.h"
#include "windows/frame/status_panes.h"

class QLabel;

namespace quorvex {

class CommandRouter;
class DocumentTabs;
class KeyRouter;
class Pump;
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
  /// Commands for all windows of this kind of document. WindowCommands adds to them.
  CommandTable& commands(DocumentKind kind) {
    return kind_commands_[static_cast<std::size_t>(kind)];
  }
  KeyRouter& keys() { return *keys_; }
  DocumentWindows& windows() { return *windows_; }
  Services& services() { return services_; }
  Pump& pump() { return *pump_; }

  /// A step of the start, after the user is loaded and before files are opened. It is undone after
  /// the documents have closed and before the user is saved.
  void AddStage(Stage stage) { stages_.push_back(std::move(stage)); }
  const std::vector<Stage>& stages() const { return stages_; }

  // --- Translation

  /// The transcript that is being translated; if there are several, that of the active window.
  /// `frame` gets its window, if it has one.
  CEngDoc* FindTranslatingDocument(ChildFrame** frame = nullptr) const;
  bool IsTranslating() const { return FindTranslatingDocument() != nullptr; }
  void StopTranslation();

  // --- What the user sees around the documents

  /// The message at the left of the status bar; an empty text clears it.
  void SetStatusText(const QString& text);
  void AddStatusPane(StatusPaneSource source);
  /// Adds something that can be in trouble. Trouble stands out in the status bar, and a hidden
  /// status bar is shown as long as it lasts, or until the user clicks on what `can_be_put_away`.
  void AddTroubleReport(TroubleReport report, bool can_be_put_away = false);
  /// The trouble that the status bar shows at present.
  QString trouble() const;
  /// Passes on a message of the session service, by the signal ServerMessage.
  void ShowServerMessage(std::string_view text, std::string_view from, const QColor& color);
  const std::string& last_server_message() const { return last_server_message_; }
  /// Called by code that has news for the information bar.
  void RefreshInfoBar() { emit InfoBarOutdated(); }

  /// Adds a small window beside the documents, such as the realtime status. The command shows and
  /// hides it, and makes it when it is shown first. With `takes_keyboard`, showing it gives it the
  /// keyboard.
  using MakeWindow = std::function<QWidget*(QWidget* parent)>;
  void AddUtilityWindow(int command, MakeWindow make, bool takes_keyboard = false);
  /// The small window of a command; null if it hasn't been shown yet, unless `make` is set.
  QWidget* GetUtilityWindow(int command, bool make = false);

  /// Adds a bar that the command shows and hides. The user's setting remembers whether it is shown.
  void AddSwitchedBar(int command, QWidget* bar, std::function<bool&()> setting);

  /// Adds a bar to every window of a kind of document, and the command that switches it.
  void AddWindowBar(DocumentKind kind, WindowBar bar);

  void ToggleFullScreen();
  void TellWayOutOfFullScreen();
  bool IsInFullScreen() const { return is_in_full_screen_; }

  /// Must be called after settings have changed. Everything that is derived from them is made anew,
  /// here and by those who listen to SettingsChanged.
  void ApplySettings();

  /// Restores the window's place and size that this installation has stored.
  void RestorePlace();
  void SavePlace();

 signals:
  /// Another document window has become active, or none is (null).
  void ActiveFrameChanged(ChildFrame* frame);
  void InfoBarOutdated();
  void ServerMessage(const std::string& text, const std::string& from, const QColor& color);
  /// The settings have been read from a file. SettingsChanged follows.
  void UserLoaded();
  /// The settings are about to be written. Whoever has temporarily changed one restores it now.
  void SavingUser();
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
  QString GetPlace() const;
  struct SwitchedBar {
    QWidget* bar;
    std::function<bool&()> setting;
  };

  void AddRouter();
  QString WhyUnknown(int command);
  void AddBars();
  void AddStatusBar();
  void AddWindowPanes();
  void AddSwitchPanes();
  void ShowBarsAsSet();
  void AddMenus();
  void AddFileCommands();
  void AddWindowCommands();
  void AddHelpCommands();
  void SelectNextUtilityWindow();
  void OnActivated();
  void RefreshState();

  ProgramHost& host_;
  Services services_;
  CommandTable commands_;
  std::array<CommandTable, kDocumentKinds> kind_commands_;
  std::vector<Stage> stages_;
  CommandRouter* router_;
  KeyRouter* keys_;
  Workspace* workspace_;
  DocumentWindows* windows_;
  DocumentTabs* tabs_;
  QLabel* message_;
  StatusPaneRow* panes_;
  std::unique_ptr<Pump> pump_;
  std::unique_ptr<ToolBars> tool_bars_;
  std::unique_ptr<UtilityWindows> utility_windows_;
  std::vector<SwitchedBar> switched_bars_;
  std::string last_server_message_;
  bool is_in_full_screen_ = false;
  QString place_outside_;  ///< the window's place before full screen, as the profile stores it
  bool caps_lock_ = false;
  bool num_lock_ = false;
};

/// The main window; null before it is made and after it has been destroyed.
CMainFrame* GetMainFrame();

/// The user's main dictionary, which is always searched; null while it isn't open.
CDixDoc* GetMainDictionary();

/// Shows a message in the main window's status bar, if there is one.
void SendTextToMainFrame(std::string_view text);

}  // namespace quorvex
