#include "windows/kit/wizard.h"

#include <QKeyEvent>
#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <QPushButton>
#include <algorithm>

#include "core/resources.h"
#include "core/text/strings.h"
#include "dialog_ids/kit.h"
#include "windows/kit/qt_text.h"
#include "windows/kit/wizard_picture.h"

namespace quorvex {

using namespace dlg::wizard;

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
  OnClick(kBack, [this] { GoBack(); });
  OnClick(kNext, [this] { GoOn(); });
  OnClick(kPageButton, [this] { OnPageButton(); });
  OnClick(kSelectAll, [this] { SelectOrDeselectAll(); });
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
  values.more_items.clear();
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
  Control<QPushButton>(kNext).setDefault(true);
}

void CWizDlg::ShowItems(const WizardPage& shown) {
  const auto is = [&shown](char kind) { return shown.kind == kind; };
  // A page before may have had more choices.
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
  if (is('M')) {
    std::vector<std::string> rows = shown.items;
    std::erase(rows, "");
    SetItems(kMultiList, rows);
  }
  const int first = is('E')   ? kEdit
                    : is('R') ? kFirstRadio + std::max(0, values.radio)
                    : is('C') ? kFirstCheck
                    : is('L') ? kList
                    : is('M') ? kMultiList
                              : kNext;
  Control<>(first).setFocus();
}

void CWizDlg::ReadPage() {
  values.text = values.text_is_name ? GetName(kEdit) : GetText(kEdit);
  values.radio = GetNumber(kFirstRadio);
  for (int i = 0; i < kMostChoices; ++i) {
    values.checks[static_cast<std::size_t>(i)] = GetNumber(kFirstCheck + i);
  }
  values.list_index = GetNumber(kList);
  values.list_text = GetName(kList);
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

// --- The list of many

void CWizDlg::SelectOrDeselectAll() {
  auto& list = Control<QListWidget>(kMultiList);
  if (list.selectedItems().isEmpty()) {
    list.selectAll();
  } else {
    list.clearSelection();
  }
}

/// Ctrl and an arrow key, Home or End take the row along: the order matters to some wizards.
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
  const QString moved = list.item(row)->text();
  list.item(row)->setText(list.item(target)->text());
  list.item(target)->setText(moved);
  list.setCurrentRow(target, QItemSelectionModel::NoUpdate);
  return true;
}

}  // namespace quorvex
