#include "windows/spelling/definitions_dialog.h"

#include <QKeyEvent>
#include <QListWidget>

#include "command_ids.h"
#include "core/files/paths.h"
#include "core/language/word_class.h"
#include "dialog_ids/spelling.h"
#include "settings/user_set.h"
#include "spelling/definitions/definition_text.h"
#include "windows/spelling/web_search.h"

namespace quorvex {

using namespace dlg::view_definition;

namespace {

std::filesystem::path DefinitionsFile() {
  return StoredPath(GetUserSet().settings.general.speller_definitions, SpellFolder());
}

/// The number of rows that the list has room for. It is odd, so that one row is in the middle.
int CountVisibleRows(QListWidget& list) {
  list.clear();
  list.addItem(" ");
  const int rows = list.viewport()->height() / std::max(1, list.sizeHintForRow(0));
  return std::max(3, rows - (rows + 1) % 2);
}

}  // namespace

std::filesystem::path SpellFolder() { return GetUserSet().program_folder() / "Spell"; }

std::string DefineWord(const std::string& word) {
  DefinitionReader reader;
  if (word.empty() || !reader.Open(DefinitionsFile())) return {};
  const std::string record = reader.ReadRecord(reader.FindWord(word));
  return HeadwordOf(record) == word ? FormatDefinitionEntry(record) : std::string();
}

CDefDlg::CDefDlg(const std::u16string& word, QWidget* parent)
    : CDialogExt(dlg::kViewDefinition, parent) {
  SetCaptionIcon(cmd::kCheckSpelling);
  reader_.Open(DefinitionsFile());
  SetText(kWord, word);
  OnUserChange(kWord, [this] { ShowDefinition(); });
  OnClick(kSearchWeb, [this] { SearchWebForDefinition(GetWideText(kWord)); });
  auto& list = Control<QListWidget>(kHeadwords);
  list.setFocusPolicy(Qt::NoFocus);  // the arrow keys in the word's field move its current row
  connect(&list, &QListWidget::clicked, this,
          [this](const QModelIndex& index) { TakeHeadword(index.row()); });
}

void CDefDlg::showEvent(QShowEvent* event) {
  CDialogExt::showEvent(event);
  ShowDefinition();
  FocusControl(kWord);
}

void CDefDlg::ShowDefinition() {
  const std::string word = GetText(kWord);
  const int language = GetUserSet().settings.translation.language;
  if (ShowsClassesOnly(language)) {
    return SetText(kDefinition, DescribeWordClass(GuessWordClass(word), language));
  }
  const int index = reader_.FindWord(word);
  const std::string record = reader_.ReadRecord(index);
  const int word_class = GuessWordClass(record.empty() ? word : HeadwordOf(record));
  SetText(kDefinition, FormatDefinitionEntry(record) + WordClassName(word_class) + "\r\n");
  ShowHeadwordsAround(index);
}

void CDefDlg::ShowHeadwordsAround(int record) {
  const int rows = CountVisibleRows(Control<QListWidget>(kHeadwords));
  const int first = std::max(0, record - rows / 2);
  std::vector<std::string> headwords;
  for (int index = first; index < std::min(first + rows, reader_.record_count()); ++index) {
    headwords.push_back(reader_.ReadHeadword(index));
  }
  SetItems(kHeadwords, headwords);
  SetNumber(kHeadwords, record - first);
}

void CDefDlg::TakeHeadword(int row) {
  const QListWidgetItem* item = Control<QListWidget>(kHeadwords).item(row);
  if (!item) return;
  SetText(kWord, item->text());
  ShowDefinition();
  FocusControl(kWord);
}

void CDefDlg::keyPressEvent(QKeyEvent* event) {
  if (event->key() == Qt::Key_Up) return TakeHeadword(GetNumber(kHeadwords) - 1);
  if (event->key() == Qt::Key_Down) return TakeHeadword(GetNumber(kHeadwords) + 1);
  CDialogExt::keyPressEvent(event);
}

}  // namespace quorvex
