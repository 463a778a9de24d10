#include "writers/links/known_peers.h"

#include <set>

#include <gmock/gmock.h>

#include "core/post.h"
#include "support/scripted_prompts.h"

namespace quorvex {
namespace {

TEST(PeerCheck, AsksOnceAboutEachStranger) {
  ScriptedPrompts user;
  user.Answer(0, {Answer::kNo, Answer::kYes});
  std::set<std::string> remembered = {"192.168.1.5"};
  const KnownPeers known{
      .contains = [&](const std::string& address) { return remembered.contains(address); },
      .add = [&](const std::string& address) { remembered.insert(address); }};
  PeerCheck check(known);

  EXPECT_TRUE(check.IsWelcome("127.0.0.1"));
  EXPECT_TRUE(check.IsWelcome("192.168.1.5"));
  EXPECT_FALSE(check.IsWelcome("10.0.0.1"));
  EXPECT_FALSE(check.IsWelcome("10.0.0.2")) << "its turn comes later";
  EXPECT_TRUE(user.Asked().empty()) << "nothing is asked in the middle of other work";
  Post::Get().Run();
  EXPECT_FALSE(check.IsWelcome("10.0.0.1")) << "refused";
  EXPECT_FALSE(check.IsWelcome("10.0.0.2"));
  Post::Get().Run();
  EXPECT_TRUE(check.IsWelcome("10.0.0.2")) << "let in when it calls again";
  Post::Get().Run();
  EXPECT_EQ(user.Asked().size(), 2u);
  EXPECT_THAT(user.questions()[1].text, testing::HasSubstr("10.0.0.2"));
  EXPECT_TRUE(PeerCheck(known).IsWelcome("10.0.0.2"));
}

}  // namespace
}  // namespace quorvex
