#include "windows/jobs/delivery/delivery_dialog.h"

#include <QListWidget>

#include <gmock/gmock.h>

#include "dialog_ids/delivery.h"
#include "settings/user_set.h"
#include "string_ids/jobs.h"
#include "support/scripted_prompts.h"
#include "windows/support/driver.h"

namespace quorvex {
namespace {

TEST(DeliveryDialog, AsksForNoMoreJobsOnceItIsClosed) {
  FreshUser fresh;
  CDeliveryDlg dialog;
  dialog.setModal(true);
  dialog.show();
  auto& jobs = dialog.Control<QListWidget>(dlg::delivery::kJobs);
  const auto asks = [&](bool closes) {
    bool asked = false;
    jobs.setCurrentRow(-1);
    jobs.setCurrentRow(0);  // the item "Add jobs"
    if (closes) dialog.accept();
    WhenOpen([&](QDialog& picker) {
      asked = &picker != &dialog;
      if (asked) picker.reject();
    });
    QApplication::processEvents();
    return asked;
  };
  EXPECT_TRUE(asks(false));
  EXPECT_FALSE(asks(true)) << "they are being delivered";
}

TEST(DeliveryDialog, SaysWhyItDoesNotTakeAJob) {
  FreshUser fresh;
  ScriptedPrompts prompts;
  CDeliveryDlg dialog;
  dialog.AddJob("/elsewhere/day.qvx");
  EXPECT_THAT(prompts.Asked(), testing::ElementsAre(str::kDeliversOnlyJobs));
  for (const char* const job : {"day.qvx", "case/day.qvx", "day.qvx"}) {
    dialog.AddJob(GetUserSet().ResolveFolder("JOB", job));
  }
  ASSERT_EQ(dialog.jobs.size(), 2U);
  EXPECT_EQ(dialog.jobs[1].name, "case/day");
}

}  // namespace
}  // namespace quorvex
