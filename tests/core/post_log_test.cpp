#include <thread>

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "core/log.h"
#include "core/post.h"
#include "core/text/strings.h"
#include "support/fake_clock.h"
#include "support/temp_folder.h"

namespace quorvex {
namespace {

using testing::ElementsAre;

TEST(Post, KeepsTheOrderWhenATaskRunsAnEventLoop) {
  Post post;
  std::vector<int> ran;
  post.Send([&] {
    post.Send([&] { ran.push_back(3); });
    post.Run();  // a dialog runs the queue within a task
    ran.push_back(1);
  });
  post.Send([&] { ran.push_back(2); });
  while (post.Run() > 0) {
  }
  EXPECT_THAT(ran, ElementsAre(2, 3, 1));
}

TEST(Post, WakesTheLoopForEverythingThatWaits) {
  Post post;
  int woken = 0, ran = 0;
  post.Send([&] { ++ran; });
  post.SetOnWaiting([&] { ++woken; });
  EXPECT_EQ(woken, 1);  // for the task that was already waiting
  post.Send([&] {
    post.Send([&] { ++ran; });
    throw std::runtime_error("a task that fails");
  });
  EXPECT_EQ(woken, 1);
  EXPECT_THROW(post.Run(), std::runtime_error);
  // Once for the task sent to an empty queue, once for the one left behind.
  EXPECT_EQ(woken, 2 + 1);
  EXPECT_EQ(post.Run(), 1);
  EXPECT_EQ(ran, 2);
}

TEST(Log, OneLineEachFromAnyThread) {
  const TempFolder folder;
  FakeClock clock;
  OpenLog(folder / "QuorvexCAT.log");
  WriteLog("\n Parse\r\ncommand line\n");
  std::vector<std::thread> threads;
  for (int i = 0; i < 4; ++i) {
    threads.emplace_back([i] {
      for (int n = 0; n < 500; ++n) WriteLog(std::string(50, 'a' + i));
    });
  }
  for (std::thread& thread : threads) thread.join();
  CloseLog();

  std::string text = folder.Read("QuorvexCAT.log");
  ReplaceAll(text, "\r\n", "\n");
  const auto lines = SplitString(text, '\n');
  ASSERT_EQ(lines.size(), 1u + 4 * 500 + 1);
  EXPECT_EQ(lines[0], "26-03-01 09:00:00 Parse  command line");
  for (std::size_t i = 1; i + 1 < lines.size(); ++i) {
    ASSERT_EQ(lines[i], "26-03-01 09:00:00 " + std::string(50, lines[i].back()));
  }
}

TEST(Log, KeepsTheEndOfALongOne) {
  const TempFolder folder;
  std::string text;
  while (text.size() < 4'194'304) text += "0123456789abcd\r\n";
  folder.Write("log", text);
  OpenLog(folder / "log");
  CloseLog();
  EXPECT_EQ(folder.Read("log").size(), 4'194'304u);

  folder.Write("log", "x" + text);
  OpenLog(folder / "log");
  CloseLog();
  std::string kept = folder.Read("log");
  EXPECT_TRUE(text.ends_with(kept));
  ReplaceAll(kept, "\r\n", "\n");
  EXPECT_EQ(kept.size(), 2'097'152u);
}

TEST(Log, DoesNotFillTheDiskWhileItIsOpen) {
  const TempFolder folder;
  OpenLog(folder / "log");
  for (int i = 0; i < 40; ++i) WriteLog(std::string(1 << 20, 'x'));
  WriteLog("last");
  CloseLog();
  const std::string kept = folder.Read("log");
  EXPECT_LT(kept.size(), 17u << 20);
  EXPECT_TRUE(kept.ends_with("last\r\n"));
}

}  // namespace
}  // namespace quorvex
