// Saves pictures of dialog templates as a laptop shows them, and says what is wrong with them.
// It needs no display. Further tabs get pictures of their own: GoTo.png, GoTo-2.png.

#include <QApplication>
#include <QDir>
#include <iostream>

#include "settings/user_set.h"
#include "windows/kit/style.h"
#include "windows/support/dialog_check.h"

namespace quorvex {
namespace {

bool Show(const DialogTemplate& shown, const QDir& folder) {
  bool is_fine = true;
  const std::unique_ptr<CDialogExt> dialog = MakeBareDialog(shown);
  int pictures = 0;
  ShowOnLaptop(*dialog, [&] {
    const QString number = ++pictures > 1 ? "-" + QString::number(pictures) : QString();
    const QString file = folder.filePath(Utf8ToQt(shown.name) + number + ".png");
    const bool saved = dialog->grab().save(file);
    std::cout << file.toStdString() << (saved ? "\n" : " cannot be written\n");
    is_fine &= saved;
  });
  for (const std::string& fault : FindFaultsOnLaptop(*dialog)) {
    std::cout << shown.name << ": " << fault << '\n';
    is_fine = false;
  }
  return is_fine;
}

}  // namespace
}  // namespace quorvex

int main(int argc, char** argv) {
  using namespace quorvex;
  if (argc < 3) {
    std::cerr << "usage: show_dialog FOLDER TEMPLATE_NAME...\n";
    return 2;
  }
  qputenv("QT_QPA_PLATFORM", "offscreen");
  qputenv("QT_LOGGING_RULES", "default.warning=false");
  QApplication application(argc, argv);
  CUserSet user;
  UserSetReplacement use(user);
  ApplyStyle(application);
  QDir().mkpath(argv[1]);

  bool is_fine = true;
  for (const std::string_view name : std::span(argv + 2, argv + argc)) {
    const auto found = std::ranges::find(AllDialogs(), name, &DialogTemplate::name);
    const bool exists = found != AllDialogs().end();
    if (!exists) std::cout << "There is no template " << name << '\n';
    is_fine &= exists && Show(*found, QDir(argv[1]));
  }
  return is_fine ? 0 : 1;
}
