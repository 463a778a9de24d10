#include "windows/settings/pages/display_page.h"

#include <QColorDialog>
#include <QLineEdit>

#include "command_ids.h"
#include "core/prompts.h"
#include "core/text/strings.h"
#include "dialog_ids/settings.h"
#include "settings/values/display_choices.h"
#include "string_ids/settings.h"
#include "windows/editor/eng_child_frame.h"
#include "windows/editor/eng_view.h"
#include "windows/frame/command_router.h"
#include "windows/frame/main_frame.h"
#include "windows/kit/color_combo.h"
#include "windows/kit/font_picker.h"
#include "windows/kit/qt_color.h"

namespace quorvex {
namespace {

using namespace dlg::display_page;

/// In the list of zooms, the percentages come first and then the kinds of zoom from 1 on.
constexpr int kPercentages = 5;

}  // namespace

void ShowInScheme(CEngChildFrame& window, const ColorScheme& scheme) {
  for (CEngView* view : window.findChildren<CEngView*>()) {
    // After a split has been removed, the closed view still exists for a moment, hidden and without
    // a document.
    if (!view->isHidden() && view->screen().scheme() != scheme) view->SetScheme(scheme);
  }
}

template <class Value>
void CUDispDlg::BindShown(int id, Value& value) {
  Bind(id, value);
  OnUserChange(id, [this] {
    StoreValues();
    Preview();
  });
}

CUDispDlg::CUDispDlg(const SheetContext& context, ColorScheme& scheme)
    : SheetPage(dlg::kDisplayPage, cmd::kDisplay, OnEscape::kDropTyped, context), scheme_(scheme) {
  BindColors();
  BindZoom();
  BindShown(kOneColor, scheme.match_text);
  BindShown(kLeftMargin, scheme.dsp_left_print_margin);
  BindShown(kLineNumbers, scheme.dsp_line_numbers);
  BindShown(kSpacing, scheme.dsp_spacing);
  BindShown(kPrintCommands, scheme.dsp_prt_cmds);
  BindShown(kAllCaps, scheme.dsp_all_caps);
  BindShown(kSmooth, scheme.smooth_scroll);
  BindShown(kBoundaries, scheme.page_breaks);
  BindShown(kFontWidth, scheme.font_width);
  BindShown(kCursorWidth, scheme.cursor_wid);
  BindShown(kCursorHeight, scheme.cursor_hgt);
  BindShown(kLetterkeyWidth, scheme.hyper_wid);
  BindShown(kLetterkeyHeight, scheme.hyper_hgt);
  BindShown(kLinesBelow, scheme.lines_below);

  OnButton(kEditingFont, [this] { ChooseEditingFont(); });
  OnButton(kInterfaceFont, [this] { ChooseInterfaceFont(); });
  OnButton(kWysiwyg, [this] {
    if (ShowAlert(str::kMatchDisplayToPrint, Buttons::kYesNo) == Answer::kYes)
      MatchPrintout(scheme_);
  });
  OnButton(kNoteBar, [this] { EditNoteBar(); });
  OnDialogButton(kViewToggles, context.dialogs.view_toggles);
}

void CUDispDlg::Load() {
  SheetPage::Load();
  Preview();
}

void CUDispDlg::Preview() {
  if (context_.transcript_window) ShowInScheme(*context_.transcript_window, scheme_);
}

void CUDispDlg::BindColors() {
  auto* kinds = new CColorCombo(scheme_);
  SetCustomControl(kColors, kinds);
  // The list is made after the other controls, so Tab would reach it last. This puts it before the
  // button.
  setTabOrder(&Control(kForeground), kinds);
  setTabOrder(kinds, &Control(kForeground));
  const auto choose_from = [this, kinds](ColorTable& colors) {
    Color& color = colors[kinds->currentIndex()];
    QColorDialog dialog(ToQColor(color), this);
    if (RunDialog(dialog)) color = FromQColor(dialog.selectedColor());
    kinds->update();
  };
  OnButton(kForeground, [=, this] { choose_from(scheme_.color); });
  OnButton(kBackground, [=, this] { choose_from(scheme_.back_color); });
}

void CUDispDlg::BindZoom() {
  auto& zooms = Control<QComboBox>(kZoom);
  zooms.setCompleter(nullptr);
  const auto show = [this, &zooms] {
    SetText(kZoom, scheme_.zoom_type == 0 ? QString::number(scheme_.zoom) + '%'
                                          : zooms.itemText(kPercentages + scheme_.zoom_type - 1));
  };
  Bind(show, [] {});
  connect(&zooms, &QComboBox::activated, this, [this, &zooms](int row) {
    if (row < kPercentages) {
      SetZoomPercent(scheme_, StringToInt(FromQt(zooms.itemText(row))));
    } else {
      scheme_.zoom_type = row - kPercentages + 1;
    }
    Preview();
  });
  connect(zooms.lineEdit(), &QLineEdit::textEdited, this, [this](const QString& text) {
    const int percent = StringToInt(FromQt(text));
    if (scheme_.zoom_type == 0 && percent > 0) SetZoomPercent(scheme_, percent);
    Preview();
  });
  OnButton(kZoomIn, [this] { ZoomSchemeIn(scheme_); });
  OnButton(kZoomOut, [this] { ZoomSchemeOut(scheme_); });
}

/// If the user cancels the choice, the window shows the document's own fonts again.
void CUDispDlg::ChooseEditingFont() {
  const auto font = ChooseFont(this, GetEditingFont(scheme_), FontUse::kWindow);
  if (!font) {
    scheme_.dsp_font = {};
  } else if (IsFixedPitch(*font) ||
             ShowAlert(str::kKeepProportionalFont, Buttons::kYesNo) == Answer::kYes) {
    SetEditingFont(scheme_, *font);
  }
}

void CUDispDlg::ChooseInterfaceFont() {
  FontEntry& font = settings().display.ui_font;
  font = ChooseFont(this, font, FontUse::kWindow).value_or(DisplaySettings().ui_font);
}

/// A note bar reads its options only when it is shown, so it is hidden and shown again.
void CUDispDlg::EditNoteBar() {
  if (!context_.dialogs.note_bar_options(this, scheme_)) return;
  Preview();
  CommandRouter& router = context_.frame.router();
  if (router.GetState(cmd::kNoteBar).is_on.value_or(false) && router.Run(cmd::kNoteBar)) {
    router.Run(cmd::kNoteBar);
  }
}

}  // namespace quorvex
