#pragma once

#include <functional>

#include "settings/user_set.h"
#include "windows/frame/services/settings_dialogs.h"
#include "windows/kit/dialog_sheet.h"

namespace quorvex {

class CEngChildFrame;
class CEngDoc;
class CMainFrame;

/// What the pages of the user settings work with.
struct SheetContext {
  CMainFrame& frame;
  CUserSet& user;
  const SettingsDialogs& dialogs;
  CEngChildFrame* transcript_window = nullptr;  ///< the active one; it stays open meanwhile
  bool opened_by_command = false;               ///< and not by a button of another dialog

  CEngDoc* transcript() const;
};

/// Disables a button that would pull the ground from under a running translation.
void DisableWhileTranslating(const SheetContext& context, FormControls& form, int button);

/// A page of the user settings. There is no working copy: what it saves is in force at once.
class SheetPage : public DialogPage {
 public:
  void Load() override;
  void Save() override;
  void OnCancel() override;

 protected:
  enum class OnEscape { kKeepTyped, kDropTyped };

  SheetPage(int template_id, int icon_command, OnEscape on_escape, const SheetContext& context);

  /// Saves the page, lets `change` work on the settings, and shows what has become of them.
  void Exchange(const std::function<void()>& change);
  void OnButton(int id, std::function<void()> change);
  /// Lets a button open a dialog of another subject.
  void OnDialogButton(int id, const SettingsDialogs::Plain& dialog);
  /// Lets a button ask for strokes, which the label shows.
  void BindStrokes(int button, int label, StrokeRun& strokes);
  /// Ends the sheet without another save.
  void CloseSheet();

  UserSettings& settings() const { return context_.user.settings; }

  const SheetContext context_;

 private:
  const int icon_command_;
  const OnEscape on_escape_;
};

}  // namespace quorvex
