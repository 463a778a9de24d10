#include "windows/frame/help_pages.h"

#include <QApplication>
#include <QKeyEvent>
#include <fstream>
#include <string>

#include "settings/user_set.h"
#include "string_ids/frame.h"
#include "string_ids/jobs.h"
#include "windows/kit/desktop_programs.h"
#include "windows/kit/dialog_sheet.h"
#include "windows/kit/file_picker.h"
#include "windows/kit/qt_text.h"
#include "windows/kit/wizard.h"

namespace quorvex {
namespace {

/// The id under which help is looked up. For sheets and wizards it is that of the page shown, for
/// file dialogs that of the dialog that has opened them.
int TopicOf(const CDialogExt& dialog) {
  const auto* sheet = dynamic_cast<const DialogSheet*>(&dialog);
  if (sheet && sheet->active_page()) return sheet->active_page()->template_id();
  if (const auto* picker = dynamic_cast<const CFilePicker*>(&dialog)) {
    const QWidget* const owner = picker->parentWidget();
    const auto* opener = owner ? dynamic_cast<const CDialogExt*>(owner->window()) : nullptr;
    if (picker->help_topic() == 0 && opener) return TopicOf(*opener);
    return picker->help_topic();
  }
  const auto* wizard = dynamic_cast<const CWizDlg*>(&dialog);
  return wizard ? wizard->title_id() : dialog.template_id();
}

/// Opens help when F1 reaches the dialog itself, which it does only if none of the controls has
/// used it.
class HelpKey : public QObject {
 public:
  using QObject::QObject;

  bool eventFilter(QObject* receiver, QEvent* event) override {
    if (event->type() != QEvent::KeyPress) return false;
    if (static_cast<QKeyEvent*>(event)->keyCombination() != QKeyCombination(Qt::Key_F1))
      return false;
    const auto* dialog = dynamic_cast<CDialogExt*>(receiver);
    if (dialog == nullptr) return false;
    const auto help = FindHelpPage(TopicOf(*dialog));
    if (!help.empty()) OpenInBrowser(help);
    return true;
  }
};

}  // namespace

std::filesystem::path FindDocumentation(std::string_view name) {
  const std::filesystem::path path = GetUserSet().program_folder() / "Documentation" / name;
  std::error_code error;
  return std::filesystem::exists(path, error) ? path : std::filesystem::path();
}

std::filesystem::path FindGuidePage(std::string_view name) {
  return FindDocumentation("html/" + std::string(name) + ".html");
}

std::filesystem::path FindHelpPage(int id) {
  std::ifstream topics(FindDocumentation("html/topics.txt"));
  int topic = 0;
  for (std::string page; topics >> topic >> page;) {
    if (topic == id) return FindGuidePage(page);
  }
  return FindGuidePage("index");
}

void OpenInBrowser(const std::filesystem::path& path) {
  const bool is_page = path.extension() == ".html";
  ShowOnDesktop(path, is_page ? str::kNoBrowserForGuide : str::kNoProgramForFile);
}

void OfferHelpInDialogs(QObject& owner) { qApp->installEventFilter(new HelpKey(&owner)); }

}  // namespace quorvex
