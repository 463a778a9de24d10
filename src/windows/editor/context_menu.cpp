#include "windows/editor/context_menu.h"

#include <QMenu>

#include "command_ids.h"
#include "document/model/text_codes.h"
#include "windows/editor/eng_view.h"
#include "windows/frame/command_router.h"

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

}  // namespace

void ShowContextMenu(CEngView& view, CommandRouter& router, const QPoint& screen_place) {
  QMenu* menu = router.MakeContextMenu(ChooseMenu(view.edit()), &view);
  menu->popup(screen_place);
}

}  // namespace quorvex
