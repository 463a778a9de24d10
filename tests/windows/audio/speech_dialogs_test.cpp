#include <QAbstractButton>
#include <QClipboard>
#include <QGuiApplication>

#include <gtest/gtest.h>

#include "audio/speech/sp_engine.h"
#include "dialog_ids/audio.h"
#include "document/eng_doc.h"
#include "support/fake_sound.h"
#include "support/scripted_prompts.h"
#include "support/scripted_recognizer.h"
#include "support/temp_folder.h"
#include "windows/audio/speech/corrections_dialog.h"
#include "windows/support/driver.h"
#include "writers/writer_options.h"

namespace quorvex {
namespace {

TEST(SpeechCorrectionsDialog, EachLeavesTheFileWhenTheEngineHasHadIt) {
  using namespace dlg::speech_corrections;
  TempFolder folder;
  CUserSet user({folder / "program", folder / "docs", folder / "desktop", folder / "profile.ini"});
  const UserSetReplacement use_user(user);
  ScriptedPrompts prompts;
  user.settings.translation.current_writer = kSpeechWriter;
  user.settings.translation.speech_learns_new = false;
  FakeRoom room;
  SpeechScript script;
  CSpEngine engine({[&] { return script.MakeRecognizer(); }, [&] { return room.Connect(); }});
  const CSpEngine::Replacement use(engine);
  CEngDoc document;
  document.SetPath(folder / "job.qvx");
  document.EditHeader().time_positions = {{100, 0}, {200, 2}, {300, 4}};
  CCorDlg dialog(document,
                 {{"A", "one", {100, 101}}, {"B", "two", {200, 201}}, {"C", "three", {300, 301}}});
  const auto click = [&](int id) { dialog.Control<QAbstractButton>(id).click(); };

  click(kApplyAll);
  EXPECT_EQ(prompts.Asked().size(), 1u) << "no speech file: one message, and all stay";
  SpeechFile file(GetSpeechFile(document));
  file.Add(Spoken("a b c"), {});
  ASSERT_TRUE(file.Save());

  dialog.SetNumber(kCorrections, 1);
  click(kApply);
  EXPECT_EQ(QGuiApplication::clipboard()->text(), "two");
  EXPECT_EQ(folder.Read("job.cor"), "A\tone\t100\t101\nC\tthree\t300\t301\n");
  click(kDelete);
  click(kApplyAll);
  EXPECT_FALSE(std::filesystem::exists(folder / "job.cor"));
  EXPECT_EQ(engine.SelectSpeechRange(document, {100, 101}).front(), "one");
  EXPECT_EQ(engine.SelectSpeechRange(document, {300, 301}).front(), "c");
}

}  // namespace
}  // namespace quorvex
