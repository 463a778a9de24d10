#include <QComboBox>
#include <QLineEdit>
#include <QListWidget>
#include <QSpinBox>
#include <fstream>

#include <gmock/gmock.h>

#include "command_ids.h"
#include "dialog_ids/output.h"
#include "dialog_ids/pickers.h"
#include "dialog_ids/settings.h"
#include "document/files/saving.h"
#include "realtime/output_choices.h"
#include "realtime/outputs.h"
#include "string_ids/kit.h"
#include "string_ids/settings.h"
#include "string_ids/settings_pages.h"
#include "windows/editor/eng_child_frame.h"
#include "windows/editor/eng_view.h"
#include "windows/frame/command_router.h"
#include "windows/kit/font_picker.h"
#include "windows/settings/format/advanced_paragraph_dialog.h"
#include "windows/settings/user_info.h"
#include "windows/support/dialog_check.h"
#include "windows/support/driver.h"
#include "windows/support/program_run.h"

namespace quorvex {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

CDialogExt& Form(QDialog& dialog) { return dynamic_cast<CDialogExt&>(dialog); }
void Click(FormControls& form, int id) { form.Control<QAbstractButton>(id).click(); }
void Choose(FormControls& form, int id, const char* row) {
  auto& choice = form.Control<QComboBox>(id);
  choice.setCurrentIndex(choice.findText(row));
}
void Retype(FormControls& form, int id, const char* text) {
  form.FocusControl(id);
  TypeText(&form.Control(id), text);
}

struct SettingsSheet : testing::Test {
  void SetUp() override { ASSERT_TRUE(run.StartAll()); }

  CMainFrame& frame() { return *run.app.frame(); }
  UserSettings& settings() { return GetUserSet().settings; }
  CEngChildFrame& OpenTranscript() {
    window = dynamic_cast<CEngChildFrame*>(frame().windows().Open(run.home / "Smith.qvx"));
    return *window;
  }
  SheetContext Context() {
    return {frame(), GetUserSet(), GetSettingsDialogs(frame().services()), window};
  }
  DialogPage& Open(SettingsPage page) {
    sheet.emplace(Context(), page, &frame());
    sheet->show();
    return *sheet->active_page();
  }

