// Tests the real libusb against a simulated kernel. They must run under umockdev-wrapper.

#include <gmock/gmock.h>

#include "string_ids/writers.h"
#include "support/scripted_prompts.h"
#include "usb/usb_testbed.h"
#include "writers/links/usb_writer_link.h"
#include "writers/pump.h"
#include "writers/writer_factory.h"

namespace quorvex {
namespace {

constexpr int kUsbWriter = 30;

struct UsbLink : testing::Test {
  MachineLine line{MakeSimulatedMachine(kUsbWriter), {}};
};

TEST_F(UsbLink, OpensWritersAndNothingElse) {
  const struct {
    int vendor, product;
    bool opens;
  } cases[] = {
      {0x112B, 0x01, true}, {0x112B, 0x13, true}, {0x112B, 0x14, false}, {0x1234, 1, false}};
  for (const auto& c : cases) {
    SCOPED_TRACE(c.product);
    UsbTestbed bus(line, c.vendor, c.product);
    UsbWriterLink link;
    EXPECT_EQ(link.OpenPort(), c.opens) << link.DescribeLastError();
  }
}

TEST_F(UsbLink, AReplyIsNotLostByATimeOutBeforeIt) {
  UsbTestbed bus(line);
  UsbWriterLink link;
  ASSERT_TRUE(link.OpenPort());
  EXPECT_FALSE(link.WaitForInput(30));
  EXPECT_TRUE(link.IsAlive());

  std::string hello = LineBytes('S', 'G', 0, 0, 0, 0, 1);
  hello.resize(32);
  ASSERT_EQ(link.WriteString(hello), hello.size());
  ASSERT_TRUE(PumpUntil([&] { return link.WaitForInput(30); }));
  EXPECT_THAT(link.ReadAvailable(), testing::StartsWith("SG"));
  EXPECT_EQ(link.ReadAvailable(), "");
}

TEST_F(UsbLink, StrokesWrittenWhileUnpluggedComeLater) {
  UsbTestbed bus(line);
  ScriptedPrompts user;
  line.Press({{0x3F}});
  const auto writer = CreateWriter({.type = kUsbWriter, .realtime_device = WriterDevice::kUsb});
  const auto reaches = [&](CWriter::State state) {
    return PumpUntil([&] { return writer->state() == state; });
  };
  ASSERT_TRUE(reaches(CWriter::State::kReady));
  line.Press({{0x01}});
  line.Unplug();
  ASSERT_TRUE(reaches(CWriter::State::kLost));
  line.Press({{0x02}});
  line.PlugIn();

  std::vector<int> got;
  PumpUntil([&] {
    for (TimedStroke next; writer->GetStroke(next);) got.push_back(next.stroke.keys.bytes[0]);
    return got.size() >= 2;
  });
  EXPECT_THAT(got, testing::ElementsAre(1, 2));
  EXPECT_FALSE(writer->has_gap());
}

/// The reply that it was waiting for is still in the machine, and would shift all later ones.
TEST_F(UsbLink, AKilledProgramLeavesNoReplyToTheNextOne) {
  UsbTestbed bus(line);
  ScriptedPrompts user;
  line.Press({{0x3F}});
  std::string hello = LineBytes('S', 'G', 0, 0, 0, 0, 1);
  hello.resize(32);
  line.Write(hello);
  const auto writer = CreateWriter({.type = kUsbWriter, .realtime_device = WriterDevice::kUsb});
  ASSERT_TRUE(PumpUntil([&] { return writer->state() == CWriter::State::kReady; }));
  line.Press({{0x01}});
  TimedStroke stroke;
  ASSERT_TRUE(PumpUntil([&] { return writer->GetStroke(stroke); }));
  EXPECT_EQ(stroke.stroke.keys.bytes[0], 0x01);
  EXPECT_THAT(user.Asked(), testing::ElementsAre(str::kStartFromWhichStroke));
}

}  // namespace
}  // namespace quorvex
