#include "settings/values/output_settings.h"

#include <gtest/gtest.h>

namespace quorvex {
namespace {

TEST(OutputSettings, KeepAnyTextInAnyField) {
  OutputSettings output;
  output.output_type = 4;
  output.maximum_wpm = 220;
  output.address = "C:\\Caf\xE9, Rue 2|3\\rt.txt";
  output.header = "one,two|three=four";
  output.caption_channel = "CC3";
  output.login_name = "M\xFCller, Jo";
  output.login_password = ",|,";
  OutputSettings read;
  read.ReadText(output.ToText());
  EXPECT_EQ(read, output);
}

TEST(OutputSettings, ReadOldLines) {
  OutputSettings output;
  output.stop_bits = 2;
  // Old settings have only the first 28 fields, so the others keep their values. Caption mode 0
  // stood for roll-up.
  output.ReadText("4,0,3,1200,,1,1,0,0,0,0,0,0,7,0,0,2000,0,0,32,0,13,3,1,1,1,0,0");
  EXPECT_EQ(output.port, 3);
  EXPECT_EQ(output.flush_word_delay, 2000);
  EXPECT_EQ(output.caption_mode, 2);
  EXPECT_EQ(output.stop_bits, 2);

  const std::string front =
      "4,0,3,1200,,1,1,0,0,0,0,0,0,7,0,0,2000,0,0,32,0,13,3,1,1,1,0,3,0,0,8,1,";
  for (const auto& [stored, channel] : {std::pair{"0", "CC1"}, {"2", "CC3"}, {"CC2", "CC2"}}) {
    output.ReadText(front + stored);
    EXPECT_EQ(output.caption_channel, channel);
  }
  output.ReadText(output.ToText() + ",and more");
  EXPECT_EQ(output.login_password, "");
}

}  // namespace
}  // namespace quorvex
