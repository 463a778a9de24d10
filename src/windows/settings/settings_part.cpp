#include "windows/settings/settings_part.h"

#include <QApplication>

#include "settings/user_set.h"
#include "windows/frame/main_frame.h"
#include "windows/kit/font_picker.h"
#include "windows/settings/list_text_dialog.h"

namespace quorvex {
namespace {

QWidget* TopWindow(CMainFrame& frame) {
  QWidget* dialog = QApplication::activeModalWidget();
  return dialog ? dialog : &frame;
}

void ConnectHooks(CMainFrame& frame) {
  SettingsHooks& hooks = GetUserSet().hooks;
  hooks.choose_font = [&frame](const FontEntry& preset) {
    return ChooseFont(TopWindow(frame), preset);
  };
  hooks.edit_text = [&frame](SettingsList list, std::string text) {
    return EditListAsText(TopWindow(frame), list, std::move(text));
  };
}

}  // namespace

void AddSettingsPart(CMainFrame& frame) { ConnectHooks(frame); }

}  // namespace quorvex
