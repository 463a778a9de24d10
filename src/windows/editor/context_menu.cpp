#include "windows/editor/context_menu.h"

#include <QMenu>

#include "command_ids.h"
#include "document/model/text_codes.h"
#include "editor/suggest/conflict_choice.h"
#include "windows/editor/eng_view.h"
#include "windows/frame/command_router.h"
#include "windows/frame/main_frame.h"
#include "windows/kit/qt_text.h"

namespace quorvex {
namespace {

enum MenuId {
  kLabelMenu = 282,
  kUntranslateMenu = 283,
  kConflictMenu = 284,
  kFieldMenu = 285,
  kBlockMenu = 286,
  kTextMenu = 287
};

MenuId ChooseMenu(const EditSession& edit) {
  if (edit.cursor.IsBeforeParagraphStart()) return kLabelMenu;
  if (edit.block.Exists()) return kBlockMenu;
  switch (edit.cursor.GetTextType()) {
    case kUntranslated:
      return kUntranslateMenu;
    case kConflict:
    case kUserSelected:
    case kAutoSelected:
      return kConflictMenu;
    case kFieldText:
      return kFieldMenu;
    default:
      return kTextMenu;
  }
}

/// Gives the menu items that type the digits 1 to 9 the texts that these digits choose on a
/// conflict.
void NameChoices(QMenu& menu, const std::vector<std::string>& choices) {
  for (QAction* const action : menu.actions()) {
    const int index = action->data().toInt() - cmd::kTypeOne;
    if (index < 0 || index > cmd::kTypeNine - cmd::kTypeOne) continue;
    action->setVisible(index < std::ssize(choices));
    if (index >= std::ssize(choices)) continue;
    action->setText(QString("&%1. ").arg(index + 1) + ToQt(choices[index]).replace("&", "&&"));
  }
}

}  // namespace

void ShowContextMenu(CEngView& view, CommandRouter& router, const QPoint& screen_place) {
  QMenu* menu = router.MakeContextMenu(ChooseMenu(view.edit()), &view);
  QObject::connect(menu, &QMenu::aboutToShow,
                   [menu, choices = GetConflictChoices(view.edit(), GetMainDictionary())] {
                     NameChoices(*menu, choices);
                   });
  menu->popup(screen_place);
}

}  // namespace quorvex
