#include <QApplication>
#include <QMessageBox>
#include <cstring>
#include <filesystem>
#include <iostream>

#include "app/crash_report.h"
#include "app/program.h"
#include "audio/speech/recognizer/recognizer_process.h"
#include "windows/frame/failures.h"
#include "windows/kit/style.h"

namespace {

constexpr char kUsage[] =
    "Usage: quorvex [--print] [--version] [FILE]...\nOpens transcripts (.qvx), dictionaries (.dix) "
    "and steno notes (.not); with --print, also the dialog that prints each.\n";

/// Catches exceptions that are thrown outside of commands and the pump, for example while typing,
/// so that a live job goes on.
class Application : public QApplication {
 public:
  using QApplication::QApplication;

  bool notify(QObject* receiver, QEvent* event) override {
    try {
      return QApplication::notify(receiver, event);
    } catch (...) {
      quorvex::TellLaterOfException("The last action");
      return false;
    }
  }
};

}  // namespace

int main(int argc, char** argv) {
  if (argc == 2 && std::strcmp(argv[1], "--help") == 0) {
    std::cout << kUsage;
    return 0;
  }
  if (argc == 2 && std::strcmp(argv[1], "--version") == 0) {
    std::cout << "Quorvex " QUORVEX_VERSION "\n";
    return 0;
  }
  if (argc == 3 && std::strcmp(argv[1], quorvex::kRecognizerOption) == 0) {
    quorvex::ServeRecognizer(argv[2]);
    return 0;
  }
  quorvex::SetRecognizerProgram("/proc/self/exe");  // the running version, even after an upgrade
  Application application(argc, argv);
  QApplication::setApplicationName("Quorvex");
  QApplication::setDesktopFileName("quorvex");
  if (argc == 3 && std::strcmp(argv[1], quorvex::kCrashOption) == 0) {
    QMessageBox::critical(nullptr, "Quorvex",
                          QString("Quorvex has failed and must be started again: %1.\n\nWhat you "
                                  "have written is kept. Open the job, and it comes back.")
                              .arg(argv[2]));
    return 0;
  }
  QStringList arguments = QApplication::arguments().mid(1);
  quorvex::ShellCommand command{.print = arguments.removeAll("--print") > 0};
  for (const QString& argument : arguments) {
    std::error_code error;  // set for an empty argument, or when the current folder is gone
    const std::filesystem::path file = std::filesystem::absolute(argument.toStdString(), error);
    if (argument.startsWith('-') && !std::filesystem::exists(file, error)) {
      std::cerr << "Unknown option: " << argument.toStdString() << "\n" << kUsage;
      return 2;
    }
    if (!error) command.files.push_back(file);
  }
  quorvex::CQvxApp program(quorvex::SystemPlaces::OfThisSystem(), command);
  quorvex::ApplyStyle(application);
  return program.Run();
}
