#pragma once

class QMenu;
class QPoint;

namespace quorvex {

class CEngView;
class CommandRouter;

/// The menu for what lies at the cursor: a label, a block, an untranslate, a conflict, a field or
/// plain text.
void ShowContextMenu(CEngView& view, CommandRouter& router, const QPoint& screen_place);

}  // namespace quorvex
