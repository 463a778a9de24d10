#pragma once

#include <functional>

#include "settings/user_set.h"
#include "windows/frame/services/settings_dialogs.h"
#include "windows/kit/dialog_sheet.h"

namespace quorvex {

class CEngChildFrame;
class CEngDoc;
class CMainFrame;

/// What the pages of the user settings need from their surroundings.
struct SheetContext {
  CMainFrame& frame;
  CUserSet& user;
  const SettingsDialogs& dialogs;
  /// The active one, if any; it can't be closed meanwhile.
  CEngChildFrame* transcript_window = nullptr;
  /// False if a button of another dialog has opened it.
  bool opened_by_command = false;

  CEngDoc* transcript() const;
};

/// Disables a button while something is being translated, since what it changes is in use then.
void DisableWhileTranslating(const SheetContext& context, FormControls& form, int button);

/// A page of the user settings. It works directly on them, so whatever it saves takes effect at
/// once.
class SheetPage : public DialogPage {
 public:
  void Load() override;
  void Save() override;
  void OnCancel() override;

 protected:
  enum class OnEscape { kKeepTyped, kDropTyped };

  SheetPage(int template_id, int icon_command, OnEscape on_escape, const SheetContext& context);

  /// Saves the page, calls `change`, which may change the settings, and shows the result on the
  /// page.
  void Exchange(const std::function<void()>& change);
  void OnButton(int id, std::function<void()> change);
  /// Makes a button open a dialog of another subject.
  void OnDialogButton(int id, const SettingsDialogs::Plain& dialog);
  /// Makes a button ask for strokes, which are shown in the label.
  void BindStrokes(int button, int label, StrokeRun& strokes);
  /// Closes the sheet without saving its pages again.
  void CloseSheet();

  UserSettings& settings() const { return context_.user.settings; }

  const SheetContext context_;

 private:
  const int icon_command_;
  const OnEscape on_escape_;
};

}  // namespace quorvex
