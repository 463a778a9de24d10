#include "app/crash_report.h"

#include <gmock/gmock.h>
#include <signal.h>

#include "core/files/files.h"
#include "core/files/paths.h"
#include "support/temp_folder.h"

namespace quorvex {
namespace {

using ::testing::SizeIs;
using ::testing::StartsWith;

TEST(CrashReportDeathTest, TellsWhereTheProgramCrashed) {
  TempFolder folder;
  const auto crash = [&](bool watch) {
    WatchForCrashes(folder.path(), "7.0.0.8", "/bin/true");
    if (!watch) StopWatchingForCrashes();
    raise(SIGSEGV);
  };
  EXPECT_EXIT(crash(false), testing::KilledBySignal(SIGSEGV), "");
  EXPECT_THAT(FindFiles(folder.path(), "*"), SizeIs(0));
  EXPECT_EXIT(crash(true), testing::KilledBySignal(SIGSEGV), "");
  const auto reports = FindFiles(folder.path(), "Qvx7008Dmp*.dmp");
  ASSERT_THAT(reports, SizeIs(1));
  std::string report;
  ASSERT_TRUE(ReadWholeFile(reports.front(), report));
  EXPECT_THAT(report, StartsWith("Access violation\n"));
  EXPECT_NE(report.find("libc"), std::string::npos) << report;
}

}  // namespace
}  // namespace quorvex
