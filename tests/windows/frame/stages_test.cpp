#include "windows/frame/stages.h"

#include <stdexcept>

#include <gmock/gmock.h>

namespace quorvex {
namespace {

using ::testing::ElementsAre;

/// Stages "a", "b!" (which is essential) and "c" that record what happens.
struct Log {
  std::vector<std::string> events;
  std::string failing;

  Stage Make(const std::string& name) {
    const auto act = [this](const std::string& event) {
      events.push_back(event);
      return event == failing ? Result::Failure("of " + event) : Result::Ok();
    };
    return {name, [act, name] { return act("+" + name); }, [act, name] { return act("-" + name); },
            name.ends_with('!')};
  }
  Stages MakeAll() {
    return Stages({Make("a"), Make("b!"), Make("c")}, [this](const Stage&, const std::string& why) {
      events.push_back("told " + why);
    });
  }
};

TEST(Stages, GoOnWithoutWhatFails) {
  const struct {
    const char* failing;
    bool starts;
    std::vector<std::string> events;
  } cases[] = {
      {"", true, {"+a", "+b!", "+c", "-c", "-b!", "-a"}},
      {"+a", true, {"+a", "told of +a", "+b!", "+c", "-c", "-b!"}},
      {"+b!", false, {"+a", "+b!", "told of +b!", "-a"}},
      {"+c", true, {"+a", "+b!", "+c", "told of +c", "-b!", "-a"}},
      {"-c", true, {"+a", "+b!", "+c", "-c", "told of -c", "-b!", "-a"}},
      {"-b!", true, {"+a", "+b!", "+c", "-c", "-b!", "told of -b!", "-a"}},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.failing);
    Log log;
    log.failing = c.failing;
    {
      Stages stages = log.MakeAll();
      EXPECT_EQ(stages.Start(), c.starts);
    }
    EXPECT_EQ(log.events, c.events);
  }
}

TEST(Stages, TakeExceptionsForFailures) {
  std::vector<std::string> told;
  Stages stages(
      {{"a", []() -> Result { throw std::runtime_error("out of luck"); }, {}, false}},
      [&](const Stage& stage, const std::string& why) { told.push_back(stage.name + ": " + why); });
  EXPECT_TRUE(stages.Start());
  EXPECT_THAT(told, ElementsAre("a: out of luck"));
}

}  // namespace
}  // namespace quorvex
