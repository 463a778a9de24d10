#include "windows/frame/tool_bars.h"

#include <QMainWindow>
#include <utility>

#include "command_ids.h"
#include "settings/user_set.h"
#include "windows/frame/command_router.h"
#include "windows/frame/installation_memory.h"
#include "windows/frame/tool_bar.h"
#include "windows/frame/tool_bar_dialog.h"

namespace quorvex {
namespace {

constexpr std::string_view kButtonsSection = "Toolbars";
constexpr std::string_view kBarsSection = "QuorvexV2";
constexpr std::string_view kBars = "Bars";

constexpr std::string_view kDefaultButtons[ToolBars::kCount] = {
    "010101E14380A200008003803680FD0000800BE1078013000080208021802200008007E124",
    "01010180C40000801A80B980BA0000E123E122E125806200008097809580980000801F804F",
    "0100008102000080A880A780A980CA000080AD80AE000080FFE130E132E13300008079807A807B80BE0000801480F7"
    "000080CC80BF80F580F30000806A80BB",
    "01000080FE807E00008071800400008023800F8068806D806C80C9800E806B80F200008067802680270000E12B0000"
    "80178054805980C70000805B8015",
    "00000080A880A780A980CA",
    "00000080C580C80000E141E10280100000E10680388039000080828009810780728078810F806E000080BD80C28053"
    "805A80110000811880C100008115810680F680F80000811680FA",
};

/// From this index on, toolbars have small icons. All large bars share a row, and so do the small
/// ones, to leave the screen to the page.
constexpr int kFirstSmallBar = 2;

std::string ButtonsKey(int index) { return "Buttons" + std::to_string(index); }

}  // namespace

ToolBars::ToolBars(QMainWindow& window, CommandRouter& router) : window_(window) {
  for (int i = 0; i < kCount; ++i) {
    auto* bar = bars_[static_cast<std::size_t>(i)] = new CQvxToolBar(router);
    const QString number = QString::number(i + 1);
    bar->setObjectName("ToolBar" + number);
    bar->setWindowTitle("Toolbar " + number);
    QObject::connect(bar, &CQvxToolBar::CustomizeWanted, bar, [this, &router, i] {
      clicked_ = i;
      router.Post(cmd::kCustomizeToolbars);
    });
    if (i == kFirstSmallBar) window_.addToolBarBreak();
    window_.addToolBar(bar);
  }
}

void ToolBars::Restore() {
  const Profile& profile = GetUserSet().profile;
  for (int i = 0; i < kCount; ++i) {
    (*this)[i].LoadLayout(profile.ReadText(kButtonsSection, ButtonsKey(i), kDefaultButtons[i]));
  }
  const std::string places = profile.ReadText(kBarsSection, kBars);
  if (!places.empty()) window_.restoreState(QByteArray::fromHex(places.c_str()));
}

void ToolBars::Save() {
  for (int i = 0; i < kCount; ++i) {
    RememberForInstallation(kButtonsSection, ButtonsKey(i), (*this)[i].SaveLayout());
  }
  RememberForInstallation(kBarsSection, kBars, window_.saveState().toHex().toStdString());
}

void ToolBars::TakeFromUser() {
  auto& tools = GetUserSet().settings.display.tools;
  for (int i = 0; i < kCount; ++i) {
    std::string& layout = tools[static_cast<std::size_t>(i)];
    if (layout.empty()) {
      layout = (*this)[i].SaveLayout();  // or the next user's bars would become this user's
    } else {
      (*this)[i].LoadLayout(layout);
    }
  }
}

void ToolBars::GiveToUser() {
  auto& tools = GetUserSet().settings.display.tools;
  for (int i = 0; i < kCount; ++i) tools[static_cast<std::size_t>(i)] = (*this)[i].SaveLayout();
}

void ToolBars::Customize() {
  CTBCustDlg dialog(*this, std::exchange(clicked_, 0), &window_);
  QRect shown;
  for (const CQvxToolBar* bar : bars_) {
    if (bar->isVisible()) shown |= QRect(bar->mapToGlobal(QPoint()), bar->size());
  }
  dialog.KeepClearOf(shown);
  RunDialog(dialog);
  // Without this, the next change of settings would restore the toolbars from before.
  GiveToUser();
}

void ToolBars::Hide() {
  for (std::size_t i = 0; i < bars_.size(); ++i) {
    were_visible_[i] = !bars_[i]->isHidden();
    bars_[i]->hide();
  }
}

void ToolBars::ShowAgain() {
  for (std::size_t i = 0; i < bars_.size(); ++i) bars_[i]->setVisible(were_visible_[i]);
}

}  // namespace quorvex
