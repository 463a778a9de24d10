#include "settings/cloud_login.h"

#include <gtest/gtest.h>

#include "support/scripted_prompts.h"

namespace quorvex {
namespace {

TEST(CloudLogin, IsAskedForUntilItIsWholeOrTheUserGivesUp) {
  ScriptedPrompts prompts;
  GeneralSettings settings;
  EXPECT_FALSE(EnsureCloudStorageLogin(settings, [] { return false; }));
  EXPECT_TRUE(EnsureCloudStorageLogin(settings, [&] {
    (settings.trellis_email.empty() ? settings.trellis_email : settings.trellis_password) = "x";
    return true;
  }));
  EXPECT_EQ(prompts.Asked().size(), 3u);
}

}  // namespace
}  // namespace quorvex
