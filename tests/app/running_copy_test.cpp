#include "app/running_copy.h"

#include <QCoreApplication>
#include <future>

#include <gmock/gmock.h>

#include "support/temp_folder.h"
#include "windows/support/program_run.h"

namespace quorvex {
namespace {

using ::testing::ElementsAre;
using ::testing::IsEmpty;
using Files = std::vector<std::filesystem::path>;

TEST(RunningCopy, BelongsToOneProfile) {
  TempFolder home;
  CopyListener listener;
  ASSERT_TRUE(listener.Listen(GetCopySocket(home / "mary/Quorvex.ini")));
  EXPECT_TRUE(HasRunningCopy(GetCopySocket(home / "mary/Quorvex.ini")));
  EXPECT_FALSE(HasRunningCopy(GetCopySocket(home / "john/Quorvex.ini")));
}

TEST(RunningCopy, TakesFiles) {
  TempFolder folder;
  const auto socket = folder / "program";
  EXPECT_FALSE(ReachRunningCopy(socket, {}));

  // A socket file that a crash has left behind must not count as a running copy.
  folder.Write("program", "");
  CopyListener listener;
  ASSERT_TRUE(listener.Listen(socket));
  std::vector<Files> received;
  QObject::connect(&listener, &CopyListener::CommandReceived,
                   [&](const ShellCommand& command) { received.push_back(command.files); });
  const auto send = [&](Files files) {
    auto answer = std::async(std::launch::async, [&] { return ReachRunningCopy(socket, {files}); });
    ProgramRun::Wait(
        [&] { return answer.wait_for(std::chrono::seconds(0)) == std::future_status::ready; });
    QCoreApplication::sendPostedEvents();
    return answer.get();
  };
  EXPECT_TRUE(send({"/jobs/Müller & Söhne.qvx", "/jobs/b.dix"}));
  EXPECT_TRUE(send({}));
  ASSERT_EQ(received.size(), 2U);
  EXPECT_THAT(received[0], ElementsAre("/jobs/Müller & Söhne.qvx", "/jobs/b.dix"));
  EXPECT_THAT(received[1], IsEmpty());

  CopyListener second;
  EXPECT_FALSE(second.Listen(socket));
}

}  // namespace
}  // namespace quorvex
