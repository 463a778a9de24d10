#include "windows/frame/command_router.h"

#include <QAction>
#include <QMenu>
#include <QMenuBar>
#include <algorithm>
#include <utility>

#include "core/resources.h"
#include "settings/user_set.h"
#include "windows/frame/failures.h"
#include "windows/frame/virtual_keys.h"
#include "windows/frame/window_hold.h"
#include "windows/kit/qt_text.h"
#include "windows/kit/style.h"

namespace quorvex {
namespace {

// Names of properties that the router stores in the actions of a menu.
constexpr char kText[] = "menuText";          // the text from the menu file
constexpr char kList[] = "menuList";          // marks the place of a list's items: the list's name
constexpr char kListItem[] = "menuListItem";  // marks an item that belongs to a list

QString Utf8(std::string_view text) {
  return QString::fromUtf8(text.data(), static_cast<qsizetype>(text.size()));
}

/// All keys that run a command now. The one that the user has added last comes first.
QString AllShortcutsOf(int id) {
  const KeyboardSettings& keyboard = GetUserSet().settings.keyboard;
  QStringList names;
  const auto add_from = [&](const std::vector<Accelerator>& keys) {
    for (const Accelerator& entry : keys) {
      if (entry.command == id) names.prepend(FormatShortcutKey(entry.flags, entry.key));
    }
  };
  add_from(keyboard.standard_keys);
  if (keyboard.letterkeys) add_from(keyboard.letter_keys);
  return names.join(", ");
}

}  // namespace

QString ShortcutOf(int id) {
  const KeyboardSettings& keyboard = GetUserSet().settings.keyboard;
  const auto find_in = [id](const std::vector<Accelerator>& keys) {
    const auto found = std::find_if(keys.begin(), keys.end(),
                                    [id](const Accelerator& entry) { return entry.command == id; });
    return found == keys.end() ? QString() : FormatShortcutKey(found->flags, found->key);
  };
  const QString letter_key = keyboard.letterkeys ? find_in(keyboard.letter_keys) : QString();
  return letter_key.isEmpty() ? find_in(keyboard.standard_keys) : letter_key;
}

CommandRouter::CommandRouter(Route route, QObject* parent)
    : QObject(parent), route_(std::move(route)) {}

const Command* CommandRouter::Find(int id) const {
  for (CommandTable* table : route_()) {
    if (const Command* command = table->Find(id)) return command;
  }
  return nullptr;
}

CommandState CommandRouter::GetState(int id) const {
  CommandState state;
  const Command* command = Find(id);
  if (command == nullptr) {
    state.why_not = why_unknown ? why_unknown(id) : tr("Nothing is open that can do this.");
    return state;
  }
  if (command->why_not) state.why_not = command->why_not();
  state.enabled = state.why_not.isEmpty();
  if (command->is_on) state.is_on = command->is_on();
  return state;
}

bool CommandRouter::Run(int id) {
  if (const CommandState state = GetState(id); !state.enabled) {
    emit MessageWanted(CommandName(id) + ": " + state.why_not);
    return false;
  }
  // A copy, because the command may close the window that its table belongs to.
  const std::function<void()> run = Find(id)->run;
  running_.push_back(id);
  const bool has_run = RunOrTell(FromQt(CommandName(id)), [&] {
    const bool is_of_program = Find(id) == route_().back()->Find(id);
    const WindowHold hold(
        active_window ? active_window() : nullptr,
        is_of_program ? WindowHold::Claim::kProgramCommand : WindowHold::Claim::kOwnCommand);
    run();
  });
  running_.pop_back();
  AskForPosted();
  emit HasRun(id);
  return has_run;
}

void CommandRouter::Post(int id) {
  posted_.push_back(id);
  AskForPosted();
}

void CommandRouter::AskForPosted() {
  if (posted_.empty()) return;
  QMetaObject::invokeMethod(this, &CommandRouter::RunPosted, Qt::QueuedConnection);
}

void CommandRouter::RunPosted() {
  if (posted_.empty() || MustWait(posted_.front())) return;
  const int id = posted_.front();
  posted_.pop_front();
  AskForPosted();  // the next command must not wait until a dialog of this one is closed
  Run(id);
}

bool CommandRouter::MustWait(int id) const {
  if (running_.empty()) return false;
  const Command* command = Find(id);
  return (command && command->closes_windows) || std::ranges::count(running_, id) > 0;
}

// --- Toolbars

QAction* CommandRouter::GetAction(int id) {
  QAction*& action = actions_[id];
  if (action == nullptr) {
    action = new QAction(CommandIcon(id), CommandName(id), this);
    action->setData(id);
    connect(action, &QAction::triggered, this, [this, id] { Run(id); });
    ShowState(*action, id);
  }
  return action;
}

void CommandRouter::RefreshActions() {
  for (const auto& [id, action] : actions_) ShowState(*action, id);
}

void CommandRouter::ShowState(QAction& action, int id) const {
  const CommandState state = GetState(id);
  action.setEnabled(state.enabled);
  action.setCheckable(state.is_on.has_value());
  action.setChecked(state.is_on.value_or(false));
  const QString shortcut = ShortcutOf(id);
  QString tip = CommandName(id);
  if (!shortcut.isEmpty()) tip += " (" + shortcut + ")";
  if (!state.enabled) tip += "\n" + state.why_not;
  action.setToolTip(tip);
  action.setWhatsThis(CommandPrompt(id));
  action.setStatusTip(state.enabled ? CommandPrompt(id) : state.why_not);
}

// --- Menus

void CommandRouter::FillMenuBar(QMenuBar& bar, int menu_id) {
  const Menu* menu = FindMenu(menu_id);
  if (menu == nullptr) return;
  for (const MenuNode& node : menu->items) {
    AddItems(*bar.addMenu(Utf8(node.text)), node.items);
  }
}

QMenu* CommandRouter::MakeContextMenu(int menu_id, QWidget* parent) {
  // If the menu deleted itself on closing, it could be deleted while it is still handling the
  // click: commands that show progress run the event loop. So it stays until the next menu is made.
  const QString name = QStringLiteral("context menu");
  if (parent && !IsRunning()) delete parent->findChild<QMenu*>(name, Qt::FindDirectChildrenOnly);
  auto* menu = new QMenu(parent);
  menu->setObjectName(name);
  if (const Menu* shown = FindMenu(menu_id)) AddItems(*menu, shown->items);
  return menu;
}

void CommandRouter::SetMenuList(std::string name, MakeItems make) {
  lists_[std::move(name)] = std::move(make);
}

void CommandRouter::AddItems(QMenu& menu, std::span<const MenuNode> items) {
  menu.setToolTipsVisible(true);
  for (const MenuNode& item : items) {
    switch (item.kind) {
      case MenuNode::Kind::kCommand:
        AddCommand(menu, item);
        break;
      case MenuNode::Kind::kSeparator:
        menu.addSeparator();
        break;
      case MenuNode::Kind::kSubmenu:
        AddItems(*menu.addMenu(Utf8(item.text)), item.items);
        break;
      case MenuNode::Kind::kList:
        QAction* place = menu.addAction(QString());
        place->setProperty(kList, Utf8(item.text));
        place->setVisible(false);
        break;
    }
  }
  connect(&menu, &QMenu::aboutToShow, this, [this, &menu] { RefreshMenu(menu); });
}

void CommandRouter::AddCommand(QMenu& menu, const MenuNode& item) {
  const int id = item.command;
  QAction* action = menu.addAction(CommandIcon(id), Utf8(item.text));
  action->setData(id);
  action->setProperty(kText, action->text());
  connect(action, &QAction::triggered, this, [this, id] { Run(id); });
}

void CommandRouter::RefreshMenu(QMenu& menu) {
  const QList<QAction*> actions = menu.actions();
  for (QAction* action : actions) {
    if (action->property(kListItem).toBool()) delete action;
  }
  for (QAction* action : menu.actions()) {
    if (const QVariant list = action->property(kList); list.isValid()) {
      FillList(menu, *action, list.toString().toStdString());
    } else if (const int id = action->data().toInt(); id != 0) {
      ShowState(*action, id);
      const Command* const command = Find(id);
      const bool has_name = command && !command->menu_text.isEmpty();
      const QString text = has_name ? command->menu_text : action->property(kText).toString();
      const QString shortcut = AllShortcutsOf(id);
      // Some texts name a key of their own, which isn't in the key tables. It stays unless the user
      // has another key for the command.
      action->setText(shortcut.isEmpty() ? text : text.section('\t', 0, 0) + '\t' + shortcut);
      action->setToolTip(action->isEnabled() ? QString() : action->statusTip());
    }
  }
}

void CommandRouter::FillList(QMenu& menu, QAction& place, const std::string& list) {
  const auto make = lists_.find(list);
  if (make == lists_.end()) return;
  for (QAction* item : make->second(menu)) {
    item->setProperty(kListItem, true);
    menu.insertAction(&place, item);
  }
}

QString CommandName(int id) {
  const CommandInfo* info = FindCommand(id);
  return info ? Utf8(info->name) : QString();
}

QString CommandPrompt(int id) {
  const CommandInfo* info = FindCommand(id);
  return info ? Utf8(info->prompt) : QString();
}

}  // namespace quorvex
