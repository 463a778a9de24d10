#include "writers/writer_rs.h"

#include <gmock/gmock.h>

#include "writers/host_packets.h"
#include "writers/links/packet_link.h"
#include "writers/notes/stroke_file.h"
#include "writers/pseudo_port.h"
#include "writers/pump.h"

namespace quorvex {
namespace {

using namespace std::string_literals;

WriterOptions Options(WriterDevice device) {
  WriterOptions options;
  options.type = kStrokeLinkWriter;
  options.realtime_device = device;
  options.serial = "COM7:9600,n,8,1";
  return options;
}

std::string Record(std::uint8_t key, std::uint8_t hundredths) {
  return "~\x05"s + static_cast<char>(key) + "\x00\x01\x00\x00\x00\x0A\x1E\x00"s +
         static_cast<char>(hundredths) + "\x07\x00\x00\x00"s;
}

std::vector<TimedStroke> TakeStrokes(CWriter& writer, std::size_t count) {
  std::vector<TimedStroke> strokes;
  PumpUntil(
      [&] {
        for (TimedStroke stroke; writer.GetStroke(stroke);) strokes.push_back(stroke);
        return strokes.size() >= count;
      },
      std::chrono::seconds(3));
  return strokes;
}

TEST(StrokeLinkWriter, ReadsRecordsFromALine) {
  PseudoPort port;
  CWriterRS writer(Options(WriterDevice::kSerial));
  writer.Open();
  EXPECT_EQ(writer.state(), CWriter::State::kReady);
  PumpFor(std::chrono::milliseconds(20));
  // Noise, then two records without a gap (one has the mark among its bytes), and half a record
  // whose end comes late.
  port.Write("noise" + Record(0x7E, 1) + Record(2, 2) + "\x00"s + Record(3, 3).substr(0, 5));
  PumpFor(std::chrono::milliseconds(100));
  port.Write(Record(3, 3).substr(5));
  auto strokes = TakeStrokes(writer, 3);
  ASSERT_EQ(strokes.size(), 3u);
  EXPECT_EQ(strokes[0], (TimedStroke{{kBehindGap, 0, {{0x7E, 0, 1}}}, {10, 30, 0, 1}, 7}));
  EXPECT_EQ(strokes[1], (TimedStroke{{0, 0, {{2, 0, 1}}}, {10, 30, 0, 2}, 7}));
  EXPECT_EQ(strokes[2], (TimedStroke{{0, 0, {{3, 0, 1}}}, {10, 30, 0, 3}, 7}));

  // The first record has lost a byte, and the last one its end.
  port.Write(Record(5, 5).erase(7, 1) + Record(6, 60) + Record(7, 7).substr(0, 9));
  strokes = TakeStrokes(writer, 3);
  ASSERT_EQ(strokes.size(), 3u);
  EXPECT_EQ(strokes[0], (TimedStroke{{0, 0, {{5, 0, 1, 0, 0, 0x0A}}}, {10, 30, 0, 13}, 7}));
  EXPECT_EQ(strokes[1], (TimedStroke{{0, 0, {{6, 0, 1}}}, {10, 30, 0, 60}, 7}));
  EXPECT_EQ(strokes[2].stroke.keys, (StenoKeys{{7, 0, 1}}));

  port.Unplug();
  PumpFor(std::chrono::milliseconds(50));
  port.PlugIn();
  PumpFor(std::chrono::milliseconds(1200));
  port.Write(Record(4, 4));
  strokes = TakeStrokes(writer, 1);
  ASSERT_EQ(strokes.size(), 1u);
  EXPECT_EQ(strokes[0].stroke, (StenoStroke{kBehindGap, 0, {{4, 0, 1}}}));
}

TEST(StrokeLinkWriter, ListensOnANetworkPort) {
  CWriterRS writer(Options(WriterDevice::kTcp));
  writer.Open();
  ASSERT_EQ(writer.state(), CWriter::State::kReady);
  auto* link = dynamic_cast<CEdSocket*>(writer.host_link());
  ASSERT_TRUE(link);
  std::string got;
  link->SetHandler([&](int, const std::string& payload) { got = payload; });
  CEdSocket sender;
  sender.Connect("127.0.0.1", link->port());
  sender.SendCommand(CEdSocket::kStroke, "stroke");
  EXPECT_TRUE(PumpUntil([&] { return got == "stroke"; }));
}

TEST(StrokeLinkWriter, TakesAStationsStrokesWithoutASession) {
  CWriterRS writer(Options(WriterDevice::kTcp));
  writer.Open();
  TakeHostStrokes(writer);
  CEdSocket sender;
  sender.Connect("127.0.0.1", dynamic_cast<CEdSocket&>(*writer.host_link()).port());
  const TimedStroke written{{0, 0, {{2, 0, 1}}}, {10, 30, 0, 2}, 7};
  sender.SendCommand(CEdSocket::kStroke, {reinterpret_cast<const char*>(&written), sizeof written});
  EXPECT_EQ(TakeStrokes(writer, 1), std::vector{written});
}

}  // namespace
}  // namespace quorvex
