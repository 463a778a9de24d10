#include "windows/settings/sheet_page.h"

#include "string_ids/settings_pages.h"
#include "windows/editor/eng_child_frame.h"
#include "windows/frame/main_frame.h"
#include "windows/kit/style.h"
#include "windows/writers/strokes/enter_steno_dialog.h"

namespace quorvex {

CEngDoc* SheetContext::transcript() const {
  return transcript_window ? transcript_window->transcript() : nullptr;
}

void DisableWhileTranslating(const SheetContext& context, FormControls& form, int button) {
  if (!context.frame.IsTranslating()) return;
  form.EnableControl(button, false);
  form.Control(button).setToolTip(ResourceText(str::kNotWhileTranslating));
}

SheetPage::SheetPage(int template_id, int icon_command, OnEscape on_escape,
                     const SheetContext& context)
    : DialogPage(template_id),
      context_(context),
      icon_command_(icon_command),
      on_escape_(on_escape) {}

void SheetPage::Load() {
  window()->setWindowIcon(CommandIcon(icon_command_));
  ShowValues();
}

void SheetPage::Save() {
  StoreValues();
  context_.frame.ApplySettings();
}

void SheetPage::OnCancel() {
  if (on_escape_ == OnEscape::kKeepTyped && isVisible()) Save();
}

void SheetPage::Exchange(const std::function<void()>& change) {
  if (!CheckValues()) return;
  Save();
  change();
  context_.frame.ApplySettings();
  Load();
}

void SheetPage::OnButton(int id, std::function<void()> change) {
  OnClick(id, [this, change] { Exchange(change); });
}

void SheetPage::OnDialogButton(int id, const SettingsDialogs::Plain& dialog) {
  OnButton(id, [this, &dialog] { dialog(this); });
}

void SheetPage::BindStrokes(int button, int label, StrokeRun& strokes) {
  const auto& layout = settings().translation.writer_language;
  const auto show = [this, label, &layout, &strokes] {
    const std::string steno = KeysToStenoText(layout, strokes);
    SetText(label, steno.empty() ? ResourceText(str::kNoKeysChosen) : ToQt(steno));
  };
  Bind(show, [] {});
  OnButton(button, [this, &layout, &strokes] {
    const auto entered = AskForStrokes(this, StenoOutline{layout, strokes}, StrokesWanted::kOne);
    if (entered) strokes = entered->keys;
  });
}

void SheetPage::CloseSheet() { static_cast<QDialog*>(window())->done(QDialog::Rejected); }

}  // namespace quorvex
