#include "windows/support/program_run.h"

#include <QApplication>
#include <QElapsedTimer>

#include "dictionary/dix_doc.h"
#include "dictionary/files/dix_text_lines.h"

namespace quorvex {

ProgramRun::FirstUser::FirstUser(const SystemPlaces& places, std::string_view dictionary) {
  CUserSet user(places);
  const UserSetReplacement use(user);
  user.hooks.make_dictionary = [dictionary](const std::filesystem::path& path,
                                            const std::filesystem::path&) {
    CDixDoc document;
    document.OnOpenDocument(path);
    for (const DixEntry& entry : EntriesFromText(dictionary)) document.StoreEntry(entry);
    return document.SaveDictionary() ? Result::Ok() : Result::Failure("no dictionary");
  };
  if (!user.CreateUser("Mary Jones", "Mary")) std::abort();
}

ProgramRun::ProgramRun(std::string_view dictionary)
    : first_user_(places, dictionary),
      app(places),
      stages(app.GetStages(), [this](const Stage& stage, const std::string& reason) {
        failures.push_back(stage.name + ": " + reason);
      }) {}

ProgramRun::~ProgramRun() = default;

bool ProgramRun::Wait(const std::function<bool()>& condition) {
  constexpr int kPatience = 30'000;
  QElapsedTimer time;
  time.start();
  while (!condition()) {
    if (time.elapsed() > kPatience) return false;
    QApplication::processEvents(QEventLoop::WaitForMoreEvents | QEventLoop::AllEvents, 10);
  }
  return true;
}

void ProgramRun::WaitFor(std::chrono::milliseconds time) {
  QElapsedTimer elapsed;
  elapsed.start();
  Wait([&] { return elapsed.elapsed() >= time.count(); });
}

}  // namespace quorvex
