#pragma once

#include <QToolBar>
#include <string>
#include <string_view>
#include <vector>

namespace quorvex {

class CommandRouter;

/// The layout of a toolbar. In the profile and in user files it is text with two hexadecimal digits
/// for each byte: first whether the bar is shown, whether it has large icons and whether it has
/// labels, then two bytes for each command, where 0 is a line between buttons.
struct ToolBarLayout {
  bool visible = true;
  bool large = false;
  bool labels = false;
  std::vector<int> commands;

  static ToolBarLayout FromText(std::string_view text);
  std::string ToText() const;

  bool operator==(const ToolBarLayout&) const = default;
};

/// A toolbar of the main window. The user chooses its buttons.
class CQvxToolBar : public QToolBar {
  Q_OBJECT

 public:
  explicit CQvxToolBar(CommandRouter& router);

  /// Loads a stored layout. Commands that this version doesn't know are left out.
  void LoadLayout(std::string_view text) { SetLayout(ToolBarLayout::FromText(text)); }
  std::string SaveLayout() const { return GetLayout().ToText(); }
  void SetLayout(const ToolBarLayout& layout);
  ToolBarLayout GetLayout() const;

 signals:
  /// The user has clicked the toolbar with the right button to arrange it.
  void CustomizeWanted();

 protected:
  void contextMenuEvent(QContextMenuEvent* event) override;
  bool eventFilter(QObject* watched, QEvent* event) override;

 private:
  void SetButtons(const std::vector<int>& commands);
  /// Makes the buttons as narrow as possible, so that a laptop shows all buttons of two toolbars in
  /// a row.
  void FitButtons();

  CommandRouter& router_;
  bool large_ = false;
  bool labels_ = false;
};

}  // namespace quorvex
