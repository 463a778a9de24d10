#include "windows/kit/file_picker.h"

#include <QComboBox>
#include <QDir>
#include <QFileDialog>
#include <QHeaderView>
#include <QKeyEvent>
#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <QScreen>
#include <QSplitter>
#include <QTimer>
#include <QTreeWidget>
#include <algorithm>

#include "command_ids.h"
#include "core/files/paths.h"
#include "core/prompts.h"
#include "core/text/chars.h"
#include "core/text/strings.h"
#include "dialog_ids/kit.h"
#include "settings/user_set.h"
#include "string_ids/core.h"
#include "windows/kit/qt_text.h"
#include "windows/kit/style.h"

namespace quorvex {
namespace {

using namespace dlg::file_picker;

constexpr char kInvalid[] = "<>:\"/\\|?*";
constexpr int kWidestBorder = 350;

/// Whether this is the name of a named folder. These are written in capitals; anything else is a
/// path.
bool IsFolderName(std::string_view text) {
  return text.find_first_of("\\/") == text.npos && ToUpperCase(text) == text;
}

QString TimeText(const QDateTime& time) { return time.toString("MM/dd/yy hh:mmAP"); }

}  // namespace

CFilePicker::CFilePicker(Mode mode, std::string_view default_extension,
                         std::string_view initial_name, unsigned flags, std::string_view filter,
                         QWidget* parent)
    : CDialogExt(dlg::kFilePicker, parent),
      mode_(mode),
      flags_(flags),
      default_extension_(default_extension),
      types_(ReadFileFilter(filter)) {
  SetTitle(mode == kOpen ? "Open File" : "Save File");
  std::vector<std::string> descriptions;
  for (const FileType& type : types_) descriptions.push_back(type.description);
  SetItems(kType, descriptions);
  FillLocations();

  auto& files = Control<QTreeWidget>(kFiles);
  const bool many = mode == kOpen && flags & kAllowMultiSelect;
  files.setSelectionMode(many ? QAbstractItemView::ExtendedSelection
                              : QAbstractItemView::SingleSelection);
  files.header()->setSectionsClickable(true);
  files.header()->setSortIndicatorShown(true);
  // The column of names takes the width that the other columns leave.
  files.header()->setStretchLastSection(false);
  files.header()->setSectionResizeMode(0, QHeaderView::Stretch);
  connect(files.header(), &QHeaderView::sectionClicked, this, [this](int c) { SortBy(c); });
  connect(&files, &QTreeWidget::itemSelectionChanged, this, [this] { CopyNameFromList(); });
  connect(&files, &QTreeWidget::itemClicked, this, [this] { CopyNameFromList(); });
  connect(&files, &QTreeWidget::itemDoubleClicked, this, [this] { accept(); });

  auto& name = Control<QLineEdit>(kName);
  // What stands behind the last dot may also be the end of a date.
  const std::string initial = GetFileNamePart(initial_name);
  name.setText(
      NameToQt(HasExtension(initial, default_extension) ? GetFileBaseName(initial) : initial));
  name_is_typed_ = !name.text().isEmpty();
  name.installEventFilter(this);
  connect(&name, &QLineEdit::textEdited, this, [this] {
    name_is_typed_ = true;
    filter_ = TypedName();
    FillFileList();
  });

  connect(&Control<QListWidget>(kLocations), &QListWidget::itemClicked, this,
          [this] { GoToLocation(); });
  connect(&Control<QListWidget>(kLocations), &QListWidget::itemActivated, this,
          [this] { GoToLocation(); });
  connect(&Control<QSplitter>(kBorder), &QSplitter::splitterMoved, this, [this] { KeepBorder(); });
  OnChange(kType, [this] { LoadFolder(); });
  OnClick(kUser, [this] { EditLocations(); });
  OnClick(kBrowse, [this] { Browse(); });
}

void CFilePicker::SetFolder(std::string_view folder) { start_folder_ = folder; }
void CFilePicker::SetTitle(std::string_view title) { setWindowTitle(ToQt(title)); }

void CFilePicker::setVisible(bool visible) {
  CDialogExt::setVisible(visible);
  if (!visible || !folder_.empty()) return;
  CUserSet& user = GetUserSet();
  folder_ = IsFolderName(start_folder_) ? user.ResolveFolder(user.MapFolderName(start_folder_))
                                        : StoredPath(start_folder_);
  PlaceBorder();
  LoadFolder();
  Control<QLineEdit>(kName).setFocus();
  // The offered name is selected, so that typing replaces it.
  Control<QLineEdit>(kName).selectAll();
}

// --- Result

std::filesystem::path CFilePicker::GetFilePath() const {
  return chosen_.empty() ? std::filesystem::path() : chosen_.front();
}
std::string CFilePicker::GetFileName() const { return GetFileNamePart(PathText(GetFilePath())); }
std::string CFilePicker::GetFileExtension() const {
  return quorvex::GetFileExtension(PathText(GetFilePath()));
}
std::string CFilePicker::GetBaseName() const { return GetFileBaseName(PathText(GetFilePath())); }

// --- Locations

void CFilePicker::FillLocations() {
  std::vector<std::string> names = {"DESKTOP", "DOC"};
  for (const std::string& line : GetUserSet().List(SettingsList::kPaths)) {
    if (const std::size_t end = line.find('='); end != line.npos) {
      names.push_back(line.substr(0, end));
    }
  }
  SetItems(kLocations, names);
}

void CFilePicker::EditLocations() {
  GetUserSet().EditList(SettingsList::kPaths);
  FillLocations();
}

void CFilePicker::GoToLocation() {
  const std::string name = GetName(kLocations);
  if (!name.empty()) EnterFolder(GetUserSet().ResolveFolder(name));
}

void CFilePicker::EnterFolder(const std::filesystem::path& folder) {
  folder_ = folder;
  filter_.clear();
  // When the user changes to another folder, the name of a new file stays.
  auto& name = Control<QLineEdit>(kName);
  if (mode_ == kOpen) name.clear();
  name_is_typed_ = !name.text().isEmpty();
  LoadFolder();
}

// --- The list

const std::string& CFilePicker::Pattern() const {
  return types_[static_cast<std::size_t>(std::max(0, GetNumber(kType)))].pattern;
}

QString CFilePicker::TypedName() const {
  return name_is_typed_ ? Control<QLineEdit>(kName).text().trimmed() : QString();
}

void CFilePicker::LoadFolder() {
  EditSettings& edit = GetUserSet().settings.edit;
  if (const auto sort = edit.folder_sort.find(PathText(folder_)); sort != edit.folder_sort.end()) {
    edit.file_sort_column = sort->second.column;
    edit.file_sort_forward = sort->second.forward;
  }
  entries_ = ReadFolder(folder_, Pattern());
  Control<QLabel>(kFolderLabel)
      .setText("&Files in \"" + PathToQt(folder_.filename()).replace('&', "&&") + "\"");
  FillFileList();
}

void CFilePicker::FillFileList() {
  const EditSettings& edit = GetUserSet().settings.edit;
  SortEntries(entries_, static_cast<FileColumn>(edit.file_sort_column), edit.file_sort_forward);

  auto& files = Control<QTreeWidget>(kFiles);
  const QSignalBlocker quiet(files);
  files.clear();
  QList<QTreeWidgetItem*> rows;
  for (std::size_t i = 0; i < entries_.size(); ++i) {
    const FileEntry& entry = entries_[i];
    // Folders always stay in the list while a new name is typed, so that the user can still change
    // to one.
    const bool always = filter_.isEmpty() || (mode_ == kSave && entry.is_folder);
    if (!always && !MatchesTypedName(filter_, entry)) continue;
    auto* row = new QTreeWidgetItem({entry.name, entry.is_folder ? QString() : SizeText(entry.size),
                                     TimeText(entry.created), TimeText(entry.modified)});
    row->setIcon(0, icons_.Of(entry));
    row->setData(0, Qt::UserRole, static_cast<qulonglong>(i));
    row->setTextAlignment(1, Qt::AlignRight | Qt::AlignVCenter);
    rows.push_back(row);
  }
  files.addTopLevelItems(rows);
  files.header()->setSortIndicator(
      edit.file_sort_column, edit.file_sort_forward ? Qt::AscendingOrder : Qt::DescendingOrder);
  for (int column = 1; column < files.columnCount(); ++column) {
    files.resizeColumnToContents(column);
    files.setColumnWidth(column, files.columnWidth(column) + 2 * Gap(files));
  }
  ShowWhatEnterTakes();
}

/// Selects the row that OK would choose now.
void CFilePicker::ShowWhatEnterTakes() {
  if (mode_ == kSave || (flags_ & kNothingSelected && filter_.isEmpty())) return;
  auto& files = Control<QTreeWidget>(kFiles);
  const FileEntry* meant = nullptr;
  if (!filter_.isEmpty() && flags_ & kFileMustExist) {
    meant = FindMeantEntry(entries_, filter_, CompleteName(filter_, Pattern(), default_extension_));
  }
  for (int row = 0; row < files.topLevelItemCount(); ++row) {
    auto* item = files.topLevelItem(row);
    if (filter_.isEmpty() || &EntryOf(*item) == meant) {
      files.setCurrentItem(item);
      return;
    }
  }
}

const FileEntry& CFilePicker::EntryOf(const QTreeWidgetItem& row) const {
  return entries_[row.data(0, Qt::UserRole).toULongLong()];
}

void CFilePicker::SortBy(int column) {
  EditSettings& edit = GetUserSet().settings.edit;
  edit.file_sort_forward = column != edit.file_sort_column || !edit.file_sort_forward;
  edit.file_sort_column = column;
  edit.folder_sort[PathText(folder_)] = {column, edit.file_sort_forward};
  FillFileList();
}

void CFilePicker::CopyNameFromList() {
  const auto selected = Control<QTreeWidget>(kFiles).selectedItems();
  if (selected.isEmpty()) return;
  name_is_typed_ = false;
  // While the user goes through folders, the name of a new file stays.
  if (mode_ == kSave && EntryOf(*selected.front()).is_folder) return;
  Control<QLineEdit>(kName).setText(selected.front()->text(0));
}

void CFilePicker::SelectFirstFile() {
  auto& files = Control<QTreeWidget>(kFiles);
  if (files.topLevelItemCount() == 0) return;
  int row = 0;
  while (row < files.topLevelItemCount() && EntryOf(*files.topLevelItem(row)).is_folder) {
    ++row;
  }
  files.setFocus();
  files.setCurrentItem(files.topLevelItem(row == files.topLevelItemCount() ? 0 : row));
}

/// In the name field, a click selects the whole name, and Up and Down move into the list.
bool CFilePicker::eventFilter(QObject* watched, QEvent* event) {
  if (event->type() == QEvent::MouseButtonPress &&
      static_cast<QMouseEvent*>(event)->button() == Qt::LeftButton) {
    // Done after the click has been handled, which would remove the selection again.
    QTimer::singleShot(0, this, [this] { Control<QLineEdit>(kName).selectAll(); });
  }
  if (event->type() == QEvent::KeyPress) {
    const int key = static_cast<QKeyEvent*>(event)->key();
    if (key == Qt::Key_Up || key == Qt::Key_Down || key == Qt::Key_PageUp ||
        key == Qt::Key_PageDown) {
      SelectFirstFile();
      return true;
    }
  }
  return CDialogExt::eventFilter(watched, event);
}

// --- The border between the lists

void CFilePicker::PlaceBorder() {
  auto& splitter = Control<QSplitter>(kBorder);
  const int least = splitter.widget(0)->minimumSizeHint().width();
  const int wider = std::clamp(GetUserSet().settings.edit.file_dialog_border, 0, kWidestBorder) *
                    saved_layout().zoom / 10000;
  splitter.setSizes({least + wider, splitter.width() - least - wider});
}

void CFilePicker::KeepBorder() {
  const auto& splitter = Control<QSplitter>(kBorder);
  const int wider = splitter.sizes().front() - splitter.widget(0)->minimumSizeHint().width();
  GetUserSet().settings.edit.file_dialog_border =
      std::clamp(wider * 10000 / saved_layout().zoom, 0, kWidestBorder);
}

// --- Taking a choice

void CFilePicker::accept() {
  chosen_.clear();
  const Choice choice = TypedName().isEmpty() ? TakeSelection() : TakeTypedName();
  if (choice == Choice::kFolder) return;
  if (choice == Choice::kNothing ||
      !std::ranges::all_of(chosen_, [this](const auto& path) { return MayTake(path); })) {
    chosen_.clear();
    return;
  }
  CDialogExt::accept();
}

CFilePicker::Choice CFilePicker::Choose(const FileEntry& entry) {
  if (entry.is_folder) {
    const std::filesystem::path folder = entry.path;
    EnterFolder(folder);
    return Choice::kFolder;
  }
  chosen_.push_back(entry.path);
  return Choice::kFile;
}

CFilePicker::Choice CFilePicker::TakeSelection() {
  const auto selected = Control<QTreeWidget>(kFiles).selectedItems();
  if (selected.isEmpty()) return Choice::kNothing;
  for (const QTreeWidgetItem* row : selected) {
    if (Choose(EntryOf(*row)) == Choice::kFolder) return Choice::kFolder;
  }
  return Choice::kFile;
}

/// If a path was typed or pasted, goes to its folder and returns the file's name. Nothing when the
/// path is itself a folder or doesn't exist. "Smith 12/31" is a name, though no possible one.
std::optional<QString> CFilePicker::FollowTypedPath(QString typed) {
  if (typed.startsWith("~/")) typed.replace(0, 1, QDir::homePath());
  if (!typed.contains('/') && !typed.contains('\\')) return typed;
  const std::filesystem::path path = StoredPath(NameFromQt(typed), folder_);
  std::error_code error;
  const bool is_folder = std::filesystem::is_directory(path, error);
  const std::filesystem::path folder = is_folder ? path : path.parent_path();
  if (!std::filesystem::is_directory(folder, error)) {
    if (PathFromQt(typed).is_relative()) return typed;
    ShowAlert(str::kFileNotFound, Buttons::kOk, PathText(folder));
    return std::nullopt;
  }
  EnterFolder(folder);
  if (is_folder) return std::nullopt;
  return PathToQt(path.filename());
}

CFilePicker::Choice CFilePicker::TakeTypedName() {
  const std::optional<QString> name_typed = FollowTypedPath(TypedName());
  if (!name_typed) return Choice::kFolder;
  const QString typed = *name_typed;
  if (NameFromQt(typed).find_first_of(kInvalid) != std::string::npos) {
    ShowAlert(str::kInvalidCharacters, Buttons::kOk, kInvalid);
    return Choice::kNothing;
  }
  // Typing "day.rtf" also chooses the file type RTF, if it is offered, whichever type is shown.
  const QString extension = ToQt(quorvex::GetFileExtension(NameFromQt(typed))).toLower();
  const auto admits = [&](const FileType& type) {
    return !AdmitsExtension(type.pattern, "") && AdmitsExtension(type.pattern, extension);
  };
  const auto type = std::ranges::find_if(types_, admits);
  if (type != types_.end() && !AdmitsExtension(Pattern(), extension)) {
    SetNumber(kType, static_cast<int>(type - types_.begin()));
    LoadFolder();
  }
  const QString name = CompleteName(typed, Pattern(), default_extension_);
  if (mode_ == kOpen && flags_ & kFileMustExist) {
    if (const FileEntry* entry = FindMeantEntry(entries_, typed, name)) return Choose(*entry);
  }
  // If there is a file of this name in another letter case, that one is meant.
  const FileEntry* existing = FindFile(entries_, name);
  const std::filesystem::path as_typed = folder_ / PathFromQt(typed);
  if (mode_ == kOpen && !existing && !extension.isEmpty() && name != typed &&
      IsRegularFile(as_typed)) {
    ShowAlert(str::kOtherFileType, Buttons::kOk, PathText(as_typed));
    return Choice::kNothing;
  }
  chosen_.push_back(existing ? existing->path : folder_ / PathFromQt(name));
  return Choice::kFile;
}

/// Whether a path can be accepted. Asks the user where the caller's flags demand it.
bool CFilePicker::MayTake(const std::filesystem::path& path) const {
  std::error_code error;
  const bool exists = std::filesystem::exists(path, error);
  if (mode_ == kSave) {
    return !exists || flags_ & kCallerAsksAboutExisting ||
           ShowAlert(str::kOverwriteFile, Buttons::kYesNoSafe, PathText(path)) == Answer::kYes;
  }
  if (exists) return true;
  if (flags_ & kFileMustExist) {
    ShowAlert(str::kFileNotFound, Buttons::kOk, PathText(path));
    return false;
  }
  return !(flags_ & kCreatePrompt) ||
         ShowAlert(str::kCreateMissingFile, Buttons::kYesNo, PathText(path)) == Answer::kYes;
}

// --- The system's own dialog, for folders without a name

void CFilePicker::Browse() {
  QFileDialog browser(this, windowTitle(), PathToQt(folder_));
  browser.setAcceptMode(mode_ == kOpen ? QFileDialog::AcceptOpen : QFileDialog::AcceptSave);
  browser.setFileMode(mode_ == kSave || !(flags_ & kFileMustExist) ? QFileDialog::AnyFile
                      : flags_ & kAllowMultiSelect                 ? QFileDialog::ExistingFiles
                                                                   : QFileDialog::ExistingFile);
  browser.setOption(QFileDialog::DontConfirmOverwrite);  // MayTake asks about it
  QStringList filters;
  for (const FileType& type : types_) {
    QString patterns = ToQt(type.pattern).replace(';', ' ').replace("*.*", "*");
    filters << ToQt(type.description.substr(0, type.description.find(" ("))) + " (" + patterns +
                   ")";
  }
  browser.setNameFilters(filters);
  browser.selectNameFilter(filters[std::max(0, GetNumber(kType))]);
  browser.setDefaultSuffix(ToQt(default_extension_));
  if (!TypedName().isEmpty()) browser.selectFile(TypedName());

  EditSettings& edit = GetUserSet().settings.edit;
  if (edit.file_dlg_x > 0 && edit.file_dlg_y > 0) {
    browser.resize(
        QSize(edit.file_dlg_x, edit.file_dlg_y).boundedTo(screen()->availableSize() * 9 / 10));
  }
  const bool accepted = RunDialog(browser);
  edit.file_dlg_x = browser.width();
  edit.file_dlg_y = browser.height();
  if (!accepted) return reject();

  chosen_.clear();
  for (const QString& path : browser.selectedFiles()) chosen_.push_back(PathFromQt(path));
  if (std::ranges::all_of(chosen_, [this](const auto& path) { return MayTake(path); })) {
    CDialogExt::accept();
  } else {
    chosen_.clear();
  }
}

}  // namespace quorvex
