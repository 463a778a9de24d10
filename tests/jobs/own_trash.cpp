#include <cstdlib>

#include <gtest/gtest.h>

#include "support/temp_folder.h"

namespace quorvex {
namespace {

/// Gives the tests a recycle bin of their own, so that they don't fill that of the person who runs
/// them.
class OwnTrash : public testing::EmptyTestEventListener {
  void OnTestStart(const testing::TestInfo&) override {
    setenv("XDG_DATA_HOME", (folder_ / "data").c_str(), 1);
  }

  TempFolder folder_;
};

[[maybe_unused]] const bool is_listening = [] {
  testing::UnitTest::GetInstance()->listeners().Append(new OwnTrash);
  return true;
}();

}  // namespace
}  // namespace quorvex
