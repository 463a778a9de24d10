#include "windows/settings/format/document_page.h"

#include <QLineEdit>
#include <QShortcut>
#include <QSpinBox>

#include "command_ids.h"
#include "core/prompts.h"
#include "core/text/strings.h"
#include "dialog_ids/settings.h"
#include "settings/values/box_places.h"
#include "string_ids/settings.h"
#include "string_ids/settings_pages.h"
#include "windows/kit/font_picker.h"
#include "windows/kit/storable_text.h"
#include "windows/settings/format/advanced_document_dialog.h"

namespace quorvex {
namespace {

using namespace dlg::document_page;

constexpr int kCoarseStep = 15;  // twips

}  // namespace

CUDocDlg::CUDocDlg(const SheetContext& context)
    : SheetPage(dlg::kDocumentPage, cmd::kPrint, OnEscape::kDropTyped, context),
      edited_(context.user, context.transcript()),
      sketch_(new PageSketch) {
  SetCustomControl(kSketch, sketch_);
  SetChecked(edited_.document() ? kCurrent : kMaster);
  EnableControl(kCurrent, edited_.document() != nullptr);
  EnableControl(kCopy, edited_.document() != nullptr);
  OnUserChange(kMaster, [this] {
    StoreValues();
    edited_ = EditedFormat(context_.user, IsChecked(kCurrent) ? context_.transcript() : nullptr);
    ShowValues();
  });
  Bind([this] { ShowWhatIsEdited(); }, [] {});
  BindMeasures();
  BindLinesAndFooter();

  OnButton(kCopy, [this] { CopyLayout(); });
  OnButton(kMainFont, [this] { ChooseMainFont(); });
  OnButton(kAdvanced, [this] { RunDialog(CUADocDlg(context_, edited_, this)); });
  OnButton(kTextBox, [this] { MakeTextBox(); });
  OnButton(kTimecodes, [this] { EditTimecodes(); });
}

void CUDocDlg::ShowWhatIsEdited() {
  SetText(kCopy, ResourceText(edited_.document() ? str::kCopyToMaster : str::kCopyToDocument));
  const FontEntry font = edited_.GetFont(0);
  SetText(kMainSample, font.face + " " + IntToString(FontPoints(font)));
  ShowFontSample(Control(kMainSample), font);
}

void CUDocDlg::ChangeLayout(const std::function<void(PageLayout&)>& change) {
  const PageLayout before = edited_.layout();
  PageLayout layout = before;
  change(layout);
  MoveBoxAlong(layout, before, edited_.formats());
  edited_.SetLayout(layout);
}

// --- Measures

PageMeasure CUDocDlg::ChosenMeasure() const {
  return static_cast<PageMeasure>(GetNumber(kMeasure));
}
LengthUnit CUDocDlg::ChosenUnit() const { return static_cast<LengthUnit>(GetNumber(kUnits)); }

void CUDocDlg::StoreMeasure(int twips) {
  ChangeLayout([&](PageLayout& layout) { SetMeasure(layout, ChosenMeasure(), twips); });
}

void CUDocDlg::ShowMeasure() {
  const int twips = GetMeasure(edited_.layout(), ChosenMeasure());
  SetNumber(kTwips, twips);
  SetText(kInUnits, TwipsToUnitText(twips, ChosenUnit()));
  sketch_->ShowMeasure(ChosenMeasure());
}

/// Binds the fields for a page's measures. The text in a field isn't corrected before the user
/// leaves it: the "1" of "15840" is too small, but must not turn into 1440 while the user is
/// typing.
void CUDocDlg::BindMeasures() {
  int& units = settings().document.doc_units;
  Bind([this, &units] { SetNumber(kUnits, units != 0); },
       [this, &units] { units = GetNumber(kUnits); });
  Bind([this] { ShowMeasure(); }, [] {});
  OnUserChange(kMeasure, [this] { ShowMeasure(); });
  OnUserChange(kUnits, [this, &units] {
    units = GetNumber(kUnits);
    ShowMeasure();
  });
  OnUserChange(kTwips, [this] {
    StoreMeasure(GetNumber(kTwips));
    SetText(kInUnits, TwipsToUnitText(GetMeasure(edited_.layout(), ChosenMeasure()), ChosenUnit()));
  });
  OnUserChange(kInUnits, [this] {
    StoreMeasure(UnitTextToTwips(GetText(kInUnits), ChosenUnit()));
    SetNumber(kTwips, GetMeasure(edited_.layout(), ChosenMeasure()));
  });

  auto& in_units = Control<QLineEdit>(kInUnits);
  in_units.setValidator(
      new QRegularExpressionValidator(QRegularExpression(R"(-?\d{0,3}([.,]\d*)?)"), this));
  for (const auto& [key, step] :
       {std::pair{Qt::Key_Up, kCoarseStep}, {Qt::Key_Down, -kCoarseStep}}) {
    auto* arrow = new QShortcut(key, &in_units, nullptr, nullptr, Qt::WidgetShortcut);
    connect(arrow, &QShortcut::activated, this, [this, step = step] {
      StoreMeasure(GetNumber(kTwips) + step);
      ShowMeasure();
    });
  }
  // This signal also comes when the field loses the keyboard because the page is being destroyed.
  const auto show_stored = [this] {
    if (isVisible()) ShowMeasure();
  };
  connect(&in_units, &QLineEdit::editingFinished, this, show_stored);
  connect(&Control<QSpinBox>(kTwips), &QSpinBox::editingFinished, this, show_stored);
}

void CUDocDlg::BindLinesAndFooter() {
  const auto store_lines = [this] {
    ChangeLayout([this](PageLayout& layout) { SetNumberedLines(layout, GetNumber(kLines)); });
  };
  Bind([this] { SetNumber(kLines, GetNumberedLines(edited_.layout())); }, store_lines);
  OnUserChange(kLines, [this, store_lines] {
    if (GetText(kLines).size() > 1) store_lines();  // a single digit is probably the first of two
  });
  Bind(
      [this] {
        shown_footer_ = edited_.layout().footer_text;
        SetText(kFooter, shown_footer_);
      },
      [] {});
  OnUserChange(kFooter, [this] {
    ChangeLayout([this](PageLayout& layout) {
      if (HasStorableText(*this, kFooter)) {
        SetFooterText(layout, GetText(kFooter));
      } else {
        // A text that can't be stored: back to the footer from before, without the part that could.
        layout.footer_text = shown_footer_;
      }
    });
  });
  RequireStorableText(*this, kFooter);
}

// --- Buttons

void CUDocDlg::CopyLayout() {
  const bool to_master = edited_.document() != nullptr;
  const int question = to_master ? str::kChangeMasterFormat : str::kTakeMasterFormat;
  if (ShowAlert(question, Buttons::kYesNo) != Answer::kYes) return;
  EditedFormat target(context_.user, to_master ? nullptr : context_.transcript());
  PageLayout layout = edited_.layout();
  layout.redact |= target.layout().redact;  // another format never shows redacted text
  target.SetLayout(layout);
}

void CUDocDlg::ChooseMainFont() {
  const std::optional<FontEntry> font = ChooseFont(this, edited_.GetFont(0));
  if (!font) return;
  edited_.ChangeFonts([&](std::vector<FontEntry>& fonts) { ChangeMainFont(fonts, *font); });
}

void CUDocDlg::MakeTextBox() {
  const std::optional<TextBoxLines> lines = context_.dialogs.text_box(this);
  if (!lines || ShowAlert(str::kOverwriteTextBox, Buttons::kYesNo) != Answer::kYes) return;
  ChangeLayout([&](PageLayout& layout) { SplitTextToLines(layout, edited_.formats(), *lines); });
}

void CUDocDlg::EditTimecodes() {
  ChangeLayout([this](PageLayout& layout) {
    edited_.ChangeFonts([&](std::vector<FontEntry>& fonts) {
      context_.dialogs.timecodes(this, edited_.document(), layout, fonts);
    });
  });
}

}  // namespace quorvex
