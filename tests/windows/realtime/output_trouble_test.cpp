#include <gmock/gmock.h>

#include "realtime/outputs.h"
#include "windows/support/program_run.h"

namespace quorvex {
namespace {

TEST(OutputTrouble, StandsInTheStatusBarUntilTheReceiverIsBack) {
  ProgramRun run;
  ASSERT_TRUE(run.StartAll());
  CMainFrame& frame = *run.app.frame();
  RealtimeOutputs& outputs = *frame.host().outputs();
  const std::filesystem::path share = run.home / "share";
  outputs.CreateOutput({.connection_type = kSharedFile, .address = share / "File.law"});
  outputs.BroadcastToOutputs("Smith", OutputEvent::kOpen);

  ASSERT_TRUE(run.Wait([&] { return !frame.trouble().isEmpty(); }));
  EXPECT_THAT(frame.trouble().toStdString(),
              testing::MatchesRegex("Trellis/Mobile: Can't be reached .*\\(.+\\) - .*/Smith.law"));
  std::filesystem::create_directory(share);
  EXPECT_TRUE(run.Wait([&] { return frame.trouble().isEmpty(); }));
}

}  // namespace
}  // namespace quorvex
