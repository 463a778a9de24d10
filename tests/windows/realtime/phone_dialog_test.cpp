#include "windows/realtime/phone_dialog.h"

#include <QListWidget>

#include <gmock/gmock.h>

#include "command_ids.h"
#include "dialog_ids/machines.h"
#include "realtime/output_choices.h"
#include "realtime/outputs.h"
#include "string_ids/writers.h"
#include "support/modem_simulator.h"
#include "windows/support/driver.h"
#include "windows/support/program_run.h"
#include "writers/modem/tapi_control_center.h"

namespace quorvex {
namespace {

using namespace dlg::access_numbers;
using testing::ElementsAre;
using testing::HasSubstr;

struct PhoneDialog : testing::Test {
  void SetUp() override {
    ASSERT_TRUE(run.StartAll());
    ASSERT_TRUE(WritePhoneBook(GetUserSet().ResolveFolder("JOB", "Phone.phb"),
                               {"Court: 555-0100", "Studio: 2", "Annex: 3"}));
  }
  RealtimeOutputs& outputs() { return *run.app.frame()->host().outputs(); }

  ModemSimulator modem;
  ProgramRun run;
};

TEST_F(PhoneDialog, MovesAndSortsEntriesAndAsksToSaveOnlyAChangedBook) {
  CPhoneDlg dialog(-1, outputs());
  EXPECT_EQ(dialog.windowTitle(), "Phone list: Phone");
  auto& list = dialog.Control<QListWidget>(kEntries);
  const auto after = [&](Qt::Key key) {
    PressKey(&list, key, Qt::ControlModifier);
    std::string initials;
    for (int row = 0; row < list.count(); ++row) initials += list.item(row)->text()[0].toLatin1();
    return initials + std::to_string(list.currentRow());
  };
  EXPECT_EQ(after(Qt::Key_Up), "CSA0");
  EXPECT_EQ(after(Qt::Key_A), "ACS1");
  dialog.reject();
  EXPECT_THAT(run.prompts.Asked(), testing::IsEmpty());
  EXPECT_EQ(after(Qt::Key_Down), "ASC2");
  EXPECT_EQ(after(Qt::Key_Home), "CSA0");
  dialog.reject();
  EXPECT_THAT(run.prompts.Asked(), ElementsAre(str::kSavePhoneBook));
}

TEST_F(PhoneDialog, AnOutputDialsIsDialledAgainAndHangsUp) {
  constexpr int kModemId = 2;
  constexpr int kAnsi = 6;
  const OutputSettings output{
      .output_type = kAnsi, .connection_type = kFirstModem, .device_id = kModemId};
  EXPECT_EQ(DescribeConnection(output), "(invalid modem)");
  ASSERT_TRUE(CTapiControlCenter::Get().SetLine(GetUserSet().profile, kModemId,
                                                modem.port() + ":2400,n,8,1"));
  outputs().CreateOutput(output);

  // The dialogs run event loops of their own, so a timer has to play modem and user.
  bool has_dialled = false;
  bool is_looking = false;
  QTimer user;
  QObject::connect(&user, &QTimer::timeout, [&] {
    modem.Step();
    if (modem.commands.size() > 8) modem.dial_result = "CONNECT 2400";
    auto* const dialog = dynamic_cast<CPhoneDlg*>(QApplication::activeModalWidget());
    if (dialog && !std::exchange(has_dialled, true)) Press(*dialog, "&Dial");
    if (dialog && std::exchange(is_looking, false)) modem.LoseCarrier();
  });
  user.start(5);
  const auto carries = [&](const char* text) {
    return run.Wait([&] { return modem.carried.find(text) != std::string::npos; });
  };

  outputs().BroadcastToOutputs("Smith", OutputEvent::kOpen);
  outputs().BroadcastToOutputs(" early ", OutputEvent::kText);
  ASSERT_TRUE(carries("early"));

  is_looking = true;  // at the numbers, when the call is lost
  run.app.frame()->host().RunCommand(cmd::kPhoneNumbers);
  outputs().BroadcastToOutputs(" again ", OutputEvent::kText);
  ASSERT_TRUE(carries("again"));

  modem.dial_result = "BUSY";
  modem.LoseCarrier();
  ASSERT_TRUE(run.Wait([&] { return modem.commands.size() > 5; }));
  outputs().BroadcastToOutputs(" later ", OutputEvent::kText);
  outputs().Close();
  ASSERT_TRUE(carries("later"));
  ASSERT_TRUE(run.Wait([&] { return modem.commands.back() == "ATH"; }));
  EXPECT_THAT(modem.commands, ElementsAre(HasSubstr("S0=0"), "ATD5550100", "ATH", HasSubstr("S0=0"),
                                          "ATD5550100", "ATH", HasSubstr("S0=0"), "ATD5550100",
                                          "ATH", HasSubstr("S0=0"), "ATD5550100", "+++", "ATH"));
}

}  // namespace
}  // namespace quorvex
