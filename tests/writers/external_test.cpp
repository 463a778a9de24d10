#include "writers/links/external.h"

#include <thread>

#include <gtest/gtest.h>

#include "string_ids/interchange.h"
#include "support/scripted_prompts.h"
#include "support/temp_folder.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;
using Outcome = CExternal::Outcome;

struct External : testing::Test {
  void Install(const std::string& script) {
    fs::permissions(folder.Write(CExternal::kProgramName, "#!/bin/sh\n" + script + "\n"),
                    fs::perms::owner_all);
  }

  ScriptedPrompts user;
  TempFolder folder;
  int converted = 0;
  CExternal external{folder.path(), [this](const fs::path& source, const fs::path&, int system) {
                       converted = system;
                       return source == "good";
                     }};
};

TEST_F(External, OwnFormatsStartNoProgram) {
  EXPECT_EQ(external.Run("good", "b", "dfst"), Outcome::kDone);
  EXPECT_EQ(converted, str::kSystemStenturaFormat);
  EXPECT_EQ(external.Run("bad", "b", "DFCC"), Outcome::kFailed);
  EXPECT_EQ(external.Run("good", "b", "NFXS"), Outcome::kNotStarted);
}

TEST_F(External, ArgumentsArriveWholeAndTheExitCodeCounts) {
  Install(R"(printf '%s|' "$#" "$1" "$3" > "$2"; test "$3" = nfXS)");
  EXPECT_EQ(external.Run("/my notes; $(x)", folder / "a b", "nfXS"), Outcome::kDone);
  EXPECT_EQ(folder.Read("a b"), "3|/my notes; $(x)|nfXS|");
  EXPECT_EQ(external.Run("/a", folder / "b", "ELSE"), Outcome::kFailed);
}

TEST_F(External, ProgramGoesOnWhenTheWaitIsCancelled) {
  Install(R"(until test -e "$1"; do sleep 0.01; done; echo late > "$2")");
  user.CancelProgressAfter(1);
  EXPECT_EQ(external.Run(folder / "go", folder / "out", "NFXS"), Outcome::kCancelled);
  folder.Write("go", "");
  for (int i = 0; i < 3000 && folder.Read("out").empty(); ++i) {
    std::this_thread::sleep_for(std::chrono::milliseconds(10));
  }
  EXPECT_EQ(folder.Read("out"), "late\n");
}

}  // namespace
}  // namespace quorvex
