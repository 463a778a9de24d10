#pragma once

#include <QToolBar>
#include <string>
#include <string_view>
#include <vector>

namespace quorvex {

class CommandRouter;

/// The layout of a toolbar, as the profile and user files store it: two hexadecimal digits a byte,
/// first whether it is shown, has large icons and has labels, then two bytes for each command, 0
/// for a line between buttons.
struct ToolBarLayout {
  bool visible = true;
  bool large = false;
  bool labels = false;
  std::vector<int> commands;

  static ToolBarLayout FromText(std::string_view text);
  std::string ToText() const;

  bool operator==(const ToolBarLayout&) const = default;
};

/// One of the main window's toolbars. Its buttons are the user's choice.
class CQvxToolBar : public QToolBar {
  Q_OBJECT

 public:
  explicit CQvxToolBar(CommandRouter& router);

  /// Commands that this version doesn't know are left out.
  void LoadLayout(std::string_view text) { SetLayout(ToolBarLayout::FromText(text)); }
  std::string SaveLayout() const { return GetLayout().ToText(); }
  void SetLayout(const ToolBarLayout& layout);
  ToolBarLayout GetLayout() const;

 signals:
  /// The user has clicked it with the right button.
  void CustomizeWanted();

 protected:
  void contextMenuEvent(QContextMenuEvent* event) override;
  bool eventFilter(QObject* watched, QEvent* event) override;

 private:
  void SetButtons(const std::vector<int>& commands);
  /// As narrow as they can be, so that a laptop shows all buttons of two toolbars in a row.
  void FitButtons();

  CommandRouter& router_;
  bool large_ = false;
  bool labels_ = false;
};

}  // namespace quorvex
