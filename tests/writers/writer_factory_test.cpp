#include "writers/writer_factory.h"

#include <gmock/gmock.h>

#include "settings/user_set.h"
#include "string_ids/core.h"
#include "string_ids/writers.h"
#include "support/scripted_prompts.h"

namespace quorvex {
namespace {

TEST(WriterFactory, PicksTheDriverForMachineAndMode) {
  using enum WriterDriver;
  using Mode = WriterMode;
  using Device = WriterDevice;
  const struct {
    int type;
    WriterMode mode;
    WriterDevice device;
    WriterDriver driver;
  } cases[] = {
      {3, Mode::kRealtime, Device::kSerial, kStenograph},
      {3, Mode::kRealtime, Device::kUsb, kStenographUsb},
      {3, Mode::kFolder, Device::kUsb, kStenograph},
      {5, Mode::kMemory, Device::kUsb, kStenographUsb},
      {40, Mode::kFormat, Device::kUsb, kStenograph},
      {41, Mode::kRealtime, Device::kSerial, kStenograph},
      {41, Mode::kRealtime, Device::kTcp, kStenographUsb},
      {30, Mode::kFolder, Device::kSerial, kStenographUsb},
      {30, Mode::kFormat, Device::kSerial, kStenographUsb},
      {12, Mode::kFolder, Device::kSerial, kStenoram},
      {12, Mode::kRealtime, Device::kSerial, kFlash},
      {13, Mode::kRealtime, Device::kTcp, kStrokeLink},
      {13, Mode::kFolder, Device::kTcp, kNone},
      {13, Mode::kFormat, Device::kTcp, kNone},
      {16, Mode::kFolder, Device::kSerial, kRefused},
      {16, Mode::kFormat, Device::kSerial, kMeritwriter},
      {19, Mode::kRealtime, Device::kSerial, kNone},
      {19, Mode::kFormat, Device::kSerial, kBaron},
      {33, Mode::kFolder, Device::kSerial, kStenograph},
      {43, Mode::kRealtime, Device::kSerial, kGemini},
      {35, Mode::kRealtime, Device::kSerial, kBase},
      {39, Mode::kMemory, Device::kSerial, kNova},
      {44, Mode::kMemory, Device::kSerial, kNone},
      {45, Mode::kRealtime, Device::kSerial, kNone},
      {-1, Mode::kRealtime, Device::kSerial, kNone},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(testing::Message() << c.type << " in mode " << static_cast<int>(c.mode));
    WriterOptions options;
    options.type = c.type;
    options.mode = c.mode;
    options.realtime_device = options.reading_device = c.device;
    EXPECT_EQ(DriverFor(options), c.driver);
  }
}

TEST(WriterOptions, ComeFromTheUsersSettings) {
  CUserSet user;
  auto& settings = user.settings.translation;
  settings.writer_port = 4;
  settings.writer_baud = 19200;
  settings.writer_parity = 1;
  settings.writer_language = kExtendedLayout;
  auto options = ReadWriterOptions(user, WriterMode::kRealtime);
  EXPECT_EQ(options.serial, "COM5:19200,e,8,1");
  EXPECT_EQ(options.name, "Stentura 8000 on COM5");
  EXPECT_EQ(options.layout, kExtendedLayout);
  EXPECT_LT(options.listen_port, 0) << "a port that nobody has chosen would not be found";
  EXPECT_EQ(options.listen_address, "") << "this computer alone";
  settings.writer_input_port = "4000";
  EXPECT_EQ(ReadWriterOptions(user, WriterMode::kRealtime).listen_port, 4000);

  options.known_peers.add("192.168.1.5");
  options = ReadWriterOptions(user, WriterMode::kRealtime);
  EXPECT_TRUE(options.known_peers.contains("192.168.1.5"));
  EXPECT_FALSE(options.known_peers.contains("192.168.1.6"));

  ASSERT_TRUE(user.profile.WriteText("Ports", "COM5", "/dev/ttyUSB3"));
  ApplyPortSettings(user);
  EXPECT_EQ(SerialDevice("COM5"), "/dev/ttyUSB3");
}

TEST(WriterFactory, SaysWhyThereIsNoWriter) {
  ScriptedPrompts user;
  WriterOptions options;
  options.type = 15;
  options.mode = WriterMode::kFolder;
  EXPECT_EQ(CreateWriter(options), nullptr);

  options.type = kStrokeLinkWriter;
  options.mode = WriterMode::kRealtime;
  options.realtime_device = WriterDevice::kSession;
  EXPECT_EQ(CreateWriter(options), nullptr);
  EXPECT_THAT(user.Asked(),
              testing::ElementsAre(str::kDiskettesUnreadable, str::kNoServerConnection));

  options.type = 19;  // a type that only reads cassettes
  options.name = "Cassette reader";
  EXPECT_EQ(CreateWriter(options), nullptr);
  EXPECT_EQ(user.questions().back().extra, options.name);
}

TEST(WriterFactory, TakesDriversOfOtherFolders) {
  RegisterWriterDriver(WriterDriver::kSpeech, [](const WriterOptions& options) {
    return std::make_unique<CWriter>(options);
  });
  WriterOptions options;
  options.type = kSpeechWriter;
  options.realtime_device = WriterDevice::kFolder;
  const auto writer = CreateWriter(options);
  ASSERT_TRUE(writer);
  EXPECT_EQ(writer->options().type, kSpeechWriter);
}

}  // namespace
}  // namespace quorvex
