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

/// The controls of a template, laid out on their dialog or page. What the options mean is told in
/// resources/README.md. When the dialog is larger than the screen, all but its buttons
/// scrolls.
class DialogForm {
 public:
  DialogForm(const DialogTemplate& shown, QWidget& host);

  QWidget* Find(int id) const;
  /// The label in front of a field; null without one.
  QLabel* FindLabel(const QWidget* field) const;
  /// Puts a widget into the place of a custom control; false when there is none.
  bool Replace(int id, QWidget* widget);
  /// The form of a page within this one follows its zoom.
  void AddPage(DialogForm& page);

  /// Text, distances and least sizes follow the zoom, in hundredths of a percent.
  void SetZoom(int zoom);
  int zoom() const { return zoom_; }
  /// See kWholeLists.
  void SetListShare(const QSize& share);
  /// Folds away what stands below the control that the template marks.
  void ShowAll(bool all);
  /// Makes the dialog's size hint true before it is shown.
  void Settle();
  bool CanCollapse() const { return !folded_.empty(); }

 private:
  struct Node {
    const DialogControl* control;
    std::vector<Node> inside;
  };
  /// A control, or several in a layout of their own, on their way to a place.
  struct Block {
    QWidget* widget = nullptr;
    QLayout* layout = nullptr;
    bool grows_across = false;
    bool grows_down = false;
  };
  struct Spaced {
    QLayout* layout;
    int margin;   ///< in gaps
    int spacing;  ///< in half gaps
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
  /// Takes one control, or a label and the field that it names, when they go on top of each other.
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
