#pragma once

#include "windows/frame/command_router.h"
#include "windows/notes/note_child_frame.h"
#include "windows/support/driver.h"
#include "windows/support/program_run.h"

namespace quorvex {

/// The running program with a small dictionary.
struct NotesProgram : testing::Test, ProgramRun {
  NotesProgram() : ProgramRun("KAT\tcat\nKAT/A/HROG\tcatalog\nTKOG\tdog\nPHU\t{N}\n") {
    EXPECT_TRUE(StartAll());
  }

  static std::filesystem::path JobFile(const char* name) {
    return GetUserSet().ResolveFolder("JOB", name);
  }
  CMainFrame& frame() { return *app.frame(); }
  void Run(std::initializer_list<int> commands) {
    for (const int command : commands) EXPECT_TRUE(frame().router().Run(command)) << command;
  }
  CNoteChildFrame& Open(const std::filesystem::path& path, std::string_view steno = {}) {
    auto& window = dynamic_cast<CNoteChildFrame&>(*frame().windows().Open(path));
    NoteTape adding(*window.notes());
    EXPECT_TRUE(adding.AddStrokes({kStandardLayout, StenoTextToKeys(steno, kStandardLayout)}));
    return window;
  }
  static std::string Steno(CNoteDoc& notes) {
    NoteTape all(notes);
    all.MoveCursor(NoteTape::Move::kEnd, true);
    return KeysToStenoText(kStandardLayout, all.GetMarkedOutline().keys, ' ');
  }
};

}  // namespace quorvex
