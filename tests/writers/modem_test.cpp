#include <gmock/gmock.h>

#include "string_ids/writers.h"
#include "support/fake_clock.h"
#include "support/modem_simulator.h"
#include "support/temp_folder.h"
#include "writers/modem/phone_book.h"
#include "writers/modem/tapi_device.h"
#include "writers/pump.h"

namespace quorvex {
namespace {

using namespace std::chrono_literals;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using State = CTapiDevice::State;

struct Modem : testing::Test {
  /// Waits for the state. The clock moves by `tick` with every look.
  bool Reaches(State state, std::chrono::milliseconds tick = 0ms) {
    return PumpUntil([&] {
      clock.Advance(tick);
      modem.Step();
      device.Pump();
      return device.state() == state;
    });
  }
  bool Dial() {
    device.SetNumber("555\rATA 0100");
    return device.Dial();
  }

  FakeClock clock;
  ModemSimulator modem;
  std::vector<int> notices;
  CTapiDevice device{0, modem.port(), [this](int status, int) { notices.push_back(status); }};
};

TEST_F(Modem, CarriesACallAndHangsUp) {
  EXPECT_FALSE(device.Dial()) << "without a number";
  EXPECT_FALSE(device.HangUp());
  ASSERT_TRUE(Dial());
  modem.Say("RING");
  EXPECT_FALSE(device.Send("ATA\r"));
  ASSERT_TRUE(Reaches(State::kConnected));
  EXPECT_THAT(notices, Contains(str::kModemLineConnected));

  EXPECT_TRUE(device.Send("Good morning"));
  EXPECT_TRUE(device.HangUp(true));
  EXPECT_TRUE(device.Send(", bye"));
  ASSERT_TRUE(Reaches(State::kIdle, 5ms));
  EXPECT_EQ(modem.carried, "Good morning, bye");
  EXPECT_THAT(modem.commands, ElementsAre(HasSubstr("S0=0"), "ATD5550100", "+++", "ATH"));
  EXPECT_FALSE(device.TakeLostCall());
}

TEST_F(Modem, SaysWhyThereIsNoCall) {
  const struct {
    const char* result;
    int status;
  } cases[] = {{"BUSY", str::kModemBusy},
               {"NO DIALTONE", str::kModemDisconnectNoDialTone},
               {"NO CARRIER", str::kModemDisconnectUnavailable},
               {"ERROR", str::kModemError}};
  for (const auto& c : cases) {
    SCOPED_TRACE(c.result);
    notices.clear();
    modem.dial_result = c.result;
    ASSERT_TRUE(Dial());
    ASSERT_TRUE(Reaches(State::kIdle));
    EXPECT_THAT(notices, Contains(c.status));
  }
  modem.is_mute = true;
  ASSERT_TRUE(Dial());
  ASSERT_TRUE(Reaches(State::kIdle, 1s));
  EXPECT_EQ(device.failure(), "the modem doesn't answer");
  modem.Unplug();
  EXPECT_FALSE(Dial());
  EXPECT_NE(device.failure(), "");
}

TEST_F(Modem, NoticesALostCall) {
  ASSERT_TRUE(Dial() && Reaches(State::kConnected));
  modem.LoseCarrier();
  EXPECT_TRUE(PumpUntil([&] { return !device.Send("ATZ"); })) << "it would obey";
  EXPECT_EQ(device.state(), State::kHangingUp);
  EXPECT_TRUE(device.TakeLostCall());
  EXPECT_FALSE(device.TakeLostCall());

  ASSERT_TRUE(device.Dial() && Reaches(State::kConnected)) << "as soon as the line is free";
  modem.Unplug();
  ASSERT_TRUE(Reaches(State::kIdle));
  EXPECT_TRUE(device.TakeLostCall());
}

TEST(PhoneBook, TellsNumbersFromNamesAndAddresses) {
  EXPECT_EQ(DialableDigits(NumberOfEntry("Court 3: (555) 010-99 x7")), "555010997");
  EXPECT_EQ(DialableDigits(NumberOfEntry("9,*70 555#")), "9,*70555#");
  EXPECT_EQ(NumberOfEntry("Station: http://tv.example/1"), "http://tv.example/1");
  EXPECT_EQ(NumberOfEntry("http://tv.example/1"), "http://tv.example/1");
}

TEST(PhoneBook, ReadsOnlyPhoneBooks) {
  TempFolder folder;
  PhoneBook book;
  EXPECT_TRUE(ReadPhoneBook(folder.Write("old", "[QuorvexNT Phone Book]\r\nA: 1\r\nB: 2"), book));
  EXPECT_FALSE(ReadPhoneBook(folder.Write("other", "C: 3\r\n"), book));
  EXPECT_FALSE(ReadPhoneBook(folder.Write("empty", ""), book));
  ASSERT_TRUE(WritePhoneBook(folder / "new", book));
  EXPECT_EQ(folder.Read("new"), "[Quorvex Phone Book]\r\nA: 1\r\nB: 2\r\n");
}

}  // namespace
}  // namespace quorvex
