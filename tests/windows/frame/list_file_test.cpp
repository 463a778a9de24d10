#include <QListWidget>

#include <gmock/gmock.h>

#include "dialog_ids/lists.h"
#include "document/editing/text_edit.h"
#include "document/model/print_command.h"
#include "windows/frame/list_file_dialog.h"
#include "windows/frame/open_url.h"
#include "windows/support/driver.h"
#include "windows/support/program_run.h"

namespace quorvex {
namespace {

namespace id = dlg::list_file;
using ::testing::ElementsAre;

std::vector<std::string> Rows(const CListDlg& dialog) {
  std::vector<std::string> rows;
  const auto& list = dialog.Control<QListWidget>(id::kEntries);
  for (int row = 0; row < list.count(); ++row) rows.push_back(FromQt(list.item(row)->text()));
  return rows;
}

void Add(CListDlg& dialog, const char* entry) {
  dialog.SetText(id::kText, entry);
  dialog.Control<QAbstractButton>(id::kAdd).click();
}

TEST(ListFile, KeepsNewEntriesAndGivesTheWholeOfOne) {
  ProgramRun run;
  ASSERT_TRUE(run.StartAll());
  {
    CListDlg dialog("Counsel");
    for (const char* entry : {"Smith@defense+Boston", "A_+B_@C__", "Sm"}) Add(dialog, entry);
    dialog.accept();
    EXPECT_EQ(dialog.Text, u"Sm");
  }
  const struct {
    const char* typed;
    Qt::Key key;
    const char16_t* result;
  } cases[] = {
      {"", Qt::Key_Shift, u"Smith@defense+Boston"},
      {"a+", Qt::Key_Shift, u"A_+B_@C__"},
      {"s", Qt::Key_Shift, u"Smith@defense+Boston"},
      {"sm", Qt::Key_Shift, u"Sm"},
      {"Jones", Qt::Key_Shift, u"Jones"},
      {"Jones", Qt::Key_End, u"Sm"},
      {"", Qt::Key_PageUp, u""},
  };
  for (const auto& c : cases) {
    CListDlg dialog("other\\counsel.txt");
    EXPECT_THAT(Rows(dialog), ElementsAre("Smith: defense", "A+B@C_", "Sm"));
    TypeText(&dialog.Control(id::kText), c.typed);
    PressKey(&dialog.Control(id::kText), c.key);
    dialog.accept();
    EXPECT_EQ(dialog.Text, c.result);
  }
}

TEST(ListFile, StaysSortedWhenItsCommandSaysSo) {
  ProgramRun run;
  ASSERT_TRUE(run.StartAll());
  const auto file = DocumentRegistry::Get().transcripts.Open(ListFilePath("Courts"));
  CDocHandle at(*file);
  InsertText(at, u"sort these");
  MakePrintCommand(at, kCommentCommand);
  ListEntries entries(*file);
  for (const char16_t* entry : {u"b", u"a", u"Z"}) entries.Add(entry, *file);
  EXPECT_THAT(ListEntries(*file).all(), ElementsAre(u"Z", u"a", u"b"));
  EXPECT_FALSE(file->GetLastParagraph().IsPrintCommand());
}

TEST(WebAddress, LeadsNowhereButToTheWeb) {
  EXPECT_EQ(WebAddress("http://example.org/a&b/?q=x&y|z").toEncoded(),
            "http://example.org/a&b/?q=x%26y%7Cz");
  EXPECT_EQ(WebAddress("example.org").toEncoded(), "https://example.org");
  for (const char* address : {"file:///bin/sh", "javascript:alert(1)", "/bin/sh", ""}) {
    EXPECT_TRUE(WebAddress(address).isEmpty()) << address;
  }
}

}  // namespace
}  // namespace quorvex
