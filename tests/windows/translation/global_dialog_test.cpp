#include "windows/translation/globals/global_dialog.h"

#include <QComboBox>
#include <QLineEdit>
#include <QScreen>
#include <QTcpServer>
#include <QTcpSocket>

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "core/language/language_rules.h"
#include "dialog_ids/globals.h"
#include "document/document_registry.h"
#include "document/editing/text_edit.h"
#include "document/eng_doc.h"
#include "string_ids/dictionary.h"
#include "string_ids/editor.h"
#include "string_ids/kit.h"
#include "string_ids/translation.h"
#include "support/temp_folder.h"
#include "windows/frame/services/entry_suggester.h"
#include "windows/support/dialog_check.h"
#include "windows/support/driver.h"
#include "windows/support/program_run.h"
#include "windows/translation/pop_window.h"

namespace quorvex {
namespace {

using namespace dlg::global;
using testing::Each;
using testing::ElementsAre;

/// Strokes over which somebody has typed a name.
class MarkedName final : public MarkedStrokes {
 public:
  MarkedName() { InsertTypedText(end_, u"\u0141ucja", kTypedText); }

  DixEntry GetEntry() override {
    return {.key = EncodeStenoText(kStandardLayout, "HRAOURB"), .text = "?ucja"};
  }
  void MoveEdge(Edge, bool) override {}
  std::optional<Stretch> GetPlace() override {
    CDocHandle start(document_);
    start.MoveToParagraphStart();
    return Stretch{start, end_};
  }

 private:
  CEngDoc document_;
  CDocHandle end_{document_};
};

class GlobalDialog : public testing::Test, public EntrySuggester {
 protected:
  GlobalDialog() {
    services.Offer<EntrySuggester>(*this);
    SetSpellChecker([](std::string_view word) { return word != "snoe"; });
  }
  ~GlobalDialog() override { SetSpellChecker({}); }

  std::vector<std::string> SuggestTexts(const DixEntry&, const CDocHandle*, const CDocHandle*,
                                        bool other_analysis) override {
    return {other_analysis ? "slow" : "snow", "{=TPHO}no"};
  }
  std::vector<DixEntry> SuggestMoreEntries(QWidget*, const DixEntry&, CDixDoc&) override {
    return {};
  }

  void Open(const QString& typed = {}) {
    dialog.emplace(nullptr,
                   EntryDefinition{.entry = {.key = EncodeStenoText(kStandardLayout, "STPHO")}});
    dialog->show();
    TypeText(&edit(), typed);
  }
  QLineEdit& edit() { return dialog->Control<QLineEdit>(kText); }
  bool Accepts() {
    dialog->accept();
    return !dialog->isVisible();
  }

