#include "windows/layout/ascii_dialog.h"

#include <QAbstractButton>

#include <gmock/gmock.h>

#include "string_ids/layout.h"
#include "support/scripted_prompts.h"

namespace quorvex {
namespace {

constexpr int kAdd = 52;
constexpr int kDelete = 56;
constexpr int kStyles = 1201;
constexpr int kHeaders = 1202;
constexpr int kNewStyleName = 6062;

class AsciiDialog : public testing::Test {
 protected:
  void Press(CDialogExt& dialog, int id) { dialog.Control<QAbstractButton>(id).click(); }

  std::vector<std::string> StyleNames() const {
    std::vector<std::string> names;
    for (const AsciiOptions& style : styles) names.push_back(style.name);
    return names;
  }

  CUserSet user;
  UserSetReplacement use_user{user};
  ScriptedPrompts prompts;
  std::vector<AsciiOptions>& styles = user.settings.document.ascii_styles;
};

TEST_F(AsciiDialog, EditsStyles) {
  styles = {{.name = "One", .allow_headers = 1}, {.name = "Two", .allow_headers = 0}};
  CAsciiDlg dialog(user, "/tmp/Smith.txt");
  EXPECT_EQ(dialog.GetNumber(kHeaders), 1);
  dialog.SetNumber(kStyles, 1);
  EXPECT_EQ(dialog.GetNumber(kHeaders), 0);

  prompts.Enter(kNewStyleName, {"A/B", "Three"});  // a "/" would shift the stored values
  Press(dialog, kAdd);
  EXPECT_THAT(StyleNames(), testing::ElementsAre("One", "Two", "Three"));
  EXPECT_EQ(styles[2].allow_headers, 0);
  dialog.SetChecked(kHeaders);
  dialog.accept();
  EXPECT_EQ(styles[2].allow_headers, 1);
  EXPECT_EQ(styles[1].allow_headers, 0);
  EXPECT_EQ(dialog.GetJob().text.style, styles[2]);
  EXPECT_EQ(dialog.GetJob().path, "/tmp/Smith.txt");

  prompts.Answer(str::kDeleteAsciiStyle, Answer::kYes);
  Press(dialog, kDelete);
  Press(dialog, kDelete);
  Press(dialog, kDelete);  // the last style can't be deleted
  EXPECT_THAT(StyleNames(), testing::ElementsAre("Two"));
}

TEST_F(AsciiDialog, FillsInATask) {
  styles = {{.name = "One"}, {.name = "Two", .allow_headers = 0}};
  AsciiOptions task{.name = "Two", .allow_headers = 1, .force_left_margin = 5};
  CAsciiDlg dialog(user, task);
  EXPECT_EQ(dialog.GetNumber(kStyles), 1);
  EXPECT_FALSE(dialog.FindControl(kAdd)->isEnabled());
  dialog.SetNumber(1158, 7);
  dialog.accept();
  EXPECT_EQ(task, (AsciiOptions{.name = "Two", .allow_headers = 1, .force_left_margin = 7}));
  EXPECT_EQ(styles[1].allow_headers, 0);
}

}  // namespace
}  // namespace quorvex
