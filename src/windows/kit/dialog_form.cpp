#include "windows/kit/dialog_form.h"

#include <QButtonGroup>
#include <QFontDatabase>
#include <QGridLayout>
#include <QGroupBox>
#include <QHBoxLayout>
#include <QLabel>
#include <QPushButton>
#include <QRadioButton>
#include <QSplitter>
#include <QTabWidget>
#include <algorithm>

#include "core/resources.h"
#include "windows/kit/content_area.h"
#include "windows/kit/control_sizes.h"
#include "windows/kit/fitted_font.h"
#include "windows/kit/qt_text.h"
#include "windows/kit/style.h"
#include "windows/kit/template_control.h"

namespace quorvex {
namespace {

bool HasDefault(const DialogTemplate& shown) {
  return std::ranges::any_of(shown.controls, [](const DialogControl& control) {
    return !control.Option("default").empty();
  });
}

QWidget* InScrollingArea(QWidget* content) {
  auto* area = new ContentArea(content->parentWidget());
  area->setWidget(content);
  return area;
}

bool IsRow(const DialogControl& group) { return group.Option("flow") == "row"; }

TextSize SizeOfText(std::string_view role) {
  return role == "title"   ? TextSize::kTitle
         : role == "large" ? TextSize::kLarge
         : role == "small" ? TextSize::kSmall
                           : TextSize::kNormal;
}

template <class Block>
void AddToGrid(QGridLayout* grid, const Block& block, int row, int column, int columns) {
  const Qt::Alignment alignment =
      block.grows_across ? Qt::Alignment() : Qt::AlignLeft | Qt::AlignVCenter;
  if (block.widget) {
    grid->addWidget(block.widget, row, column, 1, columns, alignment);
  } else {
    grid->addLayout(block.layout, row, column, 1, columns);
  }
}

}  // namespace

DialogForm::DialogForm(const DialogTemplate& shown, QWidget& host) : host_(host) {
  const Nodes nodes = Nest(shown);
  const auto is_no_button = [](const Node& node) {
    return node.control->kind != ControlKind::kButton;
  };
  const Place buttons = std::find_if(nodes.rbegin(), nodes.rend(), is_no_button).base();

  auto* outer = Keep(new QGridLayout(&host), shown.is_page ? 1 : 2, 4);
  auto* content = new QWidget(&host);
  AddContent(Nodes(nodes.begin(), buttons), content);
  // Pages scroll with their sheet, so they need no scroll area of their own.
  outer->addWidget(shown.is_page ? content : InScrollingArea(content), 0, 0);
  outer->setRowStretch(0, 1);
  if (buttons != nodes.end()) {
    auto* row = new QWidget(&host);
    AddButtons(buttons, nodes.end(), row);
    outer->addWidget(row, 1, 0);
    const bool folds = std::any_of(nodes.begin(), buttons, [](const Node& node) {
      return !node.control->Option("collapse").empty();
    });
    if (folds) folded_.push_back(row);
  }
  if (auto* ok = dynamic_cast<QPushButton*>(Find(dlg::kOk)); ok && !HasDefault(shown)) {
    MakeDefault(*ok);
  }
  SetZoom(zoom_);
}

DialogForm::Nodes DialogForm::Nest(const DialogTemplate& shown) {
  Nodes nodes;
  for (const DialogControl& control : shown.controls) {
    Nodes* place = &nodes;
    for (int depth = 0; depth < control.depth; ++depth) place = &place->back().inside;
    place->push_back({&control, {}});
  }
  return nodes;
}

QWidget* DialogForm::Find(int id) const {
  const auto found = controls_.find(id);
  return found == controls_.end() ? nullptr : found->second;
}

QLabel* DialogForm::FindLabel(const QWidget* field) const {
  const auto found = labels_.find(field);
  return found == labels_.end() ? nullptr : found->second;
}

void DialogForm::AddPage(DialogForm& page) {
  pages_.push_back(&page);
  page.SetZoom(zoom_);
}

bool DialogForm::Replace(int id, QWidget* widget) {
  if (!Find(id) || !Find(id)->layout()) return false;
  QWidget*& control = controls_.at(id);
  control->layout()->addWidget(widget);
  if (QLabel* label = FindLabel(control)) label->setBuddy(widget);
  control = widget;
  return true;
}

template <class Layout>
Layout* DialogForm::Keep(Layout* layout, int margin, int spacing) {
  spaced_.push_back({layout, margin, spacing});
  return layout;
}

// --- Placing

void DialogForm::AddContent(const Nodes& nodes, QWidget* content) {
  const auto marker = std::ranges::find_if(
      nodes, [](const Node& node) { return !node.control->Option("collapse").empty(); });
  const Place fold = marker == nodes.end() ? marker : marker + 1;
  auto* column = Keep(new QGridLayout(content), 0);
  Block shown = FillColumn(nodes.begin(), fold, column, content);
  if (fold != nodes.end()) {
    auto* below = new QWidget(content);
    const Block rest = FillColumn(fold, nodes.end(), Keep(new QGridLayout(below), 0), below);
    const int row = column->rowCount();
    column->addWidget(below, row, 0, 1, column->columnCount());
    column->setRowStretch(row, rest.grows_down);
    shown.grows_down |= rest.grows_down;
    folded_.push_back(below);
  }
  // If nothing in the dialog grows, its controls stay together at the top.
  if (!shown.grows_down) column->setRowStretch(column->rowCount(), 1);
}

void DialogForm::AddButtons(Place begin, Place end, QWidget* row) {
  auto* layout = Keep(new QHBoxLayout(row), 0);
  int left = 0;
  constexpr int kApart = 24;  // keeps the left and the right buttons apart in a narrow dialog
  layout->addItem(new QSpacerItem(kApart, 0, QSizePolicy::Expanding));
  for (; begin != end; ++begin) {
    const DialogControl& control = *begin->control;
    QWidget* button = Make(control, row);
    const bool usual_side = control.id == dlg::kOk || control.id == dlg::kCancel;
    const std::string_view side = control.Option("side");
    if (side == "right" || (side.empty() && usual_side)) {
      layout->addWidget(button);
    } else {
      layout->insertWidget(left++, button);
    }
  }
}

/// Whether a label names the field behind it. One that wraps or has a style of its own is an
/// explanation instead.
bool DialogForm::Names(const Node& label, const Node& field) {
  using enum ControlKind;
  if (label.control->kind != kLabel || label.control->Option("wrap") == "yes" ||
      !label.control->Option("text").empty()) {
    return false;
  }
  const DialogControl& control = *field.control;
  return (control.kind == kGroup && control.caption.empty() && IsRow(control)) ||
         IsOneOf(control.kind,
                 {kEdit, kMemo, kList, kTable, kTree, kListing, kChoice, kCombo, kNumber, kDecimal,
                  kColor, kSlider, kProgress, kDate, kKey, kCustom});
}

bool DialogForm::StandsBelowItsLabel(const Node& label, const Node& field) {
  using enum ControlKind;
  return label.control->Option("above") == "yes" ||
         IsOneOf(field.control->kind, {kMemo, kList, kTable, kTree, kListing, kCustom});
}

QWidget* DialogForm::Make(const DialogControl& control, QWidget* parent) {
  QWidget* widget = MakeControl(control, parent);
  if (control.id != -1) controls_[control.id] = widget;
  if (control.Option("font") == "fit") FitFontToHeight(widget);
  if (auto* radio = dynamic_cast<QRadioButton*>(widget)) {
    if (!radio_set_ || control.Option("set") == "new") radio_set_ = new QButtonGroup(&host_);
    radio_set_->addButton(radio, static_cast<int>(radio_set_->buttons().size()));
  }
  sized_.emplace_back(widget, &control);
  if (control.Option("hidden") == "yes") widget->hide();
  return widget;
}

DialogForm::Block DialogForm::MakeBlock(const Node& node, QWidget* parent) {
  if (node.control->kind == ControlKind::kGroup) return MakeContainer(node, parent);
  if (node.control->kind == ControlKind::kTabs) return MakeTabs(node, parent);
  return {Make(*node.control, parent), nullptr, GrowsAcross(*node.control),
          GrowsDown(*node.control)};
}

DialogForm::Block DialogForm::MakeContainer(const Node& node, QWidget* parent) {
  const DialogControl& control = *node.control;
  if (control.Option("flow") == "split") return MakeSplitter(node, parent);
  // A group without a caption and an id is only there for the layout and needs no widget.
  const bool is_bare = control.caption.empty() && control.id == -1;
  QWidget* widget = is_bare ? nullptr : Make(control, parent);
  QWidget* inner_parent = widget ? widget : parent;
  const int margin = control.caption.empty() ? 0 : 1;
  QButtonGroup* const set_outside = radio_set_;
  if (!control.caption.empty()) radio_set_ = nullptr;

  Block filled;
  if (IsRow(control)) {
    filled = FillRow(node.inside, Keep(new QHBoxLayout(widget), margin), inner_parent);
  } else {
    auto* grid = Keep(new QGridLayout(widget), margin);
    filled = FillColumn(node.inside.begin(), node.inside.end(), grid, inner_parent);
    if (!filled.grows_down) grid->setRowStretch(grid->rowCount(), 1);
  }
  if (!control.caption.empty()) {
    radio_set_ = set_outside;
    filled.grows_across = true;
  }
  if (!control.Option("grow").empty()) {
    filled.grows_across = GrowsAcross(control);
    filled.grows_down = GrowsDown(control);
  }
  if (widget) return {widget, nullptr, filled.grows_across, filled.grows_down};
  return filled;
}

DialogForm::Block DialogForm::MakeSplitter(const Node& node, QWidget* parent) {
  auto* splitter = new QSplitter(parent);
  splitter->setChildrenCollapsible(false);
  if (node.control->id != -1) controls_[node.control->id] = splitter;
  for (const Node& side : node.inside) {
    auto* widget = new QWidget(splitter);
    auto* grid = Keep(new QGridLayout(widget), 0);
    FillColumn(side.inside.begin(), side.inside.end(), grid, widget);
    splitter->setStretchFactor(splitter->indexOf(widget), splitter->count() - 1);
  }
  return {splitter, nullptr, true, true};
}

DialogForm::Block DialogForm::MakeTabs(const Node& node, QWidget* parent) {
  auto* tabs = static_cast<QTabWidget*>(Make(*node.control, parent));
  for (const Node& page : node.inside) {
    auto* widget = new QWidget(tabs);
    if (page.control->id != -1) controls_[page.control->id] = widget;
    radio_set_ = nullptr;
    auto* grid = Keep(new QGridLayout(widget), 2);
    if (!FillColumn(page.inside.begin(), page.inside.end(), grid, widget).grows_down) {
      grid->setRowStretch(grid->rowCount(), 1);
    }
    tabs->addTab(widget, Utf8ToQt(page.control->caption));
  }
  return {tabs, nullptr, true, true};
}

QLabel* DialogForm::MakeBuddies(const Node& label, const Node& field, QWidget* parent,
                                Block& field_block) {
  auto* widget = static_cast<QLabel*>(Make(*label.control, parent));
  field_block = MakeBlock(field, parent);
  if (field.control->Option("hidden") == "yes") widget->hide();
  const Node* named = &field;
  while (!named->inside.empty()) named = &named->inside.front();
  QWidget* buddy = named == &field ? field_block.widget : Find(named->control->id);
  if (buddy) {
    widget->setBuddy(buddy);
    labels_[buddy] = widget;
  }
  if (field_block.widget) labels_[field_block.widget] = widget;
  return widget;
}

DialogForm::Block DialogForm::Stack(const Node& label, const Node& field, QWidget* parent) {
  auto* column = Keep(new QVBoxLayout, 0, 1);
  Block below;
  QLabel* above = MakeBuddies(label, field, parent, below);
  column->addWidget(above);
  if (below.widget) {
    column->addWidget(below.widget, 1);
  } else {
    column->addLayout(below.layout, 1);
  }
  return {nullptr, column, below.grows_across, below.grows_down};
}

DialogForm::Block DialogForm::TakeBlock(Place& place, Place end, QWidget* parent) {
  const Node& first = *place++;
  if (place != end && Names(first, *place) && StandsBelowItsLabel(first, *place)) {
    return Stack(first, *place++, parent);
  }
  return MakeBlock(first, parent);
}

/// Fills a grid with one row for each control. Labels stand in front of their fields, and all
/// fields begin at the same place.
DialogForm::Block DialogForm::FillColumn(Place place, Place end, QGridLayout* grid,
                                         QWidget* parent) {
  Block all{nullptr, grid, false, false};
  const bool only_buttons = std::all_of(
      place, end, [](const Node& node) { return node.control->kind == ControlKind::kButton; });
  for (int row = 0; place != end; ++row) {
    Block block;
    const Place next = place + 1;
    if (next != end && Names(*place, *next) && !StandsBelowItsLabel(*place, *next)) {
      QLabel* label = MakeBuddies(*place, *next, parent, block);
      grid->addWidget(label, row, 0, Qt::AlignLeft | Qt::AlignVCenter);
      AddToGrid(grid, block, row, 1, 1);
      place += 2;
    } else {
      block = TakeBlock(place, end, parent);
      Block placed = block;
      placed.grows_across |= only_buttons;
      AddToGrid(grid, placed, row, 0, 2);
    }
    grid->setRowStretch(row, block.grows_down);
    all.grows_across |= block.grows_across;
    all.grows_down |= block.grows_down;
  }
  grid->setColumnStretch(1, 1);
  return all;
}

DialogForm::Block DialogForm::FillRow(const Nodes& nodes, QHBoxLayout* row, QWidget* parent) {
  Block all{nullptr, row, false, false};
  for (Place place = nodes.begin(); place != nodes.end();) {
    Block block;
    const Place next = place + 1;
    if (next != nodes.end() && Names(*place, *next) && !StandsBelowItsLabel(*place, *next)) {
      row->addWidget(MakeBuddies(*place, *next, parent, block));
      place += 2;
    } else {
      block = TakeBlock(place, nodes.end(), parent);
    }
    if (block.widget) {
      row->addWidget(block.widget, block.grows_across);
    } else {
      row->addLayout(block.layout, block.grows_across);
    }
    all.grows_across |= block.grows_across;
    all.grows_down |= block.grows_down;
  }
  if (!all.grows_across) row->addStretch(1);
  // Beside a list, buttons and labels are aligned with its top.
  for (int i = 0; all.grows_down && i < row->count(); ++i) {
    QWidget* widget = row->itemAt(i)->widget();
    if (dynamic_cast<QAbstractButton*>(widget) || dynamic_cast<QLabel*>(widget)) {
      row->setAlignment(widget, Qt::AlignTop);
    }
  }
  return all;
}

// --- Sizes

void DialogForm::SetZoom(int zoom) {
  zoom_ = zoom;
  host_.setFont(InterfaceFont(TextSize::kNormal, zoom));
  for (const auto& [widget, control] : sized_) {
    if (const std::string_view role = control->Option("text"); !role.empty()) {
      widget->setFont(InterfaceFont(SizeOfText(role), zoom));
    }
    if (control->Option("font") == "fit") widget->setFont(host_.font());
    if (control->Option("font") == "fixed") {
      QFont fixed = QFontDatabase::systemFont(QFontDatabase::FixedFont);
      fixed.setPixelSize(InterfaceFont(TextSize::kNormal, zoom).pixelSize());
      widget->setFont(fixed);
    }
    SetLeastSize(*widget, *control, kWholeLists);
  }
  for (DialogForm* page : pages_) page->SetZoom(zoom);
  const int gap = Gap(host_);
  for (const Spaced& spaced : spaced_) {
    const int margin = spaced.margin * gap;
    spaced.layout->setContentsMargins(margin, margin, margin, margin);
    spaced.layout->setSpacing(spaced.spacing * gap / 2);
    if (auto* grid = dynamic_cast<QGridLayout*>(spaced.layout)) {
      grid->setVerticalSpacing(spaced.spacing * gap / 3);
    }
  }
}

void DialogForm::SetListShare(const QSize& share) {
  for (const auto& [widget, control] : sized_) SetLeastSize(*widget, *control, share);
  for (DialogForm* page : pages_) page->SetListShare(share);
}

/// Layouts hear of changes within their widgets through events. A hidden dialog gets these too
/// late: it would open too small and then grow visibly. So all layouts are updated here.
void DialogForm::Settle() {
  const auto widgets = host_.findChildren<QWidget*>();
  for (auto widget = widgets.rbegin(); widget != widgets.rend(); ++widget) {
    (*widget)->ensurePolished();
    if (QLayout* layout = (*widget)->layout()) {
      layout->invalidate();
      layout->activate();
    }
    (*widget)->updateGeometry();
  }
  host_.layout()->invalidate();
}

void DialogForm::ShowAll(bool all) {
  for (QWidget* widget : folded_) widget->setVisible(all);
}

}  // namespace quorvex
