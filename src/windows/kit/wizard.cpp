#include "windows/kit/wizard.h"

#include <QKeyEvent>
#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <QPushButton>
#include <QScopedValueRollback>
#include <algorithm>

#include "core/files/paths.h"
#include "core/resources.h"
#include "core/text/strings.h"
#include "dialog_ids/kit.h"
#include "windows/kit/qt_text.h"
#include "windows/kit/style.h"
#include "windows/kit/wizard_picture.h"

namespace quorvex {

using namespace dlg::wizard;

namespace {

/// The item data in which a row of the list remembers its index among the page's items.
constexpr int kItemPlace = Qt::UserRole;

template <class Item>
std::vector<int> PlacesOf(const std::vector<Item>& chosen, const std::vector<Item>& offered) {
  std::vector<int> places;
  for (const Item& item : chosen) {
    const auto found = std::ranges::find(offered, item);
    if (found != offered.end()) places.push_back(static_cast<int>(found - offered.begin()));
  }
  return places;
}

template <class Item>
std::vector<Item> ItemsAt(const std::vector<int>& places, const std::vector<Item>& offered) {
  std::vector<Item> items;
  for (const int place : places) items.push_back(offered.at(static_cast<std::size_t>(place)));
  return items;
}

/// Swaps two rows with their selection. Otherwise moving a file would select another one.
void SwapRows(QListWidgetItem& one, QListWidgetItem& other) {
  const QString text = one.text();
  const QVariant place = one.data(kItemPlace);
  const bool is_selected = one.isSelected();
  one.setText(other.text());
  one.setData(kItemPlace, other.data(kItemPlace));
  one.setSelected(other.isSelected());
  other.setText(text);
  other.setData(kItemPlace, place);
  other.setSelected(is_selected);
}

}  // namespace

WizardPage ReadWizardPage(std::string_view text) {
  std::vector<std::string> parts = SplitString(text, '|');
  WizardPage page;
  page.prompt = parts[0];
  if (parts.size() > 1 && !parts[1].empty()) page.kind = parts[1][0];
  if (parts.size() > 2) page.items.assign(parts.begin() + 2, parts.end());
  return page;
}

CWizDlg::CWizDlg(int title_id, QWidget* parent)
    : CDialogExt(dlg::kWizard, parent), title_id_(title_id) {
  const std::vector<std::string> title = SplitString(LoadResString(title_id), '|');
  setWindowTitle(ToQt(title[0]) + windowTitle());
  if (title.size() > 1) last_page = StringToInt(title[1]);

  SetCustomControl(kPicture, new WizardPicture);
  Control<QListWidget>(kMultiList).installEventFilter(this);
  // Enter presses Next even while one of these buttons has the keyboard.
  for (const int id : {kPageButton, kSelectAll}) Control<QPushButton>(id).setAutoDefault(false);
  OnClick(kBack, [this] { GoBack(); });
  OnClick(kNext, [this] { GoOn(); });
  OnClick(kPageButton, [this] { OnPageButton(); });
  OnClick(kSelectAll, [this] { SelectOrDeselectAll(); });
  const auto changed = [this] {
    if (!is_showing_page_) OnAnswerChanged();
  };
  for (const int id : {kEdit, kList, kMultiList}) OnChange(id, changed);
  for (int i = 0; i < kMostChoices; ++i) {
    OnChange(kFirstRadio + i, changed);
    OnChange(kFirstCheck + i, changed);
  }
}

void CWizDlg::setVisible(bool visible) {
  if (visible && !is_open_) {
    is_open_ = true;
    ShowPage();
  }
  CDialogExt::setVisible(visible);
}

// --- Pages

void CWizDlg::ShowPage() {
  const QScopedValueRollback showing(is_showing_page_, true);
  values.more_items.clear();
  values.chosen.clear();
  values.text_is_name = false;
  filling = true;
  ExchangePage();
  filling = false;

  WizardPage shown = ReadWizardPage(LoadResString(page_id()));
  std::ranges::copy(values.more_items, std::back_inserter(shown.items));
  SetText(kPrompt, shown.prompt);
  EnableControl(kBack, page > 1);
  Control<QPushButton>(kNext).setText(page < last_page ? "&Next >>" : "&Finish");
  ShowItems(shown);
  MakeDefault(Control<QPushButton>(kNext));
}

void CWizDlg::ShowItems(const WizardPage& shown) {
  const auto is = [&shown](char kind) { return shown.kind == kind; };
  // The page before may have had more radio buttons than this one.
  if (is('R') && values.radio >= static_cast<int>(shown.items.size())) values.radio = 0;
  ShowControl(kEdit, is('E'));
  ShowControl(kPageButton, is('B'));
  ShowControl(kList, is('L'));
  ShowControl(kMultiList, is('M'));
  ShowControl(kSelectAll, is('M'));
  for (int i = 0; i < kMostChoices; ++i) {
    const bool exists = i < static_cast<int>(shown.items.size());
    const auto caption = [&] { return shown.items[static_cast<std::size_t>(i)]; };
    ShowControl(kFirstRadio + i, is('R') && exists);
    ShowControl(kFirstCheck + i, is('C') && exists);
    if (is('R') && exists) SetText(kFirstRadio + i, caption());
    if (is('C') && exists) SetText(kFirstCheck + i, caption());
    SetNumber(kFirstCheck + i, values.checks[static_cast<std::size_t>(i)]);
  }
  const std::string last = shown.items.empty() ? std::string() : shown.items.back();
  if (is('E')) Control<QLabel>(kLabel).setText(ToQt(last));
  if (is('B')) SetText(kPageButton, last);
  SetText(kEdit, values.text_is_name ? NameToQt(values.text) : ToQt(values.text));
  SetNumber(kFirstRadio, values.radio);
  if (is('L')) {
    SetItems(kList, shown.items);
    SetNumber(kList, values.list_index);
  }
  ShowManyItems(is('M') ? shown.items : std::vector<std::string>());
  const int first = is('E')   ? kEdit
                    : is('R') ? kFirstRadio + std::max(0, values.radio)
                    : is('C') ? kFirstCheck
                    : is('L') ? kList
                    : is('M') ? kMultiList
                    : is('B') ? kPageButton
                              : kNext;
  Control<>(first).setFocus();
  Control<QLineEdit>(kEdit).selectAll();
}

void CWizDlg::ReadPage() {
  values.text = values.text_is_name ? GetName(kEdit) : GetText(kEdit);
  values.radio = GetNumber(kFirstRadio);
  for (int i = 0; i < kMostChoices; ++i) {
    values.checks[static_cast<std::size_t>(i)] = GetNumber(kFirstCheck + i);
  }
  values.list_index = GetNumber(kList);
  values.list_text = GetName(kList);
  ReadChosenItems();
  ExchangePage();
}

void CWizDlg::GoBack() {
  ReadPage();
  PreviousPage();
  ShowPage();
}

void CWizDlg::GoOn() {
  ReadPage();
  NextPage();
  if (page > last_page) {
    accept();
  } else {
    ShowPage();
  }
}

// --- Values

void CWizDlg::ExchangeText(std::string& value) {
  if (filling) {
    values.text = value;
  } else {
    value = values.text;
  }
}

void CWizDlg::ExchangeName(std::string& value) {
  values.text_is_name = true;
  ExchangeText(value);
}

void CWizDlg::ExchangeRadio(int& value) {
  if (filling) {
    values.radio = value;
  } else {
    value = values.radio;
  }
}

void CWizDlg::ExchangeChecks(int* first, int* second, int* third, int* fourth, int* fifth) {
  int* const boxes[kMostChoices] = {first, second, third, fourth, fifth};
  for (std::size_t i = 0; i < std::size(boxes); ++i) {
    if (!boxes[i]) continue;
    if (filling) {
      values.checks[i] = *boxes[i];
    } else {
      *boxes[i] = values.checks[i];
    }
  }
}

void CWizDlg::ExchangeNames(const std::vector<std::string>& offered,
                            std::vector<std::string>& chosen) {
  if (!filling) {
    chosen = ItemsAt(values.chosen, offered_names_);
    return;
  }
  values.more_items = offered_names_ = offered;
  values.chosen = PlacesOf(chosen, offered);
}

void CWizDlg::ExchangeFiles(const std::vector<std::filesystem::path>& offered,
                            std::vector<std::filesystem::path>& chosen) {
  if (!filling) {
    chosen = ItemsAt(values.chosen, offered_files_);
    return;
  }
  offered_files_ = offered;
  for (const auto& file : offered) values.more_items.push_back(PathText(file.filename()));
  values.chosen = PlacesOf(chosen, offered);
}

// --- The list of many

/// Selected rows come in the order of `values.chosen`, so that the user's order is still there
/// after Back.
void CWizDlg::ShowManyItems(const std::vector<std::string>& items) {
  auto& list = Control<QListWidget>(kMultiList);
  list.clear();
  std::vector<int> chosen = values.chosen;
  std::erase_if(chosen, [&](int place) { return place < 0 || place >= std::ssize(items); });
  auto next_chosen = chosen.begin();
  for (int row = 0; row < std::ssize(items); ++row) {
    const bool is_chosen = std::ranges::find(chosen, row) != chosen.end();
    const int place = is_chosen ? *next_chosen++ : row;
    const std::string& text = items[static_cast<std::size_t>(place)];
    if (text.empty()) continue;
    auto* item = new QListWidgetItem(NameToQt(text), &list);
    item->setData(kItemPlace, place);
    item->setSelected(is_chosen);
  }
  list.setCurrentRow(0, QItemSelectionModel::NoUpdate);
}

void CWizDlg::ReadChosenItems() {
  const auto& list = Control<QListWidget>(kMultiList);
  values.chosen.clear();
  for (const int row : GetSelectedRows(kMultiList)) {
    values.chosen.push_back(list.item(row)->data(kItemPlace).toInt());
  }
}

void CWizDlg::SelectOrDeselectAll() {
  auto& list = Control<QListWidget>(kMultiList);
  if (list.selectedItems().isEmpty()) {
    list.selectAll();
  } else {
    list.clearSelection();
  }
}

/// Ctrl with an arrow key, Home or End moves the current row, since the order matters in some
/// wizards.
bool CWizDlg::eventFilter(QObject* watched, QEvent* event) {
  if (event->type() != QEvent::KeyPress) return CDialogExt::eventFilter(watched, event);
  const auto* key = static_cast<QKeyEvent*>(event);
  auto& list = Control<QListWidget>(kMultiList);
  const int row = list.currentRow();
  const int last = list.count() - 1;
  if (!(key->modifiers() & Qt::ControlModifier) || row < 0) return false;
  const int target = key->key() == Qt::Key_Up     ? std::max(0, row - 1)
                     : key->key() == Qt::Key_Down ? std::min(last, row + 1)
                     : key->key() == Qt::Key_Home ? 0
                     : key->key() == Qt::Key_End  ? last
                                                  : -1;
  if (target < 0) return false;
  SwapRows(*list.item(row), *list.item(target));
  list.setCurrentRow(target, QItemSelectionModel::NoUpdate);
  return true;
}

}  // namespace quorvex
