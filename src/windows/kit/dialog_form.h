#pragma once

#include <QSize>
#include <map>
#include <vector>

class QButtonGroup;
class QGridLayout;
class QHBoxLayout;
class QLabel;
class QLayout;
class QWidget;

namespace quorvex {

struct DialogControl;
struct DialogTemplate;

/// The controls of a template, laid out on a dialog or page. resources/README.md explains the
/// template's options. If a dialog is larger than the screen, everything except its buttons
/// scrolls.
class DialogForm {
 public:
  DialogForm(const DialogTemplate& shown, QWidget& host);

  QWidget* Find(int id) const;
  /// The label in front of a field; null without one.
  QLabel* FindLabel(const QWidget* field) const;
  /// Puts a widget into the place of a custom control. False when the template has no such control.
  bool Replace(int id, QWidget* widget);
  /// Makes the form of a page within this one follow its zoom.
  void AddPage(DialogForm& page);

  /// Sets the zoom in hundredths of a percent. Text, distances and least sizes follow it.
  void SetZoom(int zoom);
  int zoom() const { return zoom_; }
  /// Sets the size of lists and memos, see kWholeLists.
  void SetListShare(const QSize& share);
  /// Shows or hides everything below the control that the template marks ("Show all").
  void ShowAll(bool all);
  /// Updates all layouts, so that the dialog's size hint is right even before it is shown.
  void Settle();
  bool CanCollapse() const { return !folded_.empty(); }

 private:
  struct Node {
    const DialogControl* control;
    std::vector<Node> inside;
  };
  /// A control, or a layout with several controls, that has yet to be put into its place.
  struct Block {
    QWidget* widget = nullptr;
    QLayout* layout = nullptr;
    bool grows_across = false;
    bool grows_down = false;
  };
  struct Spaced {
    QLayout* layout;
    int margin;   ///< in units of Gap()
    int spacing;  ///< in halves of Gap()
  };

  using Nodes = std::vector<Node>;
  using Place = Nodes::const_iterator;

  static Nodes Nest(const DialogTemplate& shown);
  static bool Names(const Node& label, const Node& field);
  static bool StandsBelowItsLabel(const Node& label, const Node& field);

  void AddContent(const Nodes& nodes, QWidget* content);
  void AddButtons(Place begin, Place end, QWidget* row);
  Block MakeBlock(const Node& node, QWidget* parent);
  Block MakeContainer(const Node& node, QWidget* parent);
  Block MakeSplitter(const Node& node, QWidget* parent);
  Block MakeTabs(const Node& node, QWidget* parent);
  /// Makes the next control. If that is a label whose field stands below it, both are made and
  /// stacked.
  Block TakeBlock(Place& place, Place end, QWidget* parent);
  Block Stack(const Node& label, const Node& field, QWidget* parent);
  Block FillColumn(Place begin, Place end, QGridLayout* grid, QWidget* parent);
  Block FillRow(const Nodes& nodes, QHBoxLayout* row, QWidget* parent);
  QLabel* MakeBuddies(const Node& label, const Node& field, QWidget* parent, Block& field_block);
  QWidget* Make(const DialogControl& control, QWidget* parent);
  template <class Layout>
  Layout* Keep(Layout* layout, int margin, int spacing = 2);

  QWidget& host_;
  std::map<int, QWidget*> controls_;
  std::map<const QWidget*, QLabel*> labels_;
  std::vector<std::pair<QWidget*, const DialogControl*>> sized_;
  std::vector<Spaced> spaced_;
  std::vector<QWidget*> folded_;
  std::vector<DialogForm*> pages_;
  QButtonGroup* radio_set_ = nullptr;
  int zoom_ = 10000;
};

}  // namespace quorvex