  FreshUser fresh;
  EditSettings& settings = fresh.user.settings.edit;
  Services services;
  ScriptedPrompts prompts;
  std::optional<CGlobalDlg> dialog;
};

TEST_F(GlobalDialog, OnlyALoneFirstDigitPicksASuggestion) {
  for (const char* typed : {"2004", "1st", "9"}) {
    Open(typed);
    EXPECT_EQ(edit().text(), typed);
  }
  Open("2");
  EXPECT_EQ(dialog->windowTitle(), "STPHO =");
  EXPECT_EQ(edit().text(), "{=TPHO}");
  PressKey(&edit(), Qt::Key_Backspace);
  TypeText(&edit(), "1");
  EXPECT_EQ(edit().text(), "1");
  edit().selectAll();
  PressKey(&edit(), Qt::Key_F9);
  emit dialog->findChild<CPopWnd*>()->LineClicked(0);
  EXPECT_TRUE(ProgramRun::Wait([this] { return edit().text() == "slow"; }));
  EXPECT_THAT(FindFaultsOnLaptop(*dialog), testing::IsEmpty());
}

TEST_F(GlobalDialog, KeysListAndButtonsWriteCommands) {
  Open("van dyke");
  PressKey(&edit(), Qt::Key_Comma, Qt::ControlModifier);
  PressKey(&edit(), Qt::Key_F3);
  for (const char* form : {"Van Dyke{,}{Q}", "VAN DYKE{,}{Q}", "van dyke{,}{Q}"}) {
    Press(*dialog, "&Capitalize");
    EXPECT_EQ(edit().text(), form);
  }
  for (const char* form : {"van{~}dyke{,}{Q}", "van-dyke{,}{Q}", "van dyke{,}{Q}"}) {
    Press(*dialog, "&Lock");
    EXPECT_EQ(edit().text(), form);
  }
  edit().setText("one twenty-one");
  for (const char* form : {"one{~}twenty-one", "one-twenty-one", "one twenty-one"}) {
    Press(*dialog, "&Lock");
    EXPECT_EQ(edit().text(), form);
  }
  edit().clear();
  auto& special = dialog->Control<QComboBox>(kSpecial);
  emit special.activated(special.findText("Prefix = {x^}"));
  TypeText(&edit(), "re");
  EXPECT_EQ(edit().text(), "{re^}");
}

TEST_F(GlobalDialog, WarnsOnceAndThenTakesTheText) {
  Open();
  EXPECT_FALSE(Accepts()) << "there is no text";
  for (const auto& [text, findings] : {std::pair("{a{b", "{a}{b}"), {"no snoe{snoe}", "snoe? "}}) {
    Open(text);
    EXPECT_FALSE(Accepts());
    EXPECT_EQ(dialog->GetText(kFindings), findings);
    EXPECT_TRUE(Accepts());
    EXPECT_EQ(dialog->definition.entry.text, text);
  }
  EXPECT_THAT(prompts.Asked(), ElementsAre(str::kMismatchedBraces, str::kEntryIsMisspelled));
}

TEST_F(GlobalDialog, TakesNoNameThatADictionaryWouldSpoil) {
  Open("Łucja");
  EXPECT_FALSE(Accepts());
  Press(*dialog, "&Capitalize");
  EXPECT_EQ(edit().text(), "Łucja");

  MarkedName marked;
  dialog.emplace(nullptr, EntryDefinition{}, GlobalDialogUse{.marked = &marked});
  dialog->show();
  EXPECT_EQ(edit().text(), "Łucja");
  EXPECT_FALSE(Accepts());
  EXPECT_THAT(prompts.Asked(), Each(str::kLettersNotStorable));
}

TEST_F(GlobalDialog, TakesCommentsAndAutoreplacementsOutOfTheText) {
  prompts.Answer(str::kMakeAutoreplacement, Answer::kYes);
  Open("btw=by the way~~short");
  EXPECT_TRUE(Accepts());
  EXPECT_EQ(dialog->definition.entry.text, "by the way");
  EXPECT_EQ(dialog->definition.entry.GetComment(), "short");
  EXPECT_EQ(fresh.user.FindValue(SettingsList::kAutoReplace, "btw"), "by the way");
  Open("~~whole");
  EXPECT_TRUE(Accepts());
  EXPECT_EQ(dialog->definition.entry.text, "~~whole");
}

TEST_F(GlobalDialog, KeepsUnderscoresOfAddresses) {
  settings.auto_spell = false;
  for (const auto& [typed, text] : {std::pair("john_doe@aol.com", "john__doe@aol.com"),
                                    {"john__doe", "john__doe"},
                                    {"_{a_b_}", "_{a__b_}"},
                                    {"{<my_file}a_", "{<my_file}a_"},
                                    {"a_ ", "a_ "}}) {
    Open(typed);
    EXPECT_TRUE(Accepts());
    EXPECT_EQ(dialog->definition.entry.text, text);
  }
}

TEST_F(GlobalDialog, ChoosesTheDestinationByRuleKeyOrQuestion) {
  settings.global_destination = kGlobalPrompt;
  settings.global_destination_of_names = kGlobalTrash;
  settings.dictionaries[2].name = "Medical";
  Open("Snow");
  EXPECT_EQ(dialog->GetNumber(kDestination), kGlobalTrash);
  TypeText(&edit(), "{.}");
  EXPECT_FALSE(Accepts());
  auto& list = dialog->Control<QComboBox>(kDestination);
  list.hidePopup();
  emit list.activated(kGlobalMain);
  EXPECT_EQ(dialog->result(), QDialog::Accepted);

  Open("snow");
  PressKey(&edit(), Qt::Key_1, Qt::ControlModifier);
  EXPECT_THAT(prompts.Asked(), ElementsAre(str::kSelectUserDictionary));
  PressKey(&edit(), Qt::Key_2, Qt::ControlModifier);
  EXPECT_EQ(JobDictionaryIndex(dialog->definition.destination), 2);
}

TEST_F(GlobalDialog, AddsAWordOfTheSearchSiteWithoutWaitingForIt) {
  QTcpServer site;
  ASSERT_TRUE(site.listen(QHostAddress::LocalHost));
  QByteArray request;
  QObject::connect(&site, &QTcpServer::newConnection, [&] {
    QTcpSocket* const socket = site.nextPendingConnection();
    QObject::connect(socket, &QTcpSocket::readyRead, [&request, socket] {
      request = socket->readAll();
      socket->write("HTTP/1.0 200 OK\r\n\r\n<a><suggestion data=\"{sn&#246;w} boots\"/></a>");
      socket->disconnectFromHost();
    });
  });
  (void)fresh.user.profile.WriteText("User Info", "SearchSite",
                                     "http://127.0.0.1:" + std::to_string(site.serverPort()));
  Open();
  EXPECT_EQ(dialog->suggestions().size(), 2u);
  // On a busy computer the search site may miss its time limit, so this asks again until the answer
  // is there.
  for (int i = 0; i < 30 && dialog->suggestions().size() == 2; ++i) {
    if (i % 6 == 5) Open();
    ProgramRun::WaitFor(std::chrono::milliseconds(200));
  }
  EXPECT_EQ(dialog->suggestions().back(), "sn\xF6w");
  EXPECT_TRUE(request.startsWith("GET /complete/search?output=toolbar&q="));
}

TEST_F(GlobalDialog, AsksNoSearchSiteWhileATranscriptHidesWords) {
  const TempFolder folder;
  DocumentRegistry registry;
  const DocumentRegistry::Replacement use_registry(registry);
  const auto transcript = registry.transcripts.Open(folder / "Smith.qvx");
  CDocHandle at(*transcript);
  InsertTypedText(at, "sealed", kRedactedText);
  QTcpServer site;
  ASSERT_TRUE(site.listen(QHostAddress::LocalHost));
  (void)fresh.user.profile.WriteText("User Info", "SearchSite",
                                     "http://127.0.0.1:" + std::to_string(site.serverPort()));
  for (const bool hides : {true, false}) {
    transcript->EditHeader().layout.redact = hides ? 1 : 0;
    Open();
    EXPECT_EQ(site.waitForNewConnection(hides ? 300 : 10'000), !hides);
  }
}

TEST(PopWindow, WrapsAndStaysOnTheScreen) {
  FreshUser fresh;
  CPopWnd window(nullptr);
  window.ShowText("two\r\n{1}three is a long line", {100'000, -50});
  EXPECT_TRUE(window.screen()->virtualGeometry().contains(window.geometry()));
  const QSize unwrapped = window.size();
  window.SetMaximumTextWidth(unwrapped.width() / 2);
  window.ShowText("two\r\n{1}three is a long line", {10, 10});
  EXPECT_GT(window.height(), unwrapped.height());
  EXPECT_EQ(window.LineAt(0), 0);
  EXPECT_EQ(window.LineAt(window.height() - 1), 1);
  window.ShowText("", {});
  EXPECT_FALSE(window.isVisible());
}

}  // namespace
}  // namespace quorvex
