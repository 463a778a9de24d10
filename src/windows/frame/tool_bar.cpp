#include "windows/frame/tool_bar.h"

#include <QAction>
#include <QContextMenuEvent>

#include "core/resources.h"
#include "core/text/strings.h"
#include "windows/frame/command_router.h"

namespace quorvex {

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
  const int text_height = fontMetrics().height();
  const int icon = large_ ? text_height * 3 / 2 : text_height * 5 / 4;
  setIconSize(QSize(icon, icon));
  setToolButtonStyle(!labels_ ? Qt::ToolButtonIconOnly
                     : large_ ? Qt::ToolButtonTextUnderIcon
                              : Qt::ToolButtonTextBesideIcon);
  setVisible(layout.visible);
  // A button whose command has led here is still at work.
  if (layout.commands == GetLayout().commands) return;
  clear();
  for (const int command : layout.commands) {
    if (command == 0) {
      addSeparator();
    } else if (FindCommand(command)) {
      addAction(router_.GetAction(command));
    }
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

}  // namespace quorvex
