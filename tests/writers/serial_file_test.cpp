#include "writers/links/serial_file.h"

#include <gmock/gmock.h>

#include "core/log.h"
#include "support/temp_folder.h"
#include "writers/links/port_log.h"
#include "writers/pseudo_port.h"

namespace quorvex {
namespace {

using namespace std::string_literals;
using Parity = SerialSettings::Parity;

TEST(SerialSettings, AreReadAsUsersAndOldFilesWriteThem) {
  const struct {
    const char* text;
    SerialSettings settings;
  } cases[] = {
      {"COM1:9600,n,8,1", {"COM1", 9600, Parity::kNone, 8, 1}},
      {"COM3:19200,e,7,2", {"COM3", 19200, Parity::kEven, 7, 2}},
      {"COM12:1200,O,8,1.5", {"COM12", 1200, Parity::kOdd, 8, 1}},
      {"COM3:19200,M,7,1", {"COM3", 19200, Parity::kNone, 7, 1}},
      {"COM4", {"COM4", 0, Parity::kNone, 0, 1}},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.text);
    const auto read = ParseSerialSettings(c.text);
    EXPECT_EQ(read.port, c.settings.port);
    EXPECT_EQ(read.baud, c.settings.baud);
    EXPECT_EQ(read.parity, c.settings.parity);
    EXPECT_EQ(read.data_bits, c.settings.data_bits);
    EXPECT_EQ(read.stop_bits, c.settings.stop_bits);
  }
  EXPECT_EQ(SerialSettingsText(0, 9600, 0, 8, 1), "COM1:9600,n,8,1");
  EXPECT_EQ(SerialDevice("COM12"), "/dev/ttyS11");
}

TEST(SerialFile, CarriesEveryByteBothWays) {
  PseudoPort port;
  CSerialFile file;
  ASSERT_TRUE(file.Open("COM7:115000,n,8,1"));
  std::string all;
  for (int byte = 0; byte < 256; ++byte) all += static_cast<char>(byte);

  EXPECT_TRUE(file.Write(all));
  EXPECT_EQ(port.Read(all.size()), all);

  port.Write(all);
  ASSERT_TRUE(file.WaitForInput(2000));
  std::string read;
  while (read.size() < all.size() && file.WaitForInput(2000)) read += file.ReadAvailable();
  EXPECT_EQ(read, all);
  EXPECT_FALSE(file.WaitForInput(10));
}

TEST(SerialFile, NeverWaitsForASlowLine) {
  PseudoPort port;
  CSerialFile file;
  ASSERT_TRUE(file.Open("COM7:9600,n,8,1"));
  const std::string text(100'000, 'x');  // far more than a line buffers
  EXPECT_TRUE(file.Write(text));
  EXPECT_TRUE(file.Write("end"));
  std::string arrived;
  while (arrived.size() < text.size() + 3) {
    file.GetOutputQueueCount();
    const std::string piece = port.Read(1);
    ASSERT_FALSE(piece.empty());
    arrived += piece;
  }
  EXPECT_EQ(arrived, text + "end");
}

TEST(SerialFile, NoticesAnUnpluggedDeviceAndFindsItAgain) {
  PseudoPort port;
  CSerialFile file;
  ASSERT_TRUE(file.Open("COM7:9600,n,8,1"));
  port.Write("last words");
  ASSERT_TRUE(file.WaitForInput(2000));
  port.Unplug();
  file.DrainInput();
  EXPECT_FALSE(file.IsAlive());
  EXPECT_TRUE(file.IsOpen());
  EXPECT_FALSE(file.Write("x"));
  EXPECT_FALSE(file.OpenPort());

  port.PlugIn();
  EXPECT_TRUE(file.OpenPort());
  EXPECT_TRUE(file.Write("hello"));
  EXPECT_EQ(port.Read(5), "hello");
}

TEST(SerialFile, RefusesWhatCantBeOpened) {
  PseudoPort port;
  CSerialFile file;
  for (const char* settings : {"", "COM7", "COM7:0,n,8,1", "COM7:9600,n,9,1", "COM98:9600,n,8,1"}) {
    SCOPED_TRACE(settings);
    EXPECT_FALSE(file.Open(settings));
    EXPECT_FALSE(file.IsOpen());
    EXPECT_NE(file.last_error(), 0);
  }
  CSerialFile other;
  ASSERT_TRUE(file.Open("COM7:9600,n,8,1"));
  EXPECT_FALSE(other.Open("COM7:9600,n,8,1")) << "two readers would take each other's strokes";
  EXPECT_THAT(other.DescribeLastError(), testing::EndsWith("is used by Quorvex's own realtime"));
}

TEST(SerialFile, LogsBytesOnlyWhenAsked) {
  PseudoPort port("COM1");
  CSerialFile file;
  ASSERT_TRUE(file.Open("COM1:9600,n,8,1"));
  TempFolder folder;
  OpenLog(folder / "log.txt");
  file.WriteString("secret");
  SetPortLog(true);
  file.WriteString("AB");
  port.Write("\x0D"s + "A");
  file.WaitForInput(2000);
  file.ReadAvailable();
  SetPortLog(false);
  CloseLog();
  const std::string log = folder.Read("log.txt");
  EXPECT_THAT(log, testing::HasSubstr("COM1:W:4142"));
  EXPECT_THAT(log, testing::HasSubstr("COM1:R:0D41"));
  EXPECT_THAT(log, testing::Not(testing::HasSubstr("7365")));
}

}  // namespace
}  // namespace quorvex
