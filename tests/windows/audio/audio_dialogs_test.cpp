#include <QLineEdit>
#include <QListWidget>
#include <QSlider>

#include <gtest/gtest.h>

#include "core/time/time_text.h"
#include "dialog_ids/audio.h"
#include "document/editing/paragraph_style.h"
#include "document/editing/text_edit.h"
#include "editor/edit_session.h"
#include "support/fake_sound.h"
#include "support/temp_folder.h"
#include "windows/audio/audio_dialog.h"
#include "windows/audio/recording_dialog.h"
#include "windows/audio/timecode_dialog.h"
#include "windows/audio/timecode_setup_dialog.h"
#include "windows/support/driver.h"

namespace quorvex {
namespace {

class AudioDialogs : public testing::Test {
 protected:
  void SetUp() override {
    setenv("PULSE_SERVER", "unix:/nonexistent", 1);
    document.SetPath(folder / "job.qvx");
    SetTime(edit.cursor, {{10, 0, 0, 5}, 10001});
  }
  static void Click(CDialogExt& dialog, int id) { dialog.Control<QAbstractButton>(id).click(); }

  TempFolder folder;
  FreshUser fresh;
  TranslationSettings& settings = fresh.user.settings.translation;
  FakeRoom room;
  CMMThread audio{[this] { return room.Connect(); }};
  CEngDoc document;
  EditSession edit{document};
};

TEST_F(AudioDialogs, ChannelsAreAddedGivenAFormatAndDeleted) {
  using namespace dlg::audio_recording;
  CAudioCfgDlg dialog(audio, nullptr);
  const auto before = settings.audio_channels;
  const auto& list = dialog.Control<QListWidget>(kChannels);
  EXPECT_EQ(list.item(0)->text(), "1: (default), PCM, mono, 37mb/hour");
  for (int i = 0; i < 9; ++i) Click(dialog, kAdd);
  WhenOpen([](QDialog& shown) {
    auto& format = dynamic_cast<AudioFormatDialog&>(shown);
    format.SetNumber(dlg::audio_format::kCodec, 1);
    format.SetNumber(dlg::audio_format::kSides, 1);
    format.accept();
  });
  Click(dialog, kCompression);
  EXPECT_EQ(settings.audio_channels, before) << "Cancel keeps every microphone";
  dialog.accept();
  ASSERT_EQ(settings.audio_channels.size(), 8u);
  EXPECT_EQ(settings.audio_channels[7].format, "01000200112B000044AC0000040010000000");
  for (int i = 0; i < 9; ++i) Click(dialog, kDelete);
  dialog.accept();
  EXPECT_EQ(settings.audio_channels, std::vector<AudioChannel>(1));
}

TEST_F(AudioDialogs, ThePanelPlaysAndSyncTakesTheOffsetFromWhatIsHeard) {
  ASSERT_TRUE(WriteWave(folder / "job.wav", Ramp(20000)));
  room.room = 1000;
  CAudioDlg panel(audio, &edit.cursor, nullptr);
  panel.Control<QSlider>(dlg::audio_playback::kSpeedSlider).setValue(150);
  Click(panel, dlg::audio_playback::kCleanPlay);
  ASSERT_TRUE(Eventually([&] { return audio.GetPlayPosition() == 8001; }));
  WhenOpen([](QDialog& shown) {
    Click(dynamic_cast<CTCSetDlg&>(shown), dlg::timecode_setup::kSync);
    shown.reject();
  });
  Click(panel, dlg::audio_playback::kTimecodes);
  EXPECT_EQ(document.header().layout.timecode_offset, -2000);
  panel.accept();
  EXPECT_EQ(settings.play_speed, 150);
}

TEST_F(AudioDialogs, ATimecodeStepsByTheUnitAtTheCaretAndCanBeUndone) {
  WhenOpen([](QDialog& shown) {
    auto& field = dynamic_cast<CTCDlg&>(shown).Control<QLineEdit>(dlg::edit_timecodes::kRelative);
    field.setCursorPosition(4);
    for (const Qt::Key key : {Qt::Key_Down, Qt::Key_Up, Qt::Key_Up}) PressKey(&field, key);
    shown.accept();
  });
  EditTimecodes(edit, audio, nullptr);
  EXPECT_EQ(edit.cursor.GetTime(), (ParagraphTime{{10, 0, 0, 5}, 70000}));
  EXPECT_TRUE(edit.Undo());
  EXPECT_EQ(edit.cursor.GetTime().elapsed, 10001);
}

TEST_F(AudioDialogs, ATimecodeStaysWithTheLastWordWhileLiveTextArrives) {
  CParagraph& paragraph = document.GetLastParagraph();
  const auto write = [&](std::u16string_view word) {
    paragraph.AppendUnit({});
    CDocHandle end(document);
    end.MoveToDocumentEnd();
    InsertStrokeCountCode(end, 1);
    InsertText(end, word);
  };
  for (const char16_t* const word : {u"Yes,", u" sir,"}) write(word);
  edit.cursor.MoveToDocumentEnd();
  WhenOpen([&](QDialog& shown) {
    write(u" I did.");
    dynamic_cast<CTCDlg&>(shown).SetText(dlg::edit_timecodes::kRelative, FormatTimecode(70000));
    shown.accept();
  });
  EditTimecodes(edit, audio, nullptr);
  EXPECT_EQ(paragraph.GetStrokeUnit(1).milliseconds, 70000);
  EXPECT_EQ(paragraph.GetStrokeUnit(2).milliseconds, 0);
}

TEST_F(AudioDialogs, TheCalculatorSubtracts) {
  using namespace dlg::timecode_calculator;
  CTcCalcDlg dialog(nullptr);
  dialog.SetText(kFirst, "00:01");
  dialog.SetText(kSecond, "00:01:30");
  Click(dialog, kMinus);
  EXPECT_EQ(dialog.GetText(kResult), "-00:00:30:00");
}

}  // namespace
}  // namespace quorvex
