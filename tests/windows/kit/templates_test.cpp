// Opens every dialog template and checks it as a user would see it.

#include <QAbstractButton>
#include <QApplication>
#include <QLabel>

#include <gmock/gmock.h>

#include "windows/kit/style.h"
#include "windows/support/dialog_check.h"
#include "windows/support/driver.h"

namespace quorvex {
namespace {

using testing::IsEmpty;

/// Makes texts half as long again, since other languages may need that much room.
void MakeTextsLonger(const QDialog& dialog) {
  const auto longer = [](const QString& text) { return text + QString(text.size() / 2, 'e'); };
  for (auto* label : dialog.findChildren<QLabel*>()) label->setText(longer(label->text()));
  for (auto* button : dialog.findChildren<QAbstractButton*>()) {
    button->setText(longer(button->text()));
  }
}

class EveryTemplate : public testing::TestWithParam<const DialogTemplate*> {
 protected:
  std::unique_ptr<CDialogExt> Make(int zoom) {
    ApplyStyle(*qApp);
    std::unique_ptr<CDialogExt> dialog = MakeBareDialog(*GetParam());
    dialog->saved_layout().zoom = zoom;
    return dialog;
  }

  FreshUser fresh_;
};

TEST_P(EveryTemplate, FitsALaptop) { EXPECT_THAT(FindFaultsOnLaptop(*Make(10000)), IsEmpty()); }

TEST_P(EveryTemplate, CanBeReadAtEverySizeAndInLongLanguages) {
  for (const int zoom : {10000, 15000}) {
    SCOPED_TRACE(std::to_string(zoom / 100) + " %");
    const std::unique_ptr<CDialogExt> dialog = Make(zoom);
    const auto look = [&] { EXPECT_THAT(FindUnreadable(*dialog), IsEmpty()); };
    ShowOnLaptop(*dialog, look);
    MakeTextsLonger(*dialog);
    dialog->ApplySavedLayout();  // lays it out anew for the longer texts
    ShowOnLaptop(*dialog, look);
  }
}

std::vector<const DialogTemplate*> AllTemplates() {
  std::vector<const DialogTemplate*> all;
  for (const DialogTemplate& shown : AllDialogs()) all.push_back(&shown);
  return all;
}

INSTANTIATE_TEST_SUITE_P(Dialogs, EveryTemplate, testing::ValuesIn(AllTemplates()),
                         [](const auto& info) { return std::string(info.param->name); });

}  // namespace
}  // namespace quorvex
