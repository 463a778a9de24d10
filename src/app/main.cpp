#include <QApplication>
#include <QMessageBox>
#include <cstring>
#include <filesystem>

#include "app/crash_report.h"
#include "app/program.h"
#include "windows/kit/style.h"

int main(int argc, char** argv) {
  QApplication application(argc, argv);
  QApplication::setApplicationName("Quorvex");
  if (argc == 3 && std::strcmp(argv[1], quorvex::kCrashOption) == 0) {
    QMessageBox::critical(nullptr, "Quorvex", argv[2]);
    return 0;
  }
  std::vector<std::filesystem::path> files;
  const QStringList arguments = QApplication::arguments().mid(1);
  for (const QString& argument : arguments) {
    files.push_back(std::filesystem::absolute(argument.toStdString()));
  }
  quorvex::CQvxApp program(quorvex::SystemPlaces::OfThisSystem(), files);
  quorvex::ApplyStyle(application);
  return program.Run();
}
