#include <QFileDialog>

#include <gmock/gmock.h>

#include "core/time/clock.h"
#include "realtime/outputs.h"
#include "string_ids/core.h"
#include "windows/kit/qt_text.h"
#include "windows/realtime/output_dialog.h"
#include "windows/support/driver.h"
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

/// While people speak, the file that a viewer reads keeps its folder, unless nothing can be written
/// there.
TEST(OutputTrouble, IsMendedByAnotherFolderForTheSharedFile) {
  ProgramRun run;
  ASSERT_TRUE(run.StartAll());
  RealtimeOutputs& outputs = *run.app.frame()->host().outputs();
  const std::filesystem::path share = run.home / "share";
  std::filesystem::create_directory(share);
  COutReal& output = outputs.CreateOutput(
      {.connection_type = kSharedFile, .address = run.home / "elsewhere" / "File.law"});
  outputs.BroadcastToOutputs("Smith", OutputEvent::kOpen);
  COutDlg dialog(output.settings());
  dialog.running = &output;
  dialog.show();
  WhenOpen([&](QDialog& browser) {
    auto* const folders = dynamic_cast<QFileDialog*>(&browser);
    if (folders) folders->setDirectory(PathToQt(share));
    folders ? browser.accept() : browser.reject();
  });
  Press(dialog, "Setup >>");
  EXPECT_EQ(dialog.output.address, share / "File.law");

  output.GoOnInFile(share / "Smith.law");
  ASSERT_TRUE(run.Wait([&] {
    const OutputStatus status = output.GetStatus(Clock::Get().Steady());
    return status.state == OutputStatus::State::kConnected && status.trouble.empty();
  }));
  run.prompts.Enter(str::kEnterFileName, {"Jones"});
  Press(dialog, "Setup >>");
  EXPECT_EQ(output.GetSharedFile(), share / "Jones.law");
}

}  // namespace
}  // namespace quorvex
