#pragma once

#include <QList>
#include <QObject>
#include <QString>
#include <deque>
#include <functional>
#include <map>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "windows/frame/command_table.h"

class QAction;
class QMenu;
class QMenuBar;
class QWidget;

namespace quorvex {

struct MenuNode;

/// The present state of a command.
struct CommandState {
  bool enabled = false;
  QString why_not;            ///< the reason when it isn't enabled
  std::optional<bool> is_on;  ///< empty when the command isn't a switch
};

/// Runs commands, whether they come from a menu, a toolbar, a key, a macro or a stroke. A command
/// goes to the first table on the route that knows it: those of the active view, its document and
/// its window, then that of the main window.
class CommandRouter : public QObject {
  Q_OBJECT

 public:
  using Route = std::function<std::vector<CommandTable*>()>;

  explicit CommandRouter(Route route, QObject* parent = nullptr);

  /// Runs a command. False when it can't run now; then the status bar says why. The active window
  /// can't be closed meanwhile (WindowHold). An exception ends the command and is shown.
  bool Run(int id);
  /// Runs a command from the event loop, never in the midst of the caller's work. A command that
  /// closes windows, or that is running already, waits for the running commands to end; those
  /// posted after it wait too, so they keep their order.
  void Post(int id);
  /// Whether a command is running, which includes the time in its dialogs.
  bool IsRunning() const { return !running_.empty(); }
  CommandState GetState(int id) const;
  /// Whether any table on the route has the command, even if it can't run now.
  bool Knows(int id) const { return Find(id) != nullptr; }

  /// The action of a command for toolbars, with its icon. There is one for each command, and its
  /// state is kept up to date.
  QAction* GetAction(int id);
  void RefreshActions();

  /// Fills a menu bar with the menus of resources/menus.txt. The items show the user's keys for
  /// them.
  void FillMenuBar(QMenuBar& bar, int menu_id);
  /// Makes a context menu, to be shown with `menu->popup(place)`. It belongs to `parent`.
  QMenu* MakeContextMenu(int menu_id, QWidget* parent);
  /// Makes the items of a list in a menu ("<recent-files>") each time the menu opens. They belong
  /// to the menu.
  using MakeItems = std::function<QList<QAction*>(QMenu& menu)>;
  void SetMenuList(std::string name, MakeItems make);

  /// Gives the message for a command that no table on the route has.
  std::function<QString(int id)> why_unknown;
  /// Gives the active window, whose command tables are asked before that of the main window.
  std::function<QWidget*()> active_window;

 signals:
  /// Says why a chosen command can't run, or what the command under the pointer does.
  void MessageWanted(const QString& text);
  /// A command has run. The state of other commands may have changed with it.
  void HasRun(int id);

 private:
  const Command* Find(int id) const;
  void RunPosted();
  void AskForPosted();
  bool MustWait(int id) const;
  void AddItems(QMenu& menu, std::span<const MenuNode> items);
  void AddCommand(QMenu& menu, const MenuNode& item);
  void RefreshMenu(QMenu& menu);
  void FillList(QMenu& menu, QAction& place, const std::string& list);
  void ShowState(QAction& action, int id) const;

  Route route_;
  std::vector<int> running_;  ///< the last one was started while those before it are still running
  std::deque<int> posted_;
  std::map<int, QAction*> actions_;
  std::map<std::string, MakeItems> lists_;
};

/// The short name of a command, and a line on what it does.
QString CommandName(int id);
QString CommandPrompt(int id);
/// The user's present key for the command; empty when it has none.
QString ShortcutOf(int id);

}  // namespace quorvex
