#pragma once

#include <chrono>
#include <functional>
#include <string_view>

#include "app/program.h"
#include "support/scripted_prompts.h"
#include "support/temp_folder.h"
#include "windows/frame/main_frame.h"

namespace quorvex {

/// The whole program with a user, in a folder of its own.
///
///   ProgramRun run;
///   run.StartAll();
///   run.app.frame()->windows().Open(run.home / "Smith.qvx");
///   run.Wait([&] { return ...; });
class ProgramRun {
 public:
  /// The user's dictionary has these lines, each "steno TAB text".
  explicit ProgramRun(std::string_view dictionary = {});
  ~ProgramRun();

  TempFolder home;
  SystemPlaces places{home / "program", home / "docs", home / "desktop", home / "profile.ini"};

 private:
  /// Creates the user. This has to happen before the program starts and looks for one.
  struct FirstUser {
    FirstUser(const SystemPlaces& places, std::string_view dictionary);
  } first_user_;

 public:
  CQvxApp app;
  ScriptedPrompts prompts;
  Stages stages;

  bool StartAll() { return stages.Start(); }
  /// Runs the event loop until the condition is true. Returns false after half a minute.
  static bool Wait(const std::function<bool()>& condition);
  static void WaitFor(std::chrono::milliseconds time);

  std::vector<std::string> failures;  ///< messages about stages that failed
};

}  // namespace quorvex
