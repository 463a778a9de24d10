#include "windows/notes/note_options_dialog.h"

#include <QSpinBox>

#include "command_ids.h"
#include "dialog_ids/notes.h"
#include "settings/user_set.h"
#include "windows/frame/main_frame.h"
#include "windows/kit/font_picker.h"

namespace quorvex {
namespace {

using namespace dlg::note_bar_options;

constexpr int kNarrowest = 5;
constexpr int kWidest = 22;

}  // namespace

CNoteOptDlg::CNoteOptDlg(ColorScheme& scheme, QWidget* parent)
    : CDialogExt(dlg::kNoteBarOptions, parent) {
  SetCaptionIcon(cmd::kOpenNotes);
  Bind(kPhonetics, scheme.nb_phonetics);
  Bind(kEntries, scheme.nb_entries);
  Bind(kAutoZoom, scheme.auto_zoom);
  Bind(kTimecodes, scheme.nb_timecodes);
  Bind(kStenoWidth, scheme.steno_wid);
  Bind([this] { ShowFont(); },
       [&scheme] {
         scheme.steno_wid = std::clamp(scheme.steno_wid, kNarrowest, kWidest);
         GetUserSet().settings.display.scheme.auto_zoom = scheme.auto_zoom;
       });
  // The user can type any number, but the value is then kept within useful limits.
  auto& width = Control<QSpinBox>(kStenoWidth);
  width.setKeyboardTracking(false);
  connect(&width, &QSpinBox::valueChanged, &width,
          [&width](int value) { width.setValue(std::clamp(value, kNarrowest, kWidest)); });
  OnClick(kFont, [this] {
    ChooseNotesFont(this);
    ShowFont();
  });
}

void CNoteOptDlg::ShowFont() {
  ShowFontSample(Control(kSample), GetUserSet().settings.display.steno_font);
}

void ChooseNotesFont(QWidget* parent) {
  FontEntry& font = GetUserSet().settings.display.steno_font;
  const std::optional<FontEntry> chosen = ChooseFont(parent, font, FontUse::kSteno);
  if (!chosen) return;
  font = *chosen;
  if (CMainFrame* frame = GetMainFrame()) frame->ApplySettings();
}

}  // namespace quorvex
