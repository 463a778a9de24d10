#include "windows/frame/tool_bar.h"

#include <QAction>
#include <QContextMenuEvent>
#include <QToolButton>
#include <map>

#include "command_ids.h"
#include "core/resources.h"
#include "core/text/strings.h"
#include "string_ids/toolbars.h"
#include "windows/frame/command_router.h"
#include "windows/kit/qt_text.h"
#include "windows/kit/style.h"

namespace quorvex {
namespace {

/// The text on a button. Some commands have a shorter one here, since their picture stands beside
/// it.
QString ButtonLabel(int command) {
  static const std::map<int, int> kShortLabels = {
      {cmd::kHelpTopics, str::kButtonHelp},
      {cmd::kTranslateNotes, str::kButtonTranslate},
      {cmd::kCheckSpelling, str::kButtonSpell},
      {cmd::kCreateAscii, str::kButtonAscii},
      {cmd::kOpenNotes, str::kButtonNotes},
      {cmd::kOpenText, str::kButtonText},
      {cmd::kOpenDictionary, str::kButtonDictionary},
      {cmd::kInternetSupport, str::kButtonSupport},
      {cmd::kFileManagement, str::kButtonFiles},
      {cmd::kReadBlock, str::kButtonRead},
      {cmd::kWriteBlock, str::kButtonWrite},
      {cmd::kSeparateBlock, str::kButtonSeparate},
      {cmd::kGoTo, str::kButtonGoTo},
  };
  const auto found = kShortLabels.find(command);
  return found == kShortLabels.end() ? CommandName(command) : ResourceText(found->second);
}

}  // namespace

ToolBarLayout ToolBarLayout::FromText(std::string_view text) {
  std::vector<std::uint8_t> bytes;
  for (std::size_t i = 0; i + 1 < text.size(); i += 2) {
    bytes.push_back(HexPairToByte(text.substr(i, 2)));
  }
  ToolBarLayout layout;
  if (!bytes.empty()) layout.visible = bytes[0] == 1;
  if (bytes.size() > 1) layout.large = bytes[1] != 0;
  if (bytes.size() > 2) layout.labels = bytes[2] == 1;
  for (std::size_t i = 3; i + 1 < bytes.size(); i += 2) {
    layout.commands.push_back(bytes[i] * 256 + bytes[i + 1]);
  }
  return layout;
}

std::string ToolBarLayout::ToText() const {
  std::string text = ByteToHex(visible) + ByteToHex(large) + ByteToHex(labels);
  for (const int command : commands) {
    text += ByteToHex(static_cast<std::uint8_t>(command >> 8));
    text += ByteToHex(static_cast<std::uint8_t>(command));
  }
  return text;
}

CQvxToolBar::CQvxToolBar(CommandRouter& router) : router_(router) {}

void CQvxToolBar::SetLayout(const ToolBarLayout& layout) {
  large_ = layout.large;
  labels_ = layout.labels;
  // The buttons are replaced only if they have changed: one of them may have run the command that
  // has led here, and is still handling the click.
  if (layout.commands != GetLayout().commands) SetButtons(layout.commands);
  FitButtons();
  setVisible(layout.visible);
}

void CQvxToolBar::SetButtons(const std::vector<int>& commands) {
  clear();
  for (const int command : commands) {
    if (command == 0) {
      addSeparator();
    } else if (FindCommand(command)) {
      QAction* action = router_.GetAction(command);
      action->setIconText(ButtonLabel(command));
      addAction(action);
      widgetForAction(action)->installEventFilter(this);
    }
  }
}

void CQvxToolBar::FitButtons() {
  const QFont interface_font = InterfaceFont();
  const int text_height = QFontMetrics(interface_font).height();
  const int icon = large_ ? text_height * 3 / 2 : text_height + 1;
  setIconSize(QSize(icon, icon));
  setToolButtonStyle(!labels_ ? Qt::ToolButtonIconOnly
                     : large_ ? Qt::ToolButtonTextUnderIcon
                              : Qt::ToolButtonTextBesideIcon);
  QFont label_font = interface_font;
  label_font.setPixelSize(interface_font.pixelSize() * 3 / 4);
  const QFontMetrics label(label_font);
  const int padding = text_height / 3;
  for (QAction* action : actions()) {
    auto* button = qobject_cast<QToolButton*>(widgetForAction(action));
    if (button == nullptr) continue;
    button->setFont(label_font);
    const int text = label.horizontalAdvance(action->iconText()) + padding / 2;
    // A command without a picture always shows its name.
    const bool shows_text = labels_ || action->icon().isNull();
    const int content = !shows_text          ? icon
                        : large_ || !labels_ ? std::max(icon + padding, text)
                                             : icon + padding + text;
    button->setFixedWidth(content + padding);
  }
}

ToolBarLayout CQvxToolBar::GetLayout() const {
  ToolBarLayout layout{!isHidden(), large_, labels_, {}};
  for (const QAction* action : actions()) {
    layout.commands.push_back(action->isSeparator() ? 0 : action->data().toInt());
  }
  return layout;
}

void CQvxToolBar::contextMenuEvent(QContextMenuEvent* event) {
  emit CustomizeWanted();
  event->accept();
}

/// Right clicks on buttons are passed to the bar, since a grey button would swallow them.
bool CQvxToolBar::eventFilter(QObject* watched, QEvent* event) {
  if (event->type() != QEvent::ContextMenu) return QToolBar::eventFilter(watched, event);
  contextMenuEvent(static_cast<QContextMenuEvent*>(event));
  return true;
}

}  // namespace quorvex
