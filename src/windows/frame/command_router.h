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

/// How a command stands at this moment.
struct CommandState {
  bool enabled = false;
  QString why_not;            ///< when it isn't
  std::optional<bool> is_on;  ///< none: the command is no switch
};

/// Brings a command, whether it comes from a menu, a toolbar, a key, a macro or a stroke, to the
/// first on the route that knows it: the active view, its document, its window, the main window.
class CommandRouter : public QObject {
  Q_OBJECT

 public:
  using Route = std::function<std::vector<CommandTable*>()>;

  explicit CommandRouter(Route route, QObject* parent = nullptr);

  /// False when the command can't run now; the status bar says why. The active window is held
  /// meanwhile (WindowHold). An exception ends the command and is shown.
  bool Run(int id);
  /// Runs it when the event loop comes round: never in the midst of what the caller does. One that
  /// closes windows, or that is running already, waits for the running commands, and those that are
  /// posted behind it keep their order.
  void Post(int id);
  /// Whether a command is under way, such as in its dialog.
  bool IsRunning() const { return !running_.empty(); }
  CommandState GetState(int id) const;
  /// Whether somebody on the route has the command, now possible or not.
  bool Knows(int id) const { return Find(id) != nullptr; }

  /// The action that toolbars show for a command, with its icon. There is one for each command, and
  /// its state is kept up to date.
  QAction* GetAction(int id);
  void RefreshActions();

  /// The menus of resources/menus.txt. Their items show the keys that the user has for them.
  void FillMenuBar(QMenuBar& bar, int menu_id);
  /// For a context menu: `menu->popup(place)`; it belongs to the parent.
  QMenu* MakeContextMenu(int menu_id, QWidget* parent);
  /// Makes the items of a list in a menu ("<recent-files>") each time the menu opens. They belong
  /// to the menu.
  using MakeItems = std::function<QList<QAction*>(QMenu& menu)>;
  void SetMenuList(std::string name, MakeItems make);

  /// What to say of a command that nobody on the route has.
  std::function<QString(int id)> why_unknown;
  /// The window whose tables stand on the route in front of the last one.
  std::function<QWidget*()> active_window;

 signals:
  /// Why the chosen command can't run, or what the one under the pointer does.
  void MessageWanted(const QString& text);
  /// A command has run: what it did may have changed the state of others.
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
  std::vector<int> running_;  ///< one inside the other
  std::deque<int> posted_;
  std::map<int, QAction*> actions_;
  std::map<std::string, MakeItems> lists_;
};

/// What the command is called where there is little room, and what it does.
QString CommandName(int id);
QString CommandPrompt(int id);
/// The key that the user has for the command now; empty without one.
QString ShortcutOf(int id);

}  // namespace quorvex