  ProgramRun run;
  CEngChildFrame* window = nullptr;
  std::optional<CUserInfo> sheet;
};

TEST_F(SettingsSheet, FitsALaptopAndChangesNothingByBeingLookedAt) {
  CEngDoc& document = *OpenTranscript().transcript();
  ASSERT_TRUE(document.Get<Saving>().Finish(false));  // or a save would number it meanwhile
  const auto file_text = [] {
    EXPECT_TRUE(GetUserSet().Save());
    std::ifstream file(GetUserSet().user_file());
    std::string text;
    for (std::string line; std::getline(file, line);) {
      if (!line.starts_with("Dialog")) text += line + '\n';
    }
    return text;
  };
  const std::string before = file_text();
  const auto revision = document.revision();
  sheet.emplace(Context(), SettingsPage::kUser, &frame());
  EXPECT_THAT(FindFaultsOnLaptop(*sheet), IsEmpty());
  sheet->accept();
  EXPECT_TRUE(file_text() == before);
  EXPECT_EQ(document.revision(), revision);
}

TEST_F(SettingsSheet, AWriterBringsItsSpeedAndEscapeKeepsWhatWasTyped) {
  using namespace dlg::input_page;
  DialogPage& page = Open(SettingsPage::kInput);
  const TranslationSettings& input = settings().translation;
  const std::tuple<const char*, int, int, bool> writers[] = {{"Passport Touch", 44, 115000, false},
                                                             {"Stenoram II", 7, 19200, false},
                                                             {"Turbowriter", 16, 9600, true},
                                                             {"Stentura 400", 0, 9600, false}};
  for (const auto& [name, type, baud, formats] : writers) {
    Choose(page, kWriter, name);
    EXPECT_EQ(
        std::tuple(input.current_writer, input.writer_baud, page.Control(kFormat).isVisible()),
        std::tuple(type, baud, formats));
  }
  Retype(page, kMarkText, "(Check)");
  sheet->reject();
  EXPECT_EQ(input.mark_tran, "(Check)");

  Retype(Open(SettingsPage::kInput), kMarkText, "(Łuk)");
  sheet->reject();
  EXPECT_EQ(input.mark_tran, "(Check)") << "settings hold no such letter";
}

TEST_F(SettingsSheet, TheDocumentPageEditsOneFormatAndCopiesAfterAQuestion) {
  using namespace dlg::document_page;
  CEngDoc& document = *OpenTranscript().transcript();
  document.EditHeader().layout.redact = 0;
  const PageLayout& own = document.header().layout;
  const PageLayout& master = settings().document.page_layout;
  DialogPage& page = Open(SettingsPage::kDocument);
  Retype(page, kTwips, "20160");
  EXPECT_EQ(std::pair(own.page_length, master.page_length), std::pair(20160, 15840));

  run.prompts.Answer(str::kChangeMasterFormat, {Answer::kNo, Answer::kYes});
  Click(page, kCopy);
  EXPECT_EQ(master.page_length, 15840);
  Click(page, kCopy);
  EXPECT_EQ(master.page_length, 20160);
  EXPECT_EQ(master.redact, 1) << "what is redacted stays hidden";

  Click(page, kMaster);
  Choose(page, kUnits, "Inches");
  Retype(page, kInUnits, "0.5");
  EXPECT_EQ(std::pair(own.page_length, master.page_length), std::pair(20160, 1440));

  Retype(page, kFooter, "JOSÉ");
  Retype(page, kFooter, "JOSÉ, Łucja");
  sheet->accept();
  EXPECT_TRUE(sheet->isVisible());
  EXPECT_EQ(run.prompts.Asked().back(), str::kLettersNotStorable);
  EXPECT_EQ(master.footer_text, "");
}

TEST_F(SettingsSheet, MarginsThatLeaveNoRoomAreRefused) {
  using namespace dlg::paragraphs_page;
  DialogPage& page = Open(SettingsPage::kParagraphs);
  page.Control<QListWidget>(kFormats).setCurrentRow(kQuestionFormat);
  const PghFormatData& question = settings().document.pgh_formats[kQuestionFormat];
  page.Control<QDoubleSpinBox>(kRight).setValue(55);
  page.Control<QDoubleSpinBox>(kRight).setValue(3);
  sheet->accept();
  EXPECT_THAT(run.prompts.Asked(), ElementsAre(str::kMarginsLeaveNoRoom));
  EXPECT_TRUE(sheet->isVisible());
  EXPECT_EQ(question.right, 55 * kTwipsPerColumn);
}

TEST_F(SettingsSheet, ParagraphDataMendsWhatIsOutOfRange) {
  using namespace dlg::advanced_paragraph;
  PghFormatData& answer = settings().document.pgh_formats[kAnswerFormat];
  PghFormatData expected = answer;
  answer.align = 7;
  answer.font = 40;
  CUAPghDlg dialog(Context(), EditedFormat(GetUserSet(), nullptr), kAnswerFormat, &frame());
  Click(dialog, kNumbered);
  Click(dialog, kIsDefault);
  dialog.accept();
  expected.flags ^= kPghNumbered;
  EXPECT_TRUE(answer == expected);
  EXPECT_EQ(settings().document.default_pgh, kAnswerFormat);
}

TEST_F(SettingsSheet, EachKindOfNumberKeepsItsOwnChoices) {
  using namespace dlg::numbers_page;
  DialogPage& page = Open(SettingsPage::kNumbers);
  page.Control<QSpinBox>(kDigits).setValue(7);
  Choose(page, kDigitRule, "Money");
  Press(*sheet, "&Currency");
  Choose(page, kWriteOut, "No values");
  Press(*sheet, "&Quantity");
  page.Control<QListWidget>(kTemplates).setCurrentRow(4);
  Retype(page, kTemplate, "##-##");
  EXPECT_EQ(page.GetText(kTemplates), "4: ##-##");
  sheet->accept();
  EXPECT_THAT(settings().numbers.write_out, ElementsAre(2, 0, 2));
  EXPECT_EQ(settings().numbers.digit_rules[7], 1);
  EXPECT_EQ(settings().numbers.templates[4], "##-##");
}

TEST_F(SettingsSheet, OutputsShareNoPortAndMoveWhenRetyped) {
  using namespace dlg::realtime_page;
  DialogPage& page = Open(SettingsPage::kRealtime);
  const auto edit = [&](int button, const char* type) {
    WhenOpen([type](QDialog& dialog) {
      Choose(Form(dialog), dlg::output_format::kType, type);
      dialog.accept();
    });
    Click(page, button);
    std::vector<std::string> rows;
    for (const auto& output : settings().translation.outputs)
      rows.push_back(DescribeOutput(output));
    return rows;
  };
  edit(kAdd, "ANSI");
  EXPECT_THAT(edit(kAdd, "Keyboard macro"), ElementsAre("ANSI, COM2 9600", "Keyboard macro"));
  page.SetNumber(kOutputs, 0);
  EXPECT_THAT(edit(kChange, "Closed Captioning"),
              ElementsAre("Keyboard macro", "Closed Captioning, COM2 1200"));
  EXPECT_THAT(edit(kAdd, "LiveNote"), ElementsAre("Keyboard macro", "LiveNote, COM2 9600"));
  Click(page, kDelete);
  EXPECT_EQ(frame().host().outputs()->size(), 1);

  page.Control<QComboBox>(kNameTemplate).setEditText("RT%Y/%m/%d");
  EXPECT_EQ(settings().translation.realtime_name, "RT%Y%m%d");
}

TEST_F(SettingsSheet, APasswordStaysUnlessTypedOver) {
  DialogPage& page = Open(SettingsPage::kUser);
  PasswordHash& password = settings().general.password;
  password.Set("old");
  const auto type_behind_the_dots = [&](const char* text) {
    WhenOpen([text](QDialog& dialog) {
      TypeText(&Form(dialog).Control(dlg::advanced_user::kPassword), text);
      dialog.accept();
    });
    Click(page, dlg::user_page::kAdvanced);
  };
  type_behind_the_dots("");
  EXPECT_TRUE(password.Matches("old"));
  type_behind_the_dots("new");
  EXPECT_TRUE(password.Matches("new"));
}

TEST_F(SettingsSheet, NothingIsStoredOverRevertedSettings) {
  const std::string name = settings().general.user_name;
  DialogPage& page = Open(SettingsPage::kUser);
  Retype(page, dlg::user_page::kUserName, "Somebody");
  WhenOpen([](QDialog& dialog) {
    Retype(Form(dialog), dlg::advanced_user::kPassword, "secret");
    Click(Form(dialog), dlg::advanced_user::kRevert);
  });
  Click(page, dlg::user_page::kAdvanced);
  EXPECT_FALSE(sheet->isVisible());
  EXPECT_EQ(settings().general.user_name, name);
  EXPECT_TRUE(settings().general.password.IsEmpty());
}

TEST_F(SettingsSheet, DisplayPropertiesAreTheWindowsOwnUnlessKept) {
  const TextScreen& screen = OpenTranscript().active_view().screen();
  const auto zoom_in = [&](bool accept) {
    WhenOpen([accept](QDialog& dialog) {
      Press(dialog, "&in");
      accept ? dialog.accept() : dialog.reject();
    });
    frame().router().Run(cmd::kDisplay);
    return std::pair(screen.scheme().zoom, settings().display.scheme.zoom);
  };
  const int zoom = screen.scheme().zoom;
  run.prompts.Answer(str::kKeepDisplayChanges, {Answer::kNo, Answer::kYes});
  EXPECT_EQ(zoom_in(false), std::pair(zoom, zoom));
  EXPECT_EQ(zoom_in(true), std::pair(zoom + 10, zoom));
  EXPECT_EQ(zoom_in(true), std::pair(zoom + 20, zoom + 20));
}

TEST_F(SettingsSheet, AListComesBackFromItsEditorAsItWas) {
  const RuleLists before = settings().lists;
  for (int list = 0; list < kSettingsListCount; ++list) {
    WhenOpen([](QDialog& dialog) {
      dialog.accept();
      if (dialog.isVisible()) dialog.reject();
    });
    const auto edited = static_cast<SettingsList>(list);
    EXPECT_TRUE(GetUserSet().EditList(edited)) << list;
    EXPECT_EQ(settings().lists[edited], before[edited]) << list;
  }
}

TEST(FontPicker, LeavesAloneWhatIsNotTouched) {
  const FreshUser user;
  FontEntry font = FontFromText("A face from elsewhere/-17/300");
  CPickFont picker(font);
  Click(picker, dlg::pick_font::kItalic);
  picker.SetNumber(dlg::pick_font::kVertical, -100);
  picker.accept();
  font.italic = 1;
  font.vertical = -100;
  EXPECT_EQ(picker.Font, font);
}

}  // namespace
}  // namespace quorvex
