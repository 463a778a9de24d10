#pragma once

#include <QSize>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "windows/kit/dialog_ext.h"

namespace quorvex {

// Looks at a dialog as a user would.

/// What 1366 x 768, and 1920 x 1080 at 150 %, both leave beside a task bar. The frame has to fit
/// in too.
inline constexpr QSize kLaptopScreen{1280, 680};

/// The bare template; a page stands in a sheet.
std::unique_ptr<CDialogExt> MakeBareDialog(const DialogTemplate& shown);

/// Shows the dialog as a laptop would, and calls `look` for each of its tabs, or else once.
void ShowOnLaptop(CDialogExt& dialog, const std::function<void()>& look);

/// Of a shown dialog: texts that are cut off, controls that cover others.
std::vector<std::string> FindUnreadable(const QDialog& dialog);
/// The same for every tab on a laptop, and whether it has to scroll there. For dialogs as the
/// program fills them: EXPECT_THAT(FindFaultsOnLaptop(dialog), IsEmpty()).
std::vector<std::string> FindFaultsOnLaptop(CDialogExt& dialog);

}  // namespace quorvex
