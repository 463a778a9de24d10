#pragma once

#include <QSize>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "windows/kit/dialog_ext.h"

namespace quorvex {

// Checks a dialog as a user would see it.

/// The room that both a screen of 1366 x 768 and one of 1920 x 1080 at 150 % leave beside a task
/// bar. The dialog's frame has to fit in, too.
inline constexpr QSize kLaptopScreen{1280, 680};

/// Makes a dialog from its template alone, without code that fills it. A page of a sheet is shown
/// within a sheet.
std::unique_ptr<CDialogExt> MakeBareDialog(const DialogTemplate& shown);

/// Shows the dialog as on a laptop, and calls `look` for each of its tabs, or once if it has none.
void ShowOnLaptop(CDialogExt& dialog, const std::function<void()>& look);

/// Describes what can't be read in a visible dialog: texts that are cut off and controls that cover
/// others.
std::vector<std::string> FindUnreadable(const QDialog& dialog);
/// The same for every tab on a laptop, and also whether the dialog has to scroll there. Use it for
/// dialogs as the program fills them: EXPECT_THAT(FindFaultsOnLaptop(dialog), IsEmpty()).
std::vector<std::string> FindFaultsOnLaptop(CDialogExt& dialog);

}  // namespace quorvex
